#include "engine/scene/frame_loop.h"

#include <array>
#include <vector>

#include "base/async/main_thread.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "engine/assets/asset_store.h"
#include "engine/scene/inner.h"

namespace ZoMobile {
inline namespace Engine {

static std::array<std::vector<std::function<void()>>, 3> hooks;

void FrameLoop::Hook(FramePhase phase, std::function<void()> work) {
    hooks[static_cast<std::size_t>(phase)].push_back(std::move(work));
}

static void RunHooks(FramePhase phase) {
    auto& list = hooks[static_cast<std::size_t>(phase)];
    for (std::size_t i = 0; i < list.size(); ++i) {
        try {
            list[i]();
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_ENGINE", error);
        }
    }
}

template <class Work>
static void Marked(FrameMarker marker, Work work) {
    const auto measured = ZoRuntimeTiming::Measure(marker);
    work();
}

void FrameLoop::Step() {
    // Worlds that come while all are walked wait for the next walk; an ended one is kept to the frame's end.
    auto inAllWorlds = [](void (World::Inner::*work)()) {
        for (std::size_t i = 0; i < World::All().size(); ++i) {
            World& world = *World::All()[i];
            World::Scope scope(world);
            (*world.inner_.*work)();
        }
    };

    Clock::BeginFrame();
    const auto measured = ZoRuntimeTiming::Measure(FrameMarker::Loop);
    MainThread::RunPosted();
    Scenes::FinishLoads();
    DestroyWhatIsDue();
    CopyWaitingTemplates();
    RunHooks(FramePhase::Input);
    inAllWorlds(&World::Inner::CallStarted);
    Marked(FrameMarker::FrameCallbacks, [&] { inAllWorlds(&World::Inner::CallFrame); });
    inAllWorlds(&World::Inner::StepRoutines);
    Marked(FrameMarker::Animation, [] { RunHooks(FramePhase::Animation); });
    inAllWorlds(&World::Inner::CallStarted);
    Marked(FrameMarker::AfterAnimation, [&] { inAllWorlds(&World::Inner::CallAfterAnimation); });
    Marked(FrameMarker::Drawing, [] { RunHooks(FramePhase::Draw); });
    RoutineRunner::SetAtEndOfFrame(true);
    inAllWorlds(&World::Inner::StepRoutines);
    RoutineRunner::SetAtEndOfFrame(false);
    World::Inner::FreeBuried();
    World::Inner::FreeWorlds();
    // Nobody shall need memory for the assets of places that are gone.
    if (std::exchange(Scenes::unloaded_, false)) AssetStore::ReleaseUnused();
}

void FrameLoop::Pause(bool paused) {
    if (!paused) Clock::EndRest();
    World::Inner::TellAll(&Component::OnPause, paused);
}
void FrameLoop::Focus(bool focused) { World::Inner::TellAll(&Component::OnFocus, focused); }
void FrameLoop::Quit() { World::Inner::TellAll(&Component::OnQuit); }
void FrameLoop::LowMemory() { World::Inner::TellAll(&Component::OnLowMemory); }

void FrameLoop::Reset() {
    for (auto& list : hooks) list.clear();
    ForgetDue();
    ForgetWaitingCopies();
    Scenes::Reset();
    World::Inner::EndWorld(World::Shared());
    World::Inner::FreeBuried();
    World::Inner::FreeWorlds();
}

}  // namespace Engine
}  // namespace ZoMobile
