/*
 * Tests the bar of running buffs: their cards, their countdown, ending one by tapping and
 * extending one. The fixture puts five made-up skills into the catalog before it creates the bar,
 * and Step then plays the server by sending a magic packet and letting one frame pass. Cards reads
 * back the skill and the remaining time of each card in order. As the catalog is shared, the
 * destructor restores it for other tests.
 */
#include "base/settings.h"
#include "hud/buffs/buff_bar.h"
#include "hud/taskbar/taskbar.h"
#include "hud_rig.h"
#include "session/self/zones.h"

namespace ZoMobile {

struct BuffTest : HudTest {
    static constexpr u32 Shout = 101002, Skin = 101605, OtherSkin = 101606, Curse = 101700, Scroll = 500001;
    static constexpr u16 Own = 321;

    BuffTest() {
        // The name comes from the buff type, so Shout reads as "S4". Skin and OtherSkin share type
        // 2 and thus push each other out.
        auto skill = [](u32 id, int moral, int type) {
            return ZoSkillCatalog::Skill{.Id = id,
                                         .Name = "S" + std::to_string(type),
                                         .Description = "",
                                         .PrimaryType = 4,
                                         .Moral = moral,
                                         .ComboAnimations = {},
                                         .Type4Duration = 100,
                                         .Type4BuffType = type};
        };
        ZoSkillCatalog::Use({skill(Shout, 1, 4), skill(Skin, 2, 2), skill(OtherSkin, 2, 2),
                             skill(Curse, 7, 9), skill(Scroll, 1, 3)});
        Settings::Reset();
        HudParts::Current<WorldTaskbar>();
        bar = HudParts::Current<ZoActiveBuffBar>();
        Frames(1);
    }
    ~BuffTest() override { ZoSkillCatalog::Reset(); }

