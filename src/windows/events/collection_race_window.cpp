/*
 * Follows a collection race in a small movable panel, with a separate button that brings the panel
 * back after it is closed. Session events and a quarter-second timer lead to Refresh, which builds
 * the view when first needed and redraws it from the race's state. Hidden and minimized belong to
 * that state: the buttons write them through SetWindow, and Refresh reads them back. The position
 * is saved as a fraction of the free room; Layout turns it into a place, and DragBy turns a place
 * back into a fraction.
 */
#include "windows/events/collection_race_window.h"

#include <glm/common.hpp>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/canvas/safe_area.h"
#include "session/events/collection_race.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_relay.h"
#include "windows/items/loot/drop_search.h"

namespace ZoMobile {

namespace {

constexpr float W = 208, RowHeight = 50;
constexpr Vec2 ReopenSize{54, 40};
constexpr auto KeyX = "ZO.CollectionRace.Position.v1.x", KeyY = "ZO.CollectionRace.Position.v1.y";
constexpr int EnemyPlayers = 1;
constexpr std::uint32_t PlayersIcon = 900008000, MonstersIcon = 900005000;

std::string ZoneName(int zone) {
    // Zones 22 to 25 share the name of zone 21. A zone without a name shows its number.
    const char* name = EventZoneName(zone >= 22 && zone <= 25 ? 21 : zone);
    return name ? name : "Zone " + std::to_string(zone);
}

std::string TargetName(int prototype, int nation) {
    // This prototype stands for players of the other nation, so the name depends on the own one:
    // nation 1 hunts Aurenth.
    if (prototype == EnemyPlayers) return nation == 1 ? "<Aurenth>" : "<Dorvak>";
    const std::string* name = HuntedName(prototype);
    return name ? *name : "#" + std::to_string(prototype);
}

// A rate of 0 counts as certain, and larger rates stop at 100: 0 gives 100, 35 gives 35, 250 gives
// 100.
int Chance(const ZoCollectionRaceReward& reward) {
    return reward.Rate == 0 ? 100 : std::min<int>(100, reward.Rate);
}

}  // namespace

ZoCollectionRaceWindow::ZoCollectionRaceWindow()
    : frame_(FreePanel("UI/ZO/CollectionRace/fh_re_collection_race", "ZOMOBILE_COLLECTION_UIF"),
             [this](LayoutView& view) { Build(view); }) {}

void ZoCollectionRaceWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.CollectionRace().OnCollectionRaceChanged, [this] { Refresh(); });
    Listen(session.CollectionRace().OnCollectionRaceRewardPreview,
           [this](const std::vector<TargetDropEntry>& items) {
               // The answer to a preview request may come after the race has gone; it is dropped
               // then. Otherwise one preview window is made at the first answer and used again.
               if (!Race()) return;
               if (!preview_)
                   preview_ =
                       &SceneObject::Make("CollectionRaceRewardPreview", &Owner()).Add<ZoDropSearchWindow>();
               preview_->OpenCollectionRewards(items);
           });
    Refresh();
}

CollectionRaceFamily* ZoCollectionRaceWindow::Race() const {
    return Session() && Session()->CollectionRace().IsShown() ? &Session()->CollectionRace() : nullptr;
}

// The remaining time runs down without an event, so the panel is also redrawn by the clock, four
// times a second at most.
void ZoCollectionRaceWindow::OnFrame() {
    if (Clock::UnscaledTime() < nextRefresh_) return;
    nextRefresh_ = Clock::UnscaledTime() + 0.25f;
    Refresh();
}

