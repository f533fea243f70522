/*
 * Counts what a hunt brings and shows it on a panel that is visible only while the hunt runs. Bind
 * subscribes to the session's damage, HP, gold, experience and loot events. Their handlers add to
 * run_ and refresh the panel, but count nothing while Hunting() is false. OnFrame notices when the
 * hunt starts or stops, and decides there whether run_ is cleared or carried over a reconnect.
 */
#include "autohunt/stats_panel.h"

#include "base/clock.h"
#include "session/entry/recovery.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "session/self/genie.h"
#include "session/self/magic.h"
#include "session/self/self.h"

namespace ZoMobile {

bool ZoGenieStatsPanel::Hunting() const { return Session() && Session()->Genie().GenieActive(); }

void ZoGenieStatsPanel::Bind(TarrowOnlineSession& session) {
    // What comes first is counted from what the character had when it entered.
    lastExp_.reset();
    const auto begin = [this](const SelfPlayerInfo& self) { lastExp_ = {self.Exp, self.Level}; };
    if (session.Self().HasSelfInfo()) begin(session.Self().SelfInfo());
    Listen(session.Self().OnSelfInfoReceived, begin);
    Listen(session.Magic().OnTargetDamage,
           [this](std::uint16_t target, std::int16_t change, std::uint16_t, std::uint8_t kind) {
               constexpr std::uint8_t uncounted = 4;
               const bool own = Session() && target == Session()->Self().OwnUserId();
               if (Hunting() && kind != uncounted && change < 0 && !own) hitTargets_.insert(target);
           });
    Listen(session.Magic().OnTargetHP, [this](std::uint16_t target, int hp, int, bool) {
        // A kill needs an id that was hit during the hunt, and erase takes it out, so a repeated
        // report of 0 HP is not counted twice.
        if (!Hunting() || hp >= 1 || !hitTargets_.erase(target)) return;
        ++run_.kills;
        Refresh();
    });
    Listen(session.Items().OnGoldChanged, [this](std::uint8_t kind, std::uint32_t amount, std::uint32_t) {
        constexpr std::uint8_t gained = 1;
        if (!Hunting() || kind != gained) return;
        run_.coins += amount;
        Refresh();
    });
    Listen(session.Self().OnSelfExpChanged, [this](std::int64_t experience, std::int64_t,
                                                   std::uint8_t level) { HandleExp(experience, level); });
    Listen(session.Loot().OnLootPickupResult, [this](const LootPickupResult& loot) { HandleLoot(loot); });
}

void ZoGenieStatsPanel::HandleExp(std::int64_t experience, std::uint8_t level) {
    // The baseline moves on outside a hunt too, so that experience gained before a start is not
    // credited to it. A new level only sets a new baseline: from 900 at level 10 to 50 at level 11
    // adds nothing, and 80 after that adds 30.
    const auto last = std::exchange(lastExp_, {{experience, level}});
    if (!Hunting()) return;
    // Unsigned, so that no figure of the server can overflow it.
    if (last && last->second == level && experience > last->first)
        run_.experience = std::int64_t(std::uint64_t(run_.experience) + std::uint64_t(experience) -
                                       std::uint64_t(last->first));
    Refresh();
}

void ZoGenieStatsPanel::HandleLoot(const LootPickupResult& loot) {
    constexpr std::uint8_t sharedGold = 2;
    constexpr std::size_t mostDrops = 24;
    if (!Hunting()) return;
    if (loot.ItemId == GoldItemId && (loot.Taken() || loot.Code == sharedGold)) {
        run_.coins += loot.ActualGold;
    } else if (loot.BroughtItem()) {
        auto& drops = run_.drops;
        const auto known = std::ranges::find(drops, loot.ItemId, &Drop::Id);
        (known != drops.end() ? *known : drops.emplace_back(Drop{loot.ItemId})).Count +=
            std::max<int>(1, loot.PickedCount);
        // A known kind keeps its place when its count grows, so a 25th kind pushes out the one
        // found first, count included.
        if (drops.size() > mostDrops) drops.erase(drops.begin());
    }
    Refresh();
}

void ZoGenieStatsPanel::OnFrame() {
    const float now = Clock::UnscaledTime();
    const bool active = Hunting();
    if (active != std::exchange(wasActive_, active)) {
        // A stop while the session reconnects keeps the figures, and keepOnResume_ tells the next
        // start to do the same, once. A hunt cut off after 60 seconds thus resumes at 60, as
        // activeSince_ is set anew after the stretch was added.
        const bool keeps = active ? keepOnResume_ : Session() && Session()->Recovery().IsReconnecting();
        keepOnResume_ = keeps && !active;
        if (!active) run_.seconds += now - activeSince_;
        if (!keeps) run_ = {};
        if (!keeps || !active) hitTargets_.clear();
        activeSince_ = nextText_ = now;
    }
    if (active && !root_) Build();
    if (root_ && root_->Owner().Active() != active) root_->Owner().SetActive(active);
    if (!active || now < nextText_) return;
    // The figures refresh with their events; this refresh each second keeps the running time
    // current.
    nextText_ = now + 1;
    Refresh();
}

void ZoGenieStatsPanel::OnDestroyed() {
    if (root_) root_->Owner().Destroy();
}

}  // namespace ZoMobile
