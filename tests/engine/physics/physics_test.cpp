/*
 * Checks the engine's ray and sphere casts and its character controller against distances that can
 * be worked out by hand. The tests place colliders with Make or Sheet, ask the whole world through
 * Here or one collider directly, and compare the hit. They run no frame in between, so a query has
 * to see moves, scales, switches and destruction at once. The character tests add a walker to the
 * same fixture, drive it with Walk and look at where it ends.
 */
#include "engine/physics/physics.h"

#include "base/errors.h"
#include "engine/physics/character_controller.h"
#include "tests/engine/scene/scene_rig.h"

namespace ZoMobile {

namespace {
struct Colliders : SceneTest {
    template <class T>
    T& Make(Vec3 position) {
        SceneObject& object = SceneObject::Make("collider");
        object.SetPosition(position);
        return object.Add<T>();
    }
    /// A ground or a wall: two triangles between four corners.
    MeshCollider& Sheet(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        MeshCollider& sheet = Make<MeshCollider>({0, 0, 0});
        sheet.SetMesh(CollisionMesh::Make({a, b, c, d}, {0, 1, 2, 0, 2, 3}));
        return sheet;
    }
    MeshCollider& Ground() { return Sheet({-50, 0, -50}, {-50, 0, 50}, {50, 0, 50}, {50, 0, -50}); }
    Physics& Here() { return Physics::Here(); }
};

const Ray Ahead{{0, 0, 0}, {0, 0, 1}};
// x = z = 0.1 lies exactly on the seam of Ground's two triangles, where a ray could slip through
// if each left the shared edge to the other.
const Ray Down{{0.1f, 500, 0.1f}, {0, -1, 0}};
}  // namespace

TEST_F(Colliders, AreHitWhereTheyStandWithTheirScale) {
    BoxCollider& box = Make<BoxCollider>({0, 0, 10});
    RayHit hit = Here().Raycast(Ahead, 100);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.collider, &box);
    EXPECT_EQ(&hit.Object(), &box.Owner());
    EXPECT_FLOAT_EQ(hit.distance, 9.5f);
    EXPECT_EQ(hit.normal, Vec3(0, 0, -1));
    EXPECT_FALSE(Here().Raycast(Ahead, 9));

    // Mirroring must not turn the size negative: half of 4 is 2, so the face is at 10 - 2 = 8.
    box.Owner().SetLocalScale({1, 1, -4});
    EXPECT_FLOAT_EQ(Here().Raycast(Ahead, 100).distance, 8);
    SceneObject& parent = SceneObject::Make("parent");
    box.Owner().SetParent(&parent);
    parent.SetPosition({0, 0, 20});
    EXPECT_FLOAT_EQ(Here().Raycast(Ahead, 100).distance, 28) << "moved with its parent in the same frame";
    parent.SetPosition({0, 0, 30});
    // The box is asked before the world here, so it has to notice its parent's move by itself.
    EXPECT_FLOAT_EQ(box.Raycast(Ahead, 100).distance, 38);
    EXPECT_FLOAT_EQ(Here().Raycast(Ahead, 100).distance, 38);
    EXPECT_NEAR(box.WorldBounds().extents.z, 2, 1e-5);

    box.SetEnabled(false);
    EXPECT_FALSE(Here().Raycast(Ahead, 100) || box.Raycast(Ahead, 100));
    box.SetEnabled(true);
    parent.Destroy();
    EXPECT_FALSE(Here().Raycast(Ahead, 100));
}

TEST_F(Colliders, OfEachShapeAreHitExactlyAlsoFromFarAway) {
    SphereCollider& sphere = Make<SphereCollider>({0, 0, 0});
    CapsuleCollider& capsule = Make<CapsuleCollider>({10, 0, 0});
    CapsuleCollider& lying = Make<CapsuleCollider>({20, 0, 0});
    lying.Set({0, 0, 0}, 0.5f, 4, 2);
    Ground();
    // A distance of -1 means a miss, also for a ray that starts inside. The ray at y = 0.9 meets
    // the upright capsule's cap 0.4 above the cap's centre, so it ends at 9 - sqrt(0.25 - 0.16) =
    // 8.7.
    struct Case {
        Collider& collider;
        Ray ray;
        float distance;
    } cases[] = {
        {sphere, {{0, 500, 0}, {0, -1, 0}}, 499.5f},
        {sphere, {{0, 500, 0.51f}, {0, -1, 0}}, -1},
        {sphere, {{0, 0, 0}, {0, -1, 0}}, -1},
        {capsule, {{10, 500, 0}, {0, -1, 0}}, 499},
        {capsule, {{10, 0.2f, -500}, {0, 0, 1}}, 499.5f},
        {capsule, {{10, 0.9f, -9}, {0, 0, 1}}, 8.7f},
        {lying, {{20, 0, -9}, {0, 0, 1}}, 7},
        {lying, {{20, 9, 1.4f}, {0, -1, 0}}, 8.5f},
    };
    for (auto& test : cases) {
        RayHit hit = test.collider.Raycast(test.ray, 2000);
        EXPECT_NEAR(hit ? hit.distance : -1, test.distance, 0.001f);
    }
}

