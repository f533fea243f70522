/*
 * Checks what figures wear beyond their clothes, namely wings, cosmetics, floating fairies and
 * pathos lights, and how statues are posed and frozen. A test typically puts catalog texts in
 * place with Deliver, makes a Figure, calls the static Apply of a feature and lets time pass with
 * Frames, because late models, changed settings and repeated effects need frames to show. Apply
 * leaves a component on the actor through which the result is read. Told counts log lines, which
 * shows that a failure is reported once and not in every frame.
 */
#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "catalogs/new_character_set.h"
#include "character/rig/statue_pose.h"
#include "character/worn/figure_look.h"
#include "character/worn/pathos_appearance.h"
#include "character/worn/wings/cosmetic_appearance.h"
#include "character/worn/wings/fairy_appearance.h"
#include "character/worn/wings/wing_appearance.h"
#include "character/worn/wings/wing_flame.h"
#include "engine/draw/renderers/board_renderer.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/platform/device.h"
#include "quality/view_options.h"
#include "tests/character/worn/worn_rig.h"

namespace ZoMobile {
namespace {

struct Wings : WornTest {
    // The component has to exist after Apply. Item 0 adds none to an actor that never wore wings,
    // so the first call needs a real item.
    static ZoWingModel* Wear(SceneObject& actor, std::uint32_t item) {
        ZoWingAppearance::Apply(actor, item);
        return actor.Get<ZoWingAppearance>()->Wing();
    }
};

TEST_F(Wings, GoByTheItemOrItsThousandAndLetTheWearerHover) {
    // 5456 has no row of its own and falls back on 5000; 5123 has one and goes by it, with joint
    // 14 instead of the usual 2. Of the last two rows one has no number and the other no model.
    Deliver("ZoWings/manifest_v2.txt", "5000\tdawn\n5123\tember\t14\n7000\tlost\nx\tdawn\n8000\n");
    SceneObject& actor = Figure();
    ZoWingAppearance::Apply(actor, 0);
    EXPECT_FALSE(actor.Get<ZoWingAppearance>());
    const Ref<ZoWingModel> dawn = Wear(actor, 5456);
    EXPECT_EQ(dawn->Owner().Parent(), RigOf(actor).TryResolveVisibleJoint(2));
    EXPECT_EQ(dawn, Wear(actor, 5456));
    EXPECT_TRUE(ZoWingAppearance::CanHover(actor));
    EXPECT_EQ(Wear(actor, 5123)->Owner().Parent(), RigOf(actor).TryResolveVisibleJoint(14));
    // Changing the item destroys the wing worn before, which empties the reference.
    EXPECT_FALSE(dawn);
    // No row, a row without a model, and no item at all: each takes the wings off, and the
    // hovering with them.
    for (std::uint32_t none : {6000, 8000, 0})
        EXPECT_FALSE(Wear(actor, none) || ZoWingAppearance::CanHover(actor));

    EXPECT_FALSE(Wear(actor, 7000));
    // Two seconds of frames, in which a model tried again and again would be told of more than
    // once.
    Frames(20, 0.1);
    EXPECT_EQ(Told("ZOMOBILE_WING"), 1);
}

TEST_F(Wings, MoveByWhatTheWearerDoes) {
    SceneObject& actor = Figure();
    const auto& motion = *Wear(actor, Dawn)->NativeMotion();
    auto after = [&](int frames, float step = 0) {
        for (int frame = 0; frame < frames; ++frame) {
            actor.SetPosition(actor.Position() + Vec3(step, 0, 0));
            Frames(1, 0.1);
        }
        return motion.ActionId();
    };
    // 0.04 metres in 0.1 seconds are 0.4 metres a second and count as standing; 0.6 metres a
    // second count as moving.
    EXPECT_EQ(after(2, 0.04f), WingIdle);
    EXPECT_EQ(after(1, 0.06f), WingMoving);
    // Two frames at rest do not end the beating yet, the third does, so a short halt does not
    // interrupt it.
    EXPECT_EQ(after(2), WingMoving);
    EXPECT_EQ(after(1), WingIdle);
    for (const auto& [action, wings] : {std::pair("damage0", WingHit),
                                        {"attack_sword0_A", WingOneShot},
                                        {"StandUp", WingIdle},
                                        {"wing_rise", WingIdle}}) {
        ASSERT_TRUE(RigOf(actor).TryPlayAction(action));
        EXPECT_EQ(after(1), wings) << action;
    }
    actor.Add<NetworkTarget>().Dead = true;
    // A metre a frame would be movement, but death comes first.
    EXPECT_EQ(after(4, 1), WingDeath);
}

TEST_F(Wings, FollowSettingsAndAnotherModel) {
    SceneObject& actor = Figure(1, 101);
    const Ref<ZoWingModel> wing = Wear(actor, Dawn);
    actor.SetLocalScale(Vec3(2));
    ZoVisualSizeSettings::Set(VisualSize::Wing, 0.8f);
    Frames();
    // A scale of 2 and a setting of 0.8 give 1.6 for a figure of 1.8 metres. Others get it in
    // proportion: 1.62 metres would give 1.44.
    EXPECT_NEAR(wing->Owner().WorldScale().x, 1.6f * RigOf(actor).SourceHeightMeters() / 1.8f, 0.001f);
    for (bool shown : {false, true}) {
        ZoViewOptions::Show(ViewOption::Wing, shown);
        Frames();
        EXPECT_EQ(wing->Owner().Active(), shown);
    }
    // The wing hangs on a joint of the old model and goes with it; within 0.6 seconds the new
    // model has one of its own.
    ExchangeModel(actor);
    Frames(6, 0.1);
    EXPECT_TRUE(!wing && actor.Get<ZoWingAppearance>()->Wing());
}

TEST_F(Wings, OfOthersMakeWayForTheCameraWithoutShowingWhatElseHidesThem) {
    Deliver("ZoWings/effects.txt",
            "DAWN\tboxp01\t1\t0\t1\t0\t0\t0\t0\t2\ndawn\tboxp01\t99\t0\t0\t0\t0\t0\t0\t1\n");
    SceneObject &other = Figure(), &own = Figure(), &eye = Eye({0, 1.5f, -0.5f});
    // The two figures are made alike, and this name is what marks one as another player's. The own
    // wings stay visible although the camera is just as close.
    other.SetName("OnlinePlayer_7_Korhen");
    Renderer &theirs = *Wear(other, Dawn)->Visuals()[0], &mine = *Wear(own, Dawn)->Visuals()[0];
    const SceneObject& effect = *other.FindBelow("ZoWingFX_boxp01_1");
    Frames();
    EXPECT_TRUE(theirs.Hidden() && !effect.Active() && !mine.Hidden());
    // This is a second reason to hide. Moving the camera away takes back its own reason alone, so
    // the wing stays hidden until ForcedOff is lifted as well.
    theirs.Hide(HiddenBy::ForcedOff);
    eye.SetPosition({0, 1.5f, -5});
    Frames();
    EXPECT_TRUE(theirs.Hidden() && effect.Active());
    theirs.Hide(HiddenBy::ForcedOff, false);
    EXPECT_FALSE(theirs.Hidden());

    // The bundle ends after 2.4 seconds.
    Frames(30, 0.1);
    EXPECT_TRUE(effect.GetBelow<BoardRenderer>(Among::All)->Enabled());
}

TEST_F(Wings, BurnLessOnPhonesFromAfarAndNotWithoutGlow) {
    Deliver("ZoWings/effects.txt", "ember\tproc:flame\t0\t0\t0\t0\t0\t0\t0\t1\n");
    Device phone;
    phone.phone = true;
    // The device is a local object, so the test has to take it back before it returns.
    Device::Use(&phone);
    SceneObject& eye = Eye({0, 1, -5});
    ZoWingModel& wing = *Wear(Figure(), Ember);
    ParticleSystem& tongues = wing.Owner().Get<ZoWingFlameFx>()->Layer(ZoWingFlameFx::Tongues);
    // Clearing first means that the tongues counted are those born in these frames.
    auto born = [&](int frames, double seconds) {
        tongues.Clear();
        Frames(frames, seconds);
        return double(tongues.Particles().size());
    };
    auto tinted = [&] { return !wing.Visuals()[0]->overrides.Empty(); };
    Frames(1, 0);
    EXPECT_NEAR(born(10, 1.0 / 30), 52, 1);
    for (const Particle& particle : tongues.Particles())
        EXPECT_LT(glm::distance(particle.position, Vec3(0, 1.7f, -0.4f)), 1.5f);
    // Ten short frames brought about 52 in a third of a second. At that rate 0.3 seconds would
    // give 47, but one long frame is held to 24 instead of bursting out.
    EXPECT_EQ(born(1, 0.3), 24);
    eye.SetPosition({0, 1, -59});
    // At 59 metres a quarter of the 52 is left; at 61 the flame is out and the tint gone with it.
    EXPECT_NEAR(born(10, 1.0 / 30), 13, 1);
    EXPECT_TRUE(tinted());
    eye.SetPosition({0, 1, -61});
    EXPECT_EQ(born(10, 1.0 / 30), 0);
    EXPECT_FALSE(tinted());
    // Back up close, so that distance cannot be the reason for the zero that follows.
    eye.SetPosition({0, 1, -5});
    ZoPerformanceOptions options = ZoPerformanceSettings::Current();
    options.hideItemGlow = true;
    ZoPerformanceSettings::Set(options, true);
    EXPECT_EQ(born(10, 1.0 / 30), 0);
    Device::Use(nullptr);
}

using Cosmetics = WornTest;

TEST_F(Cosmetics, WaitForTheRigAndOnlyTheTattooCanBeSwitchedOff) {
    SceneObject& actor = SceneObject::Make("Actor");
    ZoCosmeticAppearance::Apply(actor, 0, 0);
    EXPECT_FALSE(actor.Get<ZoCosmeticAppearance>());
    // An unknown item like 123 leaves nothing to wait for. A known fairy has to be loaded first,
    // which goes on while the frames below pass.
    EXPECT_TRUE(ZoCosmeticAppearance::TryPrepare(0, 123));
    EXPECT_FALSE(ZoCosmeticAppearance::TryPrepare(Fairy, 0));
    while (!ZoCosmeticAppearance::TryPrepare(Fairy, Tattoo)) Frames();

    // The actor has no rig yet, so the items are remembered and put on once the figure has been
    // made.
    ZoCosmeticAppearance::Apply(actor, Fairy + 7, Tattoo);
    auto& worn = *actor.Get<ZoCosmeticAppearance>();
    EXPECT_FALSE(worn.Fairy());
    std::string error;
    ZoCleanCharacterPrefabs::TryInstantiate(&actor, 12, 201, error);
    Frames(6, 0.1);
    ASSERT_TRUE(worn.Fairy() && worn.Tattoo());
    EXPECT_TRUE(actor.FindBelow("ZoCosmetic_810180007")->FindBelow("ZoCosmeticFX_cos:fairy_dust"));
    Frames(40, 0.1);
    EXPECT_TRUE(worn.Tattoo()->Owner().GetBelow<BoardRenderer>()->Enabled())
        << "has begun again after 3.4 seconds";

    ZoViewOptions::Show(ViewOption::Emblem, false);
    Frames();
    EXPECT_TRUE(worn.Fairy()->Owner().Active() && !worn.Tattoo()->Owner().Active());
    ZoCosmeticAppearance::Apply(actor, 0, 123);
    EXPECT_FALSE(worn.Fairy() || worn.Tattoo() || worn.Enabled());
    EXPECT_EQ(Told("ZOMOBILE_WING") + Told("Q5FX"), 0);
}

TEST_F(Cosmetics, AMissingModelIsGivenUpAndAMissingEffectLeftOut) {
    Deliver("ZoCosmetics/catalog.json", R"({"entries": [{"id": 1, "file": "lost"},
        {"id": 2, "file": "fh_dawn", "joint": 2, "fx": [{"bundle": "cos:lost"}, {"bundle": "boxp01", "joint": 50}]}]})");
    SceneObject& actor = Figure();
    // Applying the same items again must not report the lost model a second time.
    for (int again = 0; again < 2; ++again) {
        ZoCosmeticAppearance::Apply(actor, 1, 2);
        Frames(10, 0.1);
    }
    EXPECT_EQ(Told("missing Resources/ZoWings/lost"), 1);
    ZoWingModel& tattoo = *actor.Get<ZoCosmeticAppearance>()->Tattoo();
    // This one renderer is the model's own: the missing bundle is left out, and so is the one that
    // asks for joint 50.
    EXPECT_EQ(tattoo.Owner().AllBelow<Renderer>(Among::All).size(), 1u);
    // No health left out of 100 is death to the wings as well, without a NetworkTarget to say so.
    actor.Add<CharacterStats>().SetServerVitals(0, 100, 0, 0);
    Frames(6, 0.1);
    EXPECT_EQ(tattoo.NativeMotion()->ActionId(), WingDeath);
}

