/*
 * Moves an arm now through its skeleton, now through its scene objects, and checks that both give
 * the same places. The arm points straight up, with the hand at height 3 and the sword at 4, until
 * Bend turns the lower arm from y to z. A skeleton ends when a joint is destroyed or when further
 * joints are asked for, yet the pose must survive in the objects or in the next skeleton.
 */
#include "engine/scene/skeleton.h"

#include "scene_rig.h"

namespace ZoMobile {

/// An arm on a body: upper, lower and hand, a metre each, and a sword in the hand that is no joint.
struct Skeletons : SceneTest {
    static SceneObject* Limb(SceneObject* parent) {
        SceneObject& limb = SceneObject::Make("Limb", parent);
        limb.SetLocalPosition({0, 1, 0});
        return &limb;
    }
    void ExpectAt(const Ref<SceneObject>& joint, Vec3 place) {
        // Column 3 of a joint's matrix is its place in the world; the object is asked as well,
        // since either could lag behind the other.
        EXPECT_LT(glm::distance(Vec3(skeleton->ToWorld()[skeleton->IndexOf(joint.Get())][3]), place), 1e-5f);
        EXPECT_LT(glm::distance(joint->Position(), place), 1e-5f);
    }
    void Bend() {
        skeleton->Repose([&](std::span<LocalPlacement> joints) {
            joints[skeleton->IndexOf(lower.Get())].rotation = FromEuler({90, 0, 0});
        });
    }

    Ref<SceneObject> body = &SceneObject::Make("Body");
    Ref<SceneObject> upper = Limb(body.Get()), lower = Limb(upper.Get()), hand = Limb(lower.Get());
    Ref<SceneObject> sword = Limb(hand.Get());
    Ref<Skeleton> skeleton = Skeleton::For(std::vector{hand, upper, lower});
};

TEST_F(Skeletons, AndTheirObjectsAgreeWhoeverMovesThem) {
    ExpectAt(hand, {0, 3, 0});
    EXPECT_EQ(sword->Position().y, 4);
    Bend();
    // The lower arm stays at (0, 2, 0), and the hand's offset of (0, 1, 0) turns to (0, 0, 1).
    ExpectAt(hand, {0, 2, 1});
    EXPECT_NEAR(sword->Position().z, 2, 1e-5);
    body->SetPosition({5, 0, 0});
    ExpectAt(hand, {5, 2, 1});
    hand->SetLocalPosition({0, 2, 0});
    ExpectAt(hand, {5, 2, 2});
}

TEST_F(Skeletons, MayHaveOtherObjectsBetweenTheirJoints) {
    skeleton = nullptr;
    lower->SetParent(body.Get());  // ends the first one
    lower->SetParent(upper.Get());
    skeleton = Skeleton::For(std::vector{upper, hand});
    ExpectAt(hand, {0, 3, 0});
    lower->SetLocalPosition({0, 2, 0});
    // Upper 1, lower 2 and hand 1 make 4, though lower is no joint of this skeleton.
    ExpectAt(hand, {0, 4, 0});

    // Upper and lower are joints too, so the hand hangs on a joint without being one's child.
    lower->SetParent(body.Get());
    SceneObject* wrist = Limb(lower.Get());
    lower->SetParent(upper.Get());
    hand->SetParent(wrist, Keep::Local);
    skeleton = Skeleton::For(std::vector{upper, lower, hand});
    for (float x : {1, 2}) {
        body->SetPosition({x, 0, 0});
        EXPECT_EQ(hand->Position().x, x);
        // Upper 1, lower 2, wrist 1 and hand 1 make 5. The second round moves the body after its
        // places have been read once, so stale ones would show.
        ExpectAt(hand, {x, 5, 0});
    }
}

TEST_F(Skeletons, TellWhoeverHangsOnAJointAboutTheJointsAbove) {
    EXPECT_EQ(sword->Position().y, 4);  // the only place that anybody has read
    lower->SetLocalRotation(FromEuler({90, 0, 0}));
    EXPECT_NEAR(sword->Position().z, 2, 1e-5);
    EXPECT_NEAR(sword->Up().z, 1, 1e-5);
    upper->Destroy();
    Frame();
    EXPECT_FALSE(sword);
}

TEST_F(Skeletons, GrowForWhoNeedsMoreJoints) {
    // The joint asked for is already in it, so the same skeleton comes back.
    EXPECT_EQ(Skeleton::For(std::vector{hand}), skeleton.Get());
    Bend();
    Skeleton* larger = Skeleton::For(std::vector{hand, sword});
    EXPECT_FALSE(skeleton);
    skeleton = Skeleton::For(std::vector{upper, lower, hand});
    // The larger one also took over the joints of the first and their bend, which puts the sword
    // at 2 along z.
    EXPECT_EQ(skeleton, larger);
    ExpectAt(sword, {0, 2, 2});
}

TEST_F(Skeletons, EndWithAJointAndLeaveTheOthersPosed) {
    Bend();
    hand->Destroy();
    Frame();
    EXPECT_FALSE(skeleton);
    body->SetPosition({1, 0, 0});
    EXPECT_NEAR(lower->Up().z, 1, 1e-5);
    EXPECT_EQ(lower->Position().x, 1);
}

}  // namespace ZoMobile
