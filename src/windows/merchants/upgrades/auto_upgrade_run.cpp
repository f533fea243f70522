/*
 * Carries out an automatic upgrade run, from the start button to the final cleanup. StartRun
 * checks the choice and asks the server for a list; HandleList accepts the answer and starts the
 * Run routine, which sends one item at a time. HandleResult feeds that routine through lastResult_
 * and keeps the totals. Answers are paired with requests by run and upgrade numbers, so late ones
 * cannot disturb a newer run.
 */
#include "base/clock.h"
#include "session/items/items.h"
#include "session/self/zones.h"
#include "ui/information/information_box.h"
#include "windows/merchants/upgrades/auto_upgrade_window.h"

namespace ZoMobile {

namespace {

constexpr const char* ScrollNames[] = {"Upgrade Scroll (Low Class item)",
                                       "Upgrade Scroll (Middle Class item)", "Blessed Upgrade Scroll",
                                       "Upgrade Scroll"};
constexpr std::uint8_t Blessed = 3;
constexpr std::uint8_t Marisk = 1, Malzeth = 2, Logos = 3;
constexpr std::uint8_t Burnt = 2, Succeeded = 3;

void Warn(std::string_view text) { ZoInformationBox::Write(text, 0xFF5050); }

}  // namespace

bool ZoAutoUpgradeWindow::HasItem(std::uint32_t item) const {
    // Only the bag section of the slots is searched, so an item lying in another section does not
    // count.
    const auto bag = std::span(Session()->Items().Inventory().Slots())
                         .subspan(ZoInventory::InventInvent, ZoInventory::HaveMax);
    return std::ranges::count(bag, item, &ZoItemSlot::Id) > 0;
}

// Returns the first reason against starting, or an empty string. The zero check has to precede the
// item lookup, because ScrollItem and ScrollNames are indexed with scroll_ - 1.
std::string ZoAutoUpgradeWindow::Objection() const {
    const bool reverse = scroll_ == ReverseType;
    if (Session()->Zones().SelectedZone() != Town) return "You must go to the Havelmere area.";
    if (scroll_ == 0) return "You must select any scroll type.";
    if (!HasItem(ScrollItem(scroll_)))
        return std::string("You do not have ") +
               (reverse ? "Reverse Item Strengthen Scroll" : ScrollNames[scroll_ - 1]) + " item.";
    // Of the helpers, 3 goes with scroll 3 or the reverse scroll, 2 with the reverse scroll only
    // and 1 with scroll 3 only.
    if (helper_ == Logos && scroll_ != Blessed && !reverse)
        return "Blessing of Logos can only be used with Blessed or Reverse Item Strengthen Scroll.";
    if (helper_ == Malzeth && !reverse)
        return "Tears of Malzeth can only be used with Reverse Item Strengthen Scroll.";
    if (helper_ == Marisk && scroll_ != Blessed)
        return "Marisk's Piece can only be used with Blessed Upgrade Scroll.";
    if (helper_ != 0 && !HasItem(HelperItem(helper_)))
        return "You do not have the selected helper item (Marisk / Malzeth / Logos).";
    return "";
}

void ZoAutoUpgradeWindow::StartRun() {
    if (!Session() || running_ || start_.Waits(Session()->Heartbeat())) return;
    if (const std::string objection = Objection(); !objection.empty()) return Warn(objection);
    if (!Session()->AutoDrop().RequestAutoUpgradeList(scroll_, fast_, helper_)) return;
    ShowBusy(true);
    start_.Sent();
    // The order keeps the run number and choices of this moment, since the buttons stay usable
    // until the list arrives.
    orders_.Add({run_, scroll_, fast_});
}

void ZoAutoUpgradeWindow::HandleList(std::uint8_t rate, const std::vector<AutoUpgradeItem>& items) {
    fastRate_ = rate;
    const auto asked = orders_.Take(Session()->Heartbeat().AnsweredBefore());
    // StopRun raises run_, so a list asked for in run 4 is dropped if the player stopped meanwhile
    // and run_ is now 5.
    if (!asked || asked->run != run_ || running_) return;
    start_.Answered();
    if (items.empty()) {
        Warn("No upgradeable items were found for the scroll type you selected.");
        return ShowBusy(false);
    }
    // Items burn only with the scroll that the player pressed "start" for.
    scroll_ = asked->scroll;
    fast_ = asked->fast;
    // Counting restarts before the first request, so that each upgrade of this run gets a number
    // from firstCounted_ upwards.
    CountFromZero(int(items.size()));
    loop_ = Start(Run(items, scroll_, fast_));
}

void ZoAutoUpgradeWindow::HandleResult(std::uint8_t code, std::uint32_t value) {
    const bool outcome = code == Succeeded || code == Burnt;
    // The server may say more than one thing about an item.
    const int upgrade = upgrades_.Take(Session()->Heartbeat().AnsweredBefore()).value_or(upgrade_);
    // With upgrade_ at 7 when a run begins, counting starts at 8, and a late answer for 7 changes
    // nothing.
    if (upgrade < firstCounted_) return;
    // A final outcome replaces an earlier message, but another message is stored only while
    // nothing else is. Either kind ends the wait in Run.
    if (upgrade == upgrade_ && (outcome || lastResult_ == 0)) lastResult_ = code;
    if (!outcome) return;
    ++(code == Succeeded ? successes_ : fails_);
    coins_ += value;
    if (Visible()) ShowCounters();
}

// The list is taken by value because the routine goes on after HandleList has returned and its
// reference may be gone.
Routine ZoAutoUpgradeWindow::Run(std::vector<AutoUpgradeItem> items, std::uint8_t scroll, bool fast) {
    constexpr double fastPace = 0.5, suspense = 1.5, patience = 10, showTime = 2;
    running_ = true;
    SetLocked(true);
    for (const AutoUpgradeItem& item : items) {
        ShowItem("img_upitem", item.ItemId);
        // Reset before sending, so the previous item's result cannot end the wait for this one.
        lastResult_ = 0;
        // A run does not go on by itself after a lost connection.
        if (!Session()->AutoDrop().RequestAutoUpgradeItem(scroll, item.ItemId, item.BagPos)) break;
        upgrades_.Add(++upgrade_);
        co_await RealSeconds(fast ? fastPace : suspense);
        // Fast mode does not wait for the outcome: requests go out half a second apart and
        // HandleResult counts answers as they come.
        if (fast) continue;
        // The patience starts after the 1.5 s of suspense, so a silent server holds up an item for
        // about 11.5 s before the result display.
        const double end = Clock::RealSeconds() + patience;
        while (lastResult_ == 0 && Clock::RealSeconds() < end) co_await NextFrame();
        // A success shows the icon of the next id: item 1000 appears as 1001. Any other result
        // keeps the item's own.
        ShowItem("img_succeed", item.ItemId + (lastResult_ == Succeeded ? 1 : 0));
        View().Active("img_succeed", true);
        View().Active("img_succeed2", lastResult_ == Succeeded);
        View().Active("img_burn", lastResult_ == Burnt);
        co_await RealSeconds(showTime);
        HideResult();
    }
    StopRun();
}

void ZoAutoUpgradeWindow::StopRun() {
    loop_.Stop();
    ShowBusy(false);
    HideResult();
    ShowItem("img_upitem", 0);
    // Raised even when no run is active, which voids a list that is still on its way.
    ++run_;
    start_.Answered();
    scroll_ = helper_ = 0;
    fast_ = false;
    // Comes after the choices are reset, because SetLocked redraws the buttons from them.
    SetLocked(false);
    // Opening and closing the window also end up here, so the message appears only if a run was
    // really active.
    if (std::exchange(running_, false)) Warn("Auto Upgrade System has been stopped.");
}

}  // namespace ZoMobile
