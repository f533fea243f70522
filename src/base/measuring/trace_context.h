#pragma once

#include <cstdint>

namespace ZoMobile {

/// Where a traced piece of work came from.
enum class TraceOrigin : std::uint8_t {
    Unknown,
    Network,
    Local,
    Standalone,
    Persistent,
    Targeting,
    Anvil,
    Arrival,
    MobPreparation,
    PlayerPreparation,
    Warmup
};

/// For whom traced work is done (base/measuring/skill_trace.h). Actors are -1 when they are not known.
struct TraceContext {
    std::uint32_t Skill = 0;
    int Fx = 0, Caster = 0, Target = 0;
    std::uint8_t Stage = 0;
    TraceOrigin Source = TraceOrigin::Unknown;
};

}  // namespace ZoMobile
