/*
 * Shows the skills of the own class by tree and page, and sends requests to spend or reset skill
 * points. Clicks and session events change the fields and call Redraw, which only marks the
 * content stale; the next OnFrame outside a drag then destroys the sheet and draws a new one from
 * those fields. The status texts are refreshed separately, at most once a second and on new
 * messages. Points are never counted down locally: the numbers come from the session's self info.
 * The chosen skill belongs to the hotbar, and the skill list to SkillCasting.
 */
#include "windows/character/skill_window.h"

#include <algorithm>
#include <string_view>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "engine/canvas/elements.h"
#include "session/self/points.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/widgets/quick_point_panel.h"
#include "ui/widgets/skill_icons.h"
#include "windows/character/skill_sheet.h"
#include "windows/hotbar/hotbar.h"
#include "windows/hotbar/skill_drag.h"

namespace ZoMobile {

namespace {

using ZoCombatSkillRules::ClassLine;

constexpr Color Bright(1, 0.85f, 0.42f, 1), Grey(0.5f, 0.5f, 0.5f, 1);

/// How layouts call the parts of each class.
struct ClassParts {
    ClassLine line;
    std::string_view tab, point;
};
constexpr ClassParts Classes[] = {{ClassLine::Warrior, "btn_blade", "img_berserker_"},
                                  {ClassLine::Rogue, "btn_ranger", "img_hunter_"},
                                  {ClassLine::Mage, "btn_mage", "img_sorcerer_"},
                                  {ClassLine::Priest, "btn_cleric", "img_shaman_"}};

// A class whose line is not in the table gets the parts of the first entry, so callers need no
// null check.
const ClassParts& PartsOf(int classId) {
    const ClassLine line = ZoCombatSkillRules::LineOf(classId);
    for (const ClassParts& parts : Classes)
        if (parts.line == line) return parts;
    return Classes[0];
}

std::string Id(std::string_view start, int number) { return std::string(start) + std::to_string(number); }

constexpr const char* Layout = "UI/ZO/re_skill";
constexpr Vec2 UsualSize{447, 735};

/// Of the layout only the background is built.
bool IsNoBackground(const ZoUif::Node& node) {
    // Images and a Base node without id are kept. The rest is skipped, because SkillSheet draws it
    // anew with changing content.
    return node.type != ZoUif::NodeType::Image && (node.type != ZoUif::NodeType::Base || !node.id.empty());
}

/// A skin that is only a plate, so that it serves "+1" and "+10" too, says what stands on it.
std::string CaptionOf(const ZoUif::Node* button) {
    if (!button) return "";
    const auto caption = std::ranges::find(button->children, ZoUif::NodeType::String, &ZoUif::Node::type);
    return caption == button->children.end() ? "" : caption->text;
}

void Fit(UiRect& window, Vec2 room) {
    // A window without height would make the division below meaningless, so it gets the usual size
    // first. With a height of 735, a room of 860 gives (860 - 125) / 735 = 1, while a room of 400
    // gives 0.37 and is raised to 0.42.
    if (window.Height() < 1) window.SetSize(UsualSize);
    window.SetScale(Clamp((room.y - 125) / window.Height(), 0.42f, 1.2f));
}

}  // namespace

ZoSkillWindow::ZoSkillWindow()
    : ZoWindow({.resource = Layout,
                .anchor = Corner::Right,
                .offset = {0, 35},
                .tag = "ZOMOBILE_SKILL_UIF",
                .style = LayoutStyle{.mayLackPictures = true, .skip = IsNoBackground},
                .fit = Fit}) {}
ZoSkillWindow::~ZoSkillWindow() = default;

void ZoSkillWindow::Bind(TarrowOnlineSession& session) {
    // Each answer ends the question, whether or not the reset was done. The price appears only in
    // the message for other results than the two named here.
    Listen(session.Points().OnSkillResetResult, [this](std::uint8_t result, std::uint32_t price) {
        constexpr std::uint8_t done = 1, nothingToDo = 2;
        askingReset_ = false;
        Say(result == done          ? "Skill puanları sıfırlandı."
            : result == nothingToDo ? "Sıfırlanacak skill puanı yok."
                                    : "Skill sıfırlanamadı. Gerekli Gildra: " + std::to_string(price));
    });
    Listen(session.Self().OnSelfStatsChanged, [this](const SelfPlayerInfo&) {
        // Slot 0 holds the level and slots 1 to 9 the points of trees 0 to 8. Comparing them with
        // the last set avoids rebuilding the sheet when other stats change.
        decltype(shownPoints_) points{Level()};
        for (int tree = 0; tree <= MasterTree; ++tree) points[std::size_t(tree + 1)] = Points(tree);
        if (std::exchange(shownPoints_, points) != points) Redraw();
    });
}

// Also 0 while the self info or its points have not arrived, so nothing can be spent before then.
int ZoSkillWindow::Points(int tree) const {
    const auto& session = Session();
    if (!session || !session->Self().HasSelfInfo() || !session->Self().SelfInfo().SkillPoints) return 0;
    return (*session->Self().SelfInfo().SkillPoints)[std::size_t(tree)];
}

int ZoSkillWindow::Level() const {
    return Session() && Session()->Self().HasSelfInfo() ? Session()->Self().SelfInfo().Level : 0;
}

/// The last tree opens at level 60.
int ZoSkillWindow::Room(int tree) const {
    // How many more points the tree can take. At level 70 with 4 points in the last tree that is
    // 70 - 60 - 4 = 6, and 30 points in another tree leave 40. Below level 60 the max keeps the
    // last tree's allowance at 0 instead of letting it turn negative.
    constexpr int masterLevel = 60;
    return (tree == MasterTree ? std::max(Level(), masterLevel) - masterLevel : Level()) - Points(tree);
}

std::string ZoSkillWindow::TreeName(int tree) const {
    // The layout's text for the class comes first. Without it tree 6 has index 1 and is called "2.
    // Job".
    const int index = tree - FirstTree;
    if (tree == MasterTree) return "Master";
    const ZoUif::Node* node = layout_.Find(Id(PartsOf(GameSession::Current().ClassId).point, index));
    return node && !node->text.empty() ? node->text : std::to_string(index + 1) + ". Job";
}

// 0 stands for no choice, also when there is no hotbar.
std::uint32_t ZoSkillWindow::Chosen() const { return hotbar_ ? hotbar_->ChosenSkill() : 0; }

// ---- Life

void ZoSkillWindow::Build(LayoutView& view) {
    // The view builds only the background, so the full node tree is kept here for SkillSheet to
    // look up places, skins and names. It must be filled before the first Render.
    layout_ = ZoUif::Open(Layout);
    view.Object()->SetName("ZoSkillWindow");
    hotbar_ = HudParts::Current<ZoHotbar>();
    AddQuickPoints(view.Root());
    StandOnHud(view.Root(), HudPlace::SkillWindow);
    if (!hotbar_) return;
    Listen(hotbar_->OnChoiceChanged, [this] { Redraw(); });
}

void ZoSkillWindow::AddQuickPoints(UiRect& window) {
    // The rows hold functions rather than finished texts, so the panel can ask for the present
    // name, points and permission whenever it needs them.
    std::vector<ZoQuickPointPanel::Row> rows;
    for (int tree = FirstTree; tree <= MasterTree; ++tree)
        rows.push_back({.Label =
                            [this, tree] {
                                return TreeName(tree) + "  " + (Level() ? std::to_string(Points(tree)) : "-");
                            },
                        .Plus1 = [this, tree] { AllocateSkillPoints(tree, 1); },
                        .Plus10 = [this, tree] { AllocateSkillPoints(tree, 10); },
                        .CanAdd = [this, tree] { return CanAddSkillPoint(tree); }});
    auto* panel = ZoQuickPointPanel::Create(
        window, [this] { return "Skill puanı: " + std::to_string(Points(0)); }, std::move(rows));
    // The panel's box is built apart from this window and is put at the same HUD place once it
    // exists.
    if (panel) Listen(panel->OnBuilt, [](UiRect& box) { StandOnHud(box, HudPlace::SkillWindow); });
}

void ZoSkillWindow::OnOpened() {
    SkillCasting* casting = SkillCasting::Current();
    // Listens again only when the casting object is another one; otherwise each opening would add
    // a further pair of listeners.
    if (casting && casting_ != casting) {
        casting_ = casting;
        Listen(casting->OnSkillsChanged, [this] { Redraw(); });
        Listen(casting->OnMessageChanged, [this] { ShowStatus(); });
    }
    // Drawn at once instead of through Redraw, so the window does not open with old content for a
    // frame.
    Render();
}

void ZoSkillWindow::OnClosed() {
    if (hotbar_) hotbar_->ForgetWaitingSlot();
}

void ZoSkillWindow::OnFrame() {
    // A redraw destroys the sheet and with it the icon being dragged. stale_ stays set meanwhile,
    // so the redraw is made up for after the drag.
    if (!Visible() || (hotbar_ && hotbar_->DraggingSkill())) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::SkillLoop);
    if (stale_) return Render();
    // The durations change with time and not only with events, so they are read again every
    // second.
    if (Clock::Time() < nextStatus_) return;
    nextStatus_ = Clock::Time() + 1;
    ShowStatus();
}