TEST_F(Cosmetics, TheFloatingFairyNeedsNoRig) {
    SceneObject& actor = SceneObject::Make("Actor");
    ZoFairyAppearance::Apply(actor, Fairy + 1);
    const Ref<SceneObject> fairy = &actor.Get<ZoFairyAppearance>()->Model()->Owner();
    EXPECT_FLOAT_EQ(fairy->LocalScale().x, 0.42f * ZoVisualSizeSettings::Of(VisualSize::Wing));
    float low = 9, high = 0;
    for (int frame = 0; frame < 30; ++frame) {
        Frames(1, 0.1);
        low = std::min(low, fairy->Position().y);
        high = std::max(high, fairy->Position().y);
    }
    // The fairy bobs by 0.06 metres around a height of 1.15, and three seconds are enough to see
    // both ends.
    EXPECT_NEAR(low, 1.09f, 0.002f);
    EXPECT_NEAR(high, 1.21f, 0.002f);
    ZoFairyAppearance::Apply(actor, 5);
    EXPECT_FALSE(fairy);
}

using Pathos = WornTest;

TEST_F(Pathos, ItemsTellStyleAndColour) {
    // The millions decide the colour, while a style also needs 573 in the thousands: 503573999 is
    // still attack, but 503574000 keeps its green and has no style.
    const std::tuple<std::uint32_t, const char*, const char*> cases[] = {{503573999, "attack", "green"},
                                                                         {805573000, "attack", "blue"},
                                                                         {511573000, "defense", "red"},
                                                                         {813573001, "defense", "violet"},
                                                                         {503574000, "", "green"},
                                                                         {506573000, "", ""},
                                                                         {501573000, "", ""},
                                                                         {602573000, "", ""},
                                                                         {0, "", ""}};
    for (const auto& [item, style, color] : cases) {
        EXPECT_EQ(ZoPathosAppearance::Variant(item), style) << item;
        EXPECT_EQ(ZoPathosAppearance::ColorOf(item), color) << item;
    }
    EXPECT_THAT(
        ZoPathosAppearance::PlugBundles("defense", "blue", 1),
        testing::ElementsAre("70302_new_myne_allx", "70302_new_myne_allplus", "70302_new_myne_allplusss"));
    EXPECT_THAT(ZoPathosAppearance::PlugBundles("attack", "red", 2),
                testing::ElementsAre("70413_meny_red_attack", "meny_08_red_object", "meny_09_red_object"));
    SceneObject& actor = Figure();
    for (std::uint32_t millions : {502, 503, 504, 505, 511, 512, 513, 514})
        ZoPathosAppearance::Apply(actor, millions * 1'000'000 + 573'000, millions * 1'000'000 + 573'000);
    // Eight items in both hands make sixteen reports, and none tells of a missing bundle.
    EXPECT_EQ(Told("ZOMOBILE_PATHOS"), 16);
    EXPECT_EQ(Told("MISSING"), 0);
}

