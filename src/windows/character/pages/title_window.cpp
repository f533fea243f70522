/*
 * Lets the player pick, among the titles earned, one to be seen and one whose bonuses apply.
 * Clicks in the rows change only the pending choice; Apply then sends whatever differs from the
 * titles worn, while Remove takes off a worn title after a question. Refresh collects the earned
 * titles and redraws the whole page, so the handlers just change a field and call it. News from
 * the session replaces the pending choice unless the player has touched it.
 */
#include "windows/character/pages/title_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "session/self/achievements.h"
#include "ui/marks.h"
#include "ui/taskbar.h"
#include "ui/widgets/art_parts.h"
#include "windows/character/achieve_window.h"
#include "windows/character/pages/page_parts.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

constexpr int RowCount = 5, DetailLines = 6;
// Indexed by Column, as are the pending and the worn choice.
constexpr const char *Marked[] = {"Img_Open_0", "Img_Open_1"}, *Unmarked[] = {"Img_None_0", "Img_None_1"};

void TellResult(std::uint8_t sub, bool done) {
    // Results of other achievement requests arrive through the same event and are passed over.
    if (sub < AchieveSub::CoverTitle || sub > AchieveSub::ResetSkillTitle) return;
    constexpr const char *failed[] = {"Görünen unvan değiştirilemedi.", "Etkili unvan değiştirilemedi."},
                         *made[] = {"Görünen unvan değiştirildi.",
                                    "Etkili unvan değiştirildi; özellikler uygulandı.",
                                    "Görünen unvan kaldırıldı.", "Etkili unvan kaldırıldı."};
    // The four kinds follow one another: setting either title, then removing either. Failures have
    // only two texts, so kinds 2 and 3 use those of 0 and 1.
    const int kind = sub - AchieveSub::CoverTitle;
    ZoTaskbar::Notify(done ? made[kind] : failed[kind % 2]);
}

std::vector<std::string> DetailsOf(const AchieveTitle& title) {
    std::vector<std::string> lines{"<color=#ffd76a>[" + WithoutMarks(title.Name) + "]</color>"};
    const std::pair<const char*, int> bonuses[] = {{"Strength", title.Str},     {"Stamina (HP)", title.Hp},
                                                   {"Dexterity", title.Dex},    {"Intelligence", title.Int},
                                                   {"Charisma (MP)", title.Mp}, {"Attack", title.Attack},
                                                   {"Defence", title.Defence}};
    // Zero bonuses are left out, and the sign is always written: "+5" or "-3".
    for (const auto& [label, value] : bonuses)
        if (value) lines.push_back(fmt::format("{} {:+}", label, value));
    if (title.LoyaltyBonus) lines.push_back(fmt::format("National Point +{}%", title.LoyaltyBonus));
    if (title.ExpBonus) lines.push_back(fmt::format("Exp +{}%", title.ExpBonus));
    // Only the heading is there, so no bonus was added.
    if (lines.size() == 1) lines.push_back("Ek özellik yok");
    lines.push_back("<color=#a0a0a0>Özellik yalnız etkili (2. kutu) unvanda uygulanır.</color>");
    return lines;
}

}  // namespace

ZoTitleWindow::ZoTitleWindow()
    : ZoCharacterTabPage({"UI/ZO/fh_re_title_window", "ZoTitleWindowPage", "btn_title"}) {}

void ZoTitleWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Achievements().OnAchieveChanged, [this] {
        if (!PageOpen()) return;
        // A choice not yet applied survives the update; otherwise the boxes follow what is worn.
        if (!pendingDirty_) ResetPending();
        Refresh();
    });
    Listen(session.Achievements().OnAchieveResult, [this](std::uint8_t sub, std::uint16_t, bool done) {
        if (PageOpen()) TellResult(sub, done);
    });
}

// ---- Building

/// The way to the achievements is a copy of the button that applies.
LayoutStyle ZoTitleWindow::Prepare(ZoUif::Node& layout) {
    if (const ZoUif::Node* apply = layout.Find("btn_apply")) {
        // Copied before the push_back below, which may move the very children that the pointer
        // leads into.
        ZoUif::Node copy = *apply;
        copy.id = "btn_achieve_list";
        // Nodes are placed in the layout's own coordinates, so its corner is added.
        copy.rect = {layout.rect.x + 411, layout.rect.y + 59, 103, 28};
        CenterCaptions(copy);
        ForEachNode(copy, [](ZoUif::Node& node) { node.text = "Başarımlar"; });
        layout.children.push_back(std::move(copy));
    }
    return {};
}