// ---- What it shows

std::function<void()> ZoSkillWindow::Then(std::function<void()> change) {
    // Redraw only sets a flag, so the clicked button is not destroyed while its own click still
    // runs. The result is never an empty function: to get an unusable key, pass nullptr to AddKey
    // and not Then(nullptr).
    return [this, change = std::move(change)] {
        change();
        Redraw();
    };
}

void ZoSkillWindow::Render() {
    // The SkillSheet lives only during this call, so clicks must capture the window and plain
    // values, not the sheet. The questions are drawn last because they cover parts drawn before
    // them.
    stale_ = false;
    if (sheet_) sheet_->Owner().Destroy();
    sheet_ = &AddElement(View().Root(), "Sheet", Place::Fill());
    const SkillSheet sheet(layout_, *sheet_);
    sheet.Write("Skill", {"", {108, 21, 234, 20}}, 19);
    sheet.AddKey("", {"btn_close", {398, 12, 34, 34}}, [this] { Close(); });
    DrawPoints(sheet);
    DrawTabs(sheet);
    DrawSkills(sheet);
    DrawChosen(sheet);
    DrawQuestions(sheet);
}

void ZoSkillWindow::DrawPoints(const SkillSheet& sheet) {
    sheet.Write(std::to_string(Points(0)), {"string_skillpoint", {340, 132, 45, 14}}, 13,
                {1, 0.84f, 0.45f, 1});
    // Opening the reset question drops an open question about spending points.
    sheet.AddKey("Skill Sıfırla", {"btn_reset_skill", {30, 120, 192, 35}}, Then([this] {
                     askingReset_ = true;
                     spending_ = 0;
                 }));
    const std::string_view names = PartsOf(GameSession::Current().ClassId).point;
    const float nameSize = sheet.SizeOf(Id(names, 0), 12);  // the last tree has no node of its own
    for (int tree = FirstTree; tree <= MasterTree; ++tree) {
        // The numbers and keys stand in two columns, filled row by row: tree 7 has index 2, so
        // column 0 and row 1, with its number at 117, 225 and its key at 191, 221. Their ids count
        // from tree - 1, so tree 5 uses "string_4" and "btn_4".
        const int index = tree - FirstTree;
        sheet.Write(TreeName(tree),
                    tree == MasterTree
                        ? SkillSheet::Spot{"", {243, 224, 56, 16}}
                        : SkillSheet::Spot{Id(names, index), {46, 190 + 18.0f * index, 56, 16}},
                    nameSize);
        sheet.Write(std::to_string(Points(tree)),
                    {Id("string_", tree - 1), {index % 2 ? 315.0f : 117, 191 + 34.0f * (index / 2), 70, 16}},
                    12);
        // Without a free point or room in the tree the click is null, which makes AddKey draw the
        // key dimmed and unusable.
        sheet.AddKey(CaptionOf(layout_.Find(Id("btn_", tree - 1))),
                     {Id("btn_", tree - 1), {index % 2 ? 389.0f : 191, 187 + 34.0f * (index / 2), 25, 25}},
                     CanAddSkillPoint(tree) ? Then([this, tree] { spending_ = tree; }) : nullptr);
    }
}

