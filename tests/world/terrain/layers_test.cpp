/*
 * Tests the layers laid on the ground: scattered patches of grass and stones, and the floors and
 * rocks whose materials are replaced by copies. The scatter tests use the fixture's grid and read
 * the instance copies, meshes or draw list that result. The floor and rock tests deliver a list of
 * material names, create the layer on a bare ground beside a streamer, and then collect a root
 * that comes later.
 */
#include "engine/draw/gpu/draw_list.h"
#include "tests/world/terrain/terrain_rig.h"
#include "world/streaming/chunk_streamer.h"

using namespace ZoMobile;
using testing::Each, testing::ElementsAre, testing::FieldsAre, testing::IsEmpty;

namespace {

/// A map of 64 by 64 cells that rises along x.
class Layers : public TerrainTest {
protected:
    Layers() {
        EnterEmpty();
        // Corners, not cells: 65 a side, x running fastest, each 0.25 m higher than the one before
        // it in its row.
        for (int i = 0; i < 65 * 65; ++i) grid->Heights.push_back(float(i % 65) / 4);
    }
    std::unique_ptr<ZoTerrainScatter> Scatter(Bytes table) {
        return ZoTerrainScatter::Create(grid, 7, MakeAsset<DataAsset>(std::move(table)),
                                        Shader::Named("ZoMobile/TerrainGrass"), "test", 12, 1);
    }
    // The layers accept a ground with nothing on it yet because a streamer, even on an inactive
    // object, may still bring roots.
    MeshRenderer& StreamedGround() {
        SceneObject& streamer = SceneObject::Make("Streamer");
        streamer.SetActive(false);
        streamer.Add<GrestanChunkStreamer>();
        return Thing("Ground", nullptr);
    }

    std::shared_ptr<ZoTerrainGrid> grid = std::make_shared<ZoTerrainGrid>(ZoTerrainGrid{64, 4});
};

}  // namespace

TEST_F(Layers, CellsGetThePatchOfTheirDistance) {
    EXPECT_FALSE(Scatter(Bytes(64 * 64 - 1, 255)));
    Bytes table(64 * 64, 11);
    for (int row : {1, 5, 9}) table[2 + 64 * row] = 12;
    table[0] = 255;  // out of sight
    const auto scatter = Scatter(table);
    scatter->SetLod(0, ZoTerrainGrass::BuildPatch(1, 2, 1, 4), 14);
    scatter->SetLod(1, ZoTerrainGrass::BuildPatch(1, 2, 1, 4), 30);
    scatter->SetLod(2, nullptr, 90);
    // The middles of rows 1, 5 and 9 lie about 7, 23 and 39 m from the point given to Draw, hence
    // within 14, 30 and 90; the last level has no mesh and yields nothing. Cells of 11 get no
    // patch, those of 12 do.
    Look({10, 1, 0}, 0, 0);
    scatter->Draw(*camera, {10, 0, -1});
    ASSERT_EQ(scatter->Lod(0).Copies().size(), 1u);
    ASSERT_EQ(scatter->Lod(1).Copies().size(), 1u);
    EXPECT_THAT(scatter->Lod(2).Copies(), IsEmpty());
    // Cell 2 of row 5, at 4 m a cell, starts at x 8 and z 20. Its height is 2 / 4 = 0.5, and the
    // two corners further along x are 0.25 higher.
    EXPECT_THAT(scatter->Lod(1).Copies()[0],
                FieldsAre(Vec3(8, 0.5f, 20), Vec4(0, 0.25f, 0, 0.25f), Vec4(1, 3, 0, 0)));
}

TEST_F(Layers, ACallDrawsFiveHundredPatches) {
    Bytes table(64 * 64);
    std::fill_n(table.begin(), 1200, 255);
    const auto scatter = Scatter(table);
    scatter->SetLod(0, ZoTerrainGrass::BuildPatch(1, 2, 1, 4), 400);
    Look({128, 400, 40}, 0, 90);
    scatter->Draw(*camera, {128, 0, 40});
    DrawList list;
    list.Build(*camera);
    std::vector<std::size_t> calls;
    for (std::size_t first = 0; first < list.Size(); first += calls.back())
        calls.push_back(list.Alike(first));
    EXPECT_THAT(calls, ElementsAre(500, 500, 200));
}

TEST_F(Layers, GrassIsRebuiltOnlyForAnotherLevelOrMode) {
    const auto grass = ZoTerrainGrass::Create("arena", grid, 7, Texture::White(), nullptr);
    ASSERT_TRUE(grass);
    const ZoTerrainScatter& scatter = grass->Scatter();
    grass->Configure(2, true, true, false);
    const auto full = scatter.Lod(0).mesh;
    EXPECT_EQ(full->Data().vertices.size(), 1050u * 7);
    grass->Configure(2, true, false, false);
    EXPECT_EQ(scatter.Lod(0).mesh, full);
    grass->Configure(1, true, true, true);
    // 170 blades of two segments, with 5 vertices and 3 triangles each.
    const MeshData& light = scatter.Lod(0).mesh->Data();
    EXPECT_EQ(std::pair(light.vertices.size(), light.indices.size()), std::pair(850ul, 1530ul));
    EXPECT_EQ(scatter.OuterRange(), 22);
    EXPECT_EQ(ZoTerrainGrass::BuildPatch(170, 2, 1.7f, 4)->Data().second, light.second);
}

