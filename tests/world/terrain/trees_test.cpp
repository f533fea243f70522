/*
 * Checks the binary tree files and the terrain trees that take the place of plain renderers.
 * FileOf writes such a file from an Entry whose defaults are valid, so a test can break one field
 * and expect a refusal. The fixture sets one plain tree in a grove; its tests deliver the files
 * first, then Create hands over the configuration, and Tick builds the chunks and picks their
 * level. LevelAt reads that level back as the number of materials on the built renderer.
 */
#include "tests/world/terrain/terrain_rig.h"
#include "world/terrain/trees/tree_file.h"

using namespace ZoMobile;
using testing::Each, testing::ElementsAre, testing::FieldsAre, testing::IsEmpty;

namespace {

struct Entry {
    std::int32_t vertices = 3;
    // Indices in each of the three parts; together they must come to the six that FileOf writes.
    std::array<std::int32_t, 3> counts{3, 0, 3};
    std::int32_t vertexShift = 0, indexShift = 0;
    std::uint16_t lastIndex = 2;
    float height = 0;
};

/// So many equal entries of leaves at (48, 0, 80), which share three vertices and six indices.
Bytes FileOf(const Entry& entry, std::uint16_t count = 1) {
    ByteWriter out;
    out.Append(AsBytes("ZOTR"))
        .Put<std::uint16_t>(1)
        .Put<std::uint16_t>(0)
        .Put(count)
        .Put<std::uint16_t>(16)
        .Put<std::uint32_t>(0);
    // The header takes 16 bytes and each entry 80, so with one entry the vertices start at 96 and
    // the indices at 96 + 96 = 192. Both offsets count from the start of the file.
    const std::int32_t data = 16 + 80 * count;
    for (int i = 0; i < count; ++i) {
        out.Append(Bytes{0, 3, 5, 0});
        for (float number : {46, 0, 78, 52, 10, 84, 48, 0, 80, 48, 0, 80}) out.Put(number);
        out.Put(entry.height)
            .Put(entry.vertices)
            .Put(entry.counts[0])
            .Put(entry.counts[1])
            .Put(entry.counts[2]);
        out.Put(data + entry.vertexShift).Put(data + 96 + entry.indexShift);
    }
    out.Append(Bytes(96));
    for (std::uint16_t index : {0, 1, 2, 0, 1}) out.Put(index);
    return out.Put(entry.lastIndex).Release();
}

class Trees : public TerrainTest {
protected:
    Trees() {
        EnterEmpty();
        grove = &SceneObject::Make("Grove");
        grove->SetPosition({500, 0, 0});
        plain = &Thing("oak_12_7", Named("Leaf (Instance)"), grove.Get());
    }
    bool Create(const std::string& more = "") {
        AssetStore::ReleaseUnused();
        Deliver("ZoTrees/test_trees.txt", "atlas atlas\nmaterials Bark\nmaterials Leaf\n" + more);
        // The old trees must go before new ones are made: the next line alone would destroy them
        // afterwards, and their end gives the plain renderers back.
        trees = nullptr;
        trees = ZoTerrainTrees::Create("test", *plain);
        if (trees) trees->Apply();
        return trees != nullptr;
    }
    // The chunk must be there after this tick, as its renderer is used without a check. One tick
    // with true is enough for that, where false takes two.
    std::size_t LevelAt(float distance) {
        trees->Tick({48 + distance, 0, 80}, true);
        const auto& renderer = *grove->FindBelow("ZoTrees_3_5_leaf")->Get<MeshRenderer>();
        return renderer.Running() ? renderer.Materials().size() : 0;
    }

    Ref<SceneObject> grove;
    Ref<MeshRenderer> plain;
    std::unique_ptr<ZoTerrainTrees> trees;
};

}  // namespace

TEST(TreeFile, DamagedEntriesAreSkipped) {
    const auto cell = TreeFile::Read(FileOf({}), 0);
    ASSERT_TRUE(cell);
    EXPECT_EQ(cell->origin, Vec3(48, 0, 80));
    EXPECT_EQ(cell->mesh->Box().center, Vec3(1, 5, 1));
    EXPECT_THAT(cell->mesh->Packed()->parts, ElementsAre(FieldsAre(0, 3), FieldsAre(3, 0), FieldsAre(3, 3)));
    // Some of these would pass in 32 bits: 0x8000003 vertices of 32 bytes wrap to 96, and twice
    // INT32_MAX plus 8 wraps to 6. The counts 9 and -3 also add up to 6, so the sum alone proves
    // nothing. A vertex shift of -97 leads to offset -1, and index 3 has no vertex among 0 to 2.
    const Entry damaged[] = {{.vertices = 0},         {.vertices = 4},
                             {.vertices = 0x8000003}, {.counts{0, 0, 0}},
                             {.counts{9, -3, 0}},     {.counts{INT32_MAX, INT32_MAX, 8}},
                             {.vertexShift = -97},    {.vertexShift = INT32_MAX - 96},
                             {.indexShift = 1},       {.lastIndex = 3}};
    for (const Entry& entry : damaged) EXPECT_FALSE(TreeFile::Read(FileOf(entry), 0)) << &entry - damaged;
}

