#pragma once

#include <vector>

#include "base/event.h"
#include "core/world_bridge.h"
#include "engine/scene/space.h"
#include "session/stage.h"
#include "world/entities/movement_reports.h"
#include "world/entities/online_diagnostics.h"

namespace ZoMobile {

class CharacterStats;
class LocalPlayer;
class NetworkWorldSync;
class ZoNameplate;
struct SelfPlayerInfo;

/// Ties a world to the session of its client: pumps it each frame, shows what it tells of the own character,
/// reports that character's steps, and follows the server into other zones. Every world's scene has one,
/// together with a NetworkWorldSync.
class OnlineSessionBridge final : public WorldBridge {
public:
    /// The character stands still from now on, for whatever it is about to do.
    void StopMovementForAction();
    /// The same, when it stands already and the server does not know yet. Who is told of a step after an
    /// action takes it for having walked away from that.
    void TellOfLastStep();
    /// From now on the state of the connection and the players near by are written over the HUD.
    void CreateDiagnosticText() { diagnostics_.Create(InWorld()); }

    bool WorldReady() const override { return ready_; }
    void PrepareRetainedZoneUnload() override;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;
    void OnDestroyed() override;

private:
    template <class... Args, class Handler>
    void Follow(Event<Args...>& event, Handler handler) {
        following_.push_back(Listen(event, std::move(handler)));
    }
    void BindSession();
    void TakeOwnCharacter();
    void StopFollowing();
    /// Whether the server wants to hear where the character is.
    bool Reports() const;

    void HandleStage(SessionStage stage);
    void EnterWorld();
    void HoldCharacter();
    void HandleSelfInfo(const SelfPlayerInfo& self);
    void HandleVitals(int hp, int maxHp, int mp, int maxMp);
    void HandleZone(int zone);
    void PlaceCharacter(Vec3 position);
    void RefreshIdentity();
    std::uint16_t LocalCoverTitle() const;
    void EnsureTitleNames();
    void HandleTitles();
    Routine LoadZone(std::string scene);

    Ref<TarrowOnlineSession> session_;
    std::vector<Subscription> following_;
    Ref<NetworkWorldSync> world_;
    Ref<LocalPlayer> player_;
    Ref<CharacterStats> stats_;
    Ref<ZoNameplate> nameplate_;
    MovementReports reports_;
    OnlineDiagnostics diagnostics_;
    bool ready_ = false;
    bool changesZone_ = false;  ///< another world takes over: no reports, and the session lives on
    bool entered_ = false, titlesLogged_ = false;
    float nextTitleRequest_ = 0;
};

}  // namespace ZoMobile
