/*
 * Keeps a small movable panel with the running quests and their goals up to date. Session events
 * only set dirty_, and OnFrame turns many of them into one Refresh, with RefreshSeconds between,
 * unless RefreshAtOnce has cleared the wait. Refresh hides the panel if it is closed or has no
 * quests; otherwise Build creates the view once, QuestsPerPage sets the page size, LinesOf makes
 * the lines and Fill writes them into rows. The rows are copies of a hidden pattern and are
 * reused.
 */
#include "windows/quests/quest_tracker.h"

#include <numeric>
#include <span>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "core/client_instance.h"
#include "engine/canvas/safe_area.h"
#include "engine/scene/templates.h"
#include "session/items/items.h"
#include "session/quests/quests.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_handle.h"
#include "windows/quests/quest_catalog.h"
#include "windows/quests/quest_journal.h"

namespace ZoMobile {

namespace {

using Catalog = ZoQuestHelperCatalog;

constexpr int MostPerPage = 3, TitleLetters = 20;
constexpr float RowHeight = 22, TitleHeight = 26, RefreshSeconds = 0.25f;

/// Rows are copies, which the layout does not know.
template <class T>
T* Named(SceneObject& row, std::string_view name) {
    // The first match wins, whatever its case; a row without such a part gives null, which callers
    // must test.
    for (T* part : row.AllBelow<T>(Among::All))
        if (SameIgnoringCase(part->Owner().Name(), name)) return part;
    return nullptr;
}

}  // namespace

void ZoQuestTipsBox::Reopen() {
    if (auto* box = ZoClientInstance<ZoQuestTipsBox>::Current()) box->closed_ = false, box->dirty_ = true;
}

void ZoQuestTipsBox::Bind(TarrowOnlineSession& session) {
    Listen(session.Quests().OnQuestsChanged, [this] { dirty_ = true; });
    Listen(session.Quests().OnQuestStateChanged, [this](std::uint16_t, std::uint8_t state) {
        // A quest that gets under way brings back a panel the player has closed; other states only
        // update it.
        if (state == QuestState::UnderWay) closed_ = false;
        dirty_ = true;
    });
    Listen(session.Items().Inventory().Changed, [this](bool) { dirty_ = true; });
    Listen(session.OnStageChanged, [this](SessionStage) { dirty_ = true; });
    dirty_ = true;
}

void ZoQuestTipsBox::OnFrame() {
    // The mark stays set during the wait, so no change is lost: after a refresh at 10.00 s, a
    // change at 10.10 s is drawn from 10.25 s on.
    if (!dirty_ || Clock::UnscaledTime() < nextRefresh_) return;
    // Cleared before the refresh, so that a change marked while it runs gets a refresh of its own.
    dirty_ = false;
    nextRefresh_ = Clock::UnscaledTime() + RefreshSeconds;
    Refresh();
}

bool ZoQuestTipsBox::Build() {
    if (view_) return true;
    Canvas* canvas = ZoUiCanvas::Find();
    // Without a canvas a later refresh can try again, whereas a layout that fails below switches
    // the box off.
    if (!canvas) return false;
    try {
        auto view = std::make_unique<LayoutView>(
            "UI/ZO/re_quest_mini_tip", *canvas,
            LayoutStyle{.mayLackPictures = true, .textShadow = Color(0, 0, 0, 0.85f)});
        pattern_ = view->Get<UiRect>("MiniBar_List");
        pageBar_ = view->Get<UiRect>("MiniBar_Page");
        background_ = view->Get<UiRect>("img_bakground");
        if (!pattern_ || !pageBar_ || !background_) throw DataError("beklenen düğümler yok");
        // Kept only once the needed nodes are found, because a set view_ counts as fully built at
        // the top.
        view_ = std::move(view);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_QUESTTIPS_UIF: {}", error.what());
        SetEnabled(false);
        return false;
    }
    UiRect& root = view_->Root();
    // Measured once, before anything is resized. Refresh works out its sizes from these values,
    // not from the current ones, so growth does not add up from one refresh to the next.
    rootSize_ = root.Size();
    pageBarAt_ = pageBar_->Position();
    backgroundHeight_ = background_->Height();
    if (auto* text = Named<Label>(pattern_->Owner(), "szText")) {
        titleColor_ = text->GetColor();
    }
    pattern_->Owner().SetActive(false);
    RaiseAbove(root, 1);
    PutAtStoredPlace(root);
    for (const char* grip : {"img_title", "img_bakground"})
        if (auto* image = view_->Get<Image>(grip)) image->SetTakesTouches(true);
    Listen(view_->OnClick, [this](const std::string& id) { Click(id); });
    return true;
}

void ZoQuestTipsBox::PutAtStoredPlace(UiRect& root) {
    constexpr float MinimapWidth = 189, Gap = 24;
    // What lies outside the safe area at the right and top, in the parent's units: an anchorMax.x
    // of 0.95 in a parent 1000 wide leaves 50 covered.
    const Vec2 covered = (Vec2(1) - SafeAreaPlace().anchorMax) * UiRect::Of(*root.Owner().Parent())->Size();
    root.SetScale(ZoTouchUi::ScaleBoost());
    // The room for the minimap grows with the touch scale: at 1.5 with nothing covered it is 1.5 *
    // 189 + 24 = 307.5.
    const float right = covered.x + ZoTouchUi::ScaleBoost() * MinimapWidth + Gap;
    root.SetPlace(
        Place::At(Corner::TopRight, -Vec2(right, covered.y + (ZoTouchUi::Active() ? 20 : 4)), rootSize_));
    MakeMovable(root, root, "ZoQuestTips");
    StandOnHud(root, HudPlace::QuestTracker, "ZoQuestTips.X", [this] { Refresh(); });
}

void ZoQuestTipsBox::Click(const std::string& id) {
    if (id == "btn_change") return ZoQuestViewerWindow::ToggleJournal();
    if (id == "btn_close") closed_ = true;
    if (id == "btn_mini" || id == "btn_max") minimized_ = id == "btn_mini";
    // The page may leave its range here; Refresh clamps it before it is used.
    if (id == "btn_prevpage") --page_;
    if (id == "btn_nextpage") ++page_;
    RefreshAtOnce();
}

std::vector<ZoQuestTipsBox::Line> ZoQuestTipsBox::LinesOf(const std::vector<std::uint16_t>& quests) const {
    std::vector<Line> lines;
    if (minimized_) return lines;
    // With 2 quests a page, page 1 covers indexes 2 and 3, or fewer where the list ends.
    for (int i = page_ * perPage_; i < std::min(int(quests.size()), (page_ + 1) * perPage_); ++i) {
        const std::uint16_t id = quests[i];
        std::string title = Catalog::TitleOf(id).value_or("Quest " + std::to_string(id));
        // Shortened before the state is added, so that the state stays readable after a long
        // title.
        if (TextLength(title) > TitleLetters) title = std::string(FirstUnits(title, TitleLetters)) + "...";
        const bool ready = Catalog::State(Session().Get(), id) == QuestState::Ready;
        lines.push_back({id, true, title + (ready ? "  [Complete]" : "  [Under way]")});
        if (!folded_.contains(id))
            for (const auto& goal : Catalog::Goals(Session().Get(), id))
                lines.push_back({id, false, goal.Line()});
    }
    return lines;
}

float ZoQuestTipsBox::HeightOf(std::size_t lines) const {
    // The layout's own height already holds one row, so 5 lines add 4 * 22 = 88.
    return minimized_ ? TitleHeight : rootSize_.y + (float(lines) - 1) * RowHeight;
}

/// So many that each page has room at the upper right. One that is higher still could fit again, but over the
/// own character.
int ZoQuestTipsBox::QuestsPerPage(const std::vector<std::uint16_t>& quests) const {
    std::vector<std::size_t> lines;
    // This count has to match what LinesOf produces, or pages would be tested for a wrong height.
    for (const std::uint16_t quest : quests)
        lines.push_back(1 + (folded_.contains(quest) ? 0 : Catalog::Goals(Session().Get(), quest).size()));
    auto fits = [&](std::size_t count) {
        std::size_t most = 0;
        // The page with the most lines decides. For quests of 4, 1, 3 and 2 lines, two a page give
        // 5 and 5, while three a page give 8 and 2, so 8 is tested.
        for (std::size_t first = 0; first < lines.size(); first += count) {
            const auto page = std::span(lines).subspan(first).first(std::min(count, lines.size() - first));
            most = std::max(most, std::accumulate(page.begin(), page.end(), std::size_t(0)));
        }
        return FitsOnHud(view_->Root(), HeightOf(most));
    };
    // One quest a page is accepted untested, so the result is at least 1 and Refresh can divide by
    // it.
    int count = 1;
    while (count < MostPerPage && fits(std::size_t(count) + 1)) ++count;
    return count;
}

void ZoQuestTipsBox::Refresh() {
    const bool inWorld = Session() && Session()->Stage() == SessionStage::InWorld;
    const auto quests = Catalog::Running(inWorld ? Session().Get() : nullptr);
    if (quests.empty() || closed_) {
        if (view_) view_->Object()->SetActive(false);
        return;
    }
    if (!Build()) return;
    // Page 2 at one quest a page begins with quest 2; at three a page that becomes 2 * 1 / 3 =
    // page 0, which holds quests 0 to 2. On the first refresh the old size is 0, which gives page
    // 0.
    const int before = std::exchange(perPage_, QuestsPerPage(quests));
    // The first quest that was seen still is.
    if (before != perPage_) page_ = page_ * before / perPage_;
    // Counted from 0: 7 quests at 3 a page give 6 / 3 = 2. An empty list has returned above.
    const int lastPage = (int(quests.size()) - 1) / perPage_;
    page_ = Clamp(page_, 0, lastPage);
    const std::vector<Line> lines = LinesOf(quests);
    // Rows are added only when there are more lines than ever before; surplus rows are hidden
    // below, not destroyed.
    while (rows_.size() < lines.size()) {
        SceneObject& row = ObjectTemplate::CopyOf(pattern_->Owner(), pattern_->Owner().Parent());
        row.SetName("MiniBar_List_" + std::to_string(rows_.size()));
        UiRect::Of(row)->SetPosition(pattern_->Position() - Vec2(0, RowHeight * float(rows_.size())));
        rows_.push_back(&row);
    }
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        rows_[i]->SetActive(i < lines.size());
        if (i < lines.size()) Fill(*rows_[i], lines[i]);
    }
    view_->Text("str_title", std::to_string(quests.size()));
    view_->Text("str_pagenum", std::to_string(page_ + 1));
    view_->Enable("btn_prevpage", page_ > 0);
    view_->Enable("btn_nextpage", page_ < lastPage);
    view_->Active("btn_mini", !minimized_);
    view_->Active("btn_max", minimized_);
    pageBar_->Owner().SetActive(!minimized_);
    background_->Owner().SetActive(!minimized_);

