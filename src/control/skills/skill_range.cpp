/*
 * Works out how far a skill reaches and tests two places against it. Maximum takes the skill's own
 * range and the ranges of the weapons in hand, adds room for the target's body, and keeps the
 * largest result. Contains compares that with the distance over the ground and with the skill's
 * minimum; an empty maximum makes it false.
 */
#include "control/skills/skill_range.h"

#include <algorithm>
#include <cmath>

#include "actors/network_target.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "core/game_session.h"
#include "engine/physics/collider.h"
#include "session/items/items.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

/// In this zone no body is larger than another, and blows reach at least so far.
constexpr int EvenZone = 85;
constexpr float EvenBody = 2, ShortestBlowThere = 5;

float BodyOf(const NetworkTarget* target) {
    if (!target || !target->IsMonster) return 0.5f;
    const auto* capsule = target->Owner().Get<CapsuleCollider>();
    if (!capsule) return 1;
    const Vec3 scale = target->Owner().WorldScale();
    // The wider of the two horizontal scales counts, without its sign, as a mirrored body has a
    // negative one. A radius of 0.4 at scales 2 and 1.5 gives 0.8.
    return capsule->Radius() * std::max(std::abs(scale.x), std::abs(scale.z));
}

std::optional<float> WeaponRange(std::uint32_t item) {
    const auto timing = ZoItemTooltipCatalog::TryGetAttackTiming(item);
    // The catalogue counts in tenths of a metre, so 15 becomes 1.5. An empty hand gives nothing
    // rather than 0, which lets Maximum fall back on the other hand.
    if (!item || !timing) return {};
    return float(timing->Range) / 10;
}

}  // namespace

std::optional<float> ZoSkillRange::Maximum(const Skill& skill, const NetworkTarget* target) {
    const auto session = GameSession::Current().ActiveSession();
    const bool even = session && session->Zones().SelectedZone() == EvenZone;
    const bool onGround = ZoSkillCatalog::UsesGroundPoint(skill);
    // A place on the ground has no body. A target that is no monster gets 0.5 + 1.5 = 2, the same
    // as in the even zone.
    const float body = onGround ? 0 : even ? EvenBody : BodyOf(target) + 1.5f;

    float most = 0;
    // A range of 10 against a body share of 2 gives 13, or 12 when the range is exact.
    if (skill.Range >= 1) most = body + float(skill.Range) + (Rules::HasExactRange(skill.Id) ? 0.0f : 1.0f);
    if (session && !onGround) {
        const ZoInventory& inventory = session->Items().Inventory();
        const auto right = WeaponRange(inventory.Slots()[ZoInventory::RightHand].Id);
        const auto left = WeaponRange(inventory.Slots()[ZoInventory::LeftHand].Id);
        if (Rules::HasType(skill, 1)) {
            // The right hand wins even when the left reaches farther.
            if (right || left) most = std::max(most, body + (right ? *right : *left) + 1);
            if (even) most = std::max(most, ShortestBlowThere);
        }
        if (Rules::HasType(skill, 2) && skill.Type2RangePercent >= 1) {
            const float bow = left ? *left : right.value_or(0);
            // The percentage stretches the whole sum, body included: (2 + 4 + 1) at 150 percent is
            // 10.5. Here the left hand is asked first.
            most = std::max(most, (body + bow + 1) * float(skill.Type2RangePercent) / 100);
        }
    }
    if (most <= 0) return {};
    return most;
}

bool ZoSkillRange::Contains(const Skill& skill, const NetworkTarget* target, Vec3 actor, Vec3 destination) {
    const auto most = Maximum(skill, target);
    const float distance = PlanarDistance(destination, actor);
    return most && distance >= Rules::MinimumRange(skill) && distance <= *most;
}

}  // namespace ZoMobile