TEST_F(Pathos, StaysInTheHandAtTheChosenSize) {
    SceneObject& actor = Figure();
    actor.SetLocalScale(Vec3(2));
    ZoPathosAppearance::Apply(actor, 0, 502573000);
    const Ref<SceneObject> light = actor.Get<ZoPathosAppearance>()->Effect(1);
    // Applying the same item again has to keep the light, or the reference would be empty below.
    ZoPathosAppearance::Apply(actor, 0, 502573000);
    ZoVisualSizeSettings::Set(VisualSize::Pathos, 0.8f);
    RigOf(actor).TryPlayAction("attack_sword0_A");
    Frames(7, 0.05);
    ASSERT_TRUE(light);
    EXPECT_LT(glm::distance(light->Position(), RigOf(actor).TryResolveVisibleJoint(12)->Position()), 0.02f);
    // It is 0.8 although the actor is twice as large: unlike wings, the light does not grow with
    // its wearer.
    EXPECT_NEAR(light->WorldScale().x, 0.8f, 0.001f);
    ZoViewOptions::Show(ViewOption::Pathos, false);
    Frames();
    EXPECT_FALSE(light->Active());

    SceneObject& plain = SceneObject::Make("Plain");
    // Without a rig the hand is found by the names of its parts, and the light goes to the tip
    // below the wrist. There is no right wrist here, hence no second effect.
    SceneObject& tip = Part(Part(plain, "7-LeftWrist"), "8-End_Site");
    ZoPathosAppearance::Apply(plain, 511573000, 511573000);
    EXPECT_TRUE(tip.Child("ZoPathos_defense_Left"));
    EXPECT_FALSE(plain.Get<ZoPathosAppearance>()->Effect(1));
}

