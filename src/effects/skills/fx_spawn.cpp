/*
 * Decides whether an effect is worth making and then makes one object for each of its parts.
 * SpawnEffect checks settings and visibility before it touches the tables, and works out direction
 * and flight time once for all parts. SpawnPart turns a table row into a launch and picks the
 * class that draws it. Each part is then put under its root, switched on, handed to the collector
 * and given its visibility rule, in that order.
 */
#include "effects/skills/fx_spawn.h"

#include "base/log.h"
#include "base/measuring/skill_trace.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "effects/skills/fx_particles.h"
#include "effects/skills/fx_sequence.h"
#include "effects/skills/live_shape.h"
#include "quality/performance_manager.h"
#include "quality/performance_policy.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"

namespace ZoMobile {

namespace {

using Part = SkillFxTables::Part;

/// Somebody else's effect that is too far away, or not near and well out of the picture.
bool Culled(const FxSpawn& spawn, const ZoPerformanceManager& manager, bool hasLocalActor) {
    constexpr float Margin = 20, Near = 30;
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    // Culling happens once, at the start. An effect that lasts would stay missing when the player
    // comes closer, so it is not culled here.
    if (!options.enabled || spawn.persistentRoot) return false;
    const Vec3 viewer = manager.ViewOrigin(),
               flight = spawn.destination.value_or(spawn.origin) - spawn.origin;
    Vec3 nearest = spawn.origin;
    // Finds the point of the flight closest to the viewer. For a flight from (0,0,0) to (10,0,0)
    // and a viewer at (4,0,3) that is (4,0,0), at distance 3. The check avoids dividing by zero
    // when nothing flies.
    if (const float squared = glm::dot(flight, flight); squared > 1e-4f)
        nearest += flight * Clamp01(glm::dot(viewer - spawn.origin, flight) / squared);
    const float distance = glm::distance(viewer, nearest);
    if (hasLocalActor &&
        distance > ZoPerformancePolicy::EffectRange(options.viewDistance, options.distantEffects) + Margin)
        return true;
    // Something that flies may start outside the picture and cross it, so only effects that stay
    // put, more than 30 away, are tested against the screen.
    const Camera* camera = spawn.destination || distance <= Near ? nullptr : EffectCamera();
    if (!camera) return false;
    const Vec3 pixel = camera->ToScreen(spawn.origin);
    const Vec2 share = (Vec2(pixel) - camera->Pixels().Min()) / camera->Pixels().Size();
    // Allows half a picture beyond each edge: on a screen 1000 wide, 1400 gives 1.4 and stays,
    // 1600 gives 1.6 and is culled.
    return pixel.z < -Margin || std::min(share.x, share.y) < -0.5f || std::max(share.x, share.y) > 1.5f;
}

FxPart* SpawnPart(int effect, const Part& part, const FxSpawn& spawn, const Quat& rotation, float flight) {
    constexpr int AutoHuntSign = 30745;
    const Vec3 offset = part.Offset * (effect == AutoHuntSign && part.Kind == Part::Shape ? 2.0f : 1.0f);
    float life = part.Life;
    // Fades are added to the row's life: 1 second with fades of 0.2 and 0.3 lasts 1.5.
    if (life > 0 && part.Extra && part.Kind != Part::Particles)
        life += std::max(part.Extra->fadeIn, 0.0f) + std::max(part.Extra->fadeOut, 0.0f);
    // In a flight of 2 seconds, a board that starts at 0.2 and lives 0.5 ends on the way and keeps
    // its life. With a life of 1.9 it would reach 2.1, so it gets the flight time instead, as do
    // all other kinds of parts.
    const bool endsOnTheWay = part.Kind == Part::Board && life > 0 && part.Start + life < flight;
    if (flight > 0 && !endsOnTheWay) life = flight;
    // A part with a destination but no flight time keeps a life of 0, which FxSequence::Init turns
    // into 0.75.
    if (life <= 0 && (spawn.persistentRoot || !spawn.destination)) life = spawn.persistentRoot ? 60 : 0.75f;

    // Without a ground point, ground parts use the common origin and anchor.
    const bool onGround = part.Kind == Part::Ground && spawn.ground;
    const PartLaunch launch{.effect = effect,
                            .part = part,
                            .start = (onGround ? *spawn.ground : spawn.origin) + rotation * offset,
                            .offset = offset,
                            .rotation = rotation,
                            .anchor = onGround ? spawn.groundAnchor : spawn.anchor,
                            .heading = spawn.destination ? nullptr : spawn.owner,
                            .destination = spawn.destination,
                            .duration = life};
    // Shapes are found by their own key, so they must be handled before the test for pictures.
    if (part.Kind == Part::Shape) return LiveShape::Spawn(launch);
    if (!part.HasPictures()) return nullptr;
    if (part.Kind == Part::Particles && part.Extra && part.Extra->particle)
        return ZoSkillParticleRenderer::Spawn(launch);
    return &FxSequence::Spawn(launch, endsOnTheWay ? flight : 0);
}

}  // namespace

void SpawnEffect(int effect, const FxSpawn& spawn) {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::SkillSpawn);
    const auto traced = ZoSkillPerformanceTrace::Fx(effect);
    // Only these obey the setting that hides skill effects; the player's mark, effects of things
    // and lasting ones are still played.
    const bool ofSkill = !spawn.targeting && !spawn.objectEffect && !spawn.persistentRoot;
    if (effect <= 0 || (ofSkill && ZoPerformanceSettings::Current().hideSkillFx)) return;
    const SceneObject* actor = spawn.owner          ? spawn.owner
                               : spawn.groundAnchor ? spawn.groundAnchor
                                                    : spawn.anchor;
    const auto* manager = ZoPerformanceManager::Instance();
    // Local effects skip culling, and the player's own mark counts as local even without an actor.
    const bool local = spawn.targeting || (manager && actor && manager->IsLocal(*actor));
    if (!local && manager && Culled(spawn, *manager, bool(PlayerFocus::Of(World::Current()).self))) return;
    const auto parts = SkillFxTables::PartsOf(effect);
    if (parts.empty())
        return Log::WarnOnce("ZOMOBILE_SKILL_FX_MISSING: 2383 fx id=" + std::to_string(effect));

