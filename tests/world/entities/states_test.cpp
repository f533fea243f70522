/*
 * Checks how figures look while they are hidden, ghostly or transformed. State changes reach
 * player 4 through Tell, and the outcome is read from the ghost renderer's count, from the
 * renderers still shown, or from drawn pixels. The ghost renderer is shared and works by frame: a
 * look is submitted after the frame has begun and before the worlds are drawn. The last tests
 * check who holds the weapons and where the boots come to rest.
 */
#include "session/nearby/states.h"
#include "actors/network_target.h"
#include "base/text.h"
#include "catalogs/new_character_set.h"
#include "character/rig/hand_follower.h"
#include "character/rig/shown_skins.h"
#include "engine/draw/camera.h"
#include "engine/draw/passes/pipeline.h"
#include "tests/catalogs/content_for_tests.h"
#include "tests/engine/draw/screen.h"
#include "tests/world/entities/figures_rig.h"
#include "world/entities/register.h"
#include "world/entities/states/ghost_renderer.h"
#include "world/entities/states/transform_visual.h"

namespace ZoMobile {

namespace {

// The kinds of state that Tell passes on; what the value means depends on the kind.
constexpr u8 Abnormal = 3, Invisible = 7;
constexpr u32 Wolf = 470101;

struct States : Figures {
    States() {
        SceneObject& eye = SceneObject::Make("Eye");
        eye.SetTag("MainCamera");
        eye.SetPosition({105, 11, 95});
        camera = &eye.Add<Camera>();
    }
    ~States() override { ZoGhostRenderer::Shutdown(); }

    // Speaks to player 4, so a test has to build that figure first.
    void Tell(u8 kind, u32 value) { rig->States().OnPlayerVisualStateChanged(4, kind, value); }
    // Runs and draws one frame, then tells how many renderers went into the ghost. The count is
    // believed only while the capture camera is enabled; otherwise there is no ghost and the
    // answer is 0.
    int Ghostly() {
        Frames(1);
        Drawing::DrawWorlds();
        return ZoGhostRenderer::CaptureCamera() && ZoGhostRenderer::CaptureCamera()->Enabled()
                   ? ZoGhostRenderer::LastVeiled()
                   : 0;
    }
    // A triangle two units wide and high, facing the camera, with a material of its own. The place
    // is in the world even under a parent, since it is set after the board has been attached.
    static MeshRenderer& AddBoard(SceneObject* parent, Vec3 place, Color color) {
        auto& board = SceneObject::Make("Board", parent).Add<MeshRenderer>();
        board.Owner().SetPosition(place);
        board.mesh = Mesh::Make({.vertices = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}}, .indices = {0, 1, 2}});
        board.SetMaterial(Material::Make("Unlit"));
        board.Materials()[0]->Set("_BaseColor", color);
        return board;
    }
    static int Drawn(const SceneObject& actor) {
        return int(std::ranges::count_if(actor.AllBelow<Renderer>(),
                                         [](auto* part) { return part->Running() && !part->Hidden(); }));
    }
    // Height of the lowest skinned vertex above the actor's own position, in the pose of the
    // moment: 0 means the soles are on the ground, less means they are sunk.
    static float Soles(const SceneObject& actor) {
        float lowest = 100;
        std::vector<Vec3> vertices;
        for (const SkinnedRenderer* skin : ShownSkins(actor)) {
            skin->ReadPose(vertices);
            for (const Vec3& vertex : vertices)
                lowest = std::min(lowest, TransformPoint(skin->Owner().ToWorld(), vertex).y);
        }
        return lowest - actor.Position().y;
    }

    Ref<Camera> camera;
};

}  // namespace

TEST_F(States, AGhostIsBlendedOnceAndStaysBehindWhatCoversIt) {
    TestScreen screen;
    camera->clear = ClearTo::Color;
    camera->background = {0, 0, 1, 1};
    // The red board covers the green one. Blended one by one at 0.5 over blue they would give a
    // quarter of green; the ghost must be drawn whole first and blended once, so no green is left.
    const std::vector<Ref<Renderer>> look{&AddBoard(nullptr, {105, 11, 98}, {1, 0, 0, 1}),
                                          &AddBoard(nullptr, {105, 11, 98.5f}, {0, 1, 0, 1})};
    const Ref<Material> own = look[0]->Materials()[0];
    auto middle = [&](float alpha) {
        Frames(1);
        EXPECT_TRUE(ZoGhostRenderer::Submit(camera.Get(), look, alpha));
        Drawing::DrawWorlds();
        screen.Save("ghost");
        return screen.At(160, 120);
    };
    EXPECT_THAT(middle(0.503f), IsColor(Vec4(0.5f, 0, 0.5f, 1)));
    EXPECT_THAT(middle(0.8f), IsColor(Vec4(0.8f, 0, 0.2f, 1)));
    // The renderers are only borrowed for the ghost: afterwards they have their own material and
    // layer again.
    EXPECT_EQ(look[0]->Materials()[0], own);
    EXPECT_EQ(look[0]->Owner().Layer(), 0);
    // One unit nearer to the camera than the ghost and not part of it, so its white has to cover
    // the ghost fully.
    AddBoard(nullptr, {105, 11, 97}, {1, 1, 1, 1});
    EXPECT_THAT(middle(0.5f), IsColor(Vec4(1)));
}

