/*
 * Shows the player's achievements in a window of tabs, with pages of five reused rows and a
 * summary, and raises a banner for newly completed ones. Clicks change the section, the page or
 * the set of opened rows, or send a request, and then Refresh draws everything again from the
 * session's achievements. Changes from the server reach the same Refresh through the listeners of
 * Bind. The banner has its own queue and is driven by OnFrame, even while the window is hidden.
 */
#include "windows/character/achieve_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/platform/input.h"
#include "session/self/achievements.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/marks.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/art_parts.h"
#include "windows/character/pages/page_parts.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

constexpr int PerPage = 5, Categories = 10;
constexpr float RowHeight = 78, OpenRowHeight = 154;
constexpr const char* TabNames[] = {"Genel", "Görev", "Savaş", "Macera", "Meydan Okuma"};

std::string Numbered(const char* id, std::size_t number) { return id + std::to_string(number); }

// Cuts the last image found below the bar to the share that is done: 3 of 12 shows a quarter. A
// total below 1 shows an empty bar, which also avoids a division by zero.
void SetProgress(SceneObject* bar, double done, double all) {
    const auto images = bar ? bar->AllBelow<Image>(Among::All) : std::vector<Image*>();
    if (images.empty()) return;
    ImageStyle style = images.back()->Style();
    style.reveal = Reveal::FromLeft;
    style.amount = all < 1 ? 0 : Clamp01(static_cast<float>(done / all));
    images.back()->SetStyle(style);
}

// Results of other kinds are passed over in silence.
void TellResult(std::uint8_t sub, bool done) {
    if (sub == AchieveSub::Gift)
        ZoTaskbar::Notify(done ? "Ödül verildi." : "Ödül alınamadı (çanta dolu olabilir).");
    if (sub == AchieveSub::StartChallenge)
        ZoTaskbar::Notify(done ? "Meydan okuma başladı."
                               : "Meydan okuma başlatılamadı (başka biri sürüyor olabilir).");
    if (sub == AchieveSub::StopChallenge)
        ZoTaskbar::Notify(done ? "Meydan okuma durduruldu." : "Durdurulacak meydan okuma yok.");
}

// Fills the opened part of a row, which has room for two goals. The rows are reused, so a goal
// that is not there must have its text and images cleared as well.
void FillDetails(const LayoutPart& details, const AchieveDefinition& definition, const AchieveState& state) {
    for (std::size_t k = 0; k < 2; ++k) {
        const std::uint32_t need = k ? definition.Need1 : definition.Need0,
                            count = k ? state.Count1 : state.Count0;
        // The first goal is shown in any case, the second when it needs something.
        const bool visible = k == 0 || need != 0;
        if (definition.Type == AchieveDefinition::Conditions) {
            // For conditions the count serves as a flag: anything but 0 means met. A finished
            // achievement shows its conditions as met, whatever its counts say.
            const bool met = state.Done() || count != 0;
            details.Text(Numbered("str_name_", k), visible ? Numbered("Koşul ", k + 1) : "");
            details.Active(Numbered("Img_Check_", k), visible && met);
            details.Active(Numbered("Img_Normal_", k), visible && !met);
            continue;
        }
        // The count is capped at the need, so 130 of 100 reads as 100 / 100. A finished
        // achievement shows the full need even if its count is lower.
        const std::uint32_t current = state.Done() ? need : std::min(count, need);
        details.Text(Numbered("str_name_", k), !visible ? "" : k ? "İlerleme 2" : "İlerleme");
        details.Text(Numbered("str_GraphValue_", k),
                     visible ? Thousands(current) + " / " + Thousands(need) : "");
        details.Active(Numbered("str_GraphImage_", k), visible);
        SetProgress(details.Element(Numbered("str_GraphImage_", k)), current, need);
    }
}

}  // namespace

// Tells a server that stays silent from one that is merely slow. Without a session the text is
// that of loading.
const char* WaitingText(const AchievementsFamily* achievements) {
    return achievements && achievements->AchieveServerSilent()
               ? "Sunucu başarım verisi göndermedi (GameServer güncellenmeli)"
               : "Yükleniyor...";
}

