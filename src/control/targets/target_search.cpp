/*
 * Finds a target in three ways: among the hits of a ray, around a pixel, or by distance from the
 * own character. A search holds a reference to that character and a pointer to the camera, so it
 * is meant for use on the spot and must not outlive them. The pixel and distance searches walk the
 * list of all targetables and keep the best so far, comparing squared distances to spare the
 * roots.
 */
#include "control/targets/target_search.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "actors/network_target.h"
#include "core/game_session.h"
#include "engine/draw/camera.h"
#include "engine/platform/device.h"
#include "quality/performance_visual.h"
#include "session/self/genie.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr float LeastRange = 50;           // metres
constexpr float AlwaysSeenFrom = 30;       // whoever is nearer needs not be on screen
// This makes 70 pixels on a screen 1080 high and 140 on one of 2160.
constexpr float TapRadius = 70.0f / 1080;  // of the screen's height

float Squared(Vec3 v) { return glm::dot(v, v); }
float Squared(Vec2 v) { return glm::dot(v, v); }

// Null for a target of another kind; the callers then skip the questions that only a NetworkTarget
// can answer.
const NetworkTarget* Known(const IDamageable& target) { return dynamic_cast<const NetworkTarget*>(&target); }

/// Distance, detail or a skill hide it.
bool Hidden(const IDamageable& target) {
    // A target without this component counts as visible.
    const auto* visual = target.DamageOrigin().Get<ZoPerformanceVisual>();
    return visual && !visual->Visible();
}

Vec3 AimPoint(const ITargetable& target) {
    return target.DamageOrigin().Position() + Vec3(0, target.AimHeight(), 0);
}

}  // namespace

TargetSearch::TargetSearch(const SceneObject& self, const Camera* camera)
    : self_(self), camera_(camera), range_(camera ? std::max(LeastRange, camera->farthest) : LeastRange) {}

bool TargetSearch::MaySelect(const IDamageable& target) {
    if (target.IsAlive()) return true;
    const NetworkTarget* known = Known(target);
    return known && known->IsFriend();
}

bool TargetSearch::IsPlayerOrBot(const IDamageable& target) {
    const NetworkTarget* known = Known(target);
    // Some NPCs count as well, judged by their prototype number. NearestEnemy prefers whoever
    // passes here.
    return known && (!known->IsNpc || known->ServerPrototype() >= 3);
}

bool TargetSearch::IsSelf(const SceneObject& object) const {
    return &object == &self_ || object.IsBelow(self_);
}

// Takes the hits in the order given, so the caller has to sort them. A hit that does not qualify
// is passed over and does not end the search: somebody behind the own character or behind a fallen
// enemy is still found.
IDamageable* TargetSearch::FirstOf(std::span<const RayHit> hits) const {
    for (const RayHit& hit : hits) {
        auto* target = hit.Object().GetAbove<IDamageable>();
        if (target && !IsSelf(target->DamageOrigin()) && MaySelect(*target) && !Hidden(*target))
            return target;
    }
    return nullptr;
}

ITargetable* TargetSearch::NearPixel(Vec2 pixel) const {
    if (!camera_) return nullptr;
    const float radius = Device::Current().screenSize.y * TapRadius;
    // Starting from the squared radius lets one comparison check both the radius and the nearest
    // so far.
    float best = radius * radius;
    ITargetable* nearest = nullptr;
    for (const auto& target : Targetables::All()) {
        if (!target) continue;
        const Vec3 seen = camera_->ToScreen(AimPoint(*target));
        const float distance = Squared(Vec2(seen) - pixel);
        // The third coordinate is the depth: zero or less lies behind the camera, where the pixel
        // position means nothing.
        if (seen.z <= 0 || seen.z > range_ || distance >= best || !MaySelect(*target) || Hidden(*target))
            continue;
        best = distance;
        nearest = target.Get();
    }
    return nearest;
}

bool TargetSearch::OnScreen(const ITargetable& target) const {
    if (!camera_ || Hidden(target)) return false;
    const Vec3 seen = camera_->ToScreen(AimPoint(target));
    const Rect screen = camera_->Pixels();
    return seen.z > 0 && seen.z <= range_ && seen.x >= screen.x && seen.x <= screen.x + screen.width &&
           seen.y >= screen.y && seen.y <= screen.y + screen.height;
}

// Keeps two results in one pass, the nearest player and the nearest of any kind, and returns the
// player if there is one. With all foes allowed, a player 20 m away therefore wins over a monster
// at 5 m.
ITargetable* TargetSearch::NearestEnemy(Foes foes) const {
    const auto& session = GameSession::Current().ActiveSession();
    const Vec3 from = self_.Position();
    struct Best {
        ITargetable* target = nullptr;
        float distance;
    } player{.distance = range_ * range_}, anybody = player;
    for (const auto& one : Targetables::All()) {
        ITargetable* target = one.Get();
        if (!target) continue;
        // Cheap questions first: there may be hundreds.
        const float distance = Squared(target->DamageOrigin().Position() - from);
        // Whoever is farther than the best player cannot matter any more, not even as a monster,
        // because that player will be returned.
        if (distance >= player.distance) continue;
        const bool isPlayer = IsPlayerOrBot(*target);
        // Others count only if they beat the nearest of any kind; a player may still win from
        // farther away.
        if (!isPlayer && distance >= anybody.distance) continue;
        // Monsters leaves out players, Players leaves out everybody else, and All lets both
        // through.
        if (foes == Foes::Monsters ? isPlayer : foes == Foes::Players && !isPlayer) continue;
        if (!target->IsAlive() || IsSelf(target->DamageOrigin()) || !target->IsHostile()) continue;
        // NPCs are skipped when the genie has them blocked, which needs a session; others are
        // skipped when they are a GM or a comrade.
        if (const NetworkTarget* known = Known(*target))
            if (known->IsNpc ? session && session->Genie().IsGenieBlockedNpc(known->DropProtoId)
                             : known->IsGm || known->IsComrade())
                continue;
        // Somebody 29 m behind the camera still qualifies, while at 31 m the target has to be on
        // screen and not hidden.
        if (distance > AlwaysSeenFrom * AlwaysSeenFrom && !OnScreen(*target)) continue;
        if (isPlayer && distance < player.distance) player = {target, distance};
        if (distance < anybody.distance) anybody = {target, distance};
    }
    return player.target ? player.target : anybody.target;
}

}  // namespace ZoMobile
