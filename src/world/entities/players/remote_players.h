#pragma once

#include <map>
#include <optional>
#include <string>

#include "base/async/routine.h"
#include "base/event.h"
#include "engine/scene/templates.h"
#include "session/nearby/player_records.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// What the server last said about a player in view, and the actor that shows it.
struct RemotePlayer {
    PlayerSpawnInfo info;
    std::optional<PlayerMoveInfo> move;
    std::optional<float> yaw;
    std::optional<std::uint8_t> prototype;
    int hp = 0, maxHp = 0;  ///< 0 of 0 while unknown

    Ref<SceneObject> actor;     ///< none until it is complete
    Ref<ObjectTemplate> model;  ///< that it was built from
    bool waiting = false;       ///< to be built, or rebuilt
    float waitingSince = 0;
    bool reported = false;  ///< as missing or waiting for long
};

/// The players and bots around the user: who is shown, in which order they are built, and what each does.
/// Bots have ids from 5000 on, and 40 of them are shown at most.
class RemotePlayers {
public:
    /// Without the own character, distances are measured from `world`.
    explicit RemotePlayers(const SceneObject& world) : world_(world) {}
    void Bind(Ref<TarrowOnlineSession> session) { session_ = std::move(session); }
    /// Forgets those who are not built.
    void Clear();

    SceneObject* Find(std::uint16_t userId) const;
    const std::map<std::uint16_t, RemotePlayer>& All() const { return players_; }

    // What the session tells.
    void HandleSpawned(const PlayerSpawnInfo& info);
    void HandleRemoved(std::uint16_t userId);
    void HandleMoved(const PlayerMoveInfo& move);
    void HandleRotated(std::uint16_t userId, float yaw);
    void HandleRest(std::uint16_t userId, std::uint8_t state);
    void HandleDied(std::uint16_t userId);
    void HandleHP(std::uint16_t userId, int hp, int maxHp);
    void HandlePrototype(std::uint16_t userId, std::uint8_t kind);
    void HandleGenie(std::uint16_t userId, bool active);
    void HandleHelmet(std::uint16_t userId, bool hideHelmet, bool hideCostume);
    void HandleVisualState(std::uint16_t userId, std::uint8_t kind, std::uint32_t value);
    void RefreshParty();
    void RefreshClanMarks(std::uint16_t clanId);
    /// Friends and foes are others in the siege's war than in its peace.
    void RefreshSiegeNames();
    /// What a report of that kind does to any player's actor, the own one too.
    static void ShowVisualState(SceneObject& actor, std::uint8_t kind, std::uint32_t value);
    /// The same for all that somebody comes with.
    static void ShowVisualStates(SceneObject& actor, std::uint32_t abnormal, std::uint8_t invisibility);

    /// Somebody's actor is complete, or up to date again.
    Event<std::uint16_t> OnBuilt;

    /// One step of the one who is being built; false when nobody is.
    bool Build();
    /// Chooses who is built next.
    void Admit();
    /// Takes care of those whom the session knows and the world has lost.
    void Audit();

private:
    static constexpr int MostBots = 40;
    static constexpr std::uint8_t Abnormal = 3, Invisibility = 7;  ///< kinds of visual states
    /// Whether the actor can stay as it is. Places and passing states are not part of the look.
    static bool SameAppearance(const PlayerSpawnInfo& a, const PlayerSpawnInfo& b);
    RemotePlayer* Known(std::uint16_t userId);
    void Await(RemotePlayer& player);
    int BotCount() const;
    /// The farthest bot that may make room for a nearer one.
    struct Exchange {
        RemotePlayer* bot = nullptr;
        float distance = 0;
    };
    Exchange BotToExchange(Vec3 origin);
    RemotePlayer* NextToBuild(Vec3 origin, int bots, const Exchange& exchange);
    /// It waits for room again.
    void SendAway(RemotePlayer& bot);
    void ReportSummary();

    void BeginBuild(RemotePlayer& player);
    void CancelBuild();
    void FinishBuild();
    /// What came in while it was built.
    void CatchUp(RemotePlayer& player, bool isNew);
    void PutInPlace(RemotePlayer& player, bool isNew);
    void HideWhileBuilding(bool hidden) const;

    // The steps of a build; remote_player_build.cpp.
    Routine MakeActor(PlayerSpawnInfo info);
    Routine UpdateActor(Ref<SceneObject> actor, PlayerSpawnInfo info);
    /// Names the next step for the log, and waits for its frame.
    Wait Then(const char* step);
    void Describe(SceneObject& actor, const PlayerSpawnInfo& info) const;
    void WriteName(SceneObject& actor, const PlayerSpawnInfo& info) const;
    static void PutOnArmor(SceneObject& actor, const PlayerSpawnInfo& info);

    const SceneObject& world_;
    Ref<TarrowOnlineSession> session_;
    std::map<std::uint16_t, RemotePlayer> players_;

    Routine build_;
    std::uint16_t building_ = 0;
    PlayerSpawnInfo built_;  ///< the record that it is built from
    const char* step_ = "";
    Ref<SceneObject> newActor_;

    float nextScan_ = 0, nextExchange_ = 0, nextAudit_ = 0, nextSummary_ = 0;
};

}  // namespace ZoMobile