ZoAchieveWindow::ZoAchieveWindow()
    : ZoWindow({.resource = "UI/ZO/fh_re_achieve", .tag = "ZOMOBILE_ACHIEVE_UIF"}) {}

void ZoAchieveWindow::Show() {
    if (auto* window = HudParts::Current<ZoAchieveWindow>()) window->Open();
}

void ZoAchieveWindow::Bind(TarrowOnlineSession& session) {
    AchievementsFamily& all = session.Achievements();
    Listen(all.OnAchieveChanged, [this] { Refresh(); });
    Listen(all.OnAchieveResult, [&all](std::uint8_t sub, std::uint16_t id, bool done) {
        // A second tap came before the first one's answer.
        if (sub == AchieveSub::Gift && !done && all.StateOf(id).Status == AchieveState::Rewarded) return;
        TellResult(sub, done);
    });
    // Queued rather than shown, since several may complete at once and the banner shows one at a
    // time.
    Listen(all.OnAchieveCompleted, [this](std::uint16_t id) { bannerQueue_.push_back(id); });
    Refresh();
}

// ---- Building

void ZoAchieveWindow::Build(LayoutView& view) {
    // The list uses the first category line as its heading, and the others stay hidden.
    for (int c = 1; c < Categories; ++c) view.Active(Numbered("str_Category_", c), false);
    SetAlign(view.Get<Label>("str_Category_0"), Corner::Left);
    view.OnClick.Subscribe([this](const std::string& id) {
        constexpr std::string_view Section = "btn_section_";
        if (id == "btn_exit") return Close();
        // This may step to -1 or past the last page; RefreshList brings it back into range before
        // it is used.
        if (id == "btn_left" || id == "btn_right") page_ += id == "btn_left" ? -1 : 1;
        if (const auto* typed = id == "btn_page" ? View().Get<InputField>("edit_page") : nullptr)
            if (const auto number = ParseInteger(typed->Text()))
                page_ = int(Clamp<std::int64_t>(*number, 1, INT32_MAX)) - 1;
        if (const auto number =
                id.starts_with(Section) ? ParseInteger(id.substr(Section.size())) : std::nullopt) {
            section_ = static_cast<int>(*number);
            // The page of the old tab has no meaning in the new one.
            page_ = 0;
        }
        Refresh();
    });
    SceneObject* region = view.Element("area_region");
    if (!region) return;
    region->GetOrAdd<Clip>();
    try {
        while (rows_.size() < PerPage) BuildRow(*region);
    } catch (const DataError& error) {
        // The window stays usable with the rows that were built before the error, as the list goes
        // by rows_ and not by PerPage.
        Log::Warn("ZOMOBILE_ACHIEVE_ROW_UIF: {}", error.what());
    }
}

// Adds one empty row and its click handlers. What the row shows, and where it stands, is decided
// later by RefreshList.
void ZoAchieveWindow::BuildRow(SceneObject& region) {
    const std::size_t index = rows_.size();
    rows_.push_back({std::make_unique<LayoutView>("UI/ZO/fh_re_achievemenu", region,
                                                  LayoutStyle{.staysPressed = false})});
    const LayoutView& row = *rows_.back().view;
    row.Object()->SetName(Numbered("AchieveRow", index));
    // Anchored at the top left, so that RefreshList can place it by its distance from the top of
    // the region.
    row.Root().SetPlace(Place::TopLeft({0, 0}, row.Root().Size()));
    for (const char* id : {"str_Title", "str_Content", "str_RewardTitle"})
        Restyle(row.Get<Label>(id), [](TextStyle& style) {
            style.align = Corner::Left;
            style.cut = style.tags = true;
        });
    row.Enable("btn_Complete", false);
    // The handlers keep the row's index and look up its achievement when clicked, since the same
    // row shows another one after a change of page. If no definition is found, the click does no
    // more than refresh.
    auto on = [&](const char* id, std::function<void(const AchieveDefinition&)> action) {
        row.Click(id, [=, this] {
            if (const auto* definition =
                    Session() ? Session()->Achievements().FindDefinition(rows_[index].id) : nullptr)
                action(*definition);
            Refresh();
        });
    };
    // Kept by achievement and not by row, so an opened one is still open when the player comes
    // back to its page.
    on("btn_open", [this](const auto& definition) { expanded_.insert(definition.Id); });
    on("btn_close", [this](const auto& definition) { expanded_.erase(definition.Id); });
    on("btn_RewardItem",
       [this](const auto& definition) { Session()->Achievements().RequestAchieveGift(definition.Id); });
    on("Area_Icon", [this](const auto& definition) { AskForChallenge(definition); });
}

