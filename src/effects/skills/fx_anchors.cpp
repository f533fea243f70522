/*
 * Finds the points on actors where the effects of skills start, and spawns the effects there.
 * SpawnCaster first recycles the parts of the same effect from an earlier cast, through a list
 * kept with the caster's world, and has the new parts collected in that list; SpawnTarget keeps no
 * such list. Both take their points from PartPosition, which asks SourcePart for a joint and falls
 * back on shares of the body's height.
 */
#include "effects/skills/fx_anchors.h"

#include <map>

#include "actors/network_target.h"
#include "base/clock.h"
#include "character/rig/character_rig.h"
#include "effects/fx_numbers.h"
#include "effects/skills/fx_spawn.h"
#include "engine/scene/world.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

constexpr int WholeTarget = 255;

struct LiveCasters {
    struct Entry {
        Ref<SceneObject> caster;
        std::vector<FxHandle> parts;
        float time = 0;
    };
    std::map<std::pair<std::uint64_t, int>, Entry> entries;
};

// A call less than 0.05 s after the burst began gets the same list back untouched, so that several
// spawns of one cast live side by side; a later call recycles what is left and starts a new burst.
// The list sits in a map node, so the reference survives changes to other entries.
std::vector<FxHandle>& ReplaceCasterFx(int effect, SceneObject& caster) {
    constexpr float SameBurst = 0.05f, Forgotten = 30;
    constexpr std::size_t MostRemembered = 256;
    auto& entries = caster.InWorld().Part<LiveCasters>().entries;
    const float now = Clock::Time();
    const std::pair key(caster.InstanceId(), effect);
    // The sweep runs only when a new key meets more than 256 entries. It must come before the
    // insertion, so that it cannot take the entry returned below.
    if (entries.size() > MostRemembered && !entries.contains(key))
        std::erase_if(entries, [now](const auto& known) {
            return !known.second.caster || now - known.second.time > Forgotten;
        });
    // A new entry carries the present time, so the check below hands back its empty list at once.
    auto& entry = entries.try_emplace(key, LiveCasters::Entry{&caster, {}, now}).first->second;
    if (now - entry.time < SameBurst) return entry.parts;
    for (const FxHandle& handle : entry.parts)
        if (PooledFx* part = handle.Get()) part->Recycle();
    entry.parts.clear();
    entry.time = now;
    return entry.parts;
}

}  // namespace

SceneObject& SourcePart(SceneObject& actor, int part) {
    const auto* rig = part < 0 ? nullptr : actor.Get<ZoCleanCharacterRig>();
    SceneObject* joint = rig ? rig->TryResolveVisibleJoint(part) : nullptr;
    if (rig && !joint) joint = rig->TryResolveJoint(part);
    return joint ? *joint : actor;
}

Vec3 PartPosition(SceneObject& actor, int part) {
    enum Joint { Belly = 1, Chest = 2, LeftHand = 7, RightHand = 12, Head = 15 };
    if (part < 0 || part == WholeTarget) return actor.Position();
    // SourcePart answers with the actor itself when there is no joint, hence the comparison of
    // addresses.
    if (const SceneObject& joint = SourcePart(actor, part); &joint != &actor) return joint.Position();
    const auto* body = actor.Get<NetworkTarget>();
    // An aim height of 0.99 gives 0.99 / 0.55 = 1.8, and the result is at least 1. The chest then
    // lies at 0.7 * 1.8 = 1.26 above the feet. The hands' reach is divided by 1.8 first, so at
    // this height it is exactly 0.32 sideways and 0.25 forward.
    const float height = std::max((body ? body->AimHeight() : 0.99f) / 0.55f, 1.0f);
    if (part == LeftHand || part == RightHand) {
        const Vec3 reach = actor.Right() * (part == LeftHand ? -0.32f : 0.32f) + actor.Forward() * 0.25f;
        return actor.Position() + (UpAxis * 0.55f + reach / 1.8f) * height;
    }
    return actor.Position() + UpAxis * height *
                                  (part == Belly   ? 0.6f
                                   : part == Chest ? 0.7f
                                   : part == Head  ? 0.9f
                                                   : 0.5f);
}

void SpawnCaster(int effect, int packedPart, SceneObject& caster) {
    if (effect <= 0 || ZoPerformanceSettings::Current().hideSkillFx) return;
    std::vector<FxHandle>& parts = ReplaceCasterFx(effect, caster);
    auto spawnAt = [&](int part) {
        SpawnEffect(effect, {.origin = PartPosition(caster, part),
                             .ground = caster.Position(),
                             .groundAnchor = &caster,
                             .owner = &caster,
                             .collect = &parts});
    };
    spawnAt(FirstPart(packedPart));
    // 12007 spawns at part 7 and then at part 12; 7007 names the same part twice and spawns once.
    if (packedPart >= 1000 && packedPart / 1000 != FirstPart(packedPart)) spawnAt(packedPart / 1000);
}

void SpawnTarget(int effect, int part, SceneObject& caster, SceneObject* target, std::optional<Vec3> area) {
    // The whole target counts as an area: the effect gets no anchor and stays where the target
    // stood.
    if (!area && target && part == WholeTarget) area = target->Position();
    if (area)
        SpawnEffect(effect, {.origin = *area, .ground = area, .owner = &caster});
    else if (target)
        SpawnEffect(effect, {.origin = PartPosition(*target, part),
                             .anchor = &SourcePart(*target, part),
                             .ground = target->Position(),
                             .groundAnchor = target,
                             .owner = &caster});
    else
        SpawnEffect(effect, {.origin = caster.Position(),
                             .anchor = &caster,
                             .ground = caster.Position(),
                             .groundAnchor = &caster});
}

}  // namespace ZoMobile
