#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace ZoMobile {

/// What a frame's time is spent on.
enum class WorkKind : std::uint8_t {
    Network,
    PlayerSpawn,
    MobSpawn,
    Pose,
    RemoteMovement,
    MobAnimation,
    SkillSpawn,
    FxSprites,
    FxParticles,
    FxShapes,
    ItemEffects,
    Nameplates,
    Visibility,
    Ground,
    Sockets,
    SkillLoop,
    GenieLoop,
    CapeCloth,
    CapeSetup,
    VisibleJointLookup,
    Pathos,
    Wing,
    WingAnimation,
    Camera,
    WeaponAnimation,
    MapSettings,
    Count
};

/// The engine's own stretches of a frame. They nest, and the game's work lies inside them.
enum class FrameMarker : std::uint8_t {
    Loop,
    FrameCallbacks,
    AfterAnimation,
    Drawing,
    DrawList,
    PaceWait,
    Present,
    CanvasPrepare,
    CanvasBatch,
    Animation,
    Physics,
    AssetLoad,
    SamplePose,
    Count
};

/// Measures costly work by kind, on the main thread. A scope costs one flag test while the timers are off;
/// its time goes to the frame in which it ends, and nested scopes each count in full.
///
///   const auto measured = ZoRuntimeTiming::Measure(WorkKind::Pose);
class ZoRuntimeTiming {
public:
    static constexpr std::size_t Size = static_cast<std::size_t>(WorkKind::Count);

    class [[nodiscard]] Scope {
    public:
        explicit Scope(std::size_t slot) : slot_(slot), start_(active_ ? Now() : 0) {}
        ~Scope() {
            if (start_) End(slot_, start_);
        }
        Scope(const Scope&) = delete;

    private:
        std::size_t slot_;
        std::int64_t start_;
    };
    /// Since the last Start.
    struct Total {
        std::int64_t ticks = 0, calls = 0, peak = 0;
    };

    static Scope Measure(WorkKind kind) { return Scope(SlotOf(kind)); }
    static Scope Measure(FrameMarker marker) { return Scope(SlotOf(marker)); }

    /// All figures begin at zero.
    static void Start();
    /// The figures stay readable.
    static void Stop() { active_ = false; }
    static bool Active() { return active_; }

    static Total Of(WorkKind kind);
    /// The ticks of the current frame or the one before it; 0 for any other.
    static std::int64_t ReadFrame(std::int64_t frame, WorkKind kind) { return Read(frame, SlotOf(kind)); }
    static std::int64_t ReadFrame(std::int64_t frame, FrameMarker marker) {
        return Read(frame, SlotOf(marker));
    }
    static std::string_view Label(WorkKind kind);

    /// Ticks are nanoseconds of the live clock; never 0.
    static std::int64_t Now();
    static double Milliseconds(std::int64_t ticks) { return static_cast<double>(ticks) / 1e6; }

private:
    static constexpr std::size_t SlotOf(WorkKind kind) { return static_cast<std::size_t>(kind); }
    static constexpr std::size_t SlotOf(FrameMarker marker) {
        return Size + static_cast<std::size_t>(marker);
    }
    static void End(std::size_t slot, std::int64_t start);
    static std::int64_t Read(std::int64_t frame, std::size_t slot);
    static inline bool active_ = false;
};

/// What `diagnostics` is measuring, for the floors below it: whatever adjusts itself holds still meanwhile.
struct Measuring {
    static inline bool Capture = false;      ///< ZoPerformanceRecorder::IsRecording
    static inline bool SectionTest = false;  ///< ZoDeviceFpsProbe::Running
};

}  // namespace ZoMobile
