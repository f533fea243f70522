/*
 * Tests the terrain as a whole: which layers a tier shows, what switching, damaged content and
 * leaving do to a zone, and how map names, configuration and height grid are read. The zone tests
 * set options through Choose and then look at material names, the state or the draw list rather
 * than at pixels. The last tests feed text or small meshes to the readers directly and pin down
 * which input is taken, limited or refused.
 */
#include <glm/geometric.hpp>

#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/pictures.h"
#include "engine/physics/collider.h"
#include "quality/player_focus.h"
#include "tests/world/terrain/terrain_rig.h"
#include "world/terrain/terrain_marker.h"

using namespace ZoMobile;
using testing::Each, testing::ElementsAre, testing::FieldsAre, testing::IsEmpty;

namespace {

using Tiers = TerrainTest;
constexpr auto Ground = "ZO Terrain HD (runtime)", Grass = "ZO Terrain Grass (runtime)",
               Stones = "ZO Terrain Stones (runtime)";

// Inactive ones count too, so that leftovers which are merely switched off show up.
std::size_t ComponentCount() { return World::Current().FindAll<Component>(Among::All).size(); }

}  // namespace

TEST_F(Tiers, EachShowsItsLayersAndGoingBackRestoresTheScene) {
    Enter("World_Havelmere_Mobile");
    Light& sun = *World::Current().Part<Surroundings>().sun;
    sun.Owner().SetRotation(FromEuler({20, 10, 0}));
    auto shown = [] {
        std::string all;
        for (auto [word, name] : {std::pair("classic ", "ground"),
                                  {"ground ", Ground},
                                  {"grass ", Grass},
                                  {"stones ", Stones},
                                  {"floors ", "stone (Floor HD)"},
                                  {"water ", "water (Water HD)"},
                                  {"leaves ", "blades (Leaf HD)"},
                                  {"rocks ", "rock (Rock HD)"}})
            if (Shown(name)) all += word;
        return all;
    };
    EXPECT_EQ(shown(), "classic ");
    EXPECT_TRUE(State()->HasTrees());

    Choose(1, 2);
    EXPECT_EQ(shown(), "ground grass stones floors water ");
    EXPECT_EQ(Shown(Ground)->Picture("_Layers")->name, "ZoTerrainHD/ground_lit");
    EXPECT_EQ(Shown("stone (Floor HD)")->Look().name, "World/Built");
    EXPECT_FLOAT_EQ(Shown(Ground)->Number("_GrassDarken"), 0.95f);
    EXPECT_FALSE(sun.castsShadows);
    // Kept across the switch: the keyword is later found on this same material, so the higher tier
    // changes the existing copy instead of making another.
    const auto water = Shown("water (Water HD)");

    Choose(2, 3);
    EXPECT_EQ(shown(), "ground grass stones floors water leaves rocks ");
    EXPECT_EQ(Shown("stone (Floor HD)")->Look().name, "ZoMobile/FloorHD");
    EXPECT_TRUE(Shown(Ground)->Keyword("_ZOHD_HIGH") && Shown(Grass)->Keyword("_ZOHD_HIGH") &&
                water->Keyword("_ZOWATER_HIGH"));
    EXPECT_FLOAT_EQ(Shown(Ground)->Number("_GrassFar"), 1.195f);
    EXPECT_TRUE(sun.castsShadows);
    EXPECT_NEAR(ToEuler(sun.Owner().Rotation()).y, 203, 0.01f);

    Choose(2, 0, [](auto& options) { options.shadows = false; });
    EXPECT_EQ(shown(), "ground stones floors water leaves rocks ");
    EXPECT_EQ(Shown(Ground)->Vector("_GrassFade"), Vec4(0, 0, 1000000, 0));
    EXPECT_EQ(Shown(Ground)->Number("_LightMapStrength"), 1);
    EXPECT_FALSE(sun.castsShadows || Shown(Stones)->Keyword("_ZOHD_HIGH"));
    EXPECT_NEAR(ToEuler(sun.Owner().Rotation()).y, 10, 0.01f);

    Choose(0, 3);
    EXPECT_EQ(shown(), "classic ");
    Choose(2, 3);
    World::Current().Find<ZoTerrainHd>()->SetEnabled(false);
    EXPECT_EQ(shown(), "classic ");
    EXPECT_FALSE(sun.castsShadows);
}

