/*
 * Builds a small tree of scene objects for each test and checks searching it, ordering siblings
 * and reading places after something above has changed, then the turns that places are built from.
 * No frame is stepped here, so whatever is expected must hold at once after a change.
 */
#include "engine/scene/scene_object.h"

#include "base/errors.h"
#include "scene_rig.h"

namespace ZoMobile {

namespace {
struct Shape {
    virtual ~Shape() = default;
};
struct Plain : Component {};
struct Round : Plain, Shape {};

struct Tree : SceneTest {
    SceneObject& root = SceneObject::Make("root");
    SceneObject& a = SceneObject::Make("a", &root);
    SceneObject& b = SceneObject::Make("b", &root);
    SceneObject& leaf = SceneObject::Make("leaf", &a);
};

// A NaN in any component fails too, since no comparison with it holds.
void ExpectNear(Vec3 value, Vec3 expected) {
    EXPECT_TRUE(glm::all(glm::lessThan(glm::abs(value - expected), Vec3(0.0001f))))
        << value.x << ", " << value.y << ", " << value.z << " is not " << expected.x << ", " << expected.y
        << ", " << expected.z;
}
}  // namespace

TEST_F(Tree, IsSearchedBySubtypeInterfaceNameAndTag) {
    Round& round = leaf.Add<Round>();
    EXPECT_EQ(root.GetBelow<Plain>(), &round);
    EXPECT_EQ(root.GetBelow<Shape>(), static_cast<Shape*>(&round));
    EXPECT_FALSE(leaf.HasExactly<Plain>());
    EXPECT_TRUE(leaf.HasExactly<Round>());
    EXPECT_EQ(leaf.GetAbove<Shape>(), static_cast<Shape*>(&round));
    EXPECT_EQ(root.Path("a/leaf"), &leaf);
    // b is a sibling of a and not its child, so the path breaks at the second step.
    EXPECT_EQ(root.Path("a/b"), nullptr);
    EXPECT_EQ(root.FindBelow("leaf"), &leaf);
    EXPECT_EQ(root.Child("leaf"), nullptr);

    World& world = World::Shared();
    EXPECT_EQ(world.Find<Shape>(), static_cast<Shape*>(&round));
    leaf.SetTag("Player");
    EXPECT_EQ(world.FindTagged("Player"), &leaf);
    a.SetActive(false);
    // The leaf itself was not switched off: an inactive object above it is enough to hide it.
    EXPECT_EQ(world.Find<Shape>(), nullptr);
    EXPECT_EQ(world.Find<Shape>(Among::All), static_cast<Shape*>(&round));
    EXPECT_EQ(world.FindTagged("Player"), nullptr);
    EXPECT_EQ(root.FindBelow("leaf", Among::Active), nullptr);
    Plain& second = b.Add<Plain>();
    EXPECT_EQ(world.Find<Plain>(), &second);
    b.Destroy();
    // b is gone from searches though no frame has passed, and the Round on the leaf is still
    // inactive.
    EXPECT_EQ(world.Find<Plain>(), nullptr);
    EXPECT_EQ(world.FindAll<Plain>(Among::All).size(), 1u);
}

TEST_F(Tree, KeepsTheOrderOfSiblings) {
    SceneObject& c = SceneObject::Make("c", &root);
    auto names = [&] {
        std::string all;
        for (SceneObject* child : root.Children()) all += child->Name();
        return all;
    };
    c.SetSiblingIndex(0);
    EXPECT_EQ(names(), "cab");
    c.SetSiblingIndex(-1);
    EXPECT_EQ(names(), "abc");
    a.SetSiblingIndex(1);
    EXPECT_EQ(names(), "bac");
    EXPECT_EQ(a.SiblingIndex(), 1);
    // The leaf is below a, so this would close a circle; the refusal must leave the order as it
    // was.
    EXPECT_THROW(a.SetParent(&leaf), ArgumentError);
    EXPECT_EQ(names(), "bac");
}

TEST_F(Tree, PlacesAreRightOnTheNextReadAfterAnyChange) {
    root.SetLocalPosition({10, 0, 0});
    a.SetLocalPosition({0, 0, 1});
    ExpectNear(leaf.Position(), {10, 0, 1});
    auto version = leaf.PlacementVersion();
    root.SetLocalRotation(FromEuler({0, 90, 0}));  // from above, z turns to x
    ExpectNear(leaf.Position(), {11, 0, 0});
    EXPECT_NE(leaf.PlacementVersion(), version);
    version = leaf.PlacementVersion();
    root.SetLocalScale({2, 2, 2});
    EXPECT_NE(leaf.PlacementVersion(), version);
    // The leaf's distance of 1 from root doubles: 10 + 2 = 12.
    ExpectNear(leaf.Position(), {12, 0, 0});
    leaf.SetPosition({5, 6, 7});
    ExpectNear(leaf.Position(), {5, 6, 7});

    // Without Keep::Local an object stays where it is in the world, so its own scale takes over
    // the 2 that came from root.
    leaf.SetParent(nullptr);
    ExpectNear(leaf.Position(), {5, 6, 7});
    ExpectNear(leaf.WorldScale(), {2, 2, 2});
    leaf.SetParent(&root, Keep::Local);
    ExpectNear(leaf.LocalPosition(), {5, 6, 7});
    ExpectNear(leaf.LocalScale(), {2, 2, 2});
}

TEST_F(Tree, MirroredObjectsKeepTheirTurnAndScale) {
    root.SetLocalScale({-2, 1, 1});
    root.SetLocalRotation(FromEuler({10, 20, 30}));
    leaf.SetLocalRotation(FromEuler({0, 90, 0}));
    ExpectNear(a.WorldScale(), {-2, 1, 1});
    // What the matrix does to a direction along the object's own axis is what turn and scale say.
    ExpectNear(TransformDirection(a.ToWorld(), {1, 0, 0}), a.Rotation() * Vec3(-2, 0, 0));
    ExpectNear(TransformDirection(leaf.ToWorld(), {0, 1, 0}), leaf.Up());
    Quat turn = FromEuler({40, 50, 60});
    // A turn in the world is stored relative to a mirrored parent, and reading it back must undo
    // exactly that.
    leaf.SetRotation(turn);
    EXPECT_LT(AngleBetween(leaf.Rotation(), turn), 0.1f);
}

TEST(Space, TurnsClockwiseFromAboveAndAppliesZThenXThenY) {
    ExpectNear(FromEuler({0, 90, 0}) * Vec3(0, 0, 1), {1, 0, 0});
    ExpectNear(FromEuler({90, 0, 0}) * Vec3(0, 0, 1), {0, -1, 0});
    // The turn about x takes y to z, then the one about y takes z to x. In the other order y would
    // end at z.
    ExpectNear(FromEuler({90, 90, 0}) * Vec3(0, 1, 0), {1, 0, 0});
    // Turns are compared and not angles, since several triples give the same turn, above all with
    // x at 90, where y and z turn about one axis.
    for (Vec3 angles : {Vec3(10, 200, 30), Vec3(300, 45, 359), Vec3(90, 30, 0), Vec3(0, 0, 0)})
        EXPECT_LT(AngleBetween(FromEuler(ToEuler(FromEuler(angles))), FromEuler(angles)), 0.1f);
    ExpectNear(LookRotation({3, 0, 0}) * Vec3(0, 0, 1), {1, 0, 0});
    ExpectNear(LookRotation({0, -1, 0}, {0, 0, 1}) * Vec3(0, 1, 0), {0, 0, 1});
    // Opposite directions have a cross product of zero, so it gives no axis for the half turn.
    ExpectNear(FromTo({1, 0, 0}, {-1, 0, 0}) * Vec3(1, 0, 0), {-1, 0, 0});
    // 10 - 350 is -340, and the short way round is 20.
    EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
    EXPECT_EQ(Normalized({0.000009f, 0, 0}), Vec3(0));
    ExpectNear(Normalized({0.00002f, 0, 0}), {1, 0, 0});
}

}  // namespace ZoMobile
