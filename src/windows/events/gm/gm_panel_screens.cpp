/*
 * Moves through the server's GM screens, draws them and sends what is pressed. at_ names the
 * present screen: Query sets it and asks the server, PageArrived accepts the answer that matches
 * it, and RenderGeneric draws the rows. The events screen goes another way, with Refresh filtering
 * and paging the list the session already holds. Opening a row puts the place on nav_, from which
 * the back tab returns, while sent_ pairs the server's results with the actions they answer.
 */
#include <fmt/format.h>

#include "base/numbers.h"
#include "engine/canvas/pointer.h"
#include "session/entry/heartbeat.h"
#include "ui/widgets/questions.h"
#include "windows/events/gm/gm_panel_window.h"

namespace ZoMobile {

namespace {

constexpr const char* TabNames[] = {"Tapinak", "Beef/Upgrade", "Savas", "Diger"};
/// By event id; -1 for those that are never listed.
constexpr int EventTab[] = {-1, 0, 0, 0, 1, 1, 2, 3, 2, 2, 3};
constexpr std::uint8_t UpgradeEvent = 5;

}  // namespace

// ---- Finding the way

void ZoGmPanelWindow::MenuChanged() {
    if (!Visible()) return;
    // A new menu may have fewer categories than the one that was chosen from.
    if (category_ >= int(Panel().GmPanelCategories().size())) category_ = 0;
    if (EventsMode()) return Refresh();
    // A page already here is drawn again in place; without one the first tab is queried.
    current_ ? RenderGeneric(current_->Title) : SelectTab(0);
}

void ZoGmPanelWindow::SetSearch(const std::string& text) {
    if (search_) search_->SetTextQuietly(text);
}

void ZoGmPanelWindow::SelectTab(int tab) {
    // Choosing a tab starts a new path, so the back tab has nothing left to return to.
    nav_.clear();
    SetSearch("");
    const auto& categories = Panel().GmPanelCategories();
    if (category_ >= int(categories.size()) || categories[category_].Tabs.empty()) {
        // Without tabs there is nothing to ask for. Screen 0 then keeps Search and ActionResult
        // from sending a query.
        at_ = {};
        current_.reset();
        return RenderGeneric("GM Paneli");
    }
    const auto& tabs = categories[category_].Tabs;
    tabIndex_ = Clamp(tab, 0, int(tabs.size()) - 1);
    Query({tabs[tabIndex_].Screen, tabs[tabIndex_].Key});
}

void ZoGmPanelWindow::Query(Nav to) {
    // The old page goes first, so RenderGeneric hides its rows while the answer is awaited.
    current_.reset();
    if (to.Screen == EventsScreen) {
        // The events need no query: Refresh draws what is known at once, and the requested state
        // brings later changes through the listener in Bind.
        at_ = {EventsScreen};
        tab_ = page_ = 0;
        Panel().RequestGmPanelState();
        return Refresh();
    }
    at_ = std::move(to);
    Panel().QueryGmPanel(at_.Screen, at_.Key, at_.Search, at_.Page, PerPage);
    RenderGeneric("Yukleniyor...");
}

void ZoGmPanelWindow::Search() {
    if (Session() && Visible() && !EventsMode() && at_.Screen != 0)
        Query({at_.Screen, at_.Key, search_ ? search_->Text() : ""});
}

void ZoGmPanelWindow::Turn(int step) {
    if (EventsMode()) {
        // May step out of range; Refresh clamps it.
        page_ += step;
        return Refresh();
    }
    const int page = at_.Page + step;
    // Pages count from 0. With three pages, a step from 1 to 2 is sent and one from 2 to 3 is not.
    // Going back needs no look at curPages_, just a page that isn't negative.
    if (page >= 0 && (step < 0 || page < curPages_))
        Query({at_.Screen, at_.Key, at_.Search, std::uint16_t(page)});
}

void ZoGmPanelWindow::TabPressed(int tab) {
    if (tab != BackTab) {
        if (!EventsMode()) return SelectTab(tab);
        tab_ = tab;
        page_ = 0;
        return Refresh();
    }
    // With an empty path, as when a tab led straight to the events, back means the category's
    // first tab.
    if (nav_.empty()) return SelectTab(0);
    // Copied before pop_back destroys the entry. It holds the search and page too, so the player
    // returns to the same spot.
    const Nav back = nav_.back();
    nav_.pop_back();
    SetSearch(back.Search);
    Query(back);
}

void ZoGmPanelWindow::PageArrived(const GmPanelPage& page) {
    // An answer for a screen or key that was left in the meantime is dropped, or it would cover
    // the present one.
    if (page.Screen != at_.Screen || page.Key != at_.Key) return;
    current_ = page;
    // The server's page number replaces the one asked for, so Turn counts on from what is shown.
    at_.Page = page.Page;
    curPages_ = std::max<int>(1, page.Pages);
    if (Visible() && !EventsMode()) RenderGeneric(page.Title);
}

// ---- Showing

void ZoGmPanelWindow::RenderNavigation(const std::string& title, int page, int pages) {
    const LayoutView& view = *frame_.View();
    const auto& categories = Panel().GmPanelCategories();
    for (int i = 0; i < Categories; ++i) {
        auto* label = view.Get<Label>("str_Category_" + std::to_string(i));
        if (!label) continue;
        label->Owner().SetActive(i < int(categories.size()));
        if (i < int(categories.size())) label->SetText(categories[i].Name);
        label->SetColor(i == category_ ? Color(1, 0.82f, 0.38f, 1) : Color(1));
    }

    std::vector<std::string> tabs;
    if (EventsMode())
        tabs.assign(std::begin(TabNames), std::end(TabNames));
    else if (category_ < int(categories.size()))
        for (const GmPanelTabInfo& tab : categories[category_].Tabs) tabs.push_back(tab.Title);
    for (int i = 0; i <= BackTab; ++i) {
        const std::string id = "btn_Section_" + std::to_string(i);
        // Buttons 0 to 4 are tabs, shown as far as there are titles; number 5 is the way back,
        // shown on the events screen or when there is a path.
        const bool shown = i == BackTab ? EventsMode() || !nav_.empty() : i < int(tabs.size());
        view.Active(id, shown);
        if (shown) SetCaption(view.Get<UiRect>(id), i == BackTab ? "< Geri" : tabs[i]);
        view.Check(id, i == (EventsMode() ? tab_ : tabIndex_));
    }
    view.Active("edit_page", !EventsMode());
    view.Active("btn_page", !EventsMode());
    view.Text("str_page", fmt::format("{}/{}", page + 1, pages));
    if (title_) title_->SetText(title);
}

void ZoGmPanelWindow::RenderGeneric(const std::string& heading) {
    RenderNavigation(heading, at_.Page, curPages_);
    // Each shown row adds its height to top, so rows with an input area push the next ones further
    // down.
    float top = 0;
    for (std::size_t i = 0; i < rows_.size(); ++i)
        if (rows_[i])
            current_&& i < current_->Rows.size() ? rows_[i]->Show(current_->Rows[i], top) : rows_[i]->Hide();
}

void ZoGmPanelWindow::Refresh() {
    std::vector<GmPanelEvent> list;
    // Ids past the table's end are left out before it is indexed, so an event unknown here is not
    // listed.
    for (const GmPanelEvent& event : Panel().GmPanelEvents())
        if (event.Id < std::size(EventTab) && EventTab[event.Id] == tab_) list.push_back(event);
    // Rounds up with at least one page: seven events at three a page give (7 + 2) / 3 = 3.
    const int pages = std::max(1, (int(list.size()) + PerPage - 1) / PerPage);
    page_ = Clamp(page_, 0, pages - 1);
    RenderNavigation("GM Paneli - Etkinlikler", page_, pages);
    float top = 0;
    for (int i = 0; i < PerPage; ++i) {
        const auto at = std::size_t(page_ * PerPage + i);
        if (rows_[i]) at < list.size() ? rows_[i]->Show(list[at], top) : rows_[i]->Hide();
    }
}

// ---- Acting

void ZoGmPanelWindow::RowButton(int index) {
    CanvasInput::HearOnce();
    const GmRow& row = *rows_[index];
    // A row without data was filled from an event.
    if (!row.Data()) return ToggleEvent(row);
    const GmPanelRow& data = *row.Data();
    if (data.Open != 0) {
        // at_ is saved before Query replaces it. Open goes before Action, so a row that has both
        // leads on and sends nothing.
        nav_.push_back(at_);
        SetSearch("");
        Query({data.Open, data.Key});
    } else if (data.Action != 0) {
        constexpr double Patience = 8;
        // The action holds the typed input as well, so the same row with another text counts as a
        // new action and isn't held back.
        const RowAction action{at_.Screen, data.Action, at_.Key, data.Key, row.Input()};
        // A double tap gives nothing twice.
        if (const RowAction* last = sent_.Newest(); !last || *last != action || !sent_.Busy(Patience))
            Send(action, 0);
    }
}

void ZoGmPanelWindow::Send(const RowAction& action, std::uint32_t token) {
    const bool sent = Session() && Panel().SendGmPanelRowAction(action.screen, action.key, action.rowKey,
                                                                action.action, action.input, token);
    // Recorded only once it went out, as no result would come to take an unsent one off again. The
    // token is 0 for a press and the server's own when a question was confirmed.
    if (sent) sent_.Add(action);
    ShowStatus(sent ? "Gonderiliyor..." : "Gonderilemedi.");
}

void ZoGmPanelWindow::ActionResult(std::uint8_t status, std::uint32_t token, const std::string& message) {
    // Taken whatever the status is, so that sent actions and their results stay in step.
    const auto answered = sent_.Take(Session()->Heartbeat().AnsweredBefore());
    if (status == GmPanelFamily::ActionNeedsConfirmation && answered)
        return ZoRebirthWindow::Ask("Onay", message, "Evet", "Hayir",
                                    [self = Ref<ZoGmPanelWindow>(this), action = *answered, token] {
                                        if (self) self->Send(action, token);
                                    });
    ShowStatus(message);
    if (status != GmPanelFamily::ActionDone) return ZoRebirthWindow::Info(message);
    // Queries the same place again so that the rows show what the action changed.
    if (Visible() && !EventsMode() && at_.Screen != 0) Query(at_);
}

void ZoGmPanelWindow::ToggleEvent(const GmRow& row) {
    const auto& events = Panel().GmPanelEvents();
    // Looked up again by id, because the list may have changed since the row was drawn.
    const auto event = std::ranges::find(events, row.EventId(), &GmPanelEvent::Id);
    if (event == events.end()) return;
    // A field that is hidden or holds no usable number yields the event's present value, which
    // then counts as unchanged.
    const std::uint16_t p0 = row.Read(0, event->P[0]), p1 = row.Read(1, event->P[1]);
    // The running upgrade event takes new values instead of ending.
    const bool retuned =
        event->Id == UpgradeEvent && event->Active && (p0 != event->P[0] || p1 != event->P[1]);
    // With an active upgrade event at 60 and 10, typing 20 for the second sends "on" with 60 and
    // 20; leaving both as they are sends "off".
    if (!Panel().SendGmPanelAction(event->Id, retuned || !event->Active, p0, p1, 0))
        return ShowStatus("Gonderilemedi.");
    if (!retuned) ShowStatus(event->Name + (event->Active ? " kapatiliyor..." : " aciliyor..."));
}

}  // namespace ZoMobile
