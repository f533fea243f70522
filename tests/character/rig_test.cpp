/*
 * Attaches character rigs to figures of bare bones and checks what becomes of them: poses, gaits,
 * fades, shared skeletons, weapons in hands, and the messages for figures that cannot be moved.
 * The fixture writes a motion into a temporary folder and mounts it; a test then adds bones and a
 * skin, calls Attach and drives time with Pass. Catalogs, caches and the frame loop are static, so
 * the fixture resets them after each test. Further tests look at blob shadows, the ground lock of
 * selected figures and shared surface materials.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "catalogs/items/item_visuals.h"
#include "catalogs/items/weapon_types.h"
#include "character/blob_shadow.h"
#include "character/rig/character_rig.h"
#include "character/rig/select_ground_lock.h"
#include "character/surface_materials.h"
#include "character/worn/weapon_mount.h"
#include "content/async_cache.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene_object.h"
#include "tools/figures/bones.h"

namespace ZoMobile {
namespace {

using testing::HasSubstr;
using Tools::ReferenceBones;

MATCHER_P(IsNear, place, "") { return glm::distance(Vec3(arg), Vec3(place)) < 0.002f; }

/// Figures of bare bones, and motions in which they raise the right arm while they rise themselves.
class Rig : public testing::Test {
protected:
    static constexpr int Race = 12, Class = 201, Ysgar = 213;
    static constexpr std::uint32_t Sword = 1000, Shield = 2000, Bow = 3000;

    Rig() {
        MotionHeader header{.rate = 30, .n = 130, .rotJ = {Tools::RightShoulder}};
        for (const auto& bone : ReferenceBones())
            header.joints.push_back(MakeMotionJoint(
                bone.name, bone.parent,
                bone.parent < 0 ? bone.place : bone.place - ReferenceBones()[std::size_t(bone.parent)].place,
                bone.turn));
        const auto add = [&](int id, const char* name, float start, float end) {
            // At 30 frames a second Wave, from 90 to 120, lasts one second, on which the timings
            // below rest. The 0.2 is the fade in seconds that ActionsFadeIntoEachOther counts on.
            header.actions.push_back({id, name, start, end, 30, 0.2f});
        };
        add(0, "breath", 1, 31);
        add(1, "walk", 40, 50);
        add(2, "run", 50, 60);
        add(3, "walk_reverse", 60, 70);
        add(4, "Wave", 90, 120);
        add(5, "dead2", 120, 125);
        std::vector<MotionFrame> frames;
        for (int i = 0; i < header.n; ++i) {
            // Nothing moves up to frame 90, then root and arm rise together until frame 120, and
            // that pose stays. Frame 105 has a share of 0.5: half a metre and 45 degrees.
            const float share = i < 90 ? 0 : float(std::min(i - 90, 30)) / 30;
            frames.push_back(
                {ReferenceBones()[0].place + Vec3(0, share, 0), {FromEuler({0, 0, 90 * share})}});
        }
        Write("CharacterCleanMotion/upc_aurenth_rm.json", WriteJson(header));
        const Bytes packed = PackMotion(frames);
        Write("CharacterCleanMotion/upc_aurenth_rm_data.bytes", AsText(packed));
        AssetStore::Mount(folder.Path());
        actor = &SceneObject::Make("Actor");
        model = &SceneObject::Make("ModelRoot", actor.Get());
    }
    // This body runs before the members go, so the folder still exists while the store lets go of
    // it.
    ~Rig() override {
        FrameLoop::Reset();
        ZoCleanMotionSource::Reset();
        ZoItemVisualDatabase::Reset();
        ZoWeaponTypeCatalog::Reset();
        ZoCleanWeaponMount::Reset();
        ZoAsyncResourceCache::Reset();
        AssetStore::Reset();
    }
    void Write(const std::string& path, std::string_view content) {
        Files::Replace(folder.Path() / path, content);
    }

    // Parents have to come before their children in ReferenceBones, because a bone looks up its
    // parent in the list built so far. The scale stretches the offsets alone, not the objects or
    // their turns.
    static std::vector<SceneObject*> AddSkeleton(SceneObject& parent, float scale = 1) {
        std::vector<SceneObject*> bones;
        for (const auto& bone : ReferenceBones()) {
            SceneObject* above = bone.parent < 0 ? &parent : bones[std::size_t(bone.parent)];
            bones.push_back(&SceneObject::Make(bone.name, above));
            bones.back()->SetLocalPosition(
                (bone.parent < 0 ? bone.place
                                 : bone.place - ReferenceBones()[std::size_t(bone.parent)].place) *
                scale);
            bones.back()->SetLocalRotation(bone.turn);
        }
        return bones;
    }
    // The triangle uses the first three vertices, so there must be at least that many. The list of
    // bones has to follow the order of ReferenceBones for the tests to index it by joint.
    static SkinnedRenderer& AddSkin(SceneObject& parent, const std::string& name,
                                    const std::vector<SceneObject*>& bones, std::size_t vertices = 3) {
        MeshData mesh;
        mesh.vertices.resize(vertices);
        mesh.skin.resize(vertices, {.weights = {1, 0, 0, 0}});
        mesh.indices = {0, 1, 2};
        mesh.bindPoses.resize(bones.size(), Mat4(1));
        auto& skin = SceneObject::Make(name, &parent).Add<SkinnedRenderer>();
        skin.mesh = Mesh::Make(std::move(mesh));
        skin.SetBones({bones.begin(), bones.end()});
        return skin;
    }
    // The skin sits on the model and its bones below a holder, so each call brings a complete
    // skeleton of its own.
    SkinnedRenderer& AddSkinWithSkeleton(const std::string& name, std::size_t vertices = 3, float scale = 1) {
        SceneObject& holder = SceneObject::Make("Holder", model.Get());
        return AddSkin(*model, name, AddSkeleton(holder, scale), vertices);
    }
    ZoCleanCharacterRig* Attach() {
        return ZoCleanCharacterRig::TryAttach(actor.Get(), model.Get(), Race, Class, error);
    }
    /// And what Ysgars move by.
    void DeliverWeapons() {
        // The three items share one look and differ in weapon type. The catalog gives the weapon
        // no offset and no turn, which lets a test compare its place directly with that of a bone.
        Write("ZoItemVisualMap.txt", "B,1000,0,10000100,1\nB,2000,0,10000100,1\nB,3000,0,10000100,1\n");
        Write("ZoWeaponTypes.txt", "1000,sword\n2000,shield\n3000,bow\n");
        Write("CharacterCleanWeapons/1_0000_10_0.object.json", "{}");
        Write("CharacterCleanWeaponCatalog.json",
              R"({"entries": [{"stem": "1_0000_10_0", "position": [0, 0, 0], "rotation": [0, 0, 0, 1],
                               "scale": [1, 1, 1]}]})");
        const std::string motions = "CharacterCleanMotion/";
        // Ysgars get a copy of the constructor's motion, so wave lifts their arm in the same way.
        for (const std::string end : {".json", "_data.bytes"})
            Write(motions + "upc_ysgar" + end,
                  AsText(*Files::Read(folder.Path() / (motions + "upc_aurenth_rm" + end))));
    }
    // One call is one frame, however long. The clock moves first, so that the step sees the new
    // time.
    void Pass(float seconds) {
        clock.Pass(seconds);
        FrameLoop::Step();
    }

    Files::TemporaryFolder folder;
    Clock::Manual clock;
    Ref<SceneObject> actor, model;
    std::string error;
};

TEST_F(Rig, PosesAModelThatStandsAndGrewElsewhere) {
    // The model is turned and moved in its actor, and so is the actor in the world.
    actor->SetPosition({10, 0, 5});
    actor->SetRotation(FromEuler({0, 90, 0}));
    model->SetLocalPosition({0, 0.2f, 0});
    const auto bones = AddSkeleton(*model);
    AddSkin(*model, "Body", bones);
    auto* rig = Attach();
    ASSERT_TRUE(rig) << error;
    EXPECT_NEAR(rig->SourceHeightMeters(), 1.8f, 0.001f);
    const Vec3 hip = bones[Tools::Hips]->Position(), wrist = bones[Tools::RightWrist]->Position();

    ASSERT_TRUE(rig->TrySampleAction("wave", 1));
    EXPECT_THAT(bones[Tools::Hips]->Position(), IsNear(hip + Vec3(0, 1, 0)));
    // The arm pointed down and away, now it points up and away: in the actor's view to the right.
    const Vec3 shoulder = bones[Tools::RightShoulder]->Position();
    const Vec3 arm = bones[Tools::RightWrist]->Position() - shoulder;
    // The shoulder has risen by a metre, so shoulder.y - 1 is its old height, and less the old
    // wrist it tells how far the hand hung below. A quarter turn takes an offset of d, -d to d, d:
    // the hand is now as far above.
    EXPECT_NEAR(arm.y, shoulder.y - 1 - wrist.y, 0.003f);
    EXPECT_LT(arm.z, -0.3f);  // the actor looks east, so its right is south
}

TEST_F(Rig, SpeedDecidesTheGaitAndOneShotsComeBackToIt) {
    AddSkin(*model, "Body", AddSkeleton(*model));
    auto* rig = Attach();
    ASSERT_TRUE(rig) << error;
    struct Case {
        float speed;
        bool backwards;
        std::string_view action;
    };
    // The first two lie on either side of the limit: 0.05 still counts as standing, 0.06 walks.
    // Going backwards has its own action at the same speed.
    for (const Case& gait : std::initializer_list<Case>{{0.05f, false, "breath"},
                                                        {0.06f, false, "walk"},
                                                        {2.5f, false, "run"},
                                                        {0.06f, true, "walk_reverse"}}) {
        rig->SetMovement(gait.speed, gait.backwards);
        EXPECT_EQ(rig->CurrentActionName(), gait.action);
    }

    ASSERT_TRUE(rig->TryPlayActionId(4, false, false, 9));  // at most four times as fast
    EXPECT_NEAR(rig->CurrentActionDuration(), 0.25f, 0.001f);
    // A new gait does not break into the one-shot. It is remembered and taken up after 0.3
    // seconds, when the 0.25 of Wave are over.
    rig->SetMovement(4.5f, false);
    EXPECT_EQ(rig->CurrentActionName(), "Wave");
    Pass(0.1f);
    EXPECT_TRUE(rig->IsOneShotPlaying());
    Pass(0.2f);
    EXPECT_EQ(rig->CurrentActionName(), "run");

    // Hidden figures end their one-shots in time, and held ones wait for somebody.
    rig->SetVisualVisibility(false);
    rig->TryPlayAction("wave");
    // Four steps make 1.2 seconds, more than the one second Wave takes at normal speed.
    Pass(0.3f);
    Pass(0.3f);
    Pass(0.3f);
    Pass(0.3f);
    EXPECT_EQ(rig->CurrentActionName(), "run");
    rig->TryPlayAction("wave", false, true);
    // After 1.8 seconds Wave is long over, but the last argument of TryPlayAction holds its final
    // pose until StopAction.
    for (int i = 0; i < 6; ++i) Pass(0.3f);
    EXPECT_EQ(rig->CurrentActionName(), "Wave");
    rig->StopAction();
    EXPECT_EQ(rig->CurrentActionName(), "run");
    EXPECT_FALSE(rig->TryPlayAction("dance"));
}

TEST_F(Rig, ActionsFadeIntoEachOther) {
    const auto bones = AddSkeleton(*model);
    AddSkin(*model, "Body", bones);
    auto* rig = Attach();
    ASSERT_TRUE(rig) << error;
    rig->TryPlayAction("wave", false, true);
    for (int i = 0; i < 5; ++i) Pass(0.3f);
    const Quat raised = FromEuler({0, 0, 90});
    EXPECT_LT(AngleBetween(bones[Tools::RightShoulder]->Rotation(), raised), 0.5f);
    rig->StopAction();  // back to breath within 0.2 seconds
    Pass(0.1f);
    // Half of the fade has passed, so the arm is halfway between the raised 90 degrees and the 0
    // of breath.
    EXPECT_NEAR(AngleBetween(bones[Tools::RightShoulder]->Rotation(), raised), 45, 1);
    Pass(0.1f);
    EXPECT_NEAR(AngleBetween(bones[Tools::RightShoulder]->Rotation(), raised), 90, 1);
}

TEST_F(Rig, PosesOneSkeletonForAllSkinsThatAreCopies) {
    // A skeleton without a skin is animated too. It answers for joints as such, while visible
    // joints come from the skins.
    SceneObject& stance = SceneObject::Make("StanceSkeleton", model.Get());
    AddSkeleton(stance);
    auto& body = AddSkinWithSkeleton("BodyPart0_native_12_4", 90);
    auto& hands = AddSkinWithSkeleton("BodyPart0_native_12_12", 30);
    auto& robe = AddSkinWithSkeleton("Robe", 10, 1.1f);  // of another build
    auto* rig = Attach();
    ASSERT_TRUE(rig) << error;
    // These are stance, body and robe. The hands' bones match the body's, so their skin is bound
    // to the body's skeleton and their own is not counted; the robe's are 1.1 times as far apart
    // and stay separate.
    EXPECT_EQ(rig->AnimatedSkeletonCount(), 3);
    EXPECT_EQ(hands.Bones()[5], body.Bones()[5]);
    EXPECT_NE(robe.Bones()[5], body.Bones()[5]);
    EXPECT_EQ(rig->TryResolveJoint(Tools::Head), stance.FindBelow("Head"));
    // Hands go with their own skin, until gloves cover them.
    EXPECT_EQ(rig->TryResolveVisibleJoint(Tools::Head), body.Bones()[Tools::Head].Get());

    SceneObject& gloves = SceneObject::Make("CleanArmor_4_gloves", model.Get());
    AddSkin(gloves, "Skin", AddSkeleton(gloves, 1.05f));
    ASSERT_TRUE(rig->TryRegisterAdditionalSkins(gloves, error)) << error;
    EXPECT_EQ(rig->AnimatedSkeletonCount(), 4);
    EXPECT_TRUE(rig->TryResolveVisibleGripJoint(Tools::RightHand)->IsBelow(gloves));
    EXPECT_FALSE(rig->TryResolveVisibleJoint(Tools::Head)->IsBelow(gloves));
    // The rig has to let go of these bones before they are destroyed.
    rig->UnregisterSkinsBelow(gloves);
    gloves.Destroy();
    EXPECT_EQ(rig->AnimatedSkeletonCount(), 3);
    EXPECT_EQ(rig->TryResolveVisibleGripJoint(Tools::RightHand), hands.Bones()[Tools::RightWrist].Get());
}

TEST_F(Rig, RefusesFiguresThatNoMotionFits) {
    EXPECT_FALSE(Attach());
    EXPECT_EQ(error, "Model has no SkinnedMeshRenderer");

    auto bones = AddSkeleton(*model);
    AddSkin(*model, "Body", bones);
    bones[Tools::RightToe]->SetName("Paw");
    EXPECT_FALSE(Attach());
    EXPECT_EQ(error, "Body: Missing joint 22:RightToe");
    // The component stays on the actor after a failure, so finding it there says nothing about
    // success; IsReady does.
    EXPECT_FALSE(actor->Get<ZoCleanCharacterRig>()->IsReady());
    // A leading joint number and a trailing .001 do not keep a bone from being recognised.
    bones[Tools::RightToe]->SetName("22-RightToe.001");
    EXPECT_TRUE(Attach()) << error;

    // Something else that hangs on the figure is left out; a part of its body must fit.
    Log::Capture log;
    // The names fit, but the offsets are 2.5 times as long. The figure is accepted without this
    // skin, which is hidden rather than shown unposed.
    auto& giant = AddSkinWithSkeleton("Giant", 3, 2.5f);
    ASSERT_TRUE(Attach()) << error;
    EXPECT_TRUE(giant.Hidden());
    EXPECT_TRUE(log.Has("ZOMOBILE_RIG_SKIP: Q5/glTF bind mismatch"));
    // The new name alone makes it a part of the body, and the same mismatch now fails the whole
    // figure.
    giant.Owner().SetName("BodyPart0");
    EXPECT_FALSE(Attach());
    EXPECT_THAT(error, HasSubstr("m on BodyPart0"));

    // The misfit BodyPart0 still hangs on the model, so these messages also show that race and
    // parentage are checked before the skins.
    EXPECT_FALSE(ZoCleanCharacterRig::TryAttach(actor.Get(), model.Get(), 99, Class, error));
    EXPECT_EQ(error, "Unsupported race 99");
    EXPECT_FALSE(ZoCleanCharacterRig::TryAttach(model.Get(), actor.Get(), Race, Class, error));
    EXPECT_EQ(error, "Model instance must be below its actor");
}

TEST_F(Rig, HandsHoldWeaponsOnModelsOfEveryBuild) {
    struct Case {
        std::uint16_t classId;
        std::uint32_t item;
        std::size_t hand;
        int joint;
    };
    // An Ysgar's sword belongs to joint 23 instead of 12, and its bow goes into slot 7 instead of
    // 6, though to the same joint 7.
    constexpr Case cases[] = {{Class, Sword, 6, 12}, {Class, Bow, 6, 7}, {Class, Shield, 7, 5},
                              {Ysgar, Sword, 6, 23}, {Ysgar, Bow, 7, 7}, {Ysgar, Shield, 7, 5}};
    DeliverWeapons();
    for (const bool exported : {false, true})  // lying on its back, in centimetres and with numbered bones
        for (const Case& held : cases) {
            SCOPED_TRACE(fmt::format("{} {} {}", held.classId, held.item, exported));
            SceneObject& wearer = SceneObject::Make("Wearer");
            wearer.SetPosition({4, 0, 2});
            wearer.SetRotation(FromEuler({0, 70, 0}));
            // The weapon should take on this scale, and not the hundredth of an exported armature.
            wearer.SetLocalScale(Vec3(1.5f));
            SceneObject& root = SceneObject::Make("ModelRoot", &wearer);
            SceneObject& armature = SceneObject::Make("Armature", &root);
            const auto bones = AddSkeleton(armature, exported ? 100 : 1);
            if (exported) {
                armature.SetLocalRotation(FromEuler({-90, 0, 0}));
                armature.SetLocalScale(Vec3(0.01f));
                // The armature is tipped by -90 degrees and the root bone turned back by 90, while
                // 100 times the offsets meet a scale of 0.01. Both builds thus stand alike in the
                // world; the other bones inherit the turn from the root.
                const Quat upright = FromEuler({90, 0, 0});
                bones[0]->SetLocalPosition(upright * bones[0]->LocalPosition());
                bones[0]->SetLocalRotation(upright);
                for (int i = 0; SceneObject * bone : bones)
                    bone->SetName(fmt::format("{}-{}.001", i++, bone->Name()));
            }
            AddSkin(root, "Body", bones);
            auto* rig = ZoCleanCharacterRig::TryAttach(&wearer, &root, Race, held.classId, error);
            ASSERT_TRUE(rig) << error;
            // The offset makes up for the bone's own turn, so that something attached there faces
            // as the wearer does in either build.
            const auto chest = rig->TryResolveNativeAttachment(Tools::Chest2);
            ASSERT_TRUE(chest);
            EXPECT_LT(AngleBetween(chest->bone->Rotation() * chest->offset.rotation, wearer.Rotation()),
                      0.1f);

            std::vector<std::uint32_t> equipment(8);
            equipment[held.hand] = held.item;
            ASSERT_TRUE(ZoCleanWeaponMount::TryApply(&wearer, equipment, error)) << error;
            // Waving moves the arm after the weapon was mounted, so the weapon has to follow its
            // bone rather than stay where it was put.
            rig->TryPlayAction("wave", false, true);
            for (int i = 0; i < 5; ++i) Pass(0.3f);
            const SceneObject* weapon = wearer.FindBelow("Plug");
            ASSERT_TRUE(weapon);
            EXPECT_THAT(weapon->Position(), IsNear(bones[std::size_t(held.joint)]->Position()));
            // On an Ysgar, the model's own sockets say how large a weapon is.
            if (!exported || held.classId != Ysgar) EXPECT_THAT(weapon->WorldScale(), IsNear(Vec3(1.5f)));
            wearer.Destroy();
        }
}

TEST_F(Rig, WeaponsOutlastTheGlovesThatHeldThemAndRaiseNoDead) {
    DeliverWeapons();
    for (const int classId : {Class, Ysgar}) {
        SCOPED_TRACE(classId);
        model = &SceneObject::Make("ModelRoot", actor.Get());
        AddSkeleton(SceneObject::Make("StanceSkeleton", model.Get()));
        AddSkinWithSkeleton("BodyPart0_native_12_4");
        auto* rig =
            ZoCleanCharacterRig::TryAttach(actor.Get(), model.Get(), Race, std::uint16_t(classId), error);
        ASSERT_TRUE(rig) << error;
        SceneObject& gloves = SceneObject::Make("CleanArmor_4_gloves", model.Get());
        AddSkin(gloves, "Skin", AddSkeleton(gloves, 1.05f));
        // The gloves are registered before the weapon is taken up, so the hand that holds it is
        // theirs.
        ASSERT_TRUE(rig->TryRegisterAdditionalSkins(gloves, error)) << error;
        const std::vector<std::uint32_t> armed = {0, 0, 0, 0, 0, 0, Sword, 0};
        ASSERT_TRUE(ZoCleanWeaponMount::TryApply(actor.Get(), armed, error)) << error;
        // Set after arming, because finding the weapon a new hand must leave this idle action
        // alone.
        rig->SetIdleAction("dead2");
        rig->UnregisterSkinsBelow(gloves);
        gloves.Destroy();
        Pass(0.1f);
        EXPECT_TRUE(actor->FindBelow("WeaponMesh"));
        EXPECT_EQ(rig->IdleActionName(), "dead2");
        model->Destroy();
    }
}

TEST_F(Rig, ShadowsAreAsWideForGiants) {
    ZoBlobShadow::Attach(actor.Get());
    actor->SetLocalScale({2, 2, 0});
    actor->SetRotation(FromEuler({0, 30, 0}));
    FrameLoop::Step();
    const SceneObject* blob = actor->Child("BlobShadow");
    ASSERT_TRUE(blob);
    // A width of 1.1 over the actor's 2 gives 0.55. The zero scale is not divided by: 1100 is 1.1
    // over a thousandth.
    EXPECT_THAT(blob->LocalScale(), IsNear(Vec3(0.55f, 1100, 1)));
}

TEST_F(Rig, SelectedFiguresStayOnTheirSeat) {
    const auto bones = AddSkeleton(*actor);
    auto& lock = actor->Add<ZoChrSelectGroundLock>();
    // With one foot missing the lock stays off instead of working with the other.
    lock.Configure(bones[Tools::Hips], bones[Tools::LeftAnkle], nullptr, {3, 9, 4}, 1);
    EXPECT_FALSE(lock.Enabled());
    // The 9 is not used as a height: x and z come from the place, and the last argument, 1, is the
    // ground on which the lower ankle is set.
    lock.Configure(bones[Tools::Hips], bones[Tools::LeftAnkle], bones[Tools::RightAnkle], {3, 9, 4}, 1);
    bones[Tools::RightKnee]->SetLocalRotation(FromEuler({60, 0, 0}));  // one foot in the air
    FrameLoop::Step();
    const Vec3 hips = bones[Tools::Hips]->Position();
    EXPECT_THAT(Vec3(hips.x, 0, hips.z), IsNear(Vec3(3, 0, 4)));
    EXPECT_NEAR(bones[Tools::LeftAnkle]->Position().y, 1, 0.001f);
}

TEST(SurfaceMaterials, ModelsShareSolidCopies) {
    const auto glass = Material::Make("Lit"), steel = Material::Make("Lit");
    // The glass is drawn as transparent. Steel is drawn as solid although its colour has an alpha
    // of one half, which its copy must lose.
    glass->MakeTransparent();
    steel->Set("_BaseColor", Vec4(1, 1, 1, 0.5f));
    const auto build = [&] {
        SceneObject& model = SceneObject::Make("Model");
        model.Add<MeshRenderer>().SetMaterials({steel, glass});
        ZoCleanSurfaceMaterials::Apply(&model);
        return Ref<SceneObject>(&model);
    };
    auto first = build(), second = build();
    const auto worn = first->Get<MeshRenderer>()->Materials();
    EXPECT_EQ(worn, second->Get<MeshRenderer>()->Materials());
    EXPECT_EQ(worn[0]->Order(), OpaqueOrder);
    EXPECT_EQ(worn[0]->Vector("_BaseColor").a, 1);
    EXPECT_EQ(worn[0]->Culling(), Cull::None);
    EXPECT_EQ(worn[1]->Order(), CutOutOrder);
    EXPECT_TRUE(worn[1]->Keyword("_ALPHATEST_ON") && worn[1]->WritesDepth());
    EXPECT_FALSE(steel->Keyword("_ALPHATEST_ON"));

    // Compared with a count taken here, so it does not matter what else is shared. The copies last
    // while a model wears them: the first leaves the count alone, the second takes both away, even
    // though worn still lists them.
    const int shared = ZoCleanSurfaceMaterials::SharedCount();
    first->Destroy();
    EXPECT_EQ(ZoCleanSurfaceMaterials::SharedCount(), shared);
    second->Destroy();
    EXPECT_EQ(ZoCleanSurfaceMaterials::SharedCount(), shared - 2);
    // There is no fixture here to clear the frame loop afterwards.
    FrameLoop::Reset();
}

}  // namespace
}  // namespace ZoMobile
