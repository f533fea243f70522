/*
 * Checks the information box: which lines it keeps, how game events are worded, how its notice
 * lists look and where the panel stands. Events are raised straight on the parts of the session
 * and read back from the two channels, Information and Notice, or from the labels on screen. The
 * chat window is open as well, since the panel takes its place from it.
 */
#include "base/settings.h"
#include "chat_rig.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/social/chat.h"
#include "tests/hud/their_layouts.h"

namespace ZoMobile {

namespace {

struct InformationBoxTest : ChatWindowTest {
    // Gives an empty text for a channel without lines, where back() would be undefined.
    std::string Last(InfoChannel channel = InfoChannel::Information) const {
        return box->Lines(channel).empty() ? "" : box->Lines(channel).back().text;
    }
    UiRect& Panel() const { return *UiRect::Of(Named("ZoInformationBox")); }
};

}  // namespace

TEST_F(InformationBoxTest, KeepsTheNewestLines) {
    // An empty text adds no line, and neither does the empty piece between the two line breaks, so
    // two notices remain. Of the colour only the lower 24 bits are kept: 0xFFFFFF00 becomes
    // 0xFFFF00.
    ZoInformationBox::Write("", 0xFFFFFF);
    ZoInformationBox::Write("a\n\nb", 0xFFFFFF00);
    const auto& notices = box->Lines(InfoChannel::Notice);
    ASSERT_EQ(notices.size(), 2u);
    EXPECT_EQ(notices[1].text, "b");
    EXPECT_EQ(notices[1].color, 0xFFFF00u);
    for (int i = 0; i < 150; ++i) box->Add(std::to_string(i), 0, InfoChannel::Information);
    EXPECT_EQ(box->Lines(InfoChannel::Information).size(), 100u);
    EXPECT_EQ(box->Lines(InfoChannel::Information).front().text, "50");

    Frames(1);
    // Row 0 is the oldest one in view: 144 to 149 fill six rows. One tap on the arrow goes back by
    // three, to 141, and a new line does not pull the reader down again.
    EXPECT_EQ(Text("InfoLine_0"), "144");
    Tap(Named("btn_scroll_Up"));
    Frames(1);
    EXPECT_EQ(Text("InfoLine_0"), "141");
    box->Add("yeni", 0, InfoChannel::Information);
    Frames(1);
    EXPECT_EQ(Text("InfoLine_0"), "141");
}

TEST_F(InformationBoxTest, TellsWhatHappensToTheCharacter) {
    auto& self = rig->Self();
    auto& magic = rig->Magic();
    const u16 own = self.OwnUserId();
    // An empty line stands for an event that must write nothing, such as a hit on the player told
    // by OnTargetDamage, or a change of gold of kind 4. The sign decides between damage and
    // healing, and thousands are set apart by dots.
    const struct {
        std::function<void()> event;
        std::string line;
    } cases[] = {
        {[&] { self.OnSelfHpDelta(-1200, 0xFFFF); }, "1.200 HP hasar"},
        {[&] { self.OnSelfHpDelta(30, 0); }, "30 HP yenilendi"},
        {[&] { self.OnSelfMpDelta(-15); }, "15 SP kullanıldı"},
        {[&] { magic.OnTargetDamage(12345, -7, own, 1); }, "Mob #12345 7 HP hasar"},
        {[&] { magic.OnTargetDamage(12345, 7, own, 0); }, "Hedef #12345 7 HP yenilendi"},
        {[&] { magic.OnTargetDamage(own, -7, 9, 4); }, ""},
        {[&] { rig->Items().OnGoldChanged(3, 5000, 0); }, "5.000 Coin harcadın."},
        {[&] { rig->Items().OnGoldChanged(4, 5000, 0); }, ""},
        {[&] { rig->Loot().OnLootPickupResult({.Code = 2, .ItemId = 900000000, .ActualGold = 1000}); },
         "1.000 Coin kazandın."},
        {[&] { rig->Loot().OnLootPickupResult({.Code = 2, .ItemId = 389010000}); }, ""},
        {[&] { rig->Loot().OnLootPickupResult({.Code = 1, .ItemId = 389010000}); }, "Can İksiri x1 alındı."},
    };
    for (const auto& c : cases) {
        // If this mark is still the last line after the event, nothing was written.
        box->Add("-", 0, InfoChannel::Information);
        c.event();
        EXPECT_EQ(Last(), c.line.empty() ? "-" : c.line);
    }
    // Here a line break becomes a blank, whereas Write makes two notices of it.
    rig->Zones().OnWarpFailed("Kapı\nkapalı");
    EXPECT_EQ(Last(InfoChannel::Notice), "Kapı kapalı");
}

TEST_F(InformationBoxTest, TellsExactlyHowMuchExperienceWasWon) {
    auto gain = [this](i64 now, i64 most) {
        box->Add("-", 0, InfoChannel::Information);
        rig->Self().OnSelfExpChanged(now, most, 70);
        return Last();
    };
    // The first figures only give later ones something to be compared with, so their result is not
    // looked at.
    gain(98'000, 100'000);
    EXPECT_EQ(gain(98'000, 100'000), "-");
    EXPECT_EQ(gain(300, 100'000), "-") << "a new level";
    // Counted from the value after the new level: 60,300 - 300 = 60,000.
    EXPECT_EQ(gain(60'300, 100'000), "60.000 EXP kazandın.");
    EXPECT_EQ(gain(50'300, 100'000), "10.000 EXP kaybettin.");
    // 16,777,217 is 2^24 + 1, the first whole number that a float cannot hold. A difference that
    // passed through one would end in 216.
    EXPECT_EQ(gain(50'300 + 16'777'217, 1'000'000'000), "16.777.217 EXP kazandın.");
}

TEST_F(InformationBoxTest, UnreadNoticesBlinkUntilTheirListIsOpened) {
    ZoInformationBox::Write("bir", 0xFFFFFF);
    ZoInformationBox::Write("iki", 0xFFFFFF);
    auto look = [this] { return Named("btn_notice").Get<Image>()->GetSprite(); };
    Frames(1);
    const auto first = look();
    // After 0.6 seconds the button must have changed to the other picture of its blinking.
    Frames(1, 0.6);
    EXPECT_NE(look(), first);

    Tap(Named("btn_notice"));
    EXPECT_EQ(Text("txt_title"), "Recent Notice");
    EXPECT_EQ(Text("NoticeLine_0"), "iki");
    ZoInformationBox::Write("üç", 0xFFFFFF);
    // No frame has run since the notice was written: an open list is filled again at once, with
    // the newest in row 0.
    EXPECT_EQ(Text("NoticeLine_0"), "üç");
    Tap(Named("btn_Merchant"));
    EXPECT_EQ(Text("txt_title"), "Merchant Notice");
    // A second tap on the tab that is open closes the list.
    Tap(Named("btn_Merchant"));
    EXPECT_FALSE(Named("txt_merchant").ActiveInHierarchy());
    const auto read = look();
    Frames(1, 0.6);
    // The third notice came while its list was open, so it counts as read and the picture stays.
    EXPECT_EQ(look(), read);
}

TEST_F(InformationBoxTest, ALongNoticeTakesSeveralRowsInPlaceOfSmallLetters) {
    ZoInformationBox::Write("bir", 0xFFFFFF);
    std::string words;
    for (int i = 0; i < 30; ++i) words += "duyuru ";
    ZoInformationBox::Write(words, 0xFFFFFF);
    Tap(Named("btn_notice"));
    const Label &newest = *Named("NoticeLine_0").Get<Label>(), &next = *Named("NoticeLine_1").Get<Label>();
    EXPECT_GT(newest.Layout().lines.size(), 1u);
    EXPECT_EQ(newest.Layout().fontSize, next.Layout().fontSize);
    // Heights grow upwards, so this says that the second row begins where the tall first one ends.
    EXPECT_LE(next.Rectangle().ScreenArea().Max().y, newest.Rectangle().ScreenArea().y + 0.01f);
}

TEST_F(InformationBoxTest, ShowsTheColoursOfALineAndAllElseThatLooksLikeATagAsText) {
    const std::string mark = ChatFamily::ColorName("Marisk", 2);
    // Both channels are tried, as their rows are found in different places: under "text_message"
    // and as "NoticeLine_".
    for (InfoChannel channel : {InfoChannel::Information, InfoChannel::Notice})
        for (const std::string& line : {std::string("3 <b>4</b>"), mark + " has avenged " + mark})
            box->Add(line, 0xFF0000, channel);
    Tap(Named("btn_notice"));
    // Coloured letters are stars here.
    auto seen = [](const SceneObject& row) {
        const Label& label = *row.GetBelow<Label>();
        std::string letters;
        // A glyph knows which byte of the text it came from, so tags that are not drawn leave no
        // trace here. The six letters of "Marisk" give six stars.
        for (const auto& glyph : label.Layout().glyphs)
            letters += glyph.colored ? '*' : label.Text()[glyph.source];
        return letters;
    };
    const auto rows = Named("text_message").Children();
    EXPECT_EQ(seen(*rows[rows.size() - 1]), "****** has avenged ******");
    // The bold tag is shown rather than obeyed; a blank after each "<" keeps it from being read as
    // a tag.
    EXPECT_EQ(seen(*rows[rows.size() - 2]), "3 < b>4< /b>");
    const SceneObject &newest = Named("NoticeLine_0"), &older = Named("NoticeLine_1");
    EXPECT_EQ(seen(newest), "****** has avenged ******");
    EXPECT_EQ(seen(older), "3 < b>4< /b>");
    // The tags make this line far longer in bytes than what is seen of it, and they must not count
    // towards its height.
    EXPECT_EQ(UiRect::Of(newest)->Height(), UiRect::Of(older)->Height()) << "it needs one row";
}

TEST_F(InformationBoxTest, ListsTakeNothingButTheirOwnPartsFromALayout) {
    // Adds an edit field and a text with ids of their own, which must not turn up in the finished
    // list.
    const TheirLayouts theirs({"UI/ZO/re_notice_chat"}, [](ZoUif::Node& layout) {
        layout.children.push_back({.type = ZoUif::NodeType::Edit, .id = "edit_sample"});
        layout.children.push_back({.type = ZoUif::NodeType::String, .id = "text_sample"});
    });
    ZoInformationBox::Write("bir", 0xFFFFFF);
    Tap(Named("btn_notice"));
    EXPECT_EQ(Text("NoticeLine_0"), "bir");
    EXPECT_FALSE(canvas->Owner().FindBelow("text_sample"));
}

TEST_F(InformationBoxTest, MessagesCloseInTime) {
    rig->Chat().OnMessageBox("Duyuru", "Etkinlik başlıyor", 5);
    EXPECT_EQ(Named("ZoMessageBox").FindBelow("Text")->Get<Label>()->Text(), "Etkinlik başlıyor");
    Frames(1, 4.9);
    EXPECT_TRUE(Named("ZoMessageBox").ActiveInHierarchy());
    // 4.9 + 0.2 is just past the five seconds that the message was given.
    Frames(1, 0.2);
    EXPECT_FALSE(Named("ZoMessageBox").ActiveInHierarchy());
}

TEST_F(InformationBoxTest, StandsBesideTheChatAndKeepsThePlayersPlace) {
    const UiRect& beside = *UiRect::Of(Named("ZoChatWindow_re_chatting_box"));
    const Rect chatArea = beside.ScreenArea(), area = Panel().ScreenArea();
    // The gap is 4 canvas units, which the factor turns into screen pixels.
    EXPECT_NEAR(area.x, chatArea.Max().x + 4 * canvas->Factor(), 0.5f);
    EXPECT_NEAR(area.y, chatArea.y, 0.5f);
    EXPECT_NEAR(area.height, chatArea.height, 0.5f);

    // Changed behind the panel's back: folding it up and down may store only whether it is
    // collapsed, not its place.
    Settings::SetFloat("ZoInfoBox.X", 77);
    Tap(Named("btn_msgwnd_lock"));
    EXPECT_FALSE(Named("text_message").ActiveInHierarchy());
    EXPECT_EQ(Settings::GetInt("ZoInfoBox.Collapsed"), 1);
    Tap(Named("btn_msgwnd_lock"));
    EXPECT_TRUE(Named("text_message").ActiveInHierarchy());
    EXPECT_FALSE(Panel().Owner().FindBelow("img_background")) << "the chat's ground is its own now";
    EXPECT_EQ(Settings::GetFloat("ZoInfoBox.X"), 77);

    // Without the chat the finger moves it.
    Named("ZoChatWindow_re_chatting_box").SetActive(false);
    Frames(1);
    const Vec2 from = Panel().ScreenArea().Min() + Vec2(20, 20);
    const float before = Panel().Position().x;
    Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = from});
    // The finger goes 60 pixels in three steps with a frame after each, and its place is stored by
    // the time it lifts.
    for (int step = 1; step <= 3; ++step)
        Push({.kind = InputEvent::Kind::PointerMove,
              .pointer = 0,
              .position = from + Vec2(20.0f * float(step), 0)});
    Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = from + Vec2(60, 0)});
    EXPECT_GT(Panel().Position().x, before + 30);
    EXPECT_EQ(Settings::GetFloat("ZoInfoBox.X"), Panel().Position().x);
}

}  // namespace ZoMobile
