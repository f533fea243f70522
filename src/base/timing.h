#pragma once

#include <atomic>
#include <cstdint>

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

/// Measures costly work by kind. Costs one flag test unless a capture runs.
class ZoRuntimeTiming {
public:
    class Scope {
    public:
        explicit Scope(WorkKind kind) : kind_(kind), start_(on_ ? Now() : 0) {}
        ~Scope() {
            if (start_) Add(kind_, Now() - start_);
        }
        Scope(const Scope&) = delete;

    private:
        WorkKind kind_;
        std::int64_t start_;
    };

    struct Total {
        std::int64_t nanoseconds = 0, calls = 0, longest = 0, frame = 0;
    };

    static Scope Measure(WorkKind kind) { return Scope(kind); }
    static void Switch(bool on);
    static bool On() { return on_; }
    static Total Of(WorkKind kind);
    /// Starts a new frame: the frame slots begin at zero.
    static void BeginFrame();

private:
    static std::int64_t Now();
    static void Add(WorkKind kind, std::int64_t nanoseconds);
    static inline std::atomic<bool> on_{false};
};

}  // namespace ZoMobile