TEST_F(States, OneCameraAFrameHasGhostsButNoneInTheBackground) {
    const std::vector<Ref<Renderer>> look{&AddBoard(nullptr, {105, 11, 98}, Color(1))};
    World& back = Scenes::Create("World_Back").InWorld();
    back.SetShown(false);
    // The scope is a temporary that lives until the end of the whole expression, so the camera is
    // made in the background world and the current world is back on the next line.
    Camera* hidden = (World::Scope(back), &SceneObject::Make("Eye").Add<Camera>());
    EXPECT_FALSE(ZoGhostRenderer::Submit(hidden, look, 0.5f));
    RenderPipeline::Current().renderScale = 0.6f;
    EXPECT_TRUE(ZoGhostRenderer::Submit(camera.Get(), look, 0.5f));
    // The frame's ghosts already belong to the first camera, so a second one is refused.
    EXPECT_FALSE(ZoGhostRenderer::Submit(&SceneObject::Make("Other").Add<Camera>(), look, 0.5f));
    // The texture keeps to three quarters of the camera's width although the pipeline is scaled to
    // 0.6.
    EXPECT_EQ(ZoGhostRenderer::Texture()->Width(), int(camera->Pixels().width * 0.75f));
    RenderPipeline::Current() = {};
    // After 21 frames in which nobody submits, the texture must have been given back.
    Frames(21, 1);
    Drawing::DrawWorlds();
    EXPECT_FALSE(ZoGhostRenderer::Texture());
}

TEST_F(States, WhatAFriendPutsOnWhileHiddenJoinsItsGhost) {
    SceneObject& actor = Build(Player(4)).Owner();
    EXPECT_EQ(Ghostly(), 0);
    Tell(Invisible, 1);
    const int parts = Ghostly();
    EXPECT_GT(parts, 0);
    // Put on without any new message, so the ghost has to gather its renderers again and not keep
    // the list from when the state began.
    AddBoard(&actor, actor.Position(), Color(1));
    EXPECT_EQ(Ghostly(), parts + 1);
    Tell(Invisible, 0);
    EXPECT_EQ(Ghostly(), 0);
    // This value of the other kind makes a ghost as well, and 7 ends it.
    Tell(Abnormal, 4);
    EXPECT_EQ(Ghostly(), parts + 1);
    Tell(Abnormal, 7);
    EXPECT_EQ(Ghostly(), 0);
}

TEST_F(States, NothingIsLeftOfAHiddenEnemyUntilItIsDetected) {
    rig->Zones().PlaceAt(71, {100, 10, 100});
    PlayerSpawnInfo enemy = Player(4);
    enemy.Nation = 2;
    enemy.Abnormal = Wolf;
    enemy.Invisibility = 1;
    SceneObject& actor = Build(enemy).Owner();
    const SceneObject& wolf = *actor.Get<ZoTransformVisual>()->Model();
    // Spawned hidden and transformed at once: the wolf must not be seen even before the first
    // frame.
    EXPECT_FALSE(wolf.Active());
    // Ends the transformation, which would normally show the figure again. The board comes 20
    // frames later, when the hiding is under way, and must vanish with the rest.
    Tell(Abnormal, 1);
    Frames(20);
    AddBoard(&actor, actor.Position(), Color(1));
    Frames(70);
    EXPECT_EQ(Drawn(actor), 0);
    EXPECT_FALSE(actor.Get<Collider>()->Enabled());

    rig.Receive(WizStealthDetect, u8(1), u16(10));
    Frames(15);
    // More than one, so the figure is in the ghost along with the board.
    EXPECT_GT(Ghostly(), 1);
    EXPECT_TRUE(actor.Get<Collider>()->Enabled());
}

