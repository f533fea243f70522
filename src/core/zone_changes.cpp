/*
 * Takes clients to new zones one at a time. Enqueue suspends a client and lets its request wait,
 * Serve starts Load for the first in line, and the End object inside Load tidies up however that
 * finishes. If a client was in front, the moving one gets the screen meanwhile, and returnTo_
 * holds who gets it back. A change that does not become ready leaves its client suspended among
 * the failed ones, until Retry, another Enqueue or a further move by the server queues it again.
 */
#include "core/zone_changes.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "content/client_profile.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "engine/draw/camera.h"
#include "session/entry/recovery.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

/// How long a world may take to be ready after its scene was loaded.
static constexpr double ReadySeconds = 15;

/// The scene of the zone that the server has taken the character to; empty when that has none.
static std::string SceneInSession(const ClientSlot& slot) {
    const int zone = slot.Session->Zones().SelectedZone();
    return ZoClientProfile::WorldScene(zone, FindWorldScene(zone));
}

// ---- Waiting ones

void ZoneChanges::Enqueue(ClientSlot& slot, const std::string& scene) {
    ForgetFailure(slot);
    auto next = std::ranges::find(waiting_, &slot, [](const Change& change) { return change.slot.Get(); });
    if (next != waiting_.end()) {
        next->scene = scene;  // the server has taken it further meanwhile
        return;
    }
    // The same scene is already on its way; a different one is queued and follows the running
    // load.
    if (running_.slot == &slot && running_.scene == scene) return;
    slot.Suspended = true;
    waiting_.push_back({&slot, scene});
}

// Does not look at running_, so it may be called only while no load runs. Failed clients are
// looked at first, so one that has moved on can start in the same call.
void ZoneChanges::Serve() {
    FollowFailed();
    if (waiting_.empty()) return;
    Change next = std::move(waiting_.front());
    waiting_.pop_front();
    clients_.Start(Load(std::move(next)));
}

void ZoneChanges::Forget(const ClientSlot& slot) {
    ForgetFailure(slot);
    std::erase_if(waiting_, [&](const Change& change) { return change.slot == &slot; });
}

// ---- Failed ones

void ZoneChanges::ForgetFailure(const ClientSlot& slot) {
    const auto forgotten = std::erase_if(failed_, [&](const Change& change) { return change.slot == &slot; });
    // The message is shared with progress texts, so it is rewritten only when an entry really
    // went.
    if (forgotten) TellFailure();
}

void ZoneChanges::TellFailure() {
    clients_.Message = failed_.empty() ? ""
                                       : "Harita hazırlanamadı: " + failed_.front().scene +
                                             ". Tekrar dene, diğer hesaba geç veya bu hesabı kapat.";
}

void ZoneChanges::FollowFailed() {
    // A move to a zone without a scene is passed over: it is not acknowledged here and the failure
    // stands.
    const auto moved = std::ranges::find_if(failed_, [](const Change& change) {
        return change.slot && change.slot->Session->Zones().AwaitsAck() &&
               !SceneInSession(*change.slot).empty();
    });
    if (moved == failed_.end()) return;
    ClientSlot& slot = *moved->slot;
    slot.Session->Zones().SendZoneChangeAck(1);
    // Erases the entry from failed_, so the iterator is no longer valid after this.
    Enqueue(slot, SceneInSession(slot));
}

void ZoneChanges::Fail(const Change& change) {
    failed_.push_front(change);
    change.slot->Suspended = true;
    TellFailure();
    Log::Error("ZOMOBILE_MULTI_ZONE_FAILED: slot={} scene={}", change.slot->Number, change.scene);
    // Behind the login page the loading screen is another client's.
    if (clients_.Foreground())
        ZoSceneLoader::OnFailed("Harita hazırlanamadı. Hesaplar panelinden tekrar deneyin.");
}

bool ZoneChanges::CanRetry() const {
    return !clients_.Busy() && !failed_.empty() && failed_.front().slot && !failed_.front().slot->Closing;
}

void ZoneChanges::Retry() {
    if (!CanRetry()) return;
    // Has to be a copy: Enqueue erases the entry from failed_ before it uses the scene name, which
    // may be this one.
    const Change again = failed_.front();
    // The server may have taken the character elsewhere since.
    const std::string scene = SceneInSession(*again.slot);
    Enqueue(*again.slot, scene.empty() ? again.scene : scene);
    // Comes after Enqueue, which rewrites the message when it forgets the failure.
    clients_.Message = "Harita yeniden yükleniyor…";
}

