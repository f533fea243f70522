/*
 * Tests baking the classic tile ground into a texture array and packed meshes, and switching
 * between both looks. Three tests run in a loaded zone, where the name of the material on show
 * tells which ground is drawn. The others hand GroundBake tiny atlases and index maps, so that
 * single bytes of the result can be compared.
 */
#include "tests/world/terrain/terrain_rig.h"
#include "world/terrain/fast/ground_bake.h"

using namespace ZoMobile;
using testing::HasSubstr, testing::ThrowsMessage;

namespace {

class FastGround : public TerrainTest {
protected:
    static Ref<Texture> Index(int cells, std::array<std::uint8_t, 4> texel) {
        Bytes pixels;
        for (int i = 0; i < cells * cells; ++i) pixels.insert(pixels.end(), texel.begin(), texel.end());
        return Texture::Make(cells, cells, pixels);
    }
    static Ref<Material> Classic(int width, int height, float rows, float mipLimit, Bytes pixels = {}) {
        pixels.resize(std::size_t(width * height) * 4);
        auto material = Material::Make(ZoGroundFast::ClassicShader);
        material->Set("_Tiles", Texture::Make(width, height, pixels));
        material->Set("_TileIndex", Index(2, {}));
        material->Set("_Cells", 2.0f);
        material->Set("_TileRows", rows);
        material->Set("_TileMipLimit", mipLimit);
        return material;
    }
    static Ref<Texture> Sliced(const Ref<Material>& classic) {
        return GroundBake::CreateMaterial(*classic, *Shader::Named("ZoGroundFast/ZoGroundFast"))
            ->Picture("_TileArray");
    }
    static void Fast(bool fast, int hd = 0) {
        Choose(hd, 0, [fast](auto& options) { options.groundFast = fast; });
    }
};

auto Fails(const char* why) { return ThrowsMessage<DataError>(HasSubstr(why)); }

}  // namespace

TEST_F(FastGround, BakesOnceAndThenOnlySwitches) {
    Enter();
    MeshRenderer& hidden = *World::Current().FindNamed("ground_0_0")->Get<MeshRenderer>();
    hidden.SetEnabled(false);
    Fast(true, 1);
    EXPECT_FALSE(World::Current().FindNamed("ZoGroundFast")) << "only for the lowest detail";
    Fast(true);
    const SceneObject& holder = *World::Current().FindNamed("ZoGroundFast");
    EXPECT_EQ(holder.Children().size(), 2u);
    // Two of the four copies exist; a finer tier chosen now must neither stop the bake nor start
    // it twice.
    Fast(true, 1);  // in the midst of it
    Frame();
    for (bool fast : {true, false, true}) {
        Fast(fast);
        EXPECT_EQ(holder.Children().size(), 4u);
        EXPECT_EQ(bool(Shown("ground (Fast)")), fast);
        EXPECT_EQ(bool(Shown("ground")), !fast);
        EXPECT_FALSE(hidden.Enabled() || holder.Child("ground_0_0 (Fast)")->Get<MeshRenderer>()->Enabled());
    }
    World::Current().Find<ZoGroundFast>()->Destroy();
    EXPECT_TRUE(Shown("ground") && !Shown("ground (Fast)"));
}

TEST_F(FastGround, WaitsForTheFinerGroundThatAWorldWasEnteredWith) {
    Fast(true, 2);
    Enter();
    EXPECT_FALSE(Shown("ground") || World::Current().FindNamed("ZoGroundFast"));
    Fast(true);
    Frame();
    EXPECT_TRUE(Shown("ground (Fast)") && !Shown("ground"));
}

TEST_F(FastGround, WhatCannotBeBakedStaysClassic) {
    Enter();
    Shown("ground")->Set("_Cells", 63.0f);
    Fast(true);
    EXPECT_EQ(ZoGroundFast::LastError(), "atlas ya da indeks dokusu beklenen düzende değil");
    EXPECT_TRUE(Shown("ground"));
}

TEST_F(FastGround, EachTileIsASliceWithItsOwnLevels) {
    Bytes pixels(32 * 4 * 4);
    pixels[(2 * 32 + 2) * 4] = 10;  // in the second tile of the upper row
    const auto array = Sliced(Classic(32, 4, 2, 20, pixels));
    EXPECT_EQ(array->Slices(), 32);
    // Tiles are 32 / 16 = 2 by 4 / 2 = 2 texels, 16 bytes a slice. Slices count from the upper
    // row, so the marked tile is slice 1, at byte 16. The second level starts after 32 * 16 bytes
    // with one texel a slice: (10 + 0 + 0 + 0) / 4 = 2.5, rounded to 3.
    EXPECT_EQ(array->Pixels()[16], 10);
    EXPECT_EQ(array->Pixels()[32 * 16 + 4], 3);
    auto levels = [](float limit) {
        return static_cast<TextureArray&>(*Sliced(Classic(768, 48, 1, limit))).Levels();
    };
    EXPECT_EQ(levels(0), 1);
    EXPECT_EQ(levels(20), 5);
    // 16 columns by 32 rows would make 512 slices; 17 rows do not divide 32 texels evenly.
    EXPECT_THAT([] { Sliced(Classic(16, 32, 32, 0)); }, Fails("dilim sınırı"));
    EXPECT_THAT([] { Sliced(Classic(16, 32, 17, 0)); }, Fails("beklenen düzende değil"));
}

TEST_F(FastGround, VerticesCarryTheTilesOfTheirCell) {
    auto tiles = [](int validTiles) {
        const auto mesh = GroundBake::CreateMesh(Mesh(Cells(1, 1, 2)),
                                                 *Index(2, {7, 250, 2 << 3 | 5, 1 << 3 | 3}), validTiles);
        return Bytes(&mesh->Packed()->vertices[28 + 12], &mesh->Packed()->vertices[28 + 20]);
    };
    // The first tile is 7 + 2 * 256 = 519, the second 250 + 1 * 256 = 506; their high bits are the
    // lowest two of the following byte, with the 5 and the 3 right above. With 300 valid tiles the
    // second becomes 1023, its ten bits set.
    EXPECT_EQ(tiles(600), (Bytes{0, 127, 0, 0, 7, 0b01'0'101'10, 250, 0b011'01}));
    EXPECT_EQ(tiles(300), (Bytes{0, 127, 0, 0, 7, 0b01'0'101'10, 255, 0b011'11}));
    // 37 is 4 << 3 | 5, and a 4 does not fit into two high bits.
    EXPECT_THAT(
        [] {
            GroundBake::CreateMesh(Mesh(Cells(1, 1, 2)), *Index(2, {0, 0, 37, 0}), 16);
        },
        Fails("hücre düzenine"));
    // Here the single quad spans the whole map, two cells each way, instead of one cell.
    EXPECT_THAT([] { GroundBake::CreateMesh(Mesh(Cells(1, 1, 1)), *Index(2, {}), 16); },
                Fails("hücre düzenine"));
    // A cell gets four vertices of its own: 127 * 129 * 4 = 65532 go with short indices, 128 * 128
    // * 4 = 65536 no longer.
    EXPECT_TRUE(GroundBake::CreateMesh(Mesh(Cells(127, 129, 129)), *Index(129, {}), 16)->HasShortIndices());
    EXPECT_FALSE(GroundBake::CreateMesh(Mesh(Cells(128, 128, 129)), *Index(129, {}), 16)->HasShortIndices());
}
