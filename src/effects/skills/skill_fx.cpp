/*
 * Turns the steps of skills, blows and single events into effects in the world. Play first settles
 * what the step is aimed at, then uses a record of recent releases, kept per world, to decide
 * whether the step shows something new or repeats what was shown. AreaPoint and ImpactPoint draw
 * from a server step the kinds of points that Play accepts. Blows and standalone effects skip that
 * record but are limited by TryBeginRemoteSkillVisual, while anvil and persistent effects ask
 * neither.
 */
#include "effects/skills/skill_fx.h"

#include <cmath>
#include <map>

#include "base/clock.h"
#include "base/measuring/skill_trace.h"
#include "catalogs/combat_skill_rules.h"
#include "effects/skills/fx_anchors.h"
#include "effects/skills/fx_release.h"
#include "effects/skills/fx_sequence.h"
#include "effects/skills/fx_spawn.h"
#include "engine/scene/world.h"
#include "quality/performance_manager.h"
#include "quality/performance_policy.h"
#include "quality/performance_settings.h"
#include "session/self/magic_process.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

/// The last release of each caster and skill: a step may come twice, foreseen and then from the server.
struct Releases {
    // ProjectileLaunched holds what Spawn returned. If it is true, a following effect step adds no
    // target effect of its own.
    struct ReleaseRecord {
        float Time;
        bool ProjectileLaunched;
    };
    std::map<std::pair<std::uint64_t, std::uint32_t>, ReleaseRecord> records;
};

bool Hidden() { return ZoPerformanceSettings::Current().hideSkillFx; }

}  // namespace

void ZoSkillFxRenderer::Play(std::uint32_t skillId, SceneObject* caster, SceneObject* target,
                             std::uint8_t stage, std::optional<Vec3> area, std::optional<Vec3> impact) {
    const auto traced = ZoSkillPerformanceTrace::Visual(skillId, caster, target, stage,
                                                        TraceOperation::Visual, TraceOrigin::Local);
    constexpr float Repeated = 0.3f, Recent = 4;
    constexpr std::size_t MostRemembered = 256;
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    if (!skill || !caster || Hidden()) return;
    if (skill->Moral < Rules::FirstAreaOnGround || skill->Moral > Rules::AroundFriends) area.reset();
    // From here on at most one aim is left: an area beats an impact, and either of them beats the
    // target.
    if (area) impact.reset();
    if (float ground = 0; area && WorldGround::TryGetHeight(area->x, area->z, ground)) area->y = ground;
    if (area || impact) target = nullptr;
    if (stage == SkillStep::Effect && skill->Moral == Rules::FirstAreaOnGround && !area) return;

    auto& records = caster->InWorld().Part<Releases>().records;
    // Has to come before the find, as clearing would invalidate `last`. Only flight steps add
    // records, so only they check the size.
    if (stage == SkillStep::Flight && records.size() > MostRemembered) records.clear();
    const std::pair key(caster->InstanceId(), skillId);
    const auto last = records.find(key);
    const float now = Clock::Time();
    auto within = [&](float seconds) { return last != records.end() && now - last->second.Time < seconds; };
    const SkillRelease release{*skill, *caster, target, area, impact};
    if (stage == SkillStep::Cast) {
        // A new cast forgets the last release, so its own flight is shown even within 0.3 s of
        // that one.
        records.erase(key);
        SpawnCaster(skill->CasterFx, skill->CasterPart, *caster);
    } else if (stage == SkillStep::Flight) {
        // A flight at 10.0 s silences one at 10.2 s but not one at 10.35 s, since the silenced
        // step leaves the recorded time as it was.
        if (!within(Repeated)) records[key] = {now, release.Spawn()};
    } else if (stage == SkillStep::Effect) {
        // Without a release in the last 4 s, the release is played now, and the target effect
        // follows only if that launched no projectile.
        if (!within(Recent)) {
            if (release.Spawn()) return;
        } else if (last->second.ProjectileLaunched) {
            return;
        } else if (skill->ProjectileFx > 0 && release.Spawn()) {
            // Marks the projectile as launched, so that a second effect step within the next 4 s
            // stays silent.
            last->second = {now, true};
            return;
        }
        SpawnTarget(skill->TargetFx, skill->TargetPart, *caster, target, area ? area : impact);
    }
}

std::optional<Vec3> ZoSkillFxRenderer::AreaPoint(const MagicProcessInfo& step) {
    const Skill* skill = step.TargetId == -1 ? ZoSkillCatalog::TryGet(step.SkillId) : nullptr;
    if (!skill || skill->Moral < Rules::FirstAreaOnGround || skill->Moral > Rules::AroundFriends) return {};
    // The point is returned as told; Play moves it to the height of the ground if that is known.
    return Vec3(step.X, step.Y, step.Z);
}