    const Vec3 facing = spawn.destination ? *spawn.destination - spawn.origin
                        : actor           ? actor->Forward()
                                          : ForwardAxis;
    // A direction of almost no length gives no rotation to look along, for example when start and
    // destination are the same.
    const Quat rotation = glm::dot(facing, facing) > 1e-4f ? LookRotation(facing) : NoTurn;
    const auto speed = spawn.destination ? SkillFxTables::SpeedOf(effect) : std::nullopt;
    // 20 units at speed 40 take 0.5 seconds. Without a speed in the table the flight is 0 and the
    // parts keep their own lives.
    const float flight = speed ? std::max(glm::length(facing) / *speed, 0.05f) : 0;
    // What lasts on an actor is hidden with it: it must not give away somebody who sneaks.
    const bool ofActor =
        spawn.persistentRoot && spawn.persistentRoot->GetAbove<ZoPerformanceVisual>(Among::All);
    for (const Part& part : parts) {
        if (SkillFxTables::ShouldSkipPart(effect, part)) continue;
        const auto layer =
            ZoSkillPerformanceTrace::Part(part.Kind == Part::Shape ? part.ShapeKey : part.Prefix);
        FxPart* made = SpawnPart(effect, part, spawn, rotation, flight);
        if (!made) continue;
        if (spawn.persistentRoot) made->Owner().SetParent(spawn.persistentRoot);
        made->Owner().SetActive(true);
        if (spawn.collect) spawn.collect->emplace_back(*made);
        // A reused part may still carry a visibility rule from its last launch. Under an actor
        // that has its own, this one must go, or it could show the part against the actor's.
        if (!ofActor)
            ZoPerformanceVisual::Attach(made->Owner(), ZoVisualKind::Effect, local, ofSkill);
        else if (auto* pooled = made->Owner().Get<ZoPerformanceVisual>())
            pooled->Destroy();
    }
}

}  // namespace ZoMobile
