/*
 * Tests which figures and effects the performance manager shows, by placing them at chosen
 * distances and running frames. The fixture builds a world with a camera and a focused player,
 * then lets the manager attach to it; Someone() adds a figure whose Budgeted part keeps the last
 * budget it was told. A test moves figures or changes options, calls Frame() and reads either the
 * visual or its budget, since decisions on distance and direction are made during frames.
 */
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"
#include "tests/engine/scene/scene_rig.h"

using namespace ZoMobile;

namespace {

// The count of calls matters as much as the budget: it shows whether an unchanged decision is told
// again.
struct Budgeted final : Component, VisualPart {
    VisualBudget budget;
    int told = 0;
    void SetVisualBudget(const VisualBudget& now) override {
        budget = now;
        ++told;
    }
};

/// A world with a camera at the player's place, looking north.
class Culling : public SceneTest {
protected:
    Culling() {
        ZoPerformanceSettings::ResetStatics();
        Choose([](auto&) {});
        Scenes::SetActive(Scenes::Create("World_Test"));
        // Objects made from here on belong to the new world, so the scope must be entered before
        // the first Make().
        scope_.emplace(Scenes::Named("World_Test")->InWorld());
        SceneObject& eye = SceneObject::Make("Eye");
        eye.SetTag("MainCamera");
        eye.SetPosition({0, 2, 0});
        camera = &eye.Add<Camera>();
        SceneObject& self = SceneObject::Make("Self");
        PlayerFocus::Of(World::Current()).self = &self;
        ZoPerformanceManager::Ensure(self);
        Frame();
    }
    ~Culling() override { scope_.reset(); }

    // Starts from the defaults on each call, so changes do not add up between calls. A
    // maxCharacters of 0 sets no limit on the crowd.
    template <class Change>
    static void Choose(Change change) {
        ZoPerformanceOptions options = ZoPerformanceSettings::Defaults();
        options.preserveVisualQuality = false;
        options.maxCharacters = 0;
        change(options);
        ZoPerformanceSettings::Set(options, false);
    }
    static ZoPerformanceVisual& Someone(float z, ZoVisualKind kind = ZoVisualKind::Player) {
        SceneObject& actor = SceneObject::Make("Someone");
        actor.SetPosition({0, 0, z});
        actor.Add<Budgeted>();
        return *ZoPerformanceVisual::Attach(actor, kind);
    }
    static const VisualBudget& BudgetOf(const ZoPerformanceVisual& visual) {
        return visual.Owner().Get<Budgeted>()->budget;
    }

    Ref<Camera> camera;

private:
    std::optional<World::Scope> scope_;
};

}  // namespace

TEST_F(Culling, HidesWhatIsFarOrBehind) {
    ZoPerformanceVisual &near = Someone(20), &far = Someone(160), &behind = Someone(-20);
    Frame();
    EXPECT_TRUE(near.Visible());
    EXPECT_FALSE(far.Visible());
    EXPECT_TRUE(behind.Visible()) << "what leaves the picture stays for a moment";
    Frame(0.2);
    EXPECT_FALSE(behind.Visible());
    EXPECT_FALSE(BudgetOf(behind).visible);

    // At 149 the figure comes into view, and at 156 it stays, although a hidden one would not
    // appear there. The border for leaving lies beyond the one for entering.
    far.Owner().SetPosition({0, 0, 149});
    Frame();
    EXPECT_TRUE(far.Visible());
    EXPECT_GT(BudgetOf(far).sampleInterval, 0);
    far.Owner().SetPosition({0, 0, 156});
    Frame();
    EXPECT_TRUE(far.Visible()) << "no flicker at the border";

    // With the options disabled even the figure behind the camera is shown.
    Choose([](auto& options) { options.enabled = false; });
    Frame();
    EXPECT_TRUE(behind.Visible());
}