// ---- Showing

void ZoAchieveWindow::OnOpened() {
    // Asked anew at each opening. Refresh shows what is there already, and the answer draws again
    // through the listener.
    if (Session()) Session()->Achievements().RequestAchieveData();
    Refresh();
}

void ZoAchieveWindow::OnFrame() {
    // Must stay before the check for visibility, or banners would stop while the window is closed.
    UpdateBanner();
    if (!Visible()) return;
    if (Input::KeyPressed(Key::Escape) && InWorld().TakesInput()) return Close();
    if (!Session() || Session()->Achievements().Ready() || Clock::UnscaledTime() < nextLoadingRefresh_)
        return;
    // Until the data is ready, the window draws once a second, so that the loading text can give
    // way to the notice about a silent server without any event.
    nextLoadingRefresh_ = Clock::UnscaledTime() + 1;
    Refresh();
}

void ZoAchieveWindow::Refresh() {
    if (!Visible()) return;
    const bool summary = section_ == SummarySection;
    View().Active("Base_Summary", summary);
    View().Active("Base_Achieve", !summary);
    // The summary is the last section, after the tabs, and exactly the button of the current one
    // is checked.
    for (int section = 0; section <= SummarySection; ++section)
        View().Check(Numbered("btn_Section_", section), section == section_);
    if (!summary) return RefreshList();
    if (Session() && View().Element("Base_Summary")) RefreshSummary(Session()->Achievements());
}

// Fills the texts that a list row and a recent entry of the summary have in common. It needs a
// session, which both callers have made sure of.
void ZoAchieveWindow::Describe(const LayoutPart& part, const AchieveDefinition& definition) const {
    const AchieveTitle* title =
        definition.TitleId ? Session()->Achievements().FindTitle(definition.TitleId) : nullptr;
    part.Text("str_Title", WithoutMarks(definition.Name));
    part.Text("str_Content", WithoutMarks(definition.Description));
    part.Text("str_RewardTitle", title ? "[" + WithoutMarks(title->Name) + "]" : "");
    part.Text("str_Score", std::to_string(definition.Point));
}