using Statues = WornTest;

TEST_F(Statues, TakeTheNearestPoseThatThereIs) {
    const std::tuple<const char*, bool, const char*, const char*> cases[] = {
        {"BREATH", true, "breath_Polearm0", "breath_Polearm0"},
        {"", true, "breath", ""},
        {"breath", false, "breath_Kick0", "breath_Kick0"},
        {"breath_Bow0", false, "breath_Bow", "breath_Bow"},
        {"breath_CrossBow0", false, "breath_CorossBow0", "breath_CorossBow0"},
        {"breath_sword1", false, "breath_sword0", "breath_sword0"},
        {"breath_sword1", false, "breath_Kick0", "breath_Kick0"}};
    // One action exists in each case, so the result shows whether the search gets as far as that
    // name. Plain breath is no way out for a staff: nothing is chosen.
    for (const auto& [idle, staff, only, chosen] : cases)
        EXPECT_EQ(
            ZoRankerStatuePose::SelectAction(idle, staff, [only = only](auto name) { return name == only; }),
            chosen);
}

TEST_F(Statues, StandFrozenOnTheirPlatform) {
    EXPECT_FALSE(ZoRankerStatuePose::Apply(SceneObject::Make("Nobody"), {}, 0));
    SceneObject& actor = Figure();
    const FigureLook look{.race = 12, .classId = 201, .equipment = *ZoNewCharSet::EquipmentFor(201)};
    DressFigure(actor, look, "STATUE");
    // Counted before Apply, which hides the skins and puts still meshes in their place.
    const std::size_t skins = ShownSkins(actor).size();
    ASSERT_TRUE(ZoRankerStatuePose::Apply(actor, look.equipment, 7));
    Frames(3);
    EXPECT_TRUE(ShownSkins(actor).empty());
    EXPECT_EQ(actor.Get<ZoStatueBakedMeshes>()->Meshes.size(), skins);
    // Starts far above the platform, so that a statue without any still mesh fails as well.
    float lowest = 99;
    for (const MeshRenderer* still : actor.AllBelow<MeshRenderer>())
        if (still->Owner().Name().ends_with("_Static")) lowest = std::min(lowest, still->Box().Min().y);
    EXPECT_NEAR(lowest, 7, 0.002f);
}

}  // namespace
}  // namespace ZoMobile