    // Minimized, there are no lines and this is negative, but the two parts that use it are hidden
    // then.
    const float grown = (float(lines.size()) - 1) * RowHeight;
    pageBar_->SetPosition(pageBarAt_ - Vec2(0, grown));
    background_->SetHeight(backgroundHeight_ + grown);
    view_->Root().SetHeight(HeightOf(lines.size()));
    view_->Object()->SetActive(true);
}

void ZoQuestTipsBox::Fill(SceneObject& row, const Line& line) {
    const std::uint16_t quest = line.quest;
    // A folded title shows the "open" arrow, an unfolded one the "close" arrow, and a goal line
    // neither.
    for (const bool opens : {false, true}) {
        auto* arrow = Named<Button>(row, opens ? "btn_list_title_open" : "btn_list_title_close");
        if (!arrow) continue;
        arrow->Owner().SetActive(line.title && folded_.contains(quest) == opens);
        // Set at each fill, because a reused row may now stand for another quest.
        arrow->SetClick([this, quest] {
            // Nothing erased means that the quest was unfolded, so it is folded now.
            if (folded_.erase(quest) == 0) folded_.insert(quest);
            RefreshAtOnce();
        });
    }
    if (auto* open = Named<Button>(row, "btn_seedopen"))
        open->SetClick([quest] { ZoQuestViewerWindow::ShowQuest(quest); });
    if (auto* text = Named<Label>(row, "szText")) {
        text->SetText(line.text);
        // Goal lines need their color set too, since the row may have held a title before.
        text->SetColor(line.title ? titleColor_ : Color(1));
    }
}

}  // namespace ZoMobile
