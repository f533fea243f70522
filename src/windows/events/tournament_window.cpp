/*
 * Shows a tournament's score board on the HUD as session events bring scores, and plays a banner
 * when a victory event arrives. Score() writes the numbers and shows the board. Victory() hides
 * the banner's pieces and resets the step state; from then on OnFrame() lets TickVictory() show
 * one step after another until the banner fades out. In stepAt_ and fadeAt_ a value below 0 means
 * that nothing is due.
 */
#include "windows/events/tournament_window.h"

#include "base/clock.h"
#include "base/text.h"
#include "engine/scene/space.h"
#include "hud/target/target_bar.h"
#include "session/events/tournament.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/hud_place.h"

namespace ZoMobile {

namespace {

constexpr int OfVictoryType = -1;
// Each number names the pieces of one step, and OfVictoryType gives way to the type that Victory()
// got: type 3 shows img_action_0, img_action_1, img_action_3 and then img_action_5.
constexpr int StepOrder[] = {0, 1, OfVictoryType, 5, 6, 7, 8, 9, 10, 11, 12};
// The eleventh and last step comes about 8.3 seconds after the first; one more step's wait and the
// stay put the start of the fade at about 12.1.
constexpr float FadeInSeconds = 0.8f, StepSeconds = 0.83f, StaySeconds = 3;
constexpr std::string_view PieceName = "img_action_";

void BuildBoard(LayoutView& view) {
    UiRect& root = view.Root();
    root.SetPlace(Place::At(Corner::Top, {0, 0}, root.Size()));
    // The board shrinks but does not grow: room for 408 and a width of 500 give 0.8.
    root.SetScale(std::min(1.0f, (RoomAround(root).x - 8) / root.Width()));
    root.Owner().Get<Image>()->SetTakesTouches(false);
    StandOnHud(root, HudPlace::TournamentScore);
    for (const char* unused : {"base_runa", "img_before_start", "img_clan_mark_1", "img_clan_mark_2"})
        view.Active(unused, false);
    view.Active("base_clan", true);
    view.Text("str_clan_name_1", "");
    view.Text("str_clan_name_2", "");
}

void BuildBanner(LayoutView& view) {
    const Vec2 most = RoomAround(view.Root()) / view.Root().Size();
    view.Root().SetScale(std::min(most.x, most.y));
    // Victory() and TickVictory() use this group without a null check, so it has to be added here.
    view.Object()->Add<UiGroup>().SetTakesTouches(false);
}

}  // namespace

ZoTournamentScoreWindow::ZoTournamentScoreWindow()
    : score_(FreePanel("UI/ZO/re_score", "ZOMOBILE_TOURNAMENT_UIF"), BuildBoard),
      victory_(FreePanel("UI/ZO/re_tournamentvictory", "ZOMOBILE_TOURNAMENT_UIF"), BuildBanner) {}

void ZoTournamentScoreWindow::Bind(TarrowOnlineSession& session) {
    TournamentFamily& tournament = session.Tournament();
    Listen(tournament.OnTournamentScore,
           [this](std::uint16_t red, std::uint16_t blue, std::uint32_t seconds, std::uint8_t monument) {
               Score(red, blue, seconds, monument);
           });
    Listen(tournament.OnTournamentScoreClosed, [this] { score_.Hide(); });
    Listen(tournament.OnTournamentVictory, [this](std::uint8_t type) { Victory(type); });
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) { score_.Hide(); });
    // The server sends the next score.
    Listen(session.OnStageChanged, [this](SessionStage stage) {
        if (stage != SessionStage::InWorld) score_.Hide();
    });
}

void ZoTournamentScoreWindow::Score(int red, int blue, std::uint32_t seconds, int monument) {
    const LayoutView* board = score_.View();
    if (!board) return;
    board->Text("str_clan_score_1", std::to_string(red));
    board->Text("str_clan_score_2", std::to_string(blue));
    board->Text("str_time", MinutesAndSeconds(seconds));
    board->Active("img_adv_1", monument == 1);
    board->Active("img_adv_2", monument > 1);
    SetShown(board, true);
}

void ZoTournamentScoreWindow::Victory(int type) {
    if (!victory_.Show()) return;
    SceneObject& banner = *victory_.View()->Object();
    for (UiRect* part : banner.AllBelow<UiRect>(Among::All)) {
        if (!LowerInvariant(part->Owner().Name()).starts_with(PieceName)) continue;
        // TickVictory() searches for groups, so a piece without one would not be found.
        part->Owner().GetOrAdd<UiGroup>().SetAlpha(0);
        part->Owner().SetActive(false);
    }
    // An earlier banner leaves this at 0 when it has faded out.
    banner.Get<UiGroup>()->SetAlpha(1);
    victoryType_ = type;
    steps_.clear();
    stepIndex_ = 0;
    stepAt_ = Clock::UnscaledTime();
    fadeAt_ = -1;
}

void ZoTournamentScoreWindow::OnFrame() {
    // Only when that changes: from there it may have stepped aside.
    const float top = score_.Visible() ? ZoTargetBar::VisibleTopHeight() : scoreTop_;
    // While the board is hidden, top equals scoreTop_, so its view is not touched.
    if (std::exchange(scoreTop_, top) != top) score_.View()->Root().SetPosition({0, -top});
    if (victory_.Visible()) TickVictory();
}

void ZoTournamentScoreWindow::TickVictory() {
    const float now = Clock::UnscaledTime(), passed = Clock::UnscaledFrameTime();
    SceneObject& banner = *victory_.View()->Object();
    for (const Ref<UiGroup>& step : steps_)
        step->SetAlpha(MoveTowards(step->Alpha(), 1, passed / FadeInSeconds));
    // The end is tested first, so that StepOrder is not read beyond its last entry.
    if (stepAt_ >= 0 && now >= stepAt_ && stepIndex_ == std::size(StepOrder)) {
        stepAt_ = -1;
        fadeAt_ = now + StaySeconds;
    } else if (stepAt_ >= 0 && now >= stepAt_) {
        const int number = StepOrder[stepIndex_++];
        const std::string name =
            std::string(PieceName) + std::to_string(number == OfVictoryType ? victoryType_ : number);
        for (UiGroup* piece : banner.AllBelow<UiGroup>(Among::All)) {
            if (!SameIgnoringCase(piece->Owner().Name(), name)) continue;
            // A piece stays unseen under an inactive parent, so the whole way up to the banner is
            // switched on.
            for (SceneObject* above = &piece->Owner(); above != &banner; above = above->Parent())
                above->SetActive(true);
            steps_.push_back(piece);
        }
        // Counted from now, so a long frame delays the later steps instead of bunching them.
        stepAt_ = now + StepSeconds;
    }
    if (fadeAt_ < 0 || now < fadeAt_) return;
    UiGroup& all = *banner.Get<UiGroup>();
    // With no divisor the fade from 1 to 0 takes one second.
    all.SetAlpha(MoveTowards(all.Alpha(), 0, passed));
    if (all.Alpha() == 0) victory_.Hide();
}

}  // namespace ZoMobile