// Draws one graph for each tab and, under the number after the last tab, one for the sum of them
// all.
void ZoAchieveWindow::RefreshSummary(const AchievementsFamily& all) {
    using Summary = AchievementsFamily::Summary;
    const Summary& summary = all.AchieveSummary();
    const LayoutView& view = View();
    auto graph = [&](std::size_t number, std::size_t done, std::size_t total) {
        view.Text(Numbered("str_GraphValue_", number), fmt::format("{}/{}", done, total));
        SetProgress(view.Element(Numbered("Progress_GraphImage_", number)), double(done), double(total));
    };
    std::size_t done = 0, total = 0;
    for (std::size_t tab = 0; tab < AchievementsFamily::Tabs; ++tab) {
        graph(tab, summary.TabDone[tab], all.OfTab(int(tab)).size());
        done += summary.TabDone[tab];
        total += all.OfTab(int(tab)).size();
    }
    graph(AchievementsFamily::Tabs, done, total);

    const LayoutPart page = view.Part("Base_Summary");
    // The latest achievements below it have scores of their own.
    for (const SceneObject* part : page.Object()->Children())
        if (auto* score = SameIgnoringCase(part->Name(), "str_Score") ? part->Get<Label>() : nullptr)
            score->SetText(Thousands(summary.Counters[Summary::Score]));
    // 135 minutes read as 2 hours and 15 minutes.
    const std::uint32_t minutes = summary.Counters[Summary::Minutes];
    view.Text("str_Time", fmt::format("{} saat {} dakika", minutes / 60, minutes % 60));
    view.Text("str_Hunt", Thousands(summary.Counters[Summary::Hunts]));
    view.Text("str_Kill", Thousands(summary.Counters[Summary::Kills]));
    view.Text("str_Dead", Thousands(summary.Counters[Summary::Deaths]));
    for (std::size_t i = 0; i < summary.Recent.size(); ++i) {
        // An id of 0 is an empty place, and its part is hidden, just like one whose definition is
        // not found.
        const AchieveDefinition* definition =
            summary.Recent[i] ? all.FindDefinition(summary.Recent[i]) : nullptr;
        page.Active(Numbered("Base_Inform_", i), definition != nullptr);
        if (definition) Describe(page.Part(Numbered("Base_Inform_", i)), *definition);
    }
}

// Shares the ids of the current tab among the rows. On page 2 with 12 ids it begins at ids[10]:
// two rows are filled, the other three get id 0 and are hidden.
void ZoAchieveWindow::RefreshList() {
    const AchievementsFamily* all = Session() ? &Session()->Achievements() : nullptr;
    const auto ids = all ? all->OfTab(section_) : std::span<const std::uint16_t>();
    const int pages = PageCount(ids.size(), PerPage);
    // The page may have come from an arrow, from typing or from a longer list, so it is brought
    // into range here, before the buttons and the start index depend on it.
    page_ = Clamp(page_, 0, pages - 1);
    View().Text("str_page", PageOf(page_, pages));
    View().Enable("btn_left", page_ > 0);
    View().Enable("btn_right", page_ < pages - 1);
    View().Text("str_Category_0",
                all && all->Ready()
                    ? fmt::format("{} ({})", TabNames[Clamp(section_, 0, SummarySection - 1)], ids.size())
                    : WaitingText(all));
    float top = 0;
    for (int at = page_ * PerPage; Row & row : rows_) {
        const bool filled = at < std::ssize(ids);
        row.id = filled ? ids[at++] : 0;
        row.view->Object()->SetActive(filled);
        if (!filled) continue;
        row.view->Root().SetPosition({0, -top});
        // Opened rows are taller, so each starts where the one before ended. If the first of three
        // is open, they stand at 0, -154 and -232.
        top += FillRow(*row.view, *all->FindDefinition(row.id));
    }
}

// Fills a row and returns the height it takes, by which RefreshList places the next one. Each part
// is set both ways, since the row may have shown another achievement before.
float ZoAchieveWindow::FillRow(const LayoutPart& row, const AchieveDefinition& definition) {
    const AchieveState state = Session()->Achievements().StateOf(definition.Id);
    Describe(row, definition);
    // A timed achievement that is not done gets a note after its title: that the challenge is
    // running, or how long it lasts and that the icon starts it. It has to follow Describe, which
    // writes the plain title.
    if (definition.ReqTime && !state.Done())
        row.Text("str_Title", WithoutMarks(definition.Name) +
                                  (state.Status == AchieveState::Challenged
                                       ? "  <color=#ffb040>(meydan okuma sürüyor)</color>"
                                       : fmt::format("  <color=#a0a0a0>({} sn, simgeye dokun)</color>",
                                                     definition.ReqTime)));
    row.Active("btn_Complete", state.Done());
    row.Active("btn_RewardItem", definition.ItemNum != 0);
    // The reward can be seen as soon as there is an item, but tapped only between completion and
    // collection. Afterwards it stays, dimmed.
    row.Enable("btn_RewardItem", state.Status == AchieveState::Completed);
    if (auto* reward = row.Get<Image>("btn_RewardItem"))
        reward->SetAlpha(state.Status == AchieveState::Rewarded ? 0.45f : 1);

    const bool conditions = definition.Type == AchieveDefinition::Conditions;
    // Without conditions or a first need there is nothing to open, so both buttons are hidden.
    const bool expands = conditions || definition.Need0 != 0,
               open = expands && expanded_.contains(definition.Id);
    row.Active("btn_open", expands && !open);
    row.Active("btn_close", open);
    row.Active("Base_type_0", open && !conditions);
    row.Active("Base_type_1", open && conditions);
    if (open) FillDetails(row.Part(conditions ? "Base_type_1" : "Base_type_0"), definition, state);
    return open ? OpenRowHeight : RowHeight;
}

