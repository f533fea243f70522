/*
 * Plays what is seen when a skill leaves its caster: the caster's effect, then up to five
 * projectiles spread like a fan, then the target's effect where they land. SkillRelease::Spawn
 * works out one flight time for each projectile and gives it to both the homing carrier and a
 * pooled FlightArrival, so that picture and landing agree. The arrival keeps its own copy of what
 * it needs, as the release holds references and may be gone before the landing.
 */
#include "effects/skills/fx_release.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/measuring/skill_trace.h"
#include "base/numbers.h"
#include "catalogs/combat_skill_rules.h"
#include "effects/fx_numbers.h"
#include "effects/skills/fx_anchors.h"
#include "effects/skills/fx_carriers.h"
#include "effects/skills/fx_spawn.h"
#include "effects/skills/fx_tables.h"
#include "effects/skills/skill_fx.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

/// Plays the target's effect when a projectile lands, also when caster or target have gone by then.
class FlightArrival final : public PooledFx {
public:
    // A pooled arrival still holds the values of its last flight, so each field is set again
    // before it is switched on. Armed at 12.0 with a delay of 0.4, it plays on the first frame at
    // or after 12.4.
    static void Arm(const SkillRelease& release, Vec3 end, float delay) {
        FxPool& pool = FxPools::Current().arrivals;
        FlightArrival* arrival = pool.Take<FlightArrival>();
        if (!arrival) arrival = &pool.Make<FlightArrival>("ZO_SkillFxArrival");
        arrival->targetFx_ = release.skill.TargetFx;
        arrival->targetPart_ = release.skill.TargetPart;
        arrival->caster_ = &release.caster;
        arrival->target_ = release.target;
        arrival->area_ = release.area;
        arrival->end_ = end;
        // Copied now and resumed at the landing, so that the later effect is measured under the
        // skill that launched it.
        arrival->trace_ = ZoSkillPerformanceTrace::Current;
        arrival->trace_.Source = TraceOrigin::Arrival;
        arrival->at_ = Clock::Time() + delay;
        arrival->Owner().SetActive(true);
    }

    void OnFrame() override {
        if (ZoPerformanceSettings::Current().hideSkillFx) return Recycle();
        if (Clock::Time() < at_) return;
        const auto traced = ZoSkillPerformanceTrace::Resume(trace_);
        // With the caster alive but the target gone, the effect falls back to the area, or else to
        // the end of the flight. Without a caster only that end is left.
        if (caster_)
            SpawnTarget(targetFx_, targetPart_, *caster_, target_.Get(),
                        target_ ? std::nullopt : std::optional(area_.value_or(end_)));
        else
            SpawnEffect(targetFx_, {.origin = end_});
        Recycle();
    }

private:
    int targetFx_ = 0, targetPart_ = 0;
    Ref<SceneObject> caster_, target_;
    std::optional<Vec3> area_;
    TraceContext trace_;
    Vec3 end_{0};
    float at_ = 0;
};

constexpr int Arrows = 2, MostProjectiles = 5;
constexpr float UsualSpeed = 50;

}  // namespace

float ZoSkillFxRenderer::ProjectileFlightSeconds(const Skill& skill, Vec3 from, Vec3 to) {
    const float speed = std::max(SkillFxTables::SpeedOf(skill.ProjectileFx).value_or(UsualSpeed), 1.0f);
    return Clamp(glm::distance(from, to) / speed, 0.05f, 10.0f);
}

float SkillRelease::AimHeight() const {
    if (!target) return 0.5f;
    const auto* body = target->Get<NetworkTarget>();
    return body ? std::max(body->AimHeight(), 0.2f) : 1;
}

Vec3 SkillRelease::LandingPoint(int beside) const {
    constexpr float FanDegrees = 15;
    // An impact comes first and is used as it is; only an area or a target's position is raised by
    // the aim height. One of the three must be there, which Spawn checks before it asks.
    const Vec3 aim = impact ? *impact : (area ? *area : target->Position()) + UpAxis * AimHeight();
    // Turns the line from caster to aim by 15 degrees for each step, so the places beside keep the
    // aim's distance from the caster.
    return beside
               ? caster.Position() + FromEuler({0, float(beside) * FanDegrees, 0}) * (aim - caster.Position())
               : aim;
}

void SkillRelease::SpawnFallbackArrows(int count) const {
    const Vec3 from = PartPosition(caster, FirstPart(skill.CasterPart));
    for (int i = 0; i < count; ++i) {
        const Vec3 to = LandingPoint(i - (count - 1) / 2);
        ZoArrowFallback::Launch(from, to, glm::distance(from, to) / UsualSpeed);
    }
}

bool SkillRelease::Spawn() const {
    SpawnCaster(skill.CasterFxSecond, skill.CasterPart, caster);
    if (!target && !area && !impact) return false;
    const bool arrow = ZoCombatSkillRules::HasType(skill, Arrows);
    int count = Clamp(skill.ProjectileCount, 1, MostProjectiles);
    // A projectile without rows in the tables cannot be drawn; skills of the arrow type then get
    // plain arrows, others report that nothing flies.
    if (skill.ProjectileFx <= 0 || SkillFxTables::PartsOf(skill.ProjectileFx).empty()) {
        if (arrow) SpawnFallbackArrows(count);
        return arrow;
    }
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const auto* manager = ZoPerformanceManager::Instance();
    if (options.enabled && options.distantEffects == ZoDetail::Low && !(manager && manager->IsLocal(caster)))
        count = 1;
    const Vec3 origin = PartPosition(caster, FirstPart(skill.CasterPart));
    const bool homing =
        target && !area && (!arrow || skill.Type2SuccessType == 1 || skill.Type2SuccessType == 2);
    for (int i = 0; i < count; ++i) {
        // Whole-number division keeps one projectile on the aim: three give -1, 0, 1, and four
        // give -1, 0, 1, 2.
        const int beside = i - (count - 1) / 2;
        const Vec3 end = LandingPoint(beside);
        const float flight = ZoSkillFxRenderer::ProjectileFlightSeconds(skill, origin, end);
        std::vector<FxHandle> parts;
        // Only the middle projectile hands over its parts and follows a moving target. The list
        // also stays empty when SpawnEffect makes nothing, and then no carrier is attached.
        SpawnEffect(skill.ProjectileFx, {.origin = origin,
                                         .destination = end,
                                         .owner = &caster,
                                         .collect = homing && !beside ? &parts : nullptr});
        if (!parts.empty()) ZoFxHomingCarrier::Attach(std::move(parts), *target, AimHeight(), end, flight);
        if (skill.TargetFx > 0) FlightArrival::Arm(*this, end, flight);
    }
    return true;
}

}  // namespace ZoMobile