std::optional<Vec3> ZoSkillFxRenderer::ImpactPoint(const MagicProcessInfo& step) {
    const Skill* skill = ZoSkillCatalog::TryGet(step.SkillId);
    // X and Z both at 0 count as no point at all.
    if (step.Stage != SkillStep::Effect || step.TargetId != -1 || (!step.X && !step.Z) || !skill ||
        skill->Moral != Rules::OnFoe || (skill->ProjectileFx <= 0 && !Rules::HasType(*skill, 2)))
        return {};
    Vec3 point(step.X, step.Y, step.Z);
    float ground = 0;
    // Moves the point only to ground within 1 of the told height: 5.0 over ground at 5.4 becomes
    // 5.5, while ground at 7 leaves it at 5.0.
    if (WorldGround::TryGetHeight(point.x, point.z, ground) && std::abs(ground - point.y) <= 1)
        point.y = ground + 0.1f;
    return point;
}

bool ZoSkillFxRenderer::TryBeginRemoteSkillVisual(const SceneObject& caster) {
    // Of each world, so that a fight in the background takes nothing from the one that is seen.
    struct Begun {
        std::int64_t frame = -1;
        int count = 0;
    };
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const auto* manager = ZoPerformanceManager::Instance();
    // Returns before the count, so the own character's skills use up nothing of the budget.
    if (!options.enabled || (manager && manager->IsLocal(caster))) return true;
    auto& begun = caster.InWorld().Part<Begun>();
    // The first call that gets here in a new frame starts again at 0.
    if (begun.frame != Clock::FrameNumber()) begun = {Clock::FrameNumber()};
    // Without a manager the distance is measured from the world's origin.
    const Vec3 way = caster.Position() - (manager ? manager->ViewOrigin() : Vec3(0));
    const bool allowed = ZoPerformancePolicy::AllowRemoteSkillVisual(
        true, false, glm::dot(way, way),
        ZoPerformancePolicy::SkillVisualRange(options.viewDistance, options.distantEffects), begun.count,
        ZoPerformancePolicy::RemoteSkillVisualBudget(options.distantEffects));
    // Adds 1 or 0, so a refused visual takes no room from later ones.
    begun.count += allowed;
    return allowed;
}

// ---- Effects without a cast

void ZoSkillFxRenderer::PlayHit(SceneObject* attacker, SceneObject& target, float height, int weaponHit) {
    constexpr int UsualHit = 10002;
    // Hidden is asked first, so a blow that is not shown takes no room in the frame's budget. A
    // blow without an attacker is neither limited nor counted.
    if (Hidden() || (attacker && !TryBeginRemoteSkillVisual(*attacker))) return;
    const Vec3 place = target.Position() + UpAxis * height;
    // A weapon effect without parts in the tables falls through to the usual one.
    if (weaponHit > 0 && !SkillFxTables::PartsOf(weaponHit).empty())
        return SpawnEffect(weaponHit, {.origin = place,
                                       .anchor = &target,
                                       .ground = target.Position(),
                                       .groundAnchor = &target,
                                       .owner = attacker});
    std::vector<FxHandle> parts;
    SpawnEffect(UsualHit, {.origin = place, .anchor = &target, .collect = &parts});
    // Only parts that are sequences can end with their texture; the cast gives null for all
    // others.
    for (const FxHandle& part : parts)
        if (auto* board = dynamic_cast<FxSequence*>(part.Get())) board->EndWithTexture();
}

void ZoSkillFxRenderer::PlayStandaloneEffect(std::uint32_t id, SceneObject& actor) {
    const auto traced = ZoSkillPerformanceTrace::Visual(id, &actor, &actor, 0, TraceOperation::Visual,
                                                        TraceOrigin::Standalone);
    if (Hidden() || !TryBeginRemoteSkillVisual(actor)) return;
    // The skill table is asked first, so a number that could mean both is taken as a skill.
    const Skill* skill = ZoSkillCatalog::TryGet(id);
    if (!skill)  // a number that is too large for an effect reads as none
        SpawnEffect(int(id), {.origin = actor.Position(),
                              .anchor = &actor,
                              .ground = actor.Position(),
                              .groundAnchor = &actor});
    else if (skill->TargetFx > 0)
        SpawnTarget(skill->TargetFx, skill->TargetPart, actor, &actor, {});
    else
        SpawnCaster(skill->CasterFx, skill->CasterPart, actor);
}

void ZoSkillFxRenderer::PlayAnvilResult(std::uint8_t result, Vec3 place) {
    constexpr int Lost = 10100, Upgraded = 10101;
    const auto traced = ZoSkillPerformanceTrace::ObjectEffect(TraceOrigin::Anvil, nullptr);
    // Results above 1 show nothing.
    if (result <= 1)
        SpawnEffect(result ? Upgraded : Lost, {.origin = place, .ground = place, .objectEffect = true});
}

SceneObject& ZoSkillFxRenderer::PlayPersistentEffect(int effect, SceneObject& actor, bool targeting) {
    const auto traced = ZoSkillPerformanceTrace::ObjectEffect(
        targeting ? TraceOrigin::Targeting : TraceOrigin::Persistent, &actor);
    // Made before the effect and returned whatever SpawnEffect does, so the caller has a root to
    // destroy in either case.
    SceneObject& root = SceneObject::Make("ZO_PersistentFX_" + std::to_string(effect), &actor);
    SpawnEffect(effect, {.origin = actor.Position(),
                         .anchor = &actor,
                         .ground = actor.Position(),
                         .groundAnchor = &actor,
                         .persistentRoot = &root,
                         .targeting = targeting});
    return root;
}

}  // namespace ZoMobile