void ZoneChanges::CloseFailed() {
    if (CanRetry()) clients_.Close(failed_.front().slot.Get());
}

std::string ZoneChanges::Diagnostics() const {
    // The newest failure goes before the running change; with neither, the client in front is
    // described.
    const Change& change = failed_.empty() ? running_ : failed_.front();
    const ClientSlot* slot = change.slot ? change.slot.Get() : clients_.Foreground();
    std::string scene = change.scene;
    if (scene.empty()) scene = slot ? slot->WorldName() : "(yok)";
    std::string name = slot ? slot->Name() : "";
    return fmt::format(
        "slot={} name={} scene={} suspended={} busy={} queue={} connected={} reconnecting={} "
        "message={}",
        slot ? std::to_string(slot->Number) : "?", name.empty() ? "?" : name, scene,
        TrueOrFalse(slot && slot->Suspended), TrueOrFalse(clients_.Busy()), waiting_.size(),
        TrueOrFalse(slot && slot->Session->GameConnectionActive()),
        TrueOrFalse(slot && slot->Session->Recovery().IsReconnecting()), clients_.Message);
}

// ---- The one that runs

/// What follows a load, however it ended.
struct ZoneChanges::End {
    ZoneChanges& zones;
    Change change;
    bool ready = false;

    // The block lies inside: one around a whole destructor would throw its errors on.
    ~End() {
        try {
            World::SetSwitchHook(nullptr);
            zones.running_ = {};
            zones.clients_.changing_ = false;
            if (!ready) zones.Fail(change);
            // Empties returnTo_ before the switch, so Played goes by the foreground again.
            if (auto before = std::exchange(zones.returnTo_, nullptr)) zones.clients_.PutInFront(before);
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_MULTI_ZONE", error);
        }
    }
};

/// The new world follows the session and has a camera to show it.
static bool InPlace(const ClientSlot& slot, const Ref<Scene>& old) {
    Scene* scene = slot.InScene();
    // Until the slot has moved on, its scene is still the old one, whose readiness must not count
    // for the new.
    if (!scene || old == scene || !slot.Bridge || !slot.Bridge->WorldReady()) return false;
    World::Scope scope(scene->InWorld());
    return Camera::Main() != nullptr;
}

Routine ZoneChanges::Load(Change change) {
    // Runs its destructor on each way out, by exception too, and takes the change for failed
    // unless ready was set.
    End end{*this, change};
    returnTo_ = clients_.foreground_;
    ClientSlot& slot = *change.slot;
    // Must be set before the load, because the switch hook below reads the scene and the slot from
    // it.
    running_ = change;
    clients_.changing_ = true;
    slot.Suspended = true;  // the move before this one may have just ended
    ForgetFailure(slot);

    Ref<Scene> old = slot.InScene();
    slot.RetireWorlds();
    slot.Preview.Drop();
    if (returnTo_) clients_.PutInFront(&slot);
    clients_.Message = "Harita değişiyor…";
    Log::Info("ZOMOBILE_MULTI_ZONE_BEGIN: slot={} scene={}", slot.Number, change.scene);

    // All that the new world creates belongs to this client from the start.
    World::SetSwitchHook([this](World&, World& to) {
        // The hook hears of switches to other worlds as well, so the name of the first scene picks
        // out the new one. A world that already has a game session is left as it is.
        if (to.Scenes().empty() || to.Scenes().front()->Name() != running_.scene) return;
        if (!GameSession::Of(to)) GameSession::Enter(*to.Scenes().front(), running_.slot->Identity);
    });
    bool activated = false;
    co_await ZoSceneLoader::Load(
        change.scene, LoadMode::Additive, [this](float, const std::string& text) { clients_.Message = text; },
        [&] { activated = true; });
    World::SetSwitchHook(nullptr);
    // The loader ends normally after a failure too; the callback not having run is what tells.
    if (!activated) co_return;

    // Counts from the end of loading, not from the start of the move: a scene there at 100 seconds
    // has until 115.
    const double deadline = Clock::RunningSeconds() + ReadySeconds;
    while (!InPlace(slot, old)) {
        if (Clock::RunningSeconds() >= deadline) co_return;
        co_await NextFrame();
    }
    // The old world is given up only once the new one is in place.
    slot.UnloadOldWorlds();
    slot.Suspended = false;
    end.ready = true;
    // Replaces the progress text, either with nothing or with a failure that another client still
    // has.
    TellFailure();
    Log::Info("ZOMOBILE_MULTI_ZONE_READY: slot={} scene={}", slot.Number, change.scene);
}

}  // namespace ZoMobile