// The twelve stand at 10, 15 up to 65. Five places go to those at 10 to 30; the target at 65 is
// shown on top of them, not in place of one.
TEST_F(Culling, ACrowdShowsItsNearestAndTheTarget) {
    std::vector<Ref<ZoPerformanceVisual>> crowd;
    for (int i = 0; i < 12; ++i) crowd.emplace_back(&Someone(10.0f + 5 * float(i)));
    ZoPerformanceVisual& monster = Someone(100, ZoVisualKind::Npc);
    PlayerFocus::Of(World::Current()).target = &crowd[11]->Owner();
    Choose([](auto& options) { options.maxCharacters = 5; });
    Frame();
    for (int i = 0; i < 12; ++i) EXPECT_EQ(crowd[std::size_t(i)]->Visible(), i < 5 || i == 11) << i;
    EXPECT_TRUE(monster.Visible()) << "only players are a crowd";

    // A newcomer must be clearly nearer than somebody who is shown already.
    crowd[5]->Owner().SetPosition({0, 0, 27});
    Frame();
    EXPECT_TRUE(crowd[4]->Visible());
    EXPECT_FALSE(crowd[5]->Visible());
    crowd[5]->Owner().SetPosition({0, 0, 25});
    Frame();
    EXPECT_FALSE(crowd[4]->Visible());
    EXPECT_TRUE(crowd[5]->Visible());
}

// Each reason to hide is kept apart: ending the stealth shows the body at once, without a frame,
// but not the part that was forced off.
TEST_F(Culling, RenderersKeepOtherReasonsToBeHidden) {
    struct Body final : Renderer {
        Bounds Box() const override { return {}; }
        void Collect(DrawList&) const override {}
    };
    SceneObject& actor = SceneObject::Make("Actor");
    actor.SetPosition({0, 0, 10});
    auto& body = actor.Add<Body>();
    auto& broken = SceneObject::Make("Part", &actor).Add<Body>();
    broken.Hide(HiddenBy::ForcedOff);
    auto& visual = *ZoPerformanceVisual::Attach(actor, ZoVisualKind::Player);
    int shown = 0;
    visual.Shown.Subscribe([&] { ++shown; });

    visual.SetStealthHidden(true);
    Frame();
    EXPECT_TRUE(body.Hidden());
    visual.SetStealthHidden(false);
    EXPECT_FALSE(body.Hidden());
    EXPECT_TRUE(broken.Hidden());
    EXPECT_EQ(shown, 1);

    visual.SetStealthHidden(true);
    visual.Destroy();
    EXPECT_FALSE(body.Hidden()) << "whoever leaves the culling is shown";
}

// Both effects are behind the camera. The one at 25 is near enough to stay, the one at 40 is not;
// hideSkillFx then hides the near one, as it is marked as a skill effect.
TEST_F(Culling, EffectsNearThePlayerStay) {
    ZoPerformanceVisual &near = Someone(-25, ZoVisualKind::Effect), &far = Someone(-40, ZoVisualKind::Effect);
    near.SkillEffect = true;
    Frame(0.3);
    EXPECT_TRUE(near.Visible());
    EXPECT_FALSE(far.Visible());
    Choose([](auto& options) { options.hideSkillFx = true; });
    Frame();
    EXPECT_FALSE(near.Visible());
}

TEST_F(Culling, ABackgroundWorldRestsUntilItIsShownAgain) {
    ZoPerformanceVisual& someone = Someone(20);
    Frame();
    EXPECT_EQ(camera->farthest, 175);
    // Two frames in the background bring one message, the budget that hides; after that the world
    // rests.
    const int told = someone.Owner().Get<Budgeted>()->told;
    World::Current().SetShown(false);
    Frame();
    Frame();
    EXPECT_FALSE(BudgetOf(someone).visible);
    EXPECT_EQ(someone.Owner().Get<Budgeted>()->told, told + 1);
    World::Current().SetShown(true);
    Frame();
    EXPECT_TRUE(BudgetOf(someone).visible);
}
