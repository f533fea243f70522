/*
 * Records timed work as entries while a capture is on, together with the effects alive in each
 * sample and readable names for actors. The factory methods build a context and open a scope with
 * it; Begin notes the start and End turns the closing scope into an entry, so inner work is listed
 * before the work around it. Nothing is recorded before Start, and the results stay readable after
 * Stop until Clear, Reset or the next Start.
 */
#include "base/measuring/skill_trace.h"

#include <array>
#include <unordered_map>
#include <vector>

#include "base/clock.h"
#include "base/measuring/timing.h"

namespace ZoMobile {

using Trace = ZoSkillPerformanceTrace;

namespace {

constexpr int Nobody = -1;

struct LiveSample {
    std::array<Trace::LiveEffect, Trace::LivePerFrame> effects;
    std::size_t count = 0;
    int overflow = 0;
};

struct Recording {
    std::vector<Trace::Entry> entries;
    std::vector<LiveSample> live;
    std::unordered_map<int, std::string> labels;
    Trace::Actors actors;
    std::size_t dropped = 0;
    std::int64_t started = 0;
} recording;
// Stands outside the recording, so that Clear does not set it back and a scope can tell its own
// capture from a later one.
int generation = 0;

void Add(TraceContext context, TraceOperation operation, std::int64_t start, std::int64_t ticks,
         std::string path, bool found) {
    if (recording.entries.size() == Trace::Capacity) {
        ++recording.dropped;
        return;
    }
    // A default context has 0 for its actors, which would pass for a real id.
    if (context.Source == TraceOrigin::Unknown) context.Caster = context.Target = Nobody;
    recording.entries.push_back(
        {context, operation, found, Clock::FrameNumber(), start - recording.started, ticks, std::move(path)});
}

void Remember(int actor) {
    if (actor < 0 || !recording.actors.labelOf || recording.labels.size() >= Trace::MostLabels ||
        recording.labels.contains(actor))
        return;
    // An empty answer is not stored, so the actor is asked for again the next time.
    if (std::string label = recording.actors.labelOf(actor); !label.empty())
        recording.labels[actor] = std::move(label);
}

int ActorId(const Object* actor) {
    return Trace::Active() && actor && recording.actors.idOf ? recording.actors.idOf(*actor) : Nobody;
}

}  // namespace

void Trace::Scope::Begin(std::string_view path) {
    path_ = path;
    capture_ = generation;
    if (operation_ == TraceOperation::Asset)
        found_ = false;  // until the load has come back
    else
        Remember(context_.Caster);
    // Taken last, so that looking up the label is not measured. Now is never 0, and the destructor
    // calls End only when the start is not 0.
    start_ = ZoRuntimeTiming::Now();
}

void Trace::Scope::End() {
    // A scope left open while one capture ended and another started is dropped: its start lies
    // before the new zero point and would give a negative offset.
    if (active_ && capture_ == generation)
        Add(context_, operation_, start_, ZoRuntimeTiming::Now() - start_, std::move(path_), found_);
}

int Trace::TargetId(int target) {
    // Only the low 16 bits count: -1 and 65535 both become 0xFFFF and so Nobody, while 300 stays
    // 300.
    const auto id = static_cast<std::uint16_t>(target);
    return id == 0xFFFF ? Nobody : id;
}

Trace::Scope Trace::Packet(std::uint32_t skill, int caster, int target, std::uint8_t stage) {
    return {{skill, 0, static_cast<std::uint16_t>(caster), TargetId(target), stage, TraceOrigin::Network},
            TraceOperation::Packet};
}

Trace::Scope Trace::Visual(std::uint32_t skill, const Object* caster, const Object* target,
                           std::uint8_t stage, TraceOperation operation, TraceOrigin origin) {
    // Work on the skill that is already being traced keeps its effect, known actors and origin;
    // the origin argument counts only for a new context. Stage is replaced in both cases, and only
    // missing actors are resolved.
    const bool goesOn = Current.Skill == skill && Current.Source != TraceOrigin::Unknown;
    TraceContext context = goesOn ? Current : TraceContext{skill, 0, Nobody, Nobody, 0, origin};
    context.Stage = stage;
    if (context.Caster < 0) context.Caster = ActorId(caster);
    if (context.Target < 0) context.Target = ActorId(target);
    return {context, operation};
}

Trace::Scope Trace::ObjectEffect(TraceOrigin origin, const Object* actor) {
    return {{0, 0, ActorId(actor), Nobody, 0, origin}, TraceOperation::Visual};
}

Trace::Scope Trace::WorldActor(int id, std::string_view name, std::string_view phase, bool mob) {
    if (active_ && id >= 0 && !name.empty() && recording.labels.size() < MostLabels)
        (recording.labels[id] = mob ? "NPC/mob: " : "Oyuncu: ") += name;
    return {{0, 0, id, Nobody, 0, mob ? TraceOrigin::MobPreparation : TraceOrigin::PlayerPreparation},
            TraceOperation::WorldBuild,
            phase};
}

Trace::Scope Trace::Warmup(int fx) {
    return {{0, fx, Nobody, Nobody, 0, TraceOrigin::Warmup}, TraceOperation::Preload};
}

Trace::Scope Trace::Fx(int fx) {
    TraceContext context = Current;
    context.Fx = fx;
    if (context.Source == TraceOrigin::Unknown) context.Caster = context.Target = Nobody;
    return {context, TraceOperation::FxSpawn};
}

void Trace::Sent(std::uint32_t skill, int caster, int target, std::uint8_t stage) {
    if (!active_) return;
    Remember(caster);
    Add({skill, 0, caster, TargetId(target), stage, TraceOrigin::Local}, TraceOperation::Send,
        ZoRuntimeTiming::Now(), 0, {}, true);
}

void Trace::Live(std::size_t sample, const TraceContext& effect, bool visible) {
    if (!active_ || effect.Fx <= 0 || sample >= recording.live.size()) return;
    LiveSample& live = recording.live[sample];
    // Parts are merged by skill, effect and caster, whatever their target: three parts of which
    // two are visible give Parts 3 and Visible 2. A thirteenth effect in a sample is not listed,
    // and each part of it raises overflow.
    for (LiveEffect& listed : std::span(live.effects).first(live.count))
        if (listed.Context.Skill == effect.Skill && listed.Context.Fx == effect.Fx &&
            listed.Context.Caster == effect.Caster) {
            ++listed.Parts;
            listed.Visible += visible;
            return;
        }
    if (live.count == LivePerFrame) {
        ++live.overflow;
        return;
    }
    live.effects[live.count++] = {effect, 1, visible};
    Remember(effect.Caster);
}

void Trace::Start(std::size_t samples, Actors actors) {
    // Comes first because it also empties the samples and actor callbacks that are set below. The
    // entries then get their full room at once, so that the list does not grow while work is being
    // timed.
    Clear();
    recording.entries.reserve(Capacity);
    recording.live.resize(samples);
    recording.labels.reserve(512);
    recording.actors = std::move(actors);
    recording.started = ZoRuntimeTiming::Now();
    ++generation;
    active_ = true;
}

void Trace::Clear() { recording = {}; }

void Trace::Reset() {
    active_ = false;
    Current = {};
    Clear();
}

std::span<const Trace::Entry> Trace::Entries() { return recording.entries; }
std::size_t Trace::Dropped() { return recording.dropped; }
int Trace::LiveOverflow(std::size_t sample) { return recording.live.at(sample).overflow; }

std::span<const Trace::LiveEffect> Trace::LiveIn(std::size_t sample) {
    const LiveSample& live = recording.live.at(sample);
    return std::span(live.effects).first(live.count);
}

std::string_view Trace::LabelOf(int actor) {
    const auto found = recording.labels.find(actor);
    // The view points into the stored label and holds only until that label is replaced or
    // cleared.
    return found == recording.labels.end() ? std::string_view() : found->second;
}

}  // namespace ZoMobile