void ZoTitleWindow::Built(LayoutView& view) {
    // BuildRow takes its row from here, so this comes first.
    rows_ = view.Rows("group_title_", RowCount);
    for (int i = 0; i < RowCount; ++i) BuildRow(i);
    WireScrollButtons(view.Part("scrollbar_explain"), [this](int step) {
        // May run past either end for a moment; RefreshDetails brings it back into range.
        explainScroll_ += step;
        Refresh();
    });
    for (const char* id : {"str_title_explain", "str_title_condition"})
        Restyle(view.Get<Label>(id), [&](TextStyle& style) {
            // Tags are read only in the explanation, where DetailsOf writes colours; the condition
            // is shown as plain text.
            style.align = Corner::TopLeft;
            style.cut = true;
            style.tags = id == std::string_view("str_title_explain");
        });
    view.Click("btn_achieve_list", ZoAchieveWindow::Show);
    if (auto* image = view.Get<Image>("btn_achieve_list")) image->SetTouchMargin(6);
    view.Click("btn_apply", [this] { Apply(); });
    view.Click("btn_cover_init", [this] { Remove(Cover); });
    view.Click("btn_ability_init", [this] { Remove(Skill); });
    for (auto [id, step] : {std::pair("btn_left", -1), {"btn_right", 1}})
        view.Click(id, [this, step = step] {
            // No check here, as Refresh holds the page between the first and the last.
            page_ += step;
            Refresh();
        });
}

void ZoTitleWindow::BuildRow(int index) {
    const LayoutPart& row = rows_[index];
    SetAlign(row.Get<Label>("str_title"), Corner::Left);
    row.Click("Img_select", [this, index] {
        // Rows beyond the last title give 0, so a tap on them does nothing.
        if (!InRow(index)) return;
        selected_ = InRow(index);
        explainScroll_ = 0;
        Refresh();
    });
    for (Column column : {Cover, Skill})
        for (const char* id : {Unmarked[column], Marked[column]}) {
            if (SceneObject* marker = row.Element(id)) marker->SetSiblingIndex(-1);
            // Only one of the two pictures is shown at a time, so both get the same handler and
            // the box works as a switch.
            row.Click(id, [this, index, column] {
                if (!InRow(index)) return;
                selected_ = InRow(index);
                // A second tap on the chosen title clears the column; 0 stands for no title, which
                // Apply turns into a removal.
                pending_[column] = pending_[column] == selected_ ? 0 : selected_;
                pendingDirty_ = true;
                Refresh();
            });
        }
}

// ---- Showing

ZoTitleWindow::Choice ZoTitleWindow::Worn() const {
    if (!Session()) return {};
    const auto& worn = Session()->Achievements().Titles();
    return {worn.CoverAchieveId, worn.SkillAchieveId};
}

void ZoTitleWindow::ResetPending() {
    pending_ = Worn();
    // A selection made earlier is kept. Otherwise the details start with the title whose bonuses
    // apply, or failing that the visible one.
    if (!selected_) selected_ = pending_[Skill] ? pending_[Skill] : pending_[Cover];
}

void ZoTitleWindow::Opened() {
    // A choice left unapplied at the last opening is given up.
    pendingDirty_ = false;
    explainScroll_ = 0;
    if (!Session()) return;
    Session()->Achievements().RequestAchieveData();
    // Uses what is already known; when the requested data comes, the listener in Bind does this
    // again.
    ResetPending();
}

// Until the data is ready the page is redrawn about once a second, so that the waiting text keeps
// up. Afterwards only events and clicks redraw it.
void ZoTitleWindow::OnFrame() {
    if (!PageOpen() || !Session() || Session()->Achievements().Ready() ||
        Clock::UnscaledTime() < nextLoadingRefresh_)
        return;
    nextLoadingRefresh_ = Clock::UnscaledTime() + 1;
    Refresh();
}

std::uint16_t ZoTitleWindow::InRow(int row) const {
    // Row 3 on page 2 is entry 3 + 5 * 2 = 13; with twelve titles earned that is past the end and
    // gives 0.
    const int at = row + RowCount * page_;
    return at < std::ssize(earned_) ? earned_[at] : 0;
}

std::string ZoTitleWindow::TitleName(std::uint16_t achieveId) const {
    if (!achieveId || !Session()) return "";
    const AchievementsFamily& all = Session()->Achievements();
    const AchieveDefinition* definition = all.FindDefinition(achieveId);
    // Without a definition the number itself is shown, and without a title the name of the
    // achievement.
    if (!definition) return "#" + std::to_string(achieveId);
    const AchieveTitle* title = all.FindTitle(definition->TitleId);
    return title ? title->Name : definition->Name;
}

