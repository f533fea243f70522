/*
 * Checks the plate with name, clan and vitals that hangs over an actor's head on the canvas. The
 * plate's object stands apart from the actor and is found by name; the tests change the actor, its
 * stats or the plate, let a frame pass and read the labels. Titles and ranks come through
 * resolvers shared by all plates. The last test checks the tiers of rank marks on their own.
 */
#include "world/entities/plates/nameplate.h"
#include "actors/character_stats.h"
#include "engine/canvas/elements.h"
#include "engine/draw/camera.h"
#include "tests/world/entities/world_rig.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile {

struct Nameplates : WorldTest {
    Nameplates() {
        SceneObject& eye = SceneObject::Make("Camera");
        eye.SetTag("MainCamera");
        eye.Add<Camera>();
        eye.SetPosition({100, 12, 90});
        actor = &SceneObject::Make("Actor");
        actor->SetPosition({100, 10, 100});
        plate = &ZoNameplate::Attach(*actor, 1.8f);
        plate->Set("Dawn", "Torven", ZoNameplate::FriendlyColor);
        // The plate needs frames to be laid out, and it needs the main camera for that, so both
        // are there before a test begins.
        Frames(2);
    }
    // The resolvers are static and would otherwise answer in the next test too.
    ~Nameplates() override {
        ZoNameplate::TitleResolver = nullptr;
        ZoNameplate::MilitaryRankResolver = nullptr;
    }
    SceneObject* Root() const { return World::Current().FindNamed("Nameplate_Actor"); }
    // Null when the plate is gone, has no such part, or is switched off anywhere up its hierarchy,
    // so one check covers a plate hidden and a plate destroyed.
    Label* Text(const char* name) const {
        SceneObject* found = Root() ? Root()->Child(name) : nullptr;
        return found && found->ActiveInHierarchy() ? found->Get<Label>() : nullptr;
    }
    Ref<SceneObject> actor;
    Ref<ZoNameplate> plate;
};

TEST_F(Nameplates, NameAndClanStandOverTheHead) {
    ASSERT_TRUE(Text("Name") && Text("ClanName"));
    const UiRect &name = Text("Name")->Rectangle(), &clan = Text("ClanName")->Rectangle();
    EXPECT_EQ(clan.Position().y - name.Position().y, 21);
    // The actor's feet are at 10 and the plate was attached at 1.8, which puts the head at 11.8.
    const Vec3 head = Camera::Main()->ToScreen({100, 11.8f, 100});
    EXPECT_NEAR(name.ScreenArea().Center().x, head.x, 1);
    EXPECT_NEAR(name.ScreenArea().y, head.y, 1);

    plate->SetPartyRole(true, true);
    Frames(1);
    EXPECT_EQ(Text("Name")->GetColor(), ZoNameplate::PartyColor);
    EXPECT_EQ(name.Position().x, 12) << "beside the crown";
}

TEST_F(Nameplates, VitalsLiftTheNameAndFollowTheirStats) {
    auto& stats = actor->Add<CharacterStats>();
    stats.SetServerVitals(100, 100, 0, 0);
    plate->BindVitals(&stats);
    // Changed after the binding, so the plate has to follow the stats and not just copy them once.
    stats.SetServerVitals(50, 100, 0, 0);
    Frames(1);
    EXPECT_EQ(Text("Name")->Rectangle().Position().y, 27);
    EXPECT_EQ(Text("ClanName")->Rectangle().Position().y, 48);
    EXPECT_EQ(Root()->FindBelow("HPValue")->Get<Label>()->Text(), "HP 50/100");
    EXPECT_EQ(UiRect::Of(*Root()->FindBelow("HPFill"))->Width(), 59);
    // With a maximum of 0 the share of mana is 0 by 0, and the bar must come out empty.
    EXPECT_EQ(UiRect::Of(*Root()->FindBelow("MPFill"))->Width(), 0);

    plate->BindVitals(nullptr);
    stats.SetServerVitals(40, 100, 0, 0);
    Frames(1);
    EXPECT_FALSE(Root()->Child("Vitals_Actor"));
    EXPECT_EQ(Text("Name")->Rectangle().Position().y, 0);
}

// Outside code may switch the root off, and the plate must not switch it on again by itself. A
// plate hidden by stealth is stricter: if someone switches it on, the next frame switches it off.
TEST_F(Nameplates, APlateThatIsMeasuredByItsAbsenceStaysAway) {
    SceneObject& root = *Root();
    root.SetActive(false);
    Frames(2);
    EXPECT_FALSE(root.Active());
    plate->StealthHidden = true;
    Frames(1);
    root.SetActive(true);
    Frames(1);
    EXPECT_FALSE(root.Active()) << "the game has hidden it meanwhile";
}

TEST_F(Nameplates, TitlesAndRanksComeWithTheirSources) {
    ZoNameplate::TitleResolver = [](std::uint16_t title) { return title == 7 ? "<Hero>" : ""; };
    ZoNameplate::MilitaryRankResolver = [](std::uint16_t) { return std::string(24, 'W'); };
    plate->SetPlayerId(5);
    plate->SetCoverTitle(7);
    const Label& name = *Text("Name");
    // The angle brackets of the title come out as ‹ and ›, and title and rank each get square
    // brackets. A rank of 24 letters is still shown, one of 25 is left out whole.
    EXPECT_EQ(name.Text(), "[‹Hero›]Torven [" + std::string(24, 'W') + "]");
    EXPECT_EQ(name.Layout().size.x, name.PreferredWidth()) << "marks stand beside the whole name";
    ZoNameplate::MilitaryRankResolver = [](std::uint16_t) { return std::string(25, 'x'); };
    // Raising the epoch tells plates that already have their text to ask the resolvers again.
    ++ZoNameplate::TitleEpoch;
    Frames(1);
    EXPECT_EQ(Text("Name")->Text(), "[‹Hero›]Torven");
}

TEST_F(Nameplates, WhoIsFarBehindOrHiddenHasNone) {
    // Seen from the camera at z 90, the first place is 75 m ahead and the second 10 m behind.
    for (const Vec3 place : {Vec3(100, 10, 165), Vec3(100, 10, 80)}) {
        actor->SetPosition(place);
        Frames(1);
        EXPECT_FALSE(Text("Name")) << place.z;
    }
    actor->SetPosition({100, 10, 110});
    Frames(1);
    EXPECT_TRUE(Text("Name"));
    plate->StealthHidden = true;
    Frames(1);
    EXPECT_FALSE(Text("Name"));
    actor->Destroy();
    // The root goes with its actor at once, without a frame in between.
    EXPECT_FALSE(Root());
}

TEST(RankMarks, TheBetterRankDecides) {
    EXPECT_EQ(RankMarks::Tier(1), 0);
    EXPECT_EQ(RankMarks::Tier(4), 1);
    EXPECT_EQ(RankMarks::Tier(5), 2);
    EXPECT_EQ(RankMarks::Tier(200), 5);
    // A lower number is the better rank. The marks are animated when the second rank is better
    // than the first, and not when both are equal.
    EXPECT_TRUE(RankMarks::Resolve(7, 3).animated);
    EXPECT_FALSE(RankMarks::Resolve(3, 7).animated);
    EXPECT_FALSE(RankMarks::Resolve(5, 5).animated);
}

}  // namespace ZoMobile