void ZoCollectionRaceWindow::Build(LayoutView& view) {
    normalized_ = {Settings::GetFloat(KeyX, 0.95f), Settings::GetFloat(KeyY, 0.15f)};
    view.Object()->SetName("ZoCollectionRace");
    items_ = view.Get<UiRect>("items");
    // Refresh moves this block relative to where the layout put it, so the origin is read before
    // the first move.
    if (items_) itemsOrigin_ = items_->Position();
    // A row's index is also its slot in the state's Targets or Rewards, and the click handlers
    // pass it on as such.
    targets_ = view.Rows<Cell>("group_", 3);
    rewards_ = view.Rows<Cell>("requital_", 10);
    for (int i = 0; i < std::ssize(targets_); ++i)
        targets_[i].part.Click("btn_needs", [this, i] { ExplainTarget(i); });
    for (int i = 0; i < std::ssize(rewards_); ++i)
        rewards_[i].part.Click("btn_return", [this, i] { ExplainReward(i); });
    view.Active("bases", false);
    view.Part("group_middle_1").Text("text_header", "Reward");
    // No value for minimized leaves it as it is, so a panel closed while minimized comes back
    // minimized.
    view.Click("btn_close", [this] { SetWindow(true, std::nullopt); });
    view.Click("btn_min", [this] { SetWindow(false, true); });
    view.Click("btn_max", [this] { SetWindow(false, false); });
    for (const char* button : {"btn_close", "btn_min", "btn_max"})
        if (auto* image = view.Get<Image>(button)) image->SetTouchMargin({1, 20, 4, 3});
    SceneObject& title = AddImage(view.Root(), "CollectionRaceTitleDrag", Place::TopLeft(4, 4, 158, 24),
                                  {.color = Color(0), .touch = true})
                             .Owner();
    title.SetSiblingIndex(0);  // behind the buttons, which a layout may have in the title
    title.Add<DragRelay>().Dragged = [this](Vec2 moved) { DragBy(moved); };

    const Image* restore = view.Get<Image>("btn_max");
    // Made beside the panel, not inside it: as a child it would vanish together with the panel it
    // has to bring back.
    Button& reopen =
        AddButton(*view.Object()->Parent(), "CollectionRaceReopen", {},
                  {.sprite = restore ? restore->GetSprite() : nullptr}, "CR",
                  {.size = 18, .color = Rgb(0xFFDF89)}, [this] { SetWindow(false, std::nullopt); });
    reopen_ = UiRect::Of(reopen.Owner());
    ZoUiCanvas::PlaceWindowAboveHotbar(*reopen_);
    for (UiRect* panel : {&view.Root(), reopen_.Get()}) StandOnHud(*panel, HudPlace::CollectionRace, KeyX);
}

void ZoCollectionRaceWindow::SetWindow(bool hidden, std::optional<bool> minimized) {
    if (auto* race = Race())
        race->SetCollectionRaceWindow(hidden, minimized.value_or(race->State().Minimized));
}

void ZoCollectionRaceWindow::Refresh() {
    const CollectionRaceFamily* family = Race();
    // While there is no canvas this is tried again at each refresh; once the frame has failed to
    // give a view, it is not.
    if (family && !view_ && !buildFailed_ && ZoUiCanvas::Find()) buildFailed_ = !(view_ = frame_.View());
    if (!family && preview_) preview_->Close();
    if (!view_) return;
    // During a race either the panel or the reopen button is visible, never both; without one,
    // neither is.
    SetShown(view_, family && !family->State().UserHidden);
    reopen_->Owner().SetActive(family && family->State().UserHidden);
    if (!family) return;
    const ZoCollectionRaceState& race = family->State();
    // Layout also places the reopen button, so it has to run for a hidden panel too.
    if (race.UserHidden) return Layout();

    view_->Text("text_time", MinutesAndSeconds(race.Remaining()));
    view_->Text("text_event_name", race.Name);
    view_->Text("text_winners", fmt::format("{} of {}", race.CompletedPlayers, race.PlayerLimit));
    view_->Text("text_event_zone", ZoneName(race.Zone));
    const int targets = ShowTargets(*family), rewards = ShowRewards(*family);
    view_->Part("group_middle_0").Text("text_header", std::to_string(targets) + " TARGETS");
    view_->Active("items", !race.Minimized && rewards > 0);
    view_->Active("btn_max", race.Minimized);
    view_->Active("btn_min", !race.Minimized);
    // Rewards move up by the rows that targets leave empty. With 2 targets and 3 reward rows that
    // is 50, and the full height becomes 231 - 50 + 29 + 150 = 360.
    const float unused = float(3 - targets) * RowHeight;
    if (items_) items_->SetPosition(itemsOrigin_ + Vec2(0, unused));
    view_->Root().SetSize(
        {W, race.Minimized ? 81 : 231 - unused + (rewards > 0 ? 29 + float(rewards) * RowHeight : 0)});
    // Comes after SetSize, because scale and free room are worked out from the new size.
    Layout();
}

int ZoCollectionRaceWindow::ShowTargets(const CollectionRaceFamily& family) {
    const ZoCollectionRaceState& race = family.State();
    int shown = 0;
    for (std::size_t i = 0; i < targets_.size(); ++i) {
        const auto& target = race.Targets[i];
        const Cell& cell = targets_[i];
        const bool used = target.Prototype != 0 && target.Required != 0;
        // Minimizing hides the rows but does not change the count, so the header still tells the
        // true number of targets.
        if (cell.part.Object()) cell.part.Object()->SetActive(used && !race.Minimized);
        if (!used) continue;
        ++shown;
        cell.progress.Show(fmt::format("{} / {}", target.Count, target.Required),
                           target.Count >= target.Required ? std::optional(Rgb(0x78FF87)) : std::nullopt);
        cell.part.Text("txt_needs_second", TargetName(target.Prototype, race.Nation));
        cell.icon.Show(target.Prototype == EnemyPlayers ? PlayersIcon : MonstersIcon);
    }
    return shown;
}