TEST(TreeFile, OpensWithAWholeTableOnly) {
    Bytes file = FileOf({}, 2);
    file.resize(16 + 2 * 80);
    EXPECT_EQ(TreeFile::Open(file), 2);
    for (std::size_t size : {0, 15, 175}) EXPECT_FALSE(TreeFile::Open(ByteSpan(file).first(size)));
    for (auto [at, value] : {std::pair(0, 'z'), {4, 2}, {8, 0}}) {
        Bytes other = file;
        other[at] = value;
        EXPECT_FALSE(TreeFile::Open(other)) << at;
    }
}

TEST(TreeFile, EntriesCannotMultiplyItsSize) {
    // A thousand vertices take 32000 bytes, which entries may share. Four entries claim 128000
    // from a file of 40000 and pass; forty claim 1280000 and don't.
    auto sharing = [](std::uint16_t count) {
        Bytes file = FileOf({.vertices = 1000}, count);
        file.resize(40000);
        return TreeFile::Open(file);
    };
    EXPECT_EQ(sharing(4), 4);
    EXPECT_FALSE(sharing(40));
}

TEST_F(Trees, PlainOnesStayUntilTheirChunkIsBuilt) {
    Deliver("ZoTrees/test_trees_12_7.bytes", FileOf({}, 13));
    Deliver("ZoTrees/test_trees_1_3.bytes", FileOf({}));
    Deliver("ZoTrees/test_trees_13_0.bytes", FileOf({}));
    Deliver("ZoTrees/test_trees_2_2.bytes", "ZOTR");
    std::vector<MeshRenderer*> others{&Thing("oak_1_3", Named("Wall"), grove.Get())};
    for (const char* name : {"oak_12_64", "oak_-1_3", "oak_2_2", "oak_3_3"})
        others.push_back(&Thing(name, Named("Leaf"), grove.Get()));
    ASSERT_TRUE(Create());
    trees->Tick(Vec3(0), false);
    EXPECT_TRUE(plain->Enabled());
    trees->Tick(Vec3(0), false);
    EXPECT_FALSE(plain->Enabled());
    EXPECT_THAT(others, Each(testing::Property(&Component::Enabled, true)));
    EXPECT_EQ(grove->FindBelow("ZoTrees_3_5_leaf")->Position(), Vec3(48, 0, 80));
    Look({48, 2, 0}, 0, 0);
    // The last tick was about 93 away from the trees, hence level 2: one triangle and the empty
    // middle part, so each of the 13 entries costs one draw.
    EXPECT_EQ(trees->Stats(*camera), "ağaç: alt hücre 13 çizim 13 üçgen 13");
    trees = nullptr;
    EXPECT_TRUE(plain->Enabled());
    EXPECT_FALSE(grove->FindBelow("ZoTrees_12_7"));
}

TEST_F(Trees, FartherOnesDrawFewerParts) {
    Deliver("ZoTrees/test_trees_12_7.bytes", FileOf({}));
    // Seven numbers, or a word as the eighth, make no profile. The third line has eight numbers
    // and counts, so at low only two parts are left at 5.5.
    Create("profile high 1 1 1 1 1 1 1\nprofile high 1 1 1 1 1 1 1 x\nprofile low 1 2 3 0 0 0 0 0");
    for (auto [distance, level] : {std::pair(67.9f, 3u), {68, 2}, {113, 1}, {154, 1}, {154.1f, 0}})
        EXPECT_EQ(LevelAt(distance), level) << distance;
    Choose(0, 0, [](auto& options) { options.mapObjectHd = ZoDetail::Low; });
    trees->Apply();
    EXPECT_EQ(LevelAt(5.5f), 2u);
    Choose(0, 0, [](auto& options) { options.mapShowTrees = false; });
    trees->Apply();
    EXPECT_EQ(LevelAt(0), 0u);
    EXPECT_FALSE(plain->Enabled());

    Choose(0, 0);
    Deliver("ZoTrees/test_trees_12_7.bytes", FileOf({.height = 32}));
    Create();
    EXPECT_EQ(LevelAt(143), 3u);
    EXPECT_EQ(LevelAt(144), 2u);
}

TEST_F(Trees, AChunkGoesWithItsRootAndComesAgain) {
    Deliver("ZoTrees/test_trees_12_7.bytes", FileOf({}));
    Create();
    LevelAt(0);
    const Ref<Mesh> mesh = grove->FindBelow("ZoTrees_3_5_leaf")->Get<MeshRenderer>()->mesh;
    grove->Destroy();
    Frame();
    // The test's own reference must be the last one: the trees may not hold on to a mesh whose
    // root is gone.
    EXPECT_TRUE(mesh.Alone());
    grove = &SceneObject::Make("Grove");
    plain = &Thing("oak_12_7", Named("Leaf"), grove.Get());
    trees->Collect(*grove);
    EXPECT_EQ(LevelAt(0), 3u);
    EXPECT_FALSE(plain->Enabled());
}

TEST_F(Trees, NeedTheirConfigurationAndAtlas) {
    EXPECT_FALSE(Create("enabled 0"));
    EXPECT_TRUE(Create("enabled 0 0"));
    Log::Capture log;
    // This line comes after the atlas that Create names, and the later one wins.
    EXPECT_FALSE(Create("atlas nowhere"));
    EXPECT_TRUE(log.Has("ZO_TERRAIN_TREES eksik: shader=True doku=False"));
}
