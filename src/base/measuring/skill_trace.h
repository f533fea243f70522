#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "base/measuring/trace_context.h"

namespace ZoMobile {

class Object;

enum class TraceOperation : std::uint8_t {
    Packet,
    Send,
    Animation,
    Visual,
    FxSpawn,
    FxPart,
    Asset,
    WorldBuild,
    Preload
};

/// What skills, effects and the building of actors cost, entry by entry, while a capture runs. Scopes nest,
/// and work inside one takes its skill and actors from it. Without a capture a scope only copies the context.
/// Loads are traced by content/traced_load.h. Main thread only.
///
///   const auto traced = ZoSkillPerformanceTrace::Fx(id);
class ZoSkillPerformanceTrace {
public:
    static constexpr std::size_t Capacity = 65536, LivePerFrame = 12, MostLabels = 2048;

    class [[nodiscard]] Scope {
    public:
        Scope(const TraceContext& context, TraceOperation operation, std::string_view path = {})
            : previous_(Current), context_(context), operation_(operation) {
            Current = context;
            if (active_) Begin(path);
        }
        ~Scope() {
            if (start_) End();
            Current = previous_;
        }
        Scope(const Scope&) = delete;
        /// For loads: whether anything came back.
        void SetFound(bool found) { found_ = found; }

    private:
        void Begin(std::string_view path);
        void End();
        TraceContext previous_, context_;
        TraceOperation operation_;
        bool found_ = true;
        int capture_ = 0;
        std::int64_t start_ = 0;
        std::string path_;
    };

    static inline TraceContext Current;

    // Actors are scene objects, and may be null.
    static Scope Packet(std::uint32_t skill, int caster, int target, std::uint8_t stage);
    static Scope Visual(std::uint32_t skill, const Object* caster, const Object* target, std::uint8_t stage,
                        TraceOperation operation, TraceOrigin origin);
    static Scope ObjectEffect(TraceOrigin origin, const Object* actor);
    static Scope Resume(const TraceContext& saved) { return {saved, TraceOperation::Visual}; }
    static Scope WorldActor(int id, std::string_view name, std::string_view phase, bool mob);
    static Scope Warmup(int fx);
    static Scope Fx(int fx);
    static Scope Part(std::string_view resource) { return {Current, TraceOperation::FxPart, resource}; }
    static Scope Asset(std::string_view path) { return {Current, TraceOperation::Asset, path}; }

    static void Sent(std::uint32_t skill, int caster, int target, std::uint8_t stage);
    /// Counts a visual of an effect that is alive in a sample.
    static void Live(std::size_t sample, const TraceContext& effect, bool visible);
    static int TargetId(int target);

    /// What only the floors above can tell; asked while the trace is on.
    struct Actors {
        std::function<int(const Object&)> idOf;   ///< or -1
        std::function<std::string(int)> labelOf;  ///< empty while nobody shows that id
    };
    static void Start(std::size_t samples, Actors actors = {});
    /// What was recorded stays until Clear.
    static void Stop() { active_ = false; }
    static void Clear();
    static void Reset();
    static bool Active() { return active_; }

    struct Entry {
        TraceContext Context;
        TraceOperation Operation;
        bool Found;
        std::int64_t Frame;
        std::int64_t Start, Ticks;  ///< Start counts from the start of the trace
        std::string Path;
    };
    struct LiveEffect {
        TraceContext Context;
        int Parts = 0, Visible = 0;
    };
    static std::span<const Entry> Entries();
    static std::size_t Dropped();
    static std::span<const LiveEffect> LiveIn(std::size_t sample);
    static int LiveOverflow(std::size_t sample);
    /// Empty when the actor was never resolved.
    static std::string_view LabelOf(int actor);

private:
    static inline bool active_ = false;
};

}  // namespace ZoMobile