TEST_F(Colliders, OfTrianglesAreHitFromBothSidesAndOffTheirSeams) {
    MeshCollider& ground = Ground();
    EXPECT_FLOAT_EQ(ground.Raycast(Down, 2000).distance, 500);
    EXPECT_EQ(ground.Raycast(Down, 2000).normal, Vec3(0, 1, 0));
    EXPECT_EQ(ground.Raycast({{3, -7, 3}, {0, 1, 0}}, 2000).normal, Vec3(0, -1, 0));
    ground.Owner().SetLocalScale({-2, 1, 1});
    EXPECT_TRUE(ground.Raycast({{99, 5, 0}, {0, -1, 0}}, 10))
        << "scaled, mirrored, and on the diagonal's end";
    // Index 1 points past the single corner and is refused while the mesh is made.
    EXPECT_THROW(CollisionMesh::Make({{0, 0, 0}}, {0, 0, 1}), DataError);
    ground.SetMesh(CollisionMesh::Make({}, {}));
    EXPECT_FALSE(Here().Raycast(Down, 2000));
}

TEST_F(Colliders, AreChosenByLayerAndTriggerAndFillTheCallersBuffer) {
    BoxCollider& near = Make<BoxCollider>({0, 0, 5});
    BoxCollider& trigger = Make<BoxCollider>({0, 0, 2});
    BoxCollider& unseen = Make<BoxCollider>({0, 0, 3});
    BoxCollider& far = Make<BoxCollider>({0, 0, 10});
    trigger.SetTrigger(true);
    unseen.Owner().SetLayer(UnseenLayer);
    far.Owner().SetLayer(7);
    EXPECT_EQ(Here().Raycast(Ahead, 100).collider, &near);
    EXPECT_EQ(Here().Raycast(Ahead, 100, {.triggers = Triggers::Include}).collider, &trigger);
    EXPECT_EQ(Here().Raycast(Ahead, 100, {.layers = LayerBit(7)}).collider, &far);
    // The stretch begins at 6, behind near. The face of far at 9.5 lies before 20 but beyond 9.
    EXPECT_TRUE(Here().Blocked({0, 0, 6}, {0, 0, 20}));
    EXPECT_FALSE(Here().Blocked({0, 0, 6}, {0, 0, 9}));
    RayHit hits[8];
    EXPECT_EQ(Here().RaycastAll(Ahead, 100, hits), 2u);
    EXPECT_EQ(Here().RaycastAll(Ahead, 100, hits, {AllLayers, Triggers::Include}), 4u);
    EXPECT_EQ(Here().RaycastAll(Ahead, 100, {hits, 0}), 0u);
}

TEST_F(Colliders, LeaveTheNearestWhereThereIsNoRoomForAll) {
    // The centres run from 6 to 27 but are made out of order, so keeping the first three made
    // would fail. The nearest stand at 6, 9 and 12, and the last of their faces is at 11.5.
    for (const float away : {9, 4, 7, 2, 8, 5, 3, 6}) Make<BoxCollider>({0, 0, away * 3});
    const auto farthest = [](std::span<const RayHit> hits) {
        return std::ranges::max(hits, {}, &RayHit::distance).distance;
    };
    RayHit hits[3];
    EXPECT_EQ(Here().RaycastAll(Ahead, 100, hits), 3u);
    EXPECT_NEAR(farthest(hits), 11.5f, 0.01f);
    EXPECT_EQ(Here().SphereCastAll(Ahead, 0.2f, 100, hits), 3u);
    EXPECT_NEAR(farthest(hits), 11.3f, 0.01f);
}

