/*
 * Loads whole zones and holds them to a drawing budget and to places the game relies on. Enter
 * comes first in each test: it loads the scene and makes its world the current one, which the
 * later questions about ground, rays and tags depend on. Tour then puts the camera at one view
 * after another and compares what Look counts with the limits. Heights and rays are checked last,
 * without the camera.
 */
#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "tests/engine/draw/screen.h"
#include "tests/engine/scene/scene_rig.h"
#include "tests/folders.h"
#include "world/register.h"
#include "world/terrain/ground.h"

using namespace ZoMobile;

namespace {

/// The zones that come with the client, as players see them. With ZO_PICTURES set to a folder, they can be
/// looked at there.
class Zones : public SceneTest {
protected:
    Zones() {
        Drawing::Register();
        RegisterPhysics();
        RegisterWorld();
        Drawing::Start();
        AssetStore::Mount(Tests::Assets());
    }
    ~Zones() override {
        FrameLoop::Reset();
        AssetStore::Reset();
    }

    void Enter(const std::string& name) {
        Log::Capture log;
        scene_ = &Scenes::Load(name);
        // The capture starts before the load, so anything the scene reports while loading fails
        // the test.
        EXPECT_THAT(log.Lines(), testing::IsEmpty());
        // Keeps the scene's world current until the fixture goes.
        inside_.emplace(scene_->InWorld());
        camera = Camera::Main();
        ASSERT_TRUE(camera);
    }

    struct Cost {
        std::size_t calls = 0, triangles = 0;
    };
    struct View {
        const char* name;
        Vec3 from;  ///< above the ground
        float yaw, pitch;
    };
    void Tour(std::initializer_list<View> views) {
        Frame();
        camera->farthest = 175;
        for (const View& view : views) {
            const Cost cost = Look(view.name, view.from, view.yaw, view.pitch);
            EXPECT_LT(cost.calls, 500u) << view.name;
            EXPECT_LT(cost.triangles, 300'000u) << view.name;
        }
    }
    // Without ground this gives NAN, which is near no number, so EXPECT_NEAR fails instead of
    // comparing with a height of 0.
    static float HeightAt(float x, float z) {
        float height = 0;
        return WorldGround::TryGetHeight(x, z, height) ? height : NAN;
    }

    // The second number of the Vec2 is the world's z, as on a map.
    static Vec3 Chest(Vec2 at) { return {at.x, HeightAt(at.x, at.y) + 1.2f, at.y}; }

    /// Draws what somebody sees there, above the ground, and counts it.
    Cost Look(const std::string& picture, Vec3 from, float yaw, float pitch) {
        float ground = 0;
        WorldGround::TryGetHeight(from.x, from.z, ground);
        camera->Owner().SetPosition({from.x, ground + from.y, from.z});
        camera->Owner().SetRotation(FromEuler({pitch, yaw, 0}));
        // Only a picture needs a frame. The count below comes from a list built straight from the
        // camera, so the budget is checked with or without the folder.
        if (std::getenv("ZO_PICTURES")) {
            Graphics::Clear();
            Frame();
            screen.Save(picture);
        }
        DrawList list;
        list.Build(*camera);
        // Sets the calls alone; the triangles start at 0 and gain a third of each part's indices.
        Cost cost{list.Size()};
        for (std::size_t i = 0; i < list.Size(); ++i) cost.triangles += list[i].part.indexCount / 3;
        return cost;
    }

    TestScreen screen{1280, 720};
    Ref<Camera> camera;

private:
    Ref<Scene> scene_;
    std::optional<World::Scope> inside_;
};

}  // namespace

TEST_F(Zones, TheTownIsWithinAPhonesMeans) {
    Enter("World_Havelmere_Mobile");
    Tour({{"town start", {817.5f, 3.2f, 484}, 0, 3},
          {"town square", {822, 1.7f, 512}, 340, 0},
          {"town market", {808, 1.7f, 492}, 320, 2},
          {"town castle", {817.5f, 2.5f, 556}, 0, -12},
          {"town harbour", {905, 2.2f, 492}, 80, 4},
          {"town south gate", {814, 2.2f, 405}, 4, 0},
          {"town road", {818, 2.2f, 350}, 345, 2},
          {"town arena", {752, 3, 462}, 250, 4},
          {"town west row", {781, 1.8f, 500}, 300, -2},
          {"town from above", {817, 90, 420}, 0, 38},
          {"town from the hill", {850, 12, 690}, 190, 12},
          {"town woods", {655, 2, 470}, 60, 2},
          {"town into the sun", {830, 2.2f, 560}, 232, -2}});
    // What the rest of the game expects there.
    EXPECT_NEAR(HeightAt(797.7f, 526.9f), 4.85f, 0.15f) << "the gates";
    EXPECT_NEAR(HeightAt(790, 561), 4.74f, 0.02f) << "the statues";
    EXPECT_TRUE(World::Current().FindTagged("Player"));
    // From the fields through the gate to the fountain, and on to the castle and the harbour.
    const Vec2 walks[][2] = {{{816, 420}, {816, 535}}, {{812, 555}, {817.5f, 584}}, {{850, 503}, {915, 498}}};
    for (const auto& [from, to] : walks) {
        // The ray is as long as the walk, so what stands behind its end doesn't count. The first
        // one covers 115 on the map, from z 420 to 535.
        const Vec3 way = Chest(to) - Chest(from);
        const RayHit hit = Physics::Here().Raycast({Chest(from), glm::normalize(way)}, glm::length(way));
        EXPECT_FALSE(hit) << hit.Object().Name() << " stands at " << hit.point.x << ", " << hit.point.z;
    }
    EXPECT_TRUE(Physics::Here().Blocked(Chest({817.5f, 500}), Chest({740, 540})))
        << "houses stand in the way";
    // Blocked is content with any obstacle; here at least one hit on the same line must be a mesh
    // whose object's name starts with Collision_. RaycastAll fills only the first count places, so
    // the search has to stop there.
    std::array<RayHit, 64> hits;
    const Vec3 from = Chest({817.5f, 500}), way = Chest({740, 540}) - from;
    const auto count = Physics::Here().RaycastAll({from, glm::normalize(way)}, glm::length(way), hits);
    EXPECT_TRUE(std::any_of(hits.begin(), hits.begin() + std::ptrdiff_t(count), [](const RayHit& hit) {
        return hit.Object().Name().starts_with("Collision_") && kinds::IsA<MeshCollider>(*hit.collider);
    })) << "and hide what is behind";
}

TEST_F(Zones, TheArenaIsWithinAPhonesMeans) {
    Enter("World_Arena_Zone48");
    Tour({{"arena start", {120, 3, 97}, 0, 3},
          {"arena middle", {112, 1.8f, 118}, 60, -2},
          {"arena from above", {120, 50, 60}, 0, 35},
          {"arena lake", {124, 2, 66}, 190, 3},
          {"arena houses", {140, 2, 124}, 95, -1}});
    EXPECT_NEAR(HeightAt(120, 120), 5, 0.05f);
}
