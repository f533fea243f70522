/*
 * Connects a capture with the client it runs in. DescribeSurroundings writes down settings, device
 * and build once at the start, SampleClient fills in what is visible and the network figures for
 * each sample, and TracedActors gives the skill trace two functions to identify and label actors.
 * They read the current session, the performance manager and, for the pipeline text, the current
 * world, so the right client must be current when they are called. Session and manager may both be
 * absent, and each function then falls back to defaults.
 */
#include "diagnostics/capture/surroundings.h"

#include "actors/network_target.h"
#include "content/content_resources.h"
#include "core/game_session.h"
#include "diagnostics/wording.h"
#include "engine/draw/gpu/graphics_card.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/passes/sun_shadows.h"
#include "engine/draw/surroundings.h"
#include "engine/platform/device.h"
#include "engine/platform/frame_pace.h"
#include "engine/platform/machine.h"
#include "engine/platform/window.h"
#include "net/connection.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "session/self/self.h"
#include "session/session.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

namespace {

std::string PipelineText() {
    const RenderPipeline& pipeline = RenderPipeline::Current();
    const Light* sun = World::Current().Part<Surroundings>().sun.Get();
    // A world without a sun is written as having soft shadows on. This text goes into buildInfo,
    // which the comparison with a baseline does not look at.
    return fmt::format(
        "Pellor: HDR={} | gölge haritası={} | gölge mesafesi={} m | kaskad=1 | renderScale={} | MSAA={} | "
        "yumuşak gölge={}",
        OnOff(pipeline.hdr), SunShadows::Size(), Fixed(pipeline.shadowDistance, 0),
        Fixed(pipeline.renderScale, 2), pipeline.samples, OnOff(!sun || sun->softShadows));
}

int IdOf(const Object& shown) {
    // The cast is unchecked, so the trace may pass only scene objects.
    const auto& actor = static_cast<const SceneObject&>(shown);
    if (const auto* target = actor.GetAbove<NetworkTarget>(Among::All)) return target->Id;
    const auto* manager = ZoPerformanceManager::Instance();
    const auto& session = GameSession::Current().ActiveSession();
    // Without a network target only the local character can be identified, by the user id of its
    // session; anything else gives -1.
    return manager && session && manager->IsLocal(actor) ? session->Self().OwnUserId() : -1;
}

std::string LabelOf(int id) {
    const auto& session = GameSession::Current().ActiveSession();
    if (!session) return "";
    // The own character is recognized by id alone, before any actor is looked up, so it has a
    // label even when none can be resolved.
    if (id == session->Self().OwnUserId()) return "Kendi karakterim";
    const SceneObject* actor = NetworkWorldSync::ResolveSkillActor(*session, id);
    if (!actor) return "";
    const auto* target = actor->Get<NetworkTarget>();
    const auto* visual = actor->Get<ZoPerformanceVisual>();
    // The order decides where several apply: a monster is a "Mob" even if it is also marked as NPC
    // or bot, and what fits none of the three is called a player.
    const char* kind = target && target->IsMonster                   ? "Mob"
                       : visual && visual->Kind == ZoVisualKind::Bot ? "Bot"
                       : target && target->IsNpc                     ? "NPC"
                                                                     : "Oyuncu";
    return fmt::format("{}: {}", kind, target ? target->DisplayName() : actor->Name());
}

}  // namespace

// Besides being printed, these texts decide whether a baseline fits: a different scene or device
// refuses the comparison, different settings bring a warning. A value that changes from run to run
// must therefore stay out of the device text, or no baseline would ever match. Samples and log
// counts are left empty for the recorder to fill.
Capture DescribeSurroundings(const std::string& scene) {
    const Device& device = Device::Current();
    const Machine& machine = Machine::This();
    const GraphicsCard card = GraphicsCard::This();
    const auto* manager = ZoPerformanceManager::Instance();
    return {.settings = fmt::format("{} | actualTargetFps={} | vSync={} | resolution={}x{} | 3D başlangıç={}",
                                    WriteJson(ZoPerformanceSettings::Current()), FramePace::Cap(),
                                    Window::VerticalSync(), device.screenSize.x, device.screenSize.y,
                                    manager ? manager->RenderResolutionLabel() : "bilinmiyor"),
            .scene = scene,
            .device = fmt::format("{} | {}\n{} | {} çekirdek | RAM {} MB\n{} | {} | sürücü: {} | {} | {}",
                                  machine.model, machine.system, machine.processor, machine.cores,
                                  machine.memoryMegabytes, card.name, GraphicsCard::Api, card.driver,
                                  ZoContentResources::EngineVersion,
                                  device.developer ? "Development build" : "Release build"),
            .buildInfo = fmt::format("İstemci: {} | build={} | optimizasyon=fullhd-20261030-r1 (1080p koruma "
                                     "/ zemin çizimi / HUD önbelleği)\n{}",
                                     device.versionName, device.versionCode, PipelineText())};
}

// What cannot be read keeps the defaults of CaptureSample. Without a manager the scale stays 1 and
// the counts 0, and these do enter the averages; without a connection the network figures stay -1
// and are left out of them.
void SampleClient(CaptureSample& sample) {
    if (const auto* manager = ZoPerformanceManager::Instance()) {
        const ZoPerformanceManager::Counts& shown = manager->Visible();
        sample.renderScale = manager->ResolutionScale();
        sample.registered = int(manager->RegisteredCount());
        sample.visible = shown.all;
        sample.players = shown.players;
        sample.bots = shown.bots;
        sample.npcs = shown.npcs;
        sample.activeNpcGraphs = shown.activeNpcs;
        sample.suspendedNpcGraphs = shown.suspendedNpcs;
        sample.characterSkeletons = shown.skeletons;
    }
    const auto& session = GameSession::Current().ActiveSession();
    // There can be a session without a game connection, so both are checked before the statistics
    // are read.
    const ZoConnection* game = session ? session->GameConnection() : nullptr;
    if (!game) return;
    const ZoConnection::Statistics& traffic = game->Metrics();
    sample.dispatchMs = traffic.DispatchMilliseconds;
    sample.queueAgeMs = traffic.OldestDispatchMilliseconds;
    sample.packetsPerSecond = traffic.PacketsPerSecond;
    sample.receiveKB = traffic.ReceiveKilobytesPerSecond;
    sample.packetPeakMs = traffic.PeakHandlerMilliseconds;
    sample.queued = int(game->PendingDispatches());
    sample.slowOpcode = traffic.SlowestOpcode;
}

// Both functions look up the session anew at each call and keep no state, so they need nothing
// from the recorder that passes them on.
ZoSkillPerformanceTrace::Actors TracedActors() { return {IdOf, LabelOf}; }

}  // namespace ZoMobile
