/*
 * Loads what effects need before they are played, spread over many frames. Skill and Queue add
 * effects to one shared queue; SkillFxUpkeep calls Tick each frame, which advances a single
 * Prepare routine by one step and takes the next effect when that is done. SkillFxUpkeep also
 * empties the pools when pooling is switched off and when it is itself destroyed.
 */
#include "effects/skills/fx_preloader.h"

#include <deque>
#include <set>

#include "base/log.h"
#include "base/measuring/skill_trace.h"
#include "base/numbers.h"
#include "catalogs/lazy_table.h"
#include "catalogs/skill_catalog.h"
#include "effects/skills/fx_particles.h"
#include "effects/skills/fx_sequence.h"
#include "effects/skills/fx_shapes.h"
#include "effects/skills/fx_steps.h"
#include "engine/draw/graphics.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

using Part = SkillFxTables::Part;

struct Work {
    std::deque<int> pending;
    std::set<int> requested;
    Routine current;
    int preparing = 0;
};
LazyTable<Work> work;

// The part is taken by value, so that the routine has its own copy while it is suspended. An atlas
// that loads makes the single frames needless; otherwise they come one a step, up to the first
// that is missing.
Routine PreparePictures(Part part) {
    const int count = Clamp(part.Count, 1, FxSequence::MostFrames);
    if (part.Kind == Part::Particles && count >= 2) {
        const std::string atlas = ZoSkillParticleRenderer::AtlasPath(part.Prefix, count);
        co_await Arrival<Texture>(atlas);
        if (LoadFxPicture(atlas)) co_return;
    }
    for (int i = 0; i < count; ++i) {
        const std::string frame = FxSequence::FramePath(part.Prefix, i);
        co_await Arrival<Texture>(frame);
        if (!LoadFxPicture(frame)) co_return;
        co_await EndOfStep();
    }
}

Routine Prepare(int effect) {
    if (!SkillFxTables::Loaded()) {
        for (const char* file : SkillFxTables::Files()) co_await Arrival<DataAsset>(file);
        // The result is dropped here. The step ends after this first call, so its cost does not
        // fall together with that of the pictures.
        SkillFxTables::PartsOf(effect);
        co_await EndOfStep();
    }
    const auto listed = SkillFxTables::PartsOf(effect);
    // A copy, since the loop below is suspended between parts and must not depend on the table's
    // own list.
    const std::vector<Part> parts(listed.begin(), listed.end());
    if (!parts.empty()) Graphics::Prepare(*FxMaterial({}));
    for (const Part& part : parts) {
        if (SkillFxTables::ShouldSkipPart(effect, part)) continue;
        if (part.Kind == Part::Shape)
            co_await FxShape::Prepare(part.ShapeKey);
        else if (part.HasPictures())
            co_await PreparePictures(part);
    }
}

}  // namespace

void ZoSkillFxPreloader::Skill(std::uint32_t skillId) {
    if (const auto* skill = skillId ? ZoSkillCatalog::TryGet(skillId) : nullptr)
        for (int effect : {skill->CasterFx, skill->CasterFxSecond, skill->ProjectileFx, skill->TargetFx})
            Queue(effect);
}

void ZoSkillFxPreloader::Queue(int effect) {
    constexpr std::size_t MostPending = 64;
    // The order matters: with 64 pending the effect is turned away before it is noted as
    // requested, so a later call can still queue it. Once noted, it is not queued twice.
    if (effect >= 1 && work->pending.size() < MostPending && work->requested.insert(effect).second)
        work->pending.push_back(effect);
}

bool ZoSkillFxPreloader::Busy() { return !work->current.Done() || !work->pending.empty(); }

void ZoSkillFxPreloader::Tick() {
    // While skill effects are hidden the queue stands still but keeps its entries.
    if (ZoPerformanceSettings::Current().hideSkillFx || !Busy()) return;
    Work& state = *work;
    if (state.current.Done()) {
        state.preparing = state.pending.front();
        state.pending.pop_front();
        state.current = Prepare(state.preparing);
    }
    const auto traced = ZoSkillPerformanceTrace::Warmup(state.preparing);
    try {
        if (!state.current.Step()) state.current = {};
    } catch (const std::exception& error) {
        Log::Warn("ZO_FX_PREPARE: {} {}", state.preparing, error.what());
        // A failed effect is forgotten, so that it can be queued again; a finished one stays
        // noted. Either way the routine is cleared, and the next call goes on with the queue.
        state.requested.erase(state.preparing);
        state.current = {};
    }
}

void SkillFxUpkeep::OnCreated() {
    Listen(ZoPerformanceSettings::Changed, [] {
        const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
        if (!options.enabled || !options.effectPooling) FxPools::Current().Clear();
    });
}

void SkillFxUpkeep::OnFrame() {
    ZoAsyncResourceCache::Poll();
    ZoSkillFxPreloader::Tick();
}

void SkillFxUpkeep::OnDestroyed() { FxPools::Current().Clear(); }

}  // namespace ZoMobile