TEST_F(Colliders, StopASphereBeforeTheyStopARay) {
    Make<BoxCollider>({0, 0, 10});
    Sheet({-5, -5, 20}, {-5, 5, 20}, {5, 5, 20}, {5, -5, 20});
    // The direction has length 2, yet distances come out in world units. The ray passes the box's
    // side by 0.9 - 0.5 = 0.4.
    const Ray beside{{0.9f, 0, 0}, {0, 0, 2}};
    EXPECT_NEAR(Here().Raycast(beside, 100).distance, 20, 0.01f);
    RayHit hit = Here().SphereCast(beside, 0.5f, 100);
    ASSERT_TRUE(hit);
    // The box's edge is 0.4 off the path, so the centre stops sqrt(0.25 - 0.16) = 0.3 before the
    // face: 9.5 - 0.3 = 9.2. A radius of 0.3 fits through the gap and reaches the sheet.
    EXPECT_NEAR(hit.distance, 9.2f, 0.02f);
    EXPECT_NEAR(Here().SphereCast(beside, 0.3f, 100).distance, 19.7f, 0.02f);
    RayHit hits[4];
    EXPECT_EQ(Here().SphereCastAll(beside, 0.5f, 100, hits), 2u);
}

TEST_F(Colliders, BelongToTheirWorld) {
    Scene& zone = Scenes::Create("World_Zone");
    BoxCollider& box = Make<BoxCollider>({0, 0, 10});
    EXPECT_FALSE(Physics::Of(zone.InWorld()).Raycast(Ahead, 100));
    Scenes::Move(box.Owner(), zone);
    EXPECT_TRUE(Physics::Of(zone.InWorld()).Raycast(Ahead, 100));
    EXPECT_FALSE(Here().Raycast(Ahead, 100));
}

// ---- Characters

namespace {
struct Characters : Colliders {
    // With its centre at 1 and a height of 2, the walker's feet are at the object's own position.
    Characters() { walker.Set({0, 1, 0}, 0.3f, 2); }
    /// Walks for a second at 5 m/s and falls as a body does.
    unsigned Walk(Vec3 direction, int frames = 60) {
        unsigned touched = 0;
        // The downward part is the same in each frame and keeps the walker on the ground; contacts
        // of single frames add up in touched.
        for (int i = 0; i < frames; ++i)
            touched |= walker.Move(direction * (5.0f / 60) + Vec3(0, -9.8f / 60, 0));
        return touched;
    }
    Vec3 Position() { return walker.Owner().Position(); }
    CharacterController& walker = Make<CharacterController>({0, 0.2f, 0});
};
}  // namespace

TEST_F(Characters, WalkOnTheGroundAndSlideAlongWalls) {
    Ground();
    EXPECT_EQ(Walk({1, 0, 0}), BelowContact);
    EXPECT_TRUE(walker.Grounded());
    EXPECT_NEAR(Position().x, 5, 0.05f);
    EXPECT_NEAR(Position().y, 0, 0.02f);
    Sheet({8, -1, -50}, {8, 5, -50}, {8, 5, 50}, {8, -1, 50});
    // The direction has length 1, so two seconds would cover 8 m in x and 6 m in z. The wall stops
    // x one radius short, at 8 - 0.3 = 7.7, while z gets its full 6.
    EXPECT_EQ(Walk({0.8f, 0, 0.6f}, 120), BelowContact | SideContact);
    EXPECT_NEAR(Position().x, 7.7f, 0.05f);
    EXPECT_NEAR(Position().z, 6, 0.1f) << "on along the wall";
    walker.Move({0, 0, 10000});
    EXPECT_LT(Position().z, 50) << "a move is limited, so that nothing is passed through";
}

TEST_F(Characters, ClimbSlopesAndStepsUpToTheirLimit) {
    struct Case {
        const char* what;
        float steep, step;
        bool passes;
    } cases[] = {{"gentle slope", 30, 0, true},
                 {"steep slope", 60, 0, false},
                 {"low step", 0, 0.25f, true},
                 {"high step", 0, 0.5f, false}};
    for (auto& test : cases) {
        SCOPED_TRACE(test.what);
        Collider& ground = Ground();
        float high = std::tan(glm::radians(test.steep)) * 20;
        Collider& slope = Sheet({2, 0, -50}, {2, 0, 50}, {22, high, 50}, {22, high, -50});
        BoxCollider& step = Make<BoxCollider>({12, 0, 0});
        // The box is centred at ground level, so twice the step's height puts its top at
        // test.step. It begins at x = 2, like the slope.
        step.Set({0, 0, 0}, {20, test.step * 2, 20});
        step.SetEnabled(test.step > 0);
        walker.SetEnabled(false);
        walker.Owner().SetPosition({0, 0.05f, 0});
        walker.SetEnabled(true);
        Walk({1, 0, 0});
        // A free walk ends near x = 5, a stopped one near the foot at 2. The height of 0.2 is
        // chosen below the low step's 0.25.
        EXPECT_EQ(Position().x > 4, test.passes) << Position().x;
        EXPECT_EQ(Position().y > 0.2f, test.passes) << Position().y;
        for (Collider* collider : {&ground, &slope, static_cast<Collider*>(&step)})
            collider->Owner().Destroy();
    }
}

}  // namespace ZoMobile
