/*
 * Times the card's work on a frame with queries whose answers arrive later. Capture leaves a wish
 * that the next BeginFrame uses up; BeginFrame first collects finished answers, then starts a
 * query that EndFrame closes. The queries go round in a ring and belong to one graphics context;
 * when BeginFrame meets another, it starts afresh.
 */
#include "engine/draw/passes/graphics_time.h"

#include <GLES3/gl3.h>
#include <array>
#include <utility>

#include "base/clock.h"
#include "engine/draw/gpu/gpu.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Of GL_EXT_disjoint_timer_query.
constexpr GLenum TimeElapsed = 0x88BF, Disjoint = 0x8FBB;

struct Timers {
    struct Query {
        GLuint name = 0;
        std::int64_t frame = 0;
    };
    std::uint32_t context = 0;
    std::array<Query, 4> ring;  ///< without names where the driver has no timers
    // Both counters just grow; the remainder picks the slot. With begun 6 and read 2, four answers
    // are due, the oldest in slot 2.
    std::size_t begun = 0, read = 0;
    bool running = false;
    std::optional<GraphicsTime::Timing> latest;
};
Timers timers;
bool wanted = false;

void ReadFinished() {
    for (; timers.read < timers.begun; ++timers.read) {
        const Timers::Query& query = timers.ring[timers.read % timers.ring.size()];
        GLuint finished = 0, nanoseconds = 0;
        glGetQueryObjectuiv(query.name, GL_QUERY_RESULT_AVAILABLE, &finished);
        // Asking for a result that is not ready would stall until the card is done.
        if (!finished) return;
        glGetQueryObjectuiv(query.name, GL_QUERY_RESULT, &nanoseconds);
        GLint spoilt = 0;  // the card changed its pace meanwhile
        glGetIntegerv(Disjoint, &spoilt);
        if (!spoilt) timers.latest = {nanoseconds / 1e6, query.frame};
    }
}

}  // namespace

void GraphicsTime::Capture() { wanted = true; }

std::optional<GraphicsTime::Timing> GraphicsTime::Latest() {
    return timers.context == GpuName::context ? timers.latest : std::nullopt;
}

void GraphicsTime::BeginFrame() {
    EndFrame();
    if (!std::exchange(wanted, false) || !Gpu::Begin()) return;
    if (timers.context != GpuName::context) {
        timers = {.context = GpuName::context};
        if (Gpu::Offers("GL_EXT_disjoint_timer_query"))
            for (Timers::Query& query : timers.ring) glGenQueries(1, &query.name);
    }
    ReadFinished();
    Timers::Query& query = timers.ring[timers.begun % timers.ring.size()];
    // Without a name there are no timers. With a full ring this slot still holds an unread answer,
    // so the frame goes unmeasured.
    if (!query.name || timers.begun - timers.read == timers.ring.size()) return;
    query.frame = Clock::FrameNumber();
    glBeginQuery(TimeElapsed, query.name);
    timers.running = true;
    ++timers.begun;
}

void GraphicsTime::EndFrame() {
    if (std::exchange(timers.running, false) && Gpu::Begin() && timers.context == GpuName::context)
        glEndQuery(TimeElapsed);
}

}  // namespace Engine
}  // namespace ZoMobile