void ZoSkillWindow::DrawTabs(const SkillSheet& sheet) {
    for (int tab = 0; tab < 5; ++tab) {
        // Tab 0 is tree 0, and tabs 1 to 4 are trees 5 to 8. Tab 3 gives 5 + 3 - 1 = 7 and ends
        // its class button's id with 2.
        const int tree = tab ? FirstTree + tab - 1 : 0;
        const std::string id = !tab ? "btn_public"
                               : tree == MasterTree
                                   ? "btn_master"
                                   : Id(PartsOf(GameSession::Current().ClassId).tab, tab - 1);
        const SkillSheet::Spot spot{id, {37 + 69.0f * tab, 262, 70, 30}};
        sheet.AddKey("", spot, Then([this, tree] {
                         tree_ = tree;
                         // The page belongs to the tree shown before, so another tree starts at
                         // its first.
                         page_ = 0;
                     }));
        sheet.Write(tab ? TreeName(tree) : "Genel", spot, 10, tree == tree_ ? Bright : Color(1));
    }
}

void ZoSkillWindow::DrawSkills(const SkillSheet& sheet) {
    std::vector<const Skill*> listed;
    if (casting_)
        for (const Skill& skill : casting_->Skills())
            if (skill.Category == tree_) listed.push_back(&skill);
    // Rounded up: 17 skills need (17 + 7) / 8 = 3 pages. An empty list still has one, which keeps
    // the clamp's range valid.
    const int count = int(listed.size()), pages = std::max(1, (count + PageSize - 1) / PageSize);
    // The arrows change page_ without looking at its limits. It is brought back here, as it is
    // when the list has become shorter.
    page_ = std::clamp(page_, 0, pages - 1);
    for (int cell = 0; cell < PageSize && page_ * PageSize + cell < count; ++cell)
        DrawCell(sheet, *listed[std::size_t(page_ * PageSize + cell)], cell);
    sheet.AddKey("", {"btn_left", {173, 697, 25, 25}}, Then([this] { --page_; }));
    sheet.Write(std::to_string(page_ + 1), {"string_page", {196, 701, 19, 16}}, 12);
    sheet.AddKey("", {"btn_right", {251, 697, 25, 25}}, Then([this] { ++page_; }));
}