void ZoTitleWindow::Refresh() {
    const AchievementsFamily* all = Session() ? &Session()->Achievements() : nullptr;
    // Built anew each time, so only achievements that are done and carry a title are listed, in
    // the order in which the session holds them.
    earned_.clear();
    if (all)
        for (const auto& [id, state] : all->AchieveStates())
            if (const auto* definition = state.Done() ? all->FindDefinition(id) : nullptr;
                definition && definition->TitleId)
                earned_.push_back(id);
    const int pages = PageCount(earned_.size(), RowCount);
    // The list may have become shorter, and the arrows step without looking, so the page is set
    // right before any row is read.
    page_ = Clamp(page_, 0, pages - 1);
    const LayoutView& view = *View();
    view.Text("str_title_0", TitleName(Worn()[Cover]));
    view.Text("str_title_1", TitleName(Worn()[Skill]));
    view.Text("str_page", PageOf(page_, pages));
    for (int i = 0; i < RowCount; ++i) {
        const LayoutPart& row = rows_[i];
        const std::uint16_t id = InRow(i);
        if (auto* title = row.Get<Label>("str_title")) {
            // With nothing to list, the first row tells why: either no title is earned or the data
            // is still awaited. The other empty rows stay blank.
            title->SetText(id || i > 0           ? TitleName(id)
                           : all && all->Ready() ? "Kazanılmış unvan yok"
                                                 : WaitingText(all));
            title->SetColor(id ? Color(1) : Color(0.7f, 0.7f, 0.7f, 1));
        }
        ShowFaintly(row.Get<Image>("Img_select"), id && id == selected_);
        for (Column column : {Cover, Skill}) {
            // In an empty row both conditions fail, so neither box is shown.
            row.Active(Marked[column], id && id == pending_[column]);
            row.Active(Unmarked[column], id && id != pending_[column]);
        }
    }
    RefreshDetails();
    view.Enable("btn_apply", !all || pending_ != Worn());
    view.Enable("btn_left", page_ > 0);
    view.Enable("btn_right", page_ < pages - 1);
}

void ZoTitleWindow::RefreshDetails() {
    const auto* definition =
        selected_ && Session() ? Session()->Achievements().FindDefinition(selected_) : nullptr;
    const AchieveTitle* title =
        definition ? Session()->Achievements().FindTitle(definition->TitleId) : nullptr;
    auto lines = title ? DetailsOf(*title) : std::vector<std::string>();
    // Nine lines with room for six allow an offset of 3 at most, and six or fewer allow none. The
    // lines above the offset are then cut away.
    explainScroll_ = Clamp(explainScroll_, 0, std::max(0, static_cast<int>(lines.size()) - DetailLines));
    lines.erase(lines.begin(), lines.begin() + explainScroll_);
    View()->Text("str_title_explain", Join(lines, "\n"));
    View()->Text("str_title_condition",
                 definition ? "Başarım: " + definition->Name + "\nKoşul: " + definition->Description : "");
}

// ---- Choosing

void ZoTitleWindow::Apply() {
    if (!Session()) return;
    AchievementsFamily& all = Session()->Achievements();
    const auto [cover, skill] = pending_;
    bool sent = false;
    // Each column is sent only if it differs from the worn one, and a 0 goes out as a removal.
    if (cover != Worn()[Cover]) sent |= cover ? all.SetCoverTitle(cover) : all.ResetCoverTitle();
    if (skill != Worn()[Skill]) sent |= skill ? all.SetSkillTitle(skill) : all.ResetSkillTitle();
    // The next update from the session may now overwrite the boxes with what is really worn.
    pendingDirty_ = false;
    if (!sent) ZoTaskbar::Notify("Değişiklik yok.");
}

void ZoTitleWindow::Remove(Column column) {
    const bool cover = column == Cover;
    // Asks about the worn title, not the pending one, so there may be nothing to take off.
    if (!Worn()[column])
        return ZoTaskbar::Notify(cover ? "Görünen unvan zaten yok." : "Etkili unvan zaten yok.");
    ZoSocialWindow::Confirm(
        "Unvan", cover ? "Görünen unvan kaldırılsın mı?" : "Etkili unvan (özellikler) kaldırılsın mı?",
        [self = Ref<ZoTitleWindow>(this), cover] {
            // The answer comes later, when the window or its session may be gone, so both are
            // looked up again.
            if (!self || !self->Session()) return;
            self->pendingDirty_ = false;
            AchievementsFamily& all = self->Session()->Achievements();
            cover ? all.ResetCoverTitle() : all.ResetSkillTitle();
        });
}

}  // namespace ZoMobile