TEST_F(States, AfterATransformationAFigureShowsWhatItWearsByThen) {
    SceneObject& actor = Build(Player(4)).Owner();
    // Not a skill that transforms, so nothing is built.
    Tell(Abnormal, 999);
    EXPECT_FALSE(actor.Get<ZoTransformVisual>());
    Tell(Abnormal, 470102);
    const Ref<SceneObject> wolf = actor.Get<ZoTransformVisual>()->Model();
    ASSERT_TRUE(wolf);
    EXPECT_NEAR(wolf->LocalScale().y / actor.WorldScale().y, 1.3f, 0.001f);
    // Told a second time, the skill must keep its model. The reference turns null when the object
    // is destroyed, which is how the check below would notice a new one.
    Tell(Abnormal, 470102);
    SkinnedRenderer& covered = *ShownSkins(actor).front();
    // Two things change under the wolf: armour covers a skin and wings are put on. Afterwards the
    // wings must show and the skin stay hidden, so the end may lift only the transformation's own
    // reason for hiding and not restore an older state.
    covered.Hide(HiddenByArmor);
    MeshRenderer& wings = AddBoard(&actor, actor.Position(), Color(1));
    Frames(15);
    ASSERT_TRUE(wolf) << "the same skill builds nothing anew";
    EXPECT_EQ(Drawn(actor), 0);
    EXPECT_EQ(wolf->Position(), actor.Position());

    Tell(Abnormal, 1);
    EXPECT_FALSE(wolf);
    EXPECT_FALSE(wings.Hidden());
    EXPECT_TRUE(covered.Hidden());
}

TEST_F(States, OnlyACreatureWithHumanArmsHoldsTheWeapons) {
    RegisterEntities();
    PlayerSpawnInfo armed = Player(4);
    armed.EquippedItemIds = ZoNewCharSet::EquipmentFor(101);
    SceneObject& actor = Build(armed).Owner();
    const auto* hand = actor.GetBelow<ZoCleanVisibleJointFollower>();
    ASSERT_TRUE(hand);
    ContentForTests content;
    // Skill 900 leads to model 9011 and 901 to 9003. The row of 902 is a field short and must be
    // passed over, like the one that starts with a letter.
    content.Write("UI/ZO/skill_type6_current.txt",
                  "# skill\n\n900\t0\t9011\t0\r\n901\t0\t9003\t0\n902\t0\t9011\nx\t1\t1\t1\n");
    // The two models differ in one joint: between joint_10 and joint_12 the first has joint_11,
    // the second joint_3. Only the first counts as an arm that can hold something.
    for (int forearm : {11, 3})
        content.Write(fmt::format("FarholtMobs/{}.object.json", 9000 + forearm),
                      Replaced(R"({"components": [{"type": "ZoNpcImportedAsset"}], "children": [
                          {"name": "joint_5", "children": [{"name": "joint_6", "children": [{"name": "joint_7"}]}]},
                          {"name": "joint_10", "children": [{"name": "joint_#", "children": [{"name": "joint_12"}]}]}]})",
                               "#", std::to_string(forearm)));
    EXPECT_FALSE(ZoTransformVisual::IsTransformSkill(902));
    for (const auto& [skill, holds] : {std::pair(900, true), {901, false}}) {
        Tell(Abnormal, u32(skill));
        ASSERT_EQ(actor.Get<ZoTransformVisual>()->SkillId(), u32(skill));
        // Both must agree: the follower has found a joint on the creature, and the weapon in that
        // hand is drawn.
        EXPECT_EQ(hand->NativeJoint() != nullptr, holds);
        EXPECT_EQ(Drawn(hand->Owner()) > 0, holds);
    }
}

TEST_F(States, BootsMeetTheGroundOnceTheirWearerStands) {
    // A figure sunk by 0.2 is lifted until its soles touch the ground, while one sunk by 0.7 is
    // left as it is, so the correction has a limit between the two. The run comes first, as the
    // lifting is expected only once the figure stands.
    for (const auto& [id, sunk, settled] : {std::tuple(4, 0.2f, 0.0f), {5, 0.7f, -0.7f}}) {
        PlayerSpawnInfo info = Player(u16(id));
        info.EquippedItemIds = ZoNewCharSet::EquipmentFor(101);
        ZoCleanCharacterRig& figure = Build(info);
        figure.ShiftHip(-sunk);
        ASSERT_TRUE(figure.TryPlayAction("run", true));
        Frames(150);
        figure.StopAction();
        Frames(100);
        EXPECT_NEAR(Soles(figure.Owner()), settled, 0.04f);
    }
}

}  // namespace ZoMobile