void ZoSkillWindow::DrawCell(const SkillSheet& sheet, const Skill& skill, int cell) {
    // Two cells to a row: cell 5 is in column 1 of row 2, so its icon stands at 251, 317 + 116 =
    // 433.
    const float row = 58.0f * (cell / 2);
    const SkillSheet::Spot icon{std::to_string(cell), {cell % 2 ? 251.0f : 61, 317 + row, 32, 32}},
        name{Id("string_list_", cell), {cell % 2 ? 298.0f : 109, 321 + row, 112, 39}};
    const auto texture = ZoSkillIcons::Get(skill);
    const auto picture = texture ? Sprite::Whole(texture) : nullptr;
    auto add = [&](const char* start, const SkillSheet::Spot& spot, const ImageStyle& style) {
        // The click keeps a copy of the skill, so it does not depend on the list it was drawn
        // from.
        Button& button = AddButton(sheet.Root(), start + std::to_string(skill.Id), sheet.PlaceOf(spot), style,
                                   [this, skill] {
                                       if (hotbar_) hotbar_->ChooseSkill(skill);
                                   });
        // Locked skills can be tapped to read about them, but get no handle to drag them to the
        // hotbar.
        if (skill.Unlocked) button.Owner().Add<SkillDragHandle>().Configure(hotbar_, skill.Id, picture);
        return &button;
    };
    add("Skill_", icon,
        {.sprite = picture,
         .color = !picture         ? Color(0.17f, 0.18f, 0.21f, 1)
                  : skill.Unlocked ? Color(1)
                                   : Color(0.4f, 0.4f, 0.4f, 0.82f)});
    // A nearly invisible plate that makes the name react to taps and drags as the icon does. The
    // label is then moved into it and fills it.
    Button* named = add("SkillName_", name, {.color = Color(1, 1, 1, 0.01f)});
    Label& text = sheet.Write(skill.Name, name, 11, skill.Unlocked ? Bright : Grey);
    text.Owner().SetParent(&named->Owner());
    text.Rectangle().SetPlace(Place::Fill());
    // Without a picture the skill's id marks the cell.
    if (!picture) sheet.Write(std::to_string(skill.Id), icon, 10);
}

