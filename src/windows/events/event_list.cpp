/*
 * Lists the session's scheduled events ten to a page and shows the schedule's clock. Opening
 * resets the page and hides the news, then Refresh pulls the events from the session; the page
 * buttons merely move page_ and leave the range check to Refresh. OnFrame keeps the hourglass
 * beside the state bar even while the window is closed, and then runs the clock and the back key
 * for the open one. The news panel and the table share one layout, so news_ decides how Fit scales
 * and places it.
 */
#include "windows/events/event_list.h"

#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/sprite.h"
#include "hud/state/state_bar.h"
#include "session/events/schedule.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

namespace {
constexpr int Rows = 10;
/// The table within the layout.
constexpr Vec2 ContentAt{211, 127}, ContentSize{378, 379};
}  // namespace

ZoEventListWindow::ZoEventListWindow()
    : ZoWindow({.resource = "UI/ZO/Quorlen/re_eventlist",
                .tag = "ZOMOBILE_EVENTLIST_UIF",
                .style = LayoutStyle{},
                .inSafeArea = false,
                .fit = [this](UiRect& root, Vec2 room) { Fit(root, room); }}) {}

void ZoEventListWindow::Toggle() {
    if (Visible()) return Close();
    // A failed opening is announced only where a canvas exists; without one it passes silently.
    if (!Open() && ZoUiCanvas::Find()) ZoTaskbar::Notify("Etkinlik listesi penceresi yüklenemedi.");
}

void ZoEventListWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Schedule().OnEventShowListChanged, [this] {
        // A closed window can skip the change, since OnOpened fetches the list afresh.
        if (Visible()) Refresh();
    });
}

void ZoEventListWindow::Build(LayoutView& view) {
    view.Object()->Get<Image>()->SetTakesTouches(false);
    // The layout's own image lets touches through, so this transparent block catches them over the
    // table alone. As the first sibling it lies behind the rows and buttons.
    AddImage(view.Root(), "Block", Place::TopLeft(ContentAt, ContentSize), {.color = Color(0), .touch = true})
        .Owner()
        .SetSiblingIndex(0);
    rows_ = view.Rows("base_event", Rows, 1);
    view.Click("btn_next", [this] { ++page_, Refresh(); });
    view.Click("btn_previously", [this] { --page_, Refresh(); });
    view.Click("btn_details", [this] { ShowNews(true); });
    view.Click("btn_news_close", [this] { ShowNews(false); });
}

void ZoEventListWindow::OnOpened() {
    page_ = 1;
    // Differs from the -1 that OnFrame uses without a session, so the clock text is written even
    // then.
    shownSecond_ = -2;
    ShowNews(false);
    Refresh();
}

void ZoEventListWindow::ShowNews(bool on) {
    // Set before the frame is shown again, because Fit reads it.
    news_ = on;
    View().Active("base_news", on);
    if (SceneObject* news = View().Element("base_news"); news && on) news->SetSiblingIndex(-1);
    Frame().Show();
}

void ZoEventListWindow::Fit(UiRect& root, Vec2 room) const {
    // With the news closed, only the table has to fit and the rest of the layout may run over the
    // edge. A room of 800 by 600 gives 784/378 = 2.07 and 584/379 = 1.54, so the scale is 1.54.
    const Vec2 most = (room - Vec2(16)) / (news_ ? root.Size() : ContentSize);
    const float scale = std::min({news_ ? 1.6f : 1.7f, most.x, most.y});
    root.SetScale(scale);
    // Moves the table's centre, (400, 316.5) from the layout's top left, to the middle. The y
    // factor is negative because layout offsets count downwards and positions upwards.
    root.SetPosition(news_ ? Vec2(0)
                           : (root.Size() / 2.0f - ContentAt - ContentSize / 2.0f) * Vec2(scale, -scale));
}

void ZoEventListWindow::Refresh() {
    std::span<const EventShowEntry> events;
    if (Session()) events = Session()->Schedule().EventShowList();
    // Rounds up and leaves at least one page: 21 events give (21 + 9) / 10 = 3, none give 1. A
    // page_ that a button moved too far is pulled back here.
    page_ = Clamp(page_, 1, std::max(1, (int(events.size()) + Rows - 1) / Rows));
    View().Text("text_page", std::to_string(page_));
    std::size_t index = (page_ - 1) * Rows;
    for (const LayoutPart& row : rows_) {
        if (row.Object()) row.Object()->SetActive(index < events.size());
        if (index < events.size()) {
            row.Text("txt_event_name", events[index].Name);
            row.Text("txt_event_time", fmt::format("{:02}:{:02}", events[index].Hour, events[index].Minute));
        }
        ++index;
    }
}

void ZoEventListWindow::PlaceIcon() {
    const UiRect* report = ZoStateBar::ReporterRect();
    // Made once, on the first frame that has both the state bar's rectangle and a canvas; until
    // then each frame tries again.
    if (Canvas* canvas = !icon_ && report ? ZoUiCanvas::Find() : nullptr) {
        ImageStyle look{.color = {0.85f, 0.70f, 0.30f, 1}};
        if (auto texture = ZoContentResources::Load<Texture>("UI/ZO/zo_event_hourglass"))
            look = {.sprite = Sprite::Whole(texture)};
        icon_ =
            UiRect::Of(AddButton(canvas->Root(), "ZoEventListIcon", {}, look, [this] { Toggle(); }).Owner());
    }
    if (!icon_) return;
    icon_->Owner().SetActive(report);
    if (!report) return;
    const UiRect& canvas = *UiRect::Of(*icon_->Owner().Parent());
    const Rect beside = canvas.AreaOf(*report);
    // Stands to the right of the rectangle, centred on its height: at a height of 40 the gap is 6
    // and the icon 40 by 40. The position counts from the canvas centre.
    const Place place{
        .pivot = Corner::Left,
        .position = Vec2(beside.Max().x + 0.15f * beside.height, beside.Center().y) - canvas.Area().Center(),
        .size = Vec2(beside.height)};
    if (place != icon_->GetPlace()) icon_->SetPlace(place);
}

void ZoEventListWindow::OnFrame() {
    PlaceIcon();
    if (!Visible()) return;
    const int second = Session() ? Session()->Schedule().EventServerSeconds() : -1;
    // The text is rewritten only when the second changes. 3725 becomes "01:02:05".
    if (std::exchange(shownSecond_, second) != second)
        View().Text("txt_server_time",
                    second < 0 ? "--:--:--"
                               : fmt::format("{:02}:{}", second / 3600, MinutesAndSeconds(second % 3600)));
    // The first press closes open news, the next one the window.
    if (BackPressed(*this)) news_ ? ShowNews(false) : Close();
}

}  // namespace ZoMobile
