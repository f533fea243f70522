/*
 * Opens every window, dialog and menu entry of the HUD over layouts that differ from the built-in
 * ones. ContentWith builds an archive for the wanted kind of layout, a PlayedClient enters the
 * game with it, and routines then open, close and tap their way through while the client runs its
 * frames. After these steps they compare what is on the canvas with what was there before, look
 * for sample texts left standing, and check that a notice can still be read. Whether a window
 * opens matters only with full layouts; leaving nothing behind matters with all of them.
 */
#include <gmock/gmock.h>

#include "base/log.h"
#include "engine/canvas/elements.h"
#include "engine/platform/device.h"
#include "net/opcodes.h"
#include "realm/events/calendar.h"
#include "session/nearby/states.h"
#include "session/session.h"
#include "tests/app/played_client.h"
#include "tests/driver/seen.h"
#include "tools/pack/pack.h"
#include "ui/hud_parts.h"
#include "ui/layout/uif.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "ui/window.h"

// Layouts are somebody else's. Every window of the HUD's list meets full ones, a bare root, and none.

namespace ZoMobile {

namespace {

// Full keeps our layouts in altered form, Bare leaves a root without children, and Missing takes
// the files out of the archive.
enum class Layouts { Full, Bare, Missing };

constexpr std::string_view Sample = "sample";

/// Ours, as others deliver theirs: texts that a window fills have samples, and the page begins anywhere.
void MakeForeign(ZoUif::Node& node) {
    node.rect.x += 70;
    node.rect.y += 40;
    // The compact form has no other letters.
    std::erase_if(node.text, [](char letter) { return (letter & 0x80) != 0; });
    // This comes after the letters are erased, so a text that lost all of its letters gets the
    // sample too. Only strings with an id get one, since a window can't look up the others to fill
    // them.
    if (node.type == ZoUif::NodeType::String && !node.id.empty() && node.text.empty()) node.text = Sample;
    for (ZoUif::Node& child : node.children) MakeForeign(child);
}

Bytes LayoutOf(Layouts layouts, const std::string& path) {
    // Missing gets this as well, but only its path counts there: ContentWith uses it to leave the
    // original out.
    if (layouts != Layouts::Full) return ZoUif::Write({.rect = {0, 0, 500, 400}});
    const Bytes ours = Tools::ReadFromArchive(Tests::Assets(), path);
    // The sources may be JSON or compact, but what comes out is always compact.
    ZoUif::Node root = ZoUifJson::IsJson(ours) ? ZoUifJson::Load(AsText(ours)) : ZoUif::Load(ours);
    MakeForeign(root);
    return ZoUif::Write(root);
}

std::filesystem::path ContentWith(Layouts layouts, const std::filesystem::path& folder) {
    constexpr std::string_view ending = ".layout.json";
    const auto sources = Tests::SourceFolder() / "assets";
    // With full layouts this one isn't remade, so the copy in the assets stays in use as it is.
    // The other kinds replace or remove it like the rest.
    constexpr std::string_view alwaysJson = "ak_re_cash_warehouse_layout.bytes";
    Tools::Pack made;
    for (const auto& file : Tools::SourcesIn(sources))
        if (std::string path = file.lexically_relative(sources).generic_string(); path.ends_with(ending)) {
            // The archive knows a layout by its built name: "x.layout.json" is looked up and
            // replaced as "x.bytes".
            path.replace(path.size() - ending.size(), ending.size(), ".bytes");
            if (layouts != Layouts::Full || !path.ends_with(alwaysJson))
                made.Add(path, LayoutOf(layouts, path));
        }
    // Every path that was remade is left out here, so the later join can't meet two files of one
    // name.
    Tools::JoinArchives({{Tests::Assets()}}, folder / "rest.zip",
                        [&](const std::string& path) { return !made.Files().contains(path); });
    // Without the remade files this archive has everything except the layouts.
    if (layouts == Layouts::Missing) return folder / "rest.zip";
    made.Write(folder / "made.zip");
    Tools::JoinArchives({{folder / "rest.zip", folder / "made.zip"}}, folder / "all.zip");
    return folder / "all.zip";
}

constexpr std::string_view Toast = "ACS_SocialStatus";

/// But for what is told, which goes by itself.
std::set<const SceneObject*> OnTheScreen() {
    std::set<const SceneObject*> seen;
    // Only the canvas's direct children are compared, and an empty holder without any graphic
    // doesn't count as something left behind.
    for (const SceneObject* child : ZoUiCanvas::Find()->Owner().Children())
        if (child->Active() && child->GetBelow<Graphic>() && child->Name() != Toast) seen.insert(child);
    return seen;
}

/// Once a window was opened as players open it.
void ExpectNoSample(std::string_view afterwards) {
    for (Label* label : ZoUiCanvas::Find()->Owner().AllBelow<Label>())
        EXPECT_FALSE(label->Running() && label->Text() == Sample)
            << label->Owner().Name() << " after " << afterwards;
}

Routine Frames(int count) {
    while (count--) co_await NextFrame();
}

/// A window that opens is seen once it has its pictures.
Routine Settled() {
    // The frames come first, because a picture that is still to load can only be noticed once the
    // window has begun to show itself.
    co_await Frames(2);
    while (Driver::FindSeen("Unseen")) co_await NextFrame();
}

const Canvas* DrawnOn(const SceneObject& object) {
    const auto* canvas = object.GetAbove<Canvas>();
    while (!canvas->HasOwnOrder()) canvas = canvas->Owner().Parent()->GetAbove<Canvas>();
    return canvas;
}

// A graphic may be running and still show nothing: a group above it may be at zero alpha, its own
// colour nearly clear, or its label empty. Such graphics may lie over a notice.
bool CanBeSeen(const Graphic& graphic) {
    for (const SceneObject* object = &graphic.Owner(); object; object = object->Parent())
        if (const auto* group = object->Get<UiGroup>(); group && group->Alpha() == 0) return false;
    const auto* label = dynamic_cast<const Label*>(&graphic);
    return graphic.Running() && graphic.GetColor().a > 0.02f && !(label && label->Text().empty());
}

/// Whatever is open, what is told now can be read.
void ExpectToBeTold() {
    const std::string words = "Bunu herkes okuyabilir.";
    ZoTaskbar::Notify(words);
    // The leading quote makes this a search for a shown text instead of an object's name.
    const SceneObject* told = Driver::FindSeen('"' + words);
    EXPECT_TRUE(told);
    // EXPECT_TRUE lets the test go on, so the null has to be caught before it is used below.
    if (!told) return;
    const Rect area = UiRect::Of(*told)->ScreenArea();
    const Vec2 screen = Device::Current().screenSize;
    // The overlap equals the area only if no part of the notice sticks out of the screen.
    EXPECT_EQ(Overlap(area, {0, 0, screen.x, screen.y}), area);
    const auto canvases = Canvas::InOrder();
    // Canvases before the notice's own are drawn behind it and can't cover it, so the search
    // starts there.
    auto front = std::ranges::find(canvases, DrawnOn(*told));
    EXPECT_NE(front, canvases.end());
    for (; front != canvases.end(); ++front)
        for (const Graphic* graphic : (*front)->Owner().AllBelow<Graphic>()) {
            const SceneObject& over = graphic->Owner();
            // AllBelow also finds graphics of nested canvases with their own order. Those are
            // judged when their own canvas comes up, or not at all if it lies behind.
            if (DrawnOn(over) != *front || !CanBeSeen(*graphic) || *front == DrawnOn(*told)) continue;
            const Rect both = Overlap(area, graphic->Rectangle().ScreenArea());
            EXPECT_FALSE(both.width > 0 && both.height > 0) << over.Name() << " lies over it";
        }
}

Routine OpenAndCloseAll(Layouts layouts) {
    const auto& parts = ZoClientContext::Find<HudHost>()->Owner().Components();
    // The windows are gathered first, so that the loop below doesn't walk the host's live list
    // while windows open.
    std::vector<Ref<ZoWindow>> windows;
    for (Component* part : parts)
        if (auto* window = dynamic_cast<ZoWindow*>(part)) windows.emplace_back(window);
    EXPECT_FALSE(windows.empty());
    for (const Ref<ZoWindow>& window : windows) {
        // Through this reference typeid gives the derived class, so a failure names the actual
        // window.
        const ZoWindow& itself = *window;
        SCOPED_TRACE(typeid(itself).name());
        // A window that was already open would otherwise count as part of what was there before.
        window->Close();
        const auto before = OnTheScreen();
        const bool opened = window->Open();
        // With a bare or missing layout a window may refuse to open, but it still has to clean up.
        EXPECT_TRUE(opened || layouts != Layouts::Full);
        co_await Settled();
        ExpectToBeTold();
        window->Close();
        co_await Frames(2);
        for (const SceneObject* left : OnTheScreen()) EXPECT_TRUE(before.contains(left)) << left->Name();
    }
    // Also dialogs, and the frames of what is no such window.
    for (WindowFrame* frame : std::vector(WindowFrame::All())) {
        // A frame may be gone by its turn. Looking for its pointer in the current list comes
        // first, as it must not be followed before that.
        if (!std::ranges::count(WindowFrame::All(), frame) || frame->Visible()) continue;
        SCOPED_TRACE(frame->Resource());
        const auto before = OnTheScreen();
        const bool shown = frame->Show();
        EXPECT_TRUE(shown || layouts != Layouts::Full);
        ExpectToBeTold();
        frame->Hide();
        // One that was made may have brought a button that opens it.
        if (!shown)
            for (const SceneObject* left : OnTheScreen()) EXPECT_TRUE(before.contains(left)) << left->Name();
        co_await Frames(1);
    }
    // And each answers its button.
    using namespace HudAction;
    // Settings is written in full because the name alone could also mean the class Settings.
    for (std::string_view action : {Achievements,
                                    Character,
                                    ChatRooms,
                                    Clan,
                                    Commands,
                                    DailyQuests,
                                    Exit,
                                    Inventory,
                                    Macros,
                                    Mail,
                                    Menu,
                                    Minimap,
                                    Party,
                                    PartyBoard,
                                    PrivateMessages,
                                    HudAction::Settings,
                                    Skills,
                                    Store,
                                    Trade,
                                    Vendor})
        for (int tap = 0; tap < 2; ++tap) {
            // Each action runs twice, so it also meets whatever its first run left open.
            HudActions::Run(action);
            co_await Settled();
            ExpectNoSample(action);
            SCOPED_TRACE(action);
            ExpectToBeTold();
        }
}

/// Shops, stores, the anvil and their like open when the server says so, and events when they begin.
Routine TalkToEverybody(Driver::Visit& visit) {
    std::vector<Realm::Creature> folk;
    // The creatures are copied inside Do, so the loop below can use them without reaching into the
    // realm's world.
    visit.realm.Do([&](Realm::GameWorld& world) {
        for (const auto& [id, being] : world.Everybody())
            if (auto* npc = dynamic_cast<Realm::Creature*>(being); npc && npc->zone == 21 && npc->kind != 1)
                folk.push_back(*npc);
    });
    // Without this, an empty list would let the whole loop pass unnoticed.
    EXPECT_GT(folk.size(), 20u);
    for (const Realm::Creature& npc : folk) {
        // The hero is put on the creature's own spot, so distance is no reason to go unanswered.
        visit.realm.Change("Selvora", [&](Realm::Hero& hero) { hero.position = npc.position; });
        visit.session->States().RequestNpcEvent(npc.id);
        visit.session->States().RequestObjectEvent(1, npc.id);
        co_await Driver::Await("the realm to hear it",
                               [&] { return !visit.realm.TakeHeard(WizObjectEvent).empty(); });
        co_await Frames(3);
        ExpectNoSample(npc.name);
    }
    visit.realm.Do([](Realm::GameWorld& world) { world.Get<Realm::Calendar>().BeginAll(); });
    co_await Frames(20);
    ExpectNoSample("the events' beginning");
}

struct EveryWindow : testing::TestWithParam<Layouts> {};

TEST_P(EveryWindow, OpensOrFailsAndLeavesNothingBehind) {
    // Declared before the client, the folder is destroyed after it, so the archive outlives
    // whoever reads it.
    Files::TemporaryFolder content;
    PlayedClient played(ContentWith(GetParam(), content.Path()));
    played.Play(played.visit.Enter());
    // What was told behind the loading screen comes first.
    played.Do("wait \"Okunmamış\"\ngone \"Okunmamış\"");
    // The capture starts only here, so what was logged on the way into the game doesn't count.
    Log::Capture log;
    played.Play(OpenAndCloseAll(GetParam()));
    played.Play(TalkToEverybody(played.visit));
    played.Play(OpenAndCloseAll(GetParam()));  // some frames are made only now
    EXPECT_THAT(log.Lines(),
                testing::Not(testing::Contains(testing::HasSubstr("a destroyed object was used"))));
}

TEST(TheMenu, HasNoEntryThatNobodyAnswers) {
    PlayedClient played;
    played.Play(played.visit.Enter());
    played.Do("tap menu");
    std::vector<Ref<Button>> entries;
    for (Button* entry : Driver::FindSeen("ZoTaskbarSubMenu")->AllBelow<Button>())
        entries.emplace_back(entry);
    // An empty or shortened menu would otherwise pass, as the loop would have little to tap.
    EXPECT_GE(entries.size(), 16u);
    for (const Ref<Button>& entry : entries) {
        entry->OnClick();
        played.Play(Frames(2));
        ASSERT_FALSE(Driver::FindSeen("\"henüz eklenmedi")) << entry->Owner().Name();
    }
}

INSTANTIATE_TEST_SUITE_P(Layouts, EveryWindow,
                         testing::Values(Layouts::Full, Layouts::Bare, Layouts::Missing));

}  // namespace

}  // namespace ZoMobile
