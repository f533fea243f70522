/*
 * Checks how WorldGround finds the height under a point and where it puts somebody whom the server
 * has placed. The tests build square floors as mesh colliders: below a terrain marker they are
 * terrain, registered as overlays they come first, and alone they are structures.
 */
#include "world/terrain/ground.h"

#include "actors/network_target.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/physics.h"
#include "tests/engine/scene/scene_rig.h"
#include "world/terrain/terrain_marker.h"

using namespace ZoMobile;

namespace {

class Ground : public SceneTest {
protected:
    // The square runs from the corner (x0, z0) towards +x and +z. Without a parent it is not part
    // of the terrain.
    static SceneObject& Floor(float x0, float z0, float size, float y, SceneObject* below) {
        SceneObject& floor = SceneObject::Make("Floor", below);
        floor.Add<MeshCollider>().SetMesh(CollisionMesh::Make(
            {{x0, y, z0}, {x0, y, z0 + size}, {x0 + size, y, z0 + size}, {x0 + size, y, z0}},
            {0, 1, 2, 0, 2, 3}));
        return floor;
    }
    static float HeightAt(float x, float z) {
        float height = -1;
        // NAN stands for no ground. It equals nothing, so an EXPECT_EQ on a missing height fails
        // whatever number it expects.
        return WorldGround::TryGetHeight(x, z, height) ? height : NAN;
    }
    static SceneObject& Terrain() {
        SceneObject& terrain = SceneObject::Make("Ground_Test");
        terrain.Add<WorldTerrainMarker>();
        return terrain;
    }
};

}  // namespace

TEST_F(Ground, FindsTheTerrainAcrossItsCells) {
    // Asking before there is a terrain checks that a miss is not remembered.
    EXPECT_TRUE(std::isnan(HeightAt(0, 0)));
    SceneObject& terrain = Terrain();
    Floor(-64, -64, 128, 10, &terrain);
    EXPECT_EQ(HeightAt(0, 0), 10) << "a new terrain is found at once";
    EXPECT_EQ(HeightAt(-0.5f, 63.9f), 10);
    EXPECT_TRUE(std::isnan(HeightAt(70, 0)));

    Floor(-64, -64, 128, 20, &terrain);
    EXPECT_EQ(HeightAt(0, 0), 10) << "the first in the tree counts, not the highest";
    terrain.Children()[0]->SetActive(false);
    EXPECT_EQ(HeightAt(0, 0), 20);
    terrain.Destroy();
    EXPECT_TRUE(std::isnan(HeightAt(0, 0)));
}

TEST_F(Ground, OverlaysCountBeforeTheTerrain) {
    Floor(0, 0, 64, 5, &Terrain());
    SceneObject &bridge = Floor(0, 0, 10, 8, nullptr), &newer = Floor(0, 0, 10, 7, nullptr);
    WorldGround::AddOverlay(*bridge.Get<Collider>());
    WorldGround::AddOverlay(*newer.Get<Collider>());
    // The overlay added last wins, although the other is higher; when it is destroyed, the earlier
    // one counts again.
    EXPECT_EQ(HeightAt(5, 5), 7);
    newer.Destroy();
    EXPECT_EQ(HeightAt(5, 5), 8);
    EXPECT_EQ(HeightAt(11, 5), 5);
}

TEST_F(Ground, StructuresNearTheServersHeightCarry) {
    Floor(0, 0, 64, 10, &Terrain());
    Floor(0, 0, 64, 14, nullptr);
    // The terrain is at 10 and the structure at 14. A server height of 13.4 is 0.6 below the
    // structure and is lifted onto it, while 13.2 is 0.8 below and goes to the terrain. 31 is too
    // far above for the structure, so the terrain takes it.
    struct {
        float server, placed;
    } cases[] = {{10, 10.03f},    {10.5f, 10.03f}, {13.4f, 14.03f},
                 {13.2f, 10.03f}, {14.2f, 14.03f}, {31, 10.03f}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(WorldGround::PlaceOnTerrain({5, c.server, 5}).y, c.placed) << c.server;
    EXPECT_EQ(WorldGround::PlaceOnTerrain({100, 3, 5}), Vec3(100, 3, 5)) << "no ground, no change";
}

TEST_F(Ground, NobodyStandsOnSomebodyElse) {
    Floor(0, 0, 64, 10, &Terrain());
    Floor(0, 0, 64, 14, nullptr);
    SceneObject& monster = SceneObject::Make("Monster");
    monster.Add<NetworkTarget>();
    SceneObject& back = SceneObject::Make("Back", &monster);
    back.SetPosition({5, 14.4f, 5});
    back.Add<BoxCollider>();
    SceneObject& player = SceneObject::Make("Player");
    player.SetPosition({5, 13.7f, 5});
    player.Add<CharacterController>();
    // The monster's box lies nearer to the asked height than the floor at 14, and the player's
    // controller is close too. Both have to be passed over.
    EXPECT_FLOAT_EQ(WorldGround::PlaceOnTerrain({5, 14.9f, 5}).y, 14.03f);
}

TEST_F(Ground, EachWorldHasItsOwn) {
    auto worldWith = [](const char* name, float y) {
        Scene& scene = Scenes::Create(name);
        World::Scope scope(scene.InWorld());
        Floor(0, 0, 64, y, &Terrain());
        return &scene.InWorld();
    };
    World *a = worldWith("World_A", 1), *b = worldWith("World_B", 2);
    // Returning to the first world shows that a height or terrain kept from the second is not used
    // for it.
    for (World* world : {a, b, a}) {
        World::Scope scope(*world);
        EXPECT_EQ(HeightAt(5, 5), world == a ? 1 : 2);
    }
}