// Asks before a challenge is started or stopped. Achievements without a time limit and finished
// ones have none, so a tap on their icon does nothing.
void ZoAchieveWindow::AskForChallenge(const AchieveDefinition& definition) {
    const AchieveState state = Session()->Achievements().StateOf(definition.Id);
    if (!definition.ReqTime || state.Done()) return;
    const bool running = state.Status == AchieveState::Challenged;
    ZoSocialWindow::Confirm(
        "Meydan okuma",
        definition.Name + (running ? " meydan okuması durdurulsun mu?"
                                   : fmt::format(" başlatılsın mı? Süre: {} sn", definition.ReqTime)),
        [session = Session(), running, id = definition.Id] {
            if (!session) return;
            running ? session->Achievements().StopAchieveChallenge(id)
                    : session->Achievements().StartAchieveChallenge(id);
        });
}

// Shows queued banners one after another, each for 4.5 seconds.
void ZoAchieveWindow::UpdateBanner() {
    constexpr float Stay = 4.5f, Fade = 0.8f;
    constexpr Vec2 Home{0, 150};
    if (banner_ && banner_->Object()->Active()) {
        const float left = bannerUntil_ - Clock::UnscaledTime();
        // Full until 0.8 seconds are left, then fading: at 0.4 seconds it is half visible.
        banner_->Object()->Get<UiGroup>()->SetAlpha(Clamp01(left / Fade));
        // Returning here keeps the next one in the queue until this one has gone.
        if (left > 0) return StandBesideWindows(banner_->Root(), Home);
        banner_->Object()->SetActive(false);
    }
    if (bannerQueue_.empty() || !Session()) return;
    const AchieveDefinition* definition = Session()->Achievements().FindDefinition(bannerQueue_.front());
    // Taken out before the checks below, so an entry that cannot be shown is dropped and does not
    // hold up those behind it.
    bannerQueue_.pop_front();
    Canvas* canvas = ZoUiCanvas::Find();
    if (!definition || !canvas) return;
    // Built for the first banner and then reused. If the layout cannot be loaded, the pointer
    // stays null and the next entry tries again.
    if (!banner_) {
        try {
            banner_ = std::make_unique<LayoutView>("UI/ZO/fh_re_achieve_title", *canvas);
        } catch (const DataError& error) {
            return Log::Warn("ZOMOBILE_ACHIEVE_TITLE_UIF: {}", error.what());
        }
        banner_->Root().SetPlace(Place::At(Corner::Bottom, Home, banner_->Root().Size()));
        banner_->Object()->SetName("AchieveBanner");
        // Touches go through the banner to what lies under it.
        banner_->Object()->Add<UiGroup>().SetTakesTouches(false);
        ZoUiCanvas::PlaceWindowAboveHotbar(banner_->Root(), 1);
    }
    banner_->Text("str_Title", definition->Name);
    banner_->Text("str_Score", std::to_string(definition->Point));
    // The last banner faded to 0 in the same group, so the next would be invisible without this.
    banner_->Object()->Get<UiGroup>()->SetAlpha(1);
    banner_->Object()->SetActive(true);
    StandBesideWindows(banner_->Root(), Home);
    bannerUntil_ = Clock::UnscaledTime() + Stay;
}

}  // namespace ZoMobile