void ZoSkillWindow::DrawChosen(const SkillSheet& sheet) {
    if (const Skill* skill = casting_ ? casting_->Find(Chosen()) : nullptr) {
        sheet.Write(skill->Name + "\n" + skill->Description, {"string_info", {62, 565, 325, 51}}, 12,
                    {1, 0.88f, 0.65f, 1});
        sheet.Write("MP " + std::to_string(skill->Mana), {"string_skill_mp", {62, 620, 128, 15}}, 11);
        sheet.Write("Seviye " + std::to_string(skill->Required), {"string_skill_level", {202, 635, 137, 15}},
                    11);
        // Left empty here, since ShowStatus at the end fills both this label and the message.
        duration_ =
            &sheet.Write("", {"string_skill_item0", {62, 649, 257, 15}}, 11, {0.68f, 0.93f, 0.78f, 1});
    }
    message_ = &sheet.Write("", {"string_skill_item2", {62, 677, 257, 15}}, 11);
    ShowStatus();
}

void ZoSkillWindow::DrawQuestions(const SkillSheet& sheet) {
    constexpr std::string_view plain = "btn_public";
    if (const int tree = spending_) {
        // The spots have no id, so they use the given places. The "+1" and "+10" keys borrow the
        // skin of the tree's own key: for tree 6 that is "btn_5".
        sheet.Cover("SkillPointChoiceBackdrop", {83, 143, 281, 115});
        sheet.Write(TreeName(tree) + " - puan ekle", {"", {96, 153, 252, 21}}, 14);
        sheet.AddKey(
            "+1", {"", {101, 183, 100, 43}}, [this, tree] { AllocateSkillPoints(tree, 1); },
            Id("btn_", tree - 1));
        sheet.AddKey(
            "+10", {"", {246, 183, 100, 43}}, [this, tree] { AllocateSkillPoints(tree, 10); },
            Id("btn_", tree - 1));
        sheet.AddKey("Vazgeç", {"", {181, 231, 84, 24}}, Then([this] { spending_ = 0; }), plain);
    }
    if (!askingReset_) return;
    sheet.Cover("SkillResetConfirmBackdrop", {23, 108, 401, 142});
    sheet.Write("Tüm skill puanları sıfırlansın mı? Sunucu Gildra kesebilir.", {"", {29, 156, 384, 30}}, 12,
                Rgb(0xFFEB04));
    // Needs no Then, because Say redraws already. The question closes on sending, and the
    // session's answer replaces the message later.
    sheet.AddKey(
        "Evet", {"", {56, 184, 75, 30}},
        [this] {
            askingReset_ = false;
            Say(Session() && Session()->Points().RequestSkillReset()
                    ? "Skill sıfırlama isteği gönderildi."
                    : "Skill sıfırlama isteği gönderilemedi.");
        },
        plain);
    sheet.AddKey("Vazgeç", {"", {138, 184, 85, 30}}, Then([this] { askingReset_ = false; }), plain);
}

void ZoSkillWindow::ShowStatus() {
    if (!Visible() || !casting_) return;
    if (message_) message_->SetText(casting_->Message());
    // Both effects may run at once, as in "Süreli etki 5s  •  Güçlendirme 30s". With neither, the
    // empty text clears what stood there.
    std::string lasts;
    if (const int seconds = casting_->Effects().SecondsOverTime(Chosen()))
        lasts = "Süreli etki " + std::to_string(seconds) + "s";
    if (const int seconds = casting_->Effects().SecondsOfBuff(Chosen()))
        lasts += (lasts.empty() ? "" : "  •  ") + ("Güçlendirme " + std::to_string(seconds) + "s");
    if (duration_) duration_->SetText(lasts);
}

// ---- What it does

void ZoSkillWindow::Say(std::string message) {
    // SkillCasting keeps the message, so it survives the redraw, in which DrawChosen makes a new
    // label. Without it the message is dropped, but the window is still redrawn.
    if (casting_) casting_->SetMessage(std::move(message));
    Redraw();
}

void ZoSkillWindow::AllocateSkillPoints(int tree, int count) {
    if (!Session() || !Session()->Self().HasSelfInfo() || tree < FirstTree) return;
    // Asking for 10 with 7 free points and room for 4 gives 4. A negative room sends nothing and
    // ends in the failure message.
    count = std::min({count, Points(0), Room(tree)});
    // Each point is a request of its own, and the first that fails ends the loop. The count is of
    // requests sent, not of points granted.
    int sent = 0;
    while (sent < count && Session()->Points().RequestSkillPoint(std::uint8_t(tree))) ++sent;
    spending_ = 0;
    Say(sent ? std::to_string(sent) + " skill puanı gönderildi." : "Skill puanı verilemedi.");
}

}  // namespace ZoMobile