    // Stage 3 puts the effect in force. With 0 seconds the catalog's duration of 100 applies, as
    // the first test shows with Skin.
    void Step(u32 skill, i16 seconds, u16 target = Own, u8 stage = 3) {
        rig.Receive(WizMagicProcess, stage, skill, Own, target, i16(0), i16(1), i16(0), seconds, i16(0),
                    i16(100), i16(0));
        Frames(1);
    }
    SceneObject& Card(u32 skill) { return Named("Buff_" + std::to_string(skill)); }
    std::vector<std::string> Cards() {
        std::vector<std::string> cards;
        for (const SceneObject* card : Named("ZoActiveBuffBar").Children())
            if (card->Name().starts_with("Buff_"))
                cards.push_back(card->Name().substr(5) + " " + card->GetBelow<Label>(Among::All)->Text());
        return cards;
    }
    static WirePacket Request(u8 step, u32 skill) {
        return Packet(WizMagicProcess, step, skill, Own, Own, Bytes(14));
    }
    Ref<ZoActiveBuffBar> bar;
};

TEST_F(BuffTest, CardsComeReplaceEachOtherRunDownAndGo) {
    Step(Skin, 0);
    Step(Shout, 30);
    // This one is cast on somebody else, so it must neither get a card nor replace the own Skin.
    Step(OtherSkin, 50, 77);
    EXPECT_THAT(Cards(), ElementsAre("101605 100 sn", "101002 30 sn"));
    Step(OtherSkin, 50);
    EXPECT_THAT(Cards(), ElementsAre("101002 30 sn", "101606 50 sn"));
    // 104 quarter seconds are 26, which leaves Shout about four. Its card then blinks, and the
    // four samples have to catch both strengths.
    Frames(104, 0.25);
    std::set<float> alphas;
    for (int i = 0; i < 4; ++i, Frames(1, 0.25)) alphas.insert(Card(Shout).Get<UiGroup>()->Alpha());
    EXPECT_THAT(alphas, ElementsAre(0.35f, 1));
    // 31 seconds have passed in all, so Shout with its 30 is gone and OtherSkin has 50 - 31 = 19
    // left.
    Frames(16, 0.25);
    EXPECT_THAT(Cards(), ElementsAre("101606 19 sn"));
    rig.Receive(WizMagicProcess, u8(5), u8(2));
    EXPECT_THAT(Cards(), IsEmpty());
    EXPECT_FALSE(Named("ZoActiveBuffBar").Active());
}

TEST_F(BuffTest, ANewBarShowsWhatRunsAndATeleportEmptiesIt) {
    Step(Shout, 30);
    // Ten seconds pass without any bar. The new one shows 20 of the 30, so the time has to be kept
    // outside the bar.
    bar->Destroy();
    Frames(40, 0.25);
    HudParts::Current<ZoActiveBuffBar>();
    Frames(1);
    EXPECT_THAT(Cards(), ElementsAre("101002 20 sn"));
    rig->Zones().OnZoneTeleport(21);
    EXPECT_THAT(Cards(), IsEmpty());
}

TEST_F(BuffTest, ATapTellsAndADoubleTapEndsOnlyWhatHelps) {
    Step(Shout, 90);
    Step(Curse, 90);
    rig.Sent();
    Tap(Card(Shout));
    EXPECT_EQ(Text("BuffTip"), "[S4] Remaining Time : 1 min 30 sec");
    // Together with the tap above, Shout gets four and still only one request goes out. The curse
    // gets a double tap and sends nothing.
    for (int i = 0; i < 3; ++i) Tap(Card(Shout));
    for (int i = 0; i < 2; ++i) Tap(Card(Curse));
    EXPECT_THAT(rig.Sent(), ElementsAre(Request(6, Shout)));
}

TEST_F(BuffTest, EachIsExtendedOnceAndRefusalsAreTold) {
    ASSERT_TRUE(bar->BeginExtend(nullptr));
    EXPECT_EQ(Text("None"), "Uzatılacak buff yok, skill bas");
    for (u32 skill : {Shout, Scroll, Curse}) Step(skill, 30);
    EXPECT_EQ(Named("ZoDurationPick").Children().size(), 2u);
    rig.Sent();
    Tap(Named("Pick_101002"));
    EXPECT_THAT(rig.Sent(), ElementsAre(Request(8, Shout)));
    // While a request is unanswered no second one may begin. The refusal in the next step frees
    // the way again.
    EXPECT_FALSE(bar->BeginExtend(nullptr));
    Step(Shout, 0, Own, 4);
    EXPECT_THAT(Text("Message"), testing::StartsWith("Sunucu süre uzatmayı reddetti"));

    // The server's consent adds the catalog's 100 seconds to the 30 that were left.
    rig.Receive(WizMagicProcess, u8(8), Shout);
    Frames(1, 0.25);
    EXPECT_EQ(Text("Info"), "S4 süresi uzatıldı.");
    EXPECT_EQ(Cards()[0], "101002 130 sn");
    // These three are refused by the client itself, each with its own reason, so nothing may reach
    // the server.
    for (auto [skill, refusal] : {std::pair{Shout, "Bu buff zaten bir kez uzatıldı."},
                                  {Scroll, "Bu scroll buff'ı uzatılamaz (sunucu kuralı)."},
                                  {Curse, "Bu büyünün süresi uzatılamaz."}}) {
        ASSERT_TRUE(bar->BeginExtend(nullptr));
        Tap(Card(skill));
        EXPECT_EQ(Text("Info"), refusal);
    }
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(BuffTest, OneThatIsExtendedInItsLastMomentStays) {
    Step(Shout, 1);
    bar->BeginExtend(nullptr);
    Tap(Named("Pick_101002"));
    // One and a half seconds outlast the buff's single one, but the open request keeps it. The
    // consent then counts from zero, which gives 100.
    Frames(6, 0.25);
    rig.Receive(WizMagicProcess, u8(8), Shout);
    Frames(1, 0.25);
    EXPECT_THAT(Cards(), ElementsAre("101002 100 sn"));
}

}  // namespace ZoMobile
