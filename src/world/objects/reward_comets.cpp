/*
 * Turns experience gains and pickups into bursts of small comets that start where the reward was
 * won. LootRewards remembers the places, gathers experience for a moment and filters out repeated
 * coin pickups; Tick sends off what has been gathered and drops old entries. SpawnBurst creates
 * nothing while DisableComets is set, though the bookkeeping goes on. A comet, once made, runs on
 * its own: CometBody waits, flies to the player and destroys itself.
 */
#include "world/objects/reward_comets.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <random>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "engine/draw/material.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/trail_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/scene/scene_object.h"
#include "session/items/loot.h"

namespace ZoMobile {

namespace {

constexpr Vec3 Upwards{0, 1, 0};

Vec3 Direction(Vec3 way, Vec3 fallback, float shortest) {
    // Normalizing a vector of almost no length would divide by about zero.
    return glm::length(way) < shortest ? fallback : glm::normalize(way);
}

/// Waits, and then flies in a bow to its target's chest.
struct CometBody final : Component {
    static constexpr float HeadSize = 0.06f;
    Ref<SceneObject> target, head;
    float speed = 0, delay = 0, sideBias = 0, arc = 0;

    void OnFrame() override {
        if (!target) return Owner().Destroy();
        // Taken anew in each frame, so the comet follows a moving target, while start_ and
        // control_ stay as they were at take-off.
        const Vec3 end = target->Position() + 1.05f * Upwards;
        if (!flying_) {
            if ((delay -= Clock::FrameTime()) > 0) return;
            flying_ = true;
            start_ = Owner().Position();
            // Square to the flight and level with the ground. For a flight straight up or down the
            // cross product vanishes, and the x axis serves instead.
            const Vec3 side =
                Direction(glm::cross(Upwards, Direction(end - start_, Vec3(0), 1e-5f)), {1, 0, 0}, 0.1f);
            control_ = start_ + 0.45f * (end - start_) + sideBias * side + arc * Upwards;
        }
        elapsed_ += Clock::FrameTime();
        // With speed 9 and a bias of 0.8, 9 units take (9 + 0.28) / 9, about 1.03 seconds. The
        // floor of 0.22 below keeps a very near comet visible.
        const float duration =
            (glm::distance(start_, end) + 0.35f * std::abs(sideBias)) / std::max(speed, 4.0f);
        const float share = Clamp01(elapsed_ / std::max(duration, 0.22f)),
                    eased = share * share * (3 - 2 * share);
        // Nested mixes give a quadratic curve: halfway it is a quarter start_, half control_ and a
        // quarter end.
        const Vec3 at = glm::mix(glm::mix(start_, control_, eased), glm::mix(control_, end, eased), eased);
        Owner().SetPosition(at);
        head->SetLocalScale(Vec3(HeadSize * (1 - 0.8f * eased)));
        // The limit is a squared distance, so the comet ends within about 0.19 units of the chest.
        if (share >= 1 || glm::dot(at - end, at - end) <= 0.035f) Owner().Destroy();
    }

private:
    Vec3 start_{0}, control_{0};
    float elapsed_ = 0;
    bool flying_ = false;
};

}  // namespace

void LootRewards::RememberBundle(std::uint32_t bundleId, Vec3 origin) {
    // An infinite time is never past, so Tick keeps the place until the bundle is retired.
    origins_[bundleId] = {origin, INFINITY};
    last_ = origin;
}

void LootRewards::RetireBundle(std::uint32_t bundleId) {
    // The smaller time wins, so retiring twice does not prolong it: retired at 10 and again at 12,
    // the place still goes after 13.
    if (const auto known = origins_.find(bundleId); known != origins_.end())
        known->second.until = std::min(known->second.until, Clock::UnscaledTime() + 3);
}

Vec3 LootRewards::OriginForBundle(std::uint32_t bundleId) const {
    if (const auto known = origins_.find(bundleId); known != origins_.end()) return known->second.position;
    const LocalPlayer* player = LocalPlayer::Find();
    // Next best is the last bundle or kill, then a point ahead of the player, and the world's
    // origin if there is no player.
    return last_.value_or(player ? player->Owner().Position() + 2.0f * player->Owner().Forward() + Upwards
                                 : Vec3(0));
}

void LootRewards::HandleExp(std::int64_t exp) {
    // The new value is stored in any case, so a first value or a fall becomes the baseline for the
    // next gain.
    const auto before = std::exchange(exp_, exp);
    if (!before || *before < 0 || exp <= *before) return;
    const Vec3 origin = OriginForBundle(0);
    auto near = std::ranges::find_if(
        pendingExps_, [&](const PendingExp& gain) { return glm::distance(gain.origin, origin) < 1; });
    if (near == pendingExps_.end()) near = pendingExps_.insert(near, {0, origin});
    near->amount += std::min<std::int64_t>(exp - *before, INT32_MAX);
    // Every gain puts the flush off again, so gains less than 0.7 seconds apart end up in one
    // burst.
    nextFlush_ = Clock::UnscaledTime() + 0.7f;
}

void LootRewards::HandleLootPickup(const LootPickupResult& result) {
    constexpr std::uint8_t PartyGold = 2;
    if (!result.Taken() && result.Code != PartyGold) return;
    const bool gold =
        result.Code == PartyGold || (result.ItemId == GoldItemId && (result.ActualGold || result.Gold));
    if (gold) {
        if (result.BundleId == 0) return;
        // Bundle and slot share one key: bundle 5, slot 3 gives 5 * 65536 + 3 = 327683. A repeat
        // within 10 seconds is ignored.
        float& seenUntil = recentCoins_[std::uint64_t{result.BundleId} << 16 | result.SlotIndex];
        if (seenUntil > Clock::UnscaledTime()) return;
        seenUntil = Clock::UnscaledTime() + 10;
    }
    SpawnBurst(OriginForBundle(result.BundleId), 4, gold ? Rgb(0xE3B341) : Color(1), gold);
}

void LootRewards::Tick() {
    const float now = Clock::UnscaledTime();
    if (!pendingExps_.empty() && now >= nextFlush_)
        for (const PendingExp& gain : std::exchange(pendingExps_, {}))
            SpawnBurst(gain.origin, 2 + RoundToInt(std::log10(double(gain.amount))), Rgb(0x7EE787), false);
    if (recentCoins_.size() > 128)
        std::erase_if(recentCoins_, [now](const auto& coins) { return coins.second < now; });
    std::erase_if(origins_, [now](const auto& bundle) { return bundle.second.until < now; });
}

void LootRewards::SpawnBurst(Vec3 origin, int count, Color color, bool gold) {
    if (DisableComets) return;
    // Comets leave 0.06 seconds apart and bend to alternate sides. SpawnOne does not check
    // DisableComets itself.
    for (int i = 0; i < count; ++i) SpawnOne(gold, origin, color, 9, 0.06f * float(i), i % 2 ? 0.8f : -0.8f);
}

void LootRewards::SpawnOne(bool gold, Vec3 origin, Color color, float speed, float delay, float sideBias) {
    static std::minstd_rand random;
    SceneObject& comet = SceneObject::Make(gold ? "ZO_GildraComet" : "ZO_ExpComet");
    comet.SetPosition(origin);
    auto& body = comet.Add<CometBody>();
    const LocalPlayer* player = LocalPlayer::Find();
    body.target = player ? &player->Owner() : nullptr;
    body.speed = speed;
    body.delay = delay;
    body.sideBias = sideBias;
    body.arc = std::uniform_real_distribution(0.6f, 1.5f)(random);

    const auto paint = Material::Make("Unlit");
    paint->Set("_BaseColor", color);
    body.head = &SceneObject::Make("Head", &comet);
    body.head->SetLocalScale(Vec3(CometBody::HeadSize));
    auto& head = body.head->Add<MeshRenderer>();
    head.mesh = Shapes::Sphere();
    head.SetMaterial(paint);
    auto& trail = comet.Add<TrailRenderer>();
    trail.seconds = 0.28f;
    trail.leastStep = 0.04f;
    trail.width = 0.045f;
    // The trail needs a copy, since making it transparent would otherwise change the head as well.
    trail.SetMaterial(paint->Copy());
    trail.Materials()[0]->Set("_BaseColor", Color(Vec3(color), 0.95f));
    trail.Materials()[0]->Set("_Cull", float(Cull::None));
    trail.Materials()[0]->MakeTransparent();
    head.castsShadows = head.receivesShadows = trail.castsShadows = trail.receivesShadows = false;
}

}  // namespace ZoMobile