TEST_F(Layers, FewerStonesAreTheLargestOfTheSameSet) {
    const auto all = ZoTerrainStones::BuildPatch(28, 1, 4), few = ZoTerrainStones::BuildPatch(14, 0, 4);
    ASSERT_EQ(all->Data().vertices.size(), 28u * 42);
    ASSERT_EQ(few->Data().vertices.size(), 14u * 18);
    for (std::size_t stone = 0; stone < 14; ++stone) {
        EXPECT_EQ(few->Data().second[stone * 18], all->Data().second[stone * 42]);
        EXPECT_GE(all->Data().second[stone * 42].z, all->Data().second[(stone + 1) * 42].z);
    }
    for (const Vec3& vertex : all->Data().vertices) EXPECT_GE(vertex.y, -0.3f);
    EXPECT_GT(few->Data().normals[0].y, 0.5f) << "faces look outwards";
}

TEST_F(Layers, FloorsOfALateRootComeTwoAFrame) {
    Deliver("ZoTerrainHD/test_floors.txt",
            "a stone\nb stone\nc roof\nd roof\ne timber\nkept -\nowned stone\n#f stone");
    EXPECT_FALSE(ZoTerrainFloors::Create("test", Thing("Ground", nullptr)))
        << "nothing is there, nothing will come";
    auto floors = ZoTerrainFloors::Create("test", StreamedGround(), {"owned"});
    floors->Apply(2);
    SceneObject& chunk = SceneObject::Make("Chunk");
    const auto shared = Named("a");
    shared->SetTiling("_BaseMap", {3, 4});
    MeshRenderer &first = Thing("", shared, &chunk), &twin = Thing("", shared, &chunk);
    for (const char* name : {"b", "c", "d", "e", "kept", "owned", "#f"}) Thing("", Named(name), &chunk);
    Thing("", nullptr, &chunk).SetMaterials({shared, shared});
    auto dressed = [&] {
        return std::ranges::count_if(chunk.AllBelow<Renderer>(),
                                     [](auto* renderer) { return renderer->Materials()[0]->runtime; });
    };
    floors->Collect(chunk);
    // A Tick takes two materials, not two renderers: a brings first and twin along with b, then
    // come c and d, then e. The kept one, the excluded owned, the commented #f and the renderer
    // with two slots stay as they are.
    for (int expected : {0, 3, 5, 6, 6}) {
        EXPECT_EQ(dressed(), expected);
        floors->Tick();
    }
    EXPECT_EQ(first.Materials(), twin.Materials());
    EXPECT_EQ(first.Materials()[0]->Vector("_BaseMap_ST"), Vec4(3, 4, 0, 0));
    floors = nullptr;
    EXPECT_EQ(dressed(), 0);

    EXPECT_TRUE(ZoTerrainFloors::Matches("tree_leaf*", "TREE_LEAF_01") &&
                ZoTerrainFloors::Matches("tree_leaf*", "tree_leaf"));
    // One b cannot be the end of the head and the start of the tail at once.
    EXPECT_FALSE(ZoTerrainFloors::Matches("tree_leaf*", "tree_lea") ||
                 ZoTerrainFloors::Matches("ab*ba", "aba"));
}

TEST_F(Layers, RocksOfALateRootAreDressedAtOnceAndKeepTheirCopies) {
    // A # in the first column makes the line a comment; the indented line is trimmed and names a
    // material that itself starts with #.
    Deliver("ZoTerrainHD/test_rocks.txt", "# cliff\r\n  # odd \r\n");
    const auto rocks = ZoTerrainRocks::Create("test", StreamedGround(), grid.get(), 256);
    const Ref<Texture> slices = TextureArray::White();
    rocks->Apply(slices, slices, nullptr, 256);
    MeshRenderer& rock = Thing("", Named("# odd"));
    Thing("", Named("# cliff"), &rock.Owner());
    rocks->Collect(rock.Owner());
    EXPECT_EQ(rocks->Count(), 1u);
    const auto copy = Shown("# odd (Rock HD)");
    ASSERT_TRUE(copy);
    // Without the second texture array the original comes back, but the copy is kept for the next
    // Apply.
    rocks->Apply(slices, nullptr, nullptr, 256);
    EXPECT_TRUE(Shown("# odd"));
    rocks->Apply(slices, slices, nullptr, 256);
    EXPECT_EQ(rock.Materials()[0], copy);
}
