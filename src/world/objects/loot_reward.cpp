/*
 * Keeps track of the loot bundles of one client and, while automatic looting is on, opens those
 * within reach and asks for their items. A bundle moves from queue_ to opening_ when it is
 * requested, and to pendingTake_ once items are asked for; OnFrame drives the first step and the
 * session's events the rest. Places, kills, experience and pickups are also handed to rewards_.
 * Each bundle in queue_ must have its place in bundleOrigins_.
 */
#include "world/objects/loot_reward.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/settings.h"
#include "core/client_instance.h"
#include "engine/scene/scene_object.h"
#include "session/items/loot.h"
#include "session/self/pet.h"
#include "session/self/self.h"

namespace ZoMobile {

static constexpr const char* AutoLootPrefsKey = "ZO.AutoLoot";

bool ZoLootRewardComet::AutoLootEnabled() { return Settings::GetInt(AutoLootPrefsKey) != 0; }

void ZoLootRewardComet::SetAutoLootEnabled(bool on) {
    Settings::SetInt(AutoLootPrefsKey, on);
    Settings::Save();
}

bool ZoLootRewardComet::PetLooting() {
    const auto& session = GameSession::Current().ActiveSession();
    // Without a session there is no pet to ask, and the answer is no.
    return session && session->Pet().Pet().Active && session->Pet().Pet().Mode == PetMode::Looting;
}

ZoLootRewardComet& ZoLootRewardComet::Ensure() {
    using Instance = ZoClientInstance<ZoLootRewardComet>;
    if (!Instance::Current()) Instance::Set(&SceneObject::Make("ZoLootRewardComet").Add<ZoLootRewardComet>());
    return *Instance::Current();
}

void ZoLootRewardComet::RememberBundle(std::uint32_t bundleId, Vec3 position) {
    // LootRewards looks up bundle 0 when a gain belongs to no bundle, and must find nothing there.
    if (bundleId == 0) return;
    ZoLootRewardComet& self = Ensure();
    self.rewards_.RememberBundle(bundleId, self.bundleOrigins_[bundleId] = position + Vec3(0, 0.45f, 0));
    if (LootActive()) self.QueueBundle(bundleId);
}

void ZoLootRewardComet::RememberKill(Vec3 position) {
    Ensure().rewards_.RememberKill(position + Vec3(0, 0.85f, 0));
}

void ZoLootRewardComet::ForgetBundle(std::uint32_t bundleId) {
    // Uses Current and not Ensure, so that forgetting does not create the object.
    auto* self = ZoClientInstance<ZoLootRewardComet>::Current();
    if (!self) return;
    self->bundleOrigins_.erase(bundleId);
    self->rewards_.RetireBundle(bundleId);
    // OpenNext looks places up with at(), which throws for a bundle that is queued but no longer
    // known.
    std::erase(self->queue_, bundleId);
    self->opening_.erase(bundleId);
    self->pendingTake_.erase(bundleId);
}

void ZoLootRewardComet::Bind(TarrowOnlineSession& session) {
    Unbind();
    LootFamily& loot = session.Loot();
    Listen(loot.OnLootBundleOpened, [this](std::uint32_t bundle, const std::vector<LootSlot>& slots) {
        HandleBundleOpened(bundle, slots);
    });
    Listen(loot.OnLootPickupResult, [this](const LootPickupResult& result) {
        // Any answer, good or bad, ends the wait, so the bundle may be queued again.
        pendingTake_.erase(result.BundleId);
        rewards_.HandleLootPickup(result);
    });
    Listen(session.Self().OnSelfExpChanged,
           [this](std::int64_t exp, std::int64_t, std::uint8_t) { rewards_.HandleExp(exp); });
    // After Unbind this first value is only the baseline from which later gains are measured.
    if (session.Self().HasSelfInfo()) rewards_.HandleExp(session.Self().SelfInfo().Exp);
    // Bundles left lying because of blocked items may now hold something wanted.
    Listen(loot.OnBlockedDropsChanged, [this] { RequeueKnownBundles(); });
}

void ZoLootRewardComet::Unbind() {
    bundleOrigins_.clear();
    rewards_ = {};
    queue_.clear();
    opening_.clear();
    pendingTake_.clear();
    wasActive_ = false;
}

void ZoLootRewardComet::QueueBundle(std::uint32_t bundleId) {
    if (!opening_.contains(bundleId) && !pendingTake_.contains(bundleId) &&
        std::ranges::count(queue_, bundleId) == 0)
        queue_.push_back(bundleId);
}

void ZoLootRewardComet::RequeueKnownBundles() {
    if (!LootActive()) return;
    for (const auto& [bundle, origin] : bundleOrigins_) QueueBundle(bundle);
}

void ZoLootRewardComet::OnFrame() {
    constexpr float AttemptEvery = 0.35f;
    rewards_.Tick();
    if (bundleOrigins_.empty()) return;
    const bool active = LootActive();
    // Catches the frame in which looting turns on. While it stays off this is called as well, but
    // returns at its own check.
    if (!std::exchange(wasActive_, active)) RequeueKnownBundles();
    const LocalPlayer* player = LocalPlayer::Find();
    if (!active || !Session() || !player || Clock::UnscaledTime() < nextAttempt_) return;
    nextAttempt_ = Clock::UnscaledTime() + AttemptEvery;
    OpenNext(player->Owner().Position());
}

void ZoLootRewardComet::OpenNext(Vec3 player) {
    const float reach = PetLooting() ? 15 : 6;
    // The count is fixed beforehand, so each bundle is tried once even though distant ones go to
    // the back. With 1, 2, 3 waiting and only 2 in reach, 2 is requested and 3, 1 remain.
    for (std::size_t left = queue_.size(); left > 0; --left) {
        const std::uint32_t bundle = queue_.front();
        queue_.pop_front();
        if (glm::distance(bundleOrigins_.at(bundle), player) > reach) {
            queue_.push_back(bundle);
            continue;
        }
        if (Session()->Loot().RequestLootBundle(bundle)) opening_.insert(bundle);
        return;
    }
}

void ZoLootRewardComet::HandleBundleOpened(std::uint32_t bundleId, const std::vector<LootSlot>& slots) {
    // The sum makes both erasures happen, where || would stop at the first. A bundle in neither
    // set was not requested here and is left alone.
    if (opening_.erase(bundleId) + pendingTake_.erase(bundleId) == 0 || !LootActive()) return;
    LootFamily& loot = Session()->Loot();
    bool empty = true;
    for (std::uint16_t place = 0; place < slots.size(); ++place) {
        const auto [item, count] = slots[place];
        if (item == 0 || count == 0) continue;
        // Blocked items count as content too, so such a bundle stays known and can be queued again
        // later.
        empty = false;
        if (!loot.IsLootItemBlocked(item) && loot.RequestLootItem(bundleId, item, place))
            pendingTake_.insert(bundleId);
    }
    if (empty) ForgetBundle(bundleId);
}

}  // namespace ZoMobile