TEST_F(Tiers, GoingUpAndDownPilesNothingUp) {
    Enter();
    State()->TickTrees(Vec3(0), true);
    std::vector<std::size_t> counts;
    for (int round = 0; round < 3; ++round) {
        Choose(2, 3);
        Frame();
        const std::vector made{Shown(Grass), Shown(Stones), Shown("stone (Floor HD)"),
                               Shown("water (Water HD)")};
        const Ref<Mesh> patch = World::Current().Find<InstancedRenderer>()->mesh;
        for (int tier : {1, 2, 0}) Choose(tier, 1);
        Frame();
        // The test's own `made` and `patch` must be the last to hold these; a layer that still
        // kept one would fail here.
        for (const auto& material : made) EXPECT_TRUE(material.Alone());
        EXPECT_TRUE(patch.Alone());
        counts.push_back(ComponentCount());
    }
    EXPECT_THAT(counts, Each(counts[0]));
}

TEST_F(Tiers, AWorldIsSwitchedOffRootByRoot) {
    Choose(2, 3);
    Enter();
    Log::Capture log;
    for (SceneObject* root : std::vector(scene->Roots().begin(), scene->Roots().end()))
        root->SetActive(false);
    Frame();
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(Tiers, GrassGrowsAroundThePlayerOfTheClientInFrontOnly) {
    Choose(2, 3);
    Enter();
    SceneObject& self = SceneObject::Make("Self");
    self.SetPosition({160, 5, 80});
    PlayerFocus::Of(World::Current()).self = &self;
    Look({160, 9, 70}, 0, 15);
    auto patches = [](const Camera& viewer) {
        DrawList list;
        list.Build(viewer);
        int count = 0;
        for (std::size_t i = 0; i < list.Size(); ++i) count += list[i].material->name == Grass;
        return count;
    };
    Frame();
    EXPECT_GT(patches(*camera), 50);
    EXPECT_EQ(Shown(Grass)->Vector("_Bender"), Vec4(160, 5, 80, 0.9f));
    EXPECT_EQ(Shown(Ground)->Vector("_GrassFade").z, 39);
    // As a child of the main camera it sees the same view, so it is the camera itself and not its
    // place that decides.
    EXPECT_EQ(patches(SceneObject::Make("Other", &camera->Owner()).Add<Camera>()), 0);
    World::Current().SetShown(false);
    Frame();
    EXPECT_EQ(patches(*camera), 0);
}

TEST_F(Tiers, TheZoneIsShownWithoutWhatIsBroken) {
    Deliver("ZoTerrainHD/arena_grass.bytes", "too short");
    Deliver("ZoTerrainHD/arena_tiles_n.slices.png", WritePng(2, 3, Bytes(24)));
    // Broken bytes, an empty line, a bare #, a name without a kind and a kind that does not exist:
    // none of these lines dresses a floor.
    Deliver("ZoTerrainHD/arena_floors.txt", "\xff\xfe\n\n#\nstone\nroof nowhere");
    Choose(1, 3);
    Enter();
    EXPECT_TRUE(Shown(Ground) && Shown(Stones) && Shown("stone") && Shown("roof"));
    EXPECT_FALSE(Shown(Grass));
    Log::Capture log;
    // The lower tier gets by with these files, the high one does not; the state then falls to tier
    // 0 instead of returning to 1.
    Choose(2, 3);
    EXPECT_TRUE(log.Has("ZO_TERRAIN_HD eksik doku (yüksek): katman=True karo=True hücre=True"));
    EXPECT_EQ(State()->Tier(), 0);
    EXPECT_TRUE(Shown("ground") && !Shown(Stones));
}

TEST_F(Tiers, AMapWithoutASplatHasOnlyItsFloors) {
    Deliver("ZoTerrainHD/arena_splat.png", "no picture");
    Choose(2, 3);
    Enter();
    // Floors need no splat, so they are replaced even though ground and water stay classic.
    EXPECT_TRUE(Shown("ground") && Shown("water") && Shown("stone (Floor HD)"));
    EXPECT_FALSE(State()->HasScatter() || State()->HasTrees());
}

TEST_F(Tiers, MapsAreNamedAfterTheirRootOrScene) {
    // A Ground_ root gives its last part, a World_ scene the first part after the prefix, both in
    // lower case. Main or an empty rest leaves it to the scene. In World__X the underscore right
    // after the prefix does not end the name. The root Land gets no key although its scene has the
    // prefix.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"World_Dorvak_Zone1", "Ground_Main", "dorvak"},
        {"World_Havelmere", "Ground_Main", "havelmere"},
        {"World__X", "Ground_", "_x"},
        {"Any", "Ground_Farholt_Grestan", "grestan"},
        {"Other", "Ground_Main", "none"},
        {"World_Land", "Land", "none"}};
    for (const auto& [sceneName, rootName, key] : cases) {
        EnterEmpty(sceneName);
        SceneObject& root = SceneObject::Make(rootName);
        EXPECT_FALSE(ZoTerrainHdState::MapKey(root));
        root.Add<WorldTerrainMarker>();
        EXPECT_EQ(ZoTerrainHdState::MapKey(root).value_or("none"), key);
    }
}