int ZoCollectionRaceWindow::ShowRewards(const CollectionRaceFamily& family) {
    int rows = 0;
    for (int i = 0; i < std::ssize(rewards_); ++i) {
        const auto& reward = family.State().Rewards[i];
        const Cell& cell = rewards_[i];
        if (cell.part.Object()) cell.part.Object()->SetActive(reward.ItemId != 0);
        if (reward.ItemId == 0) continue;
        // Counts down to the last filled slot, gaps included: rewards in slots 0 and 2 give 3,
        // which keeps the lower one inside the panel.
        rows = i + 1;
        const std::uint32_t item = family.CollectionRewardDisplayItem(i, int(Clock::UnscaledTime()));
        cell.part.Text("txt_return_first", ZoItemTooltipCatalog::DisplayName(item));
        cell.part.Text("txt_return_second",
                       (reward.IsRandom() ? "Random · " : "x ") + std::to_string(reward.Count));
        cell.part.Text("txt_rate", "% " + std::to_string(Chance(reward)));
        cell.icon.Show(item);
    }
    return rows;
}

void ZoCollectionRaceWindow::ExplainTarget(int slot) {
    const auto* race = Race();
    if (!race) return;
    const auto& target = race->State().Targets[slot];
    ZoTaskbar::Notify(fmt::format("{} · {} / {}", TargetName(target.Prototype, race->State().Nation),
                                  target.Count, target.Required));
}

void ZoCollectionRaceWindow::ExplainReward(int slot) {
    auto* race = Race();
    const auto reward = race ? race->State().Rewards[slot] : ZoCollectionRaceReward{};
    if (reward.ItemId == 0) return;
    if (!reward.IsRandom())
        ZoTaskbar::Notify(fmt::format("{} × {} · %{}", ZoItemTooltipCatalog::DisplayName(reward.ItemId),
                                      reward.Count, Chance(reward)));
    else if (!race->RequestCollectionRewardPreview(slot))
        ZoTaskbar::Notify("Ödül listesi şu anda açılamıyor.");
}

void ZoCollectionRaceWindow::Layout() {
    constexpr float Margin = 8;
    UiRect& root = view_->Root();
    const Place safe = SafeAreaPlace();
    const Vec2 canvas = RoomAround(root), size = root.GetPlace().size;
    // Anchors count from the bottom and places here from the top, hence 1 - anchorMax.y.
    corner_ = Vec2(safe.anchorMin.x, 1 - safe.anchorMax.y) * canvas + Margin;
    const Vec2 room = (safe.anchorMax - safe.anchorMin) * canvas - 2 * Margin;
    // For a room of 1904 by 1064 and a panel 360 high, the width allows 1904 * 0.14 / 208 = 1.28
    // and the height 2.13, so 1.28 is taken. About 1637 by 603 stays free, and a fraction of 0.95
    // puts the panel 1556 from the left of the room.
    const float scale = std::max(0.1f, std::min({1.9f, room.x * 0.14f / W, room.y * 0.72f / size.y}));
    free_ = glm::max(Vec2(0), room - size * scale);
    const Vec2 at = glm::clamp(normalized_, 0.0f, 1.0f) * free_;
    root.SetScale(scale);
    // Only when that changes: from there it may have stepped aside.
    if (std::exchange(place_, corner_ + at) == corner_ + at) return;
    root.SetPlace(Place::TopLeft(corner_ + at, size));
    // The button starts at the panel's corner but is held inside the room, which matters when the
    // scaled panel is smaller than the button.
    reopen_->SetPlace(Place::TopLeft(corner_ + glm::min(at, room - ReopenSize), ReopenSize));
}

void ZoCollectionRaceWindow::DragBy(Vec2 moved) {
    // From where it really is: it may have stepped aside.
    const Vec2 to = (view_->Root().Position() + moved) * Vec2(1, -1) - corner_;
    // Without free room on an axis the fraction becomes 0 instead of a division by zero. With 1637
    // free, a drag of 164 to the right adds about 0.1.
    for (const int axis : {0, 1}) normalized_[axis] = free_[axis] > 0 ? Clamp01(to[axis] / free_[axis]) : 0;
    Settings::SetFloat(KeyX, normalized_.x);
    Settings::SetFloat(KeyY, normalized_.y);
    // Forgetting the last place makes Layout write it again even when the drag was clamped to the
    // same spot; otherwise a panel that had stepped aside would stay there.
    place_.reset();
    Layout();
}

}  // namespace ZoMobile