TEST_F(Tiers, TheConfigurationTakesOnlyWholeLines) {
    const auto file = Text(
        "layers snow\r\nlayers a b\nlightmap 7\nlight 3 3 3\n light\t2 0.1 9 x\ntint7 0 0 0\ntint4 1 0 "
        "0\ntint1 0 1 0\n"
        "tint2 0 x 0\nwater spec 0.5\nwater wind 1 2 3\nwater deep 0 x 1 0 9");
    const auto read = TerrainConfiguration::Read(file.Get());
    EXPECT_EQ(read.layerSet, "snow");
    EXPECT_EQ(read.lightMapHigh, 1);
    // 0.1 is raised to 0.25 and 9 lowered to 4; the x leaves the fourth value at 1, as does the
    // missing fifth.
    EXPECT_THAT(read.light, ElementsAre(2, 0.25f, 4, 1, 1));
    // tint4 colors the grass and leaves its 0.8 alone; tint1 is the second layer. The tint2 line
    // has an x among its numbers and is dropped whole.
    EXPECT_EQ(read.grassTint, Vec4(1, 0, 0, 0.8f));
    EXPECT_THAT(read.layerTints, ElementsAre(Vec4(1), Vec4(0, 1, 0, 1), Vec4(1), Vec4(1)));
    const auto water = ZoTerrainWater::Profile("dorvak", file.Get());
    EXPECT_EQ(water.spec, 0.5f);
    // Three values are too few for wind, so its four defaults stay. For deep the x is passed over,
    // and 0, 1 and 0 are the first three numbers.
    EXPECT_EQ(water.wind, Vec4(-0.5f, 0.87f, 1.15f, 1.1f));
    EXPECT_EQ(water.deep, Vec3(0, 1, 0));
}

TEST_F(Tiers, TheGridNeedsAVertexAtEveryPoint) {
    EnterEmpty();
    std::vector<Ref<MeshRenderer>> grounds;
    for (Vec3 place : {Vec3(108, 3, -8), Vec3(100, 1, -8)}) {
        grounds.emplace_back(&Thing("Half", nullptr));
        grounds.back()->mesh = Mesh::Make(Cells(2, 4, 4));
        grounds.back()->Owner().SetPosition(place);
    }
    const auto grid = ZoTerrainGrid::Build(grounds, 4, 16);
    ASSERT_TRUE(grid);
    EXPECT_EQ(grid->Corner, Vec3(100, 0, -8));
    // The first row has vertices at x 100 to 116. Both halves have one at 108, and the 1 there
    // comes from the half that is lower and listed last.
    EXPECT_THAT(std::vector(grid->Heights.begin(), grid->Heights.begin() + 5), ElementsAre(1, 1, 1, 3, 3));
    // Five points 4 m apart give a scale of 1 / 20 = 0.05 and an offset of half a texel, 0.5 / 5 =
    // 0.1. So x 104 becomes 0.3, the middle of the second texel.
    EXPECT_EQ(grid->HeightRect(16), Vec4(100, -8, 0.05f, 0.1f));
    EXPECT_FALSE(ZoTerrainGrid::Build(grounds, 4, 32)) << "half of the map has no ground";
    // A cell would still be 4 m wide, but the grid would need about 4 * 10^18 points.
    EXPECT_FALSE(ZoTerrainGrid::Build(grounds, 2'000'000'000, 8e9f));
    // Moves vertices up to 0.16 m off the raster of 4 m, too far to count as its points.
    grounds[0]->Owner().SetLocalScale(Vec3(1.01f));
    EXPECT_FALSE(ZoTerrainGrid::Build(grounds, 4, 16));
}
