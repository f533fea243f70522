/*
 * Ties the network session to the loaded world and the player's own character. OnStarted takes the
 * active session and BindSession subscribes to its events; without a session the world runs
 * locally and this component turns itself off. OnFrame then pumps the connection and reports the
 * own movement. A zone change replaces the world but keeps a live connection, so changesZone_
 * bears on both whether movement is reported and whether OnDestroyed disconnects.
 */
#include "world/entities/session_bridge.h"

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "base/vector_text.h"
#include "catalogs/character_class.h"
#include "content/client_profile.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "engine/platform/screen_keep_awake.h"
#include "session/nearby/tags.h"
#include "session/party/party.h"
#include "session/self/achievements.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "world/entities/plates/clan_marks.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/players/player_appearance.h"
#include "world/entities/world_sync.h"
#include "world/objects/zone_gates.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

// ---- Life

void OnlineSessionBridge::OnCreated() {
    ZoMultiClient::RegisterWorld(*this);
    ZoScreenKeepAwake::Hold();
    // May still be null; OnStarted asks again.
    session_ = GameSession::Current().ActiveSession();
}

void OnlineSessionBridge::OnStarted() {
    if (!session_) session_ = GameSession::Current().ActiveSession();
    if (!session_) {
        Log::Info("ZOMOBILE_ONLINEBRIDGE: aktif sunucu baglantisi yok - tamamen yerel modda calisiliyor");
        PlayerAppearance::EnsureLocalPlayer();
        ready_ = true;
        SetEnabled(false);
        return;
    }
    // The session may have come after the world.
    if (!ZoMultiClient::For(*this)) ZoMultiClient::RegisterWorld(*this);
    BindSession();
    ready_ = player_ && world_;
    // It came while this world was loading, and nobody listened.
    if (session_->Zones().AwaitsAck()) HandleZone(session_->Zones().SelectedZone());
}

// Order counts: the character is taken before HandleStage, because EnterWorld needs player_.
// HandleStage is called by hand since a stage reached earlier was announced before anyone here
// followed.
void OnlineSessionBridge::BindSession() {
    FurnishZone(Owner().InScene());
    Follow(session_->OnStageChanged, [this](SessionStage stage) { HandleStage(stage); });
    Follow(session_->OnError,
           [](const std::string& error) { Log::Warn("ZOMOBILE_ONLINEBRIDGE_ERROR: {}", error); });
    Follow(session_->Self().OnSelfInfoReceived, [this](const SelfPlayerInfo& self) { HandleSelfInfo(self); });
    Follow(session_->Self().OnSelfVitalsChanged,
           [this](int hp, int maxHp, int mp, int maxMp) { HandleVitals(hp, maxHp, mp, maxMp); });
    Follow(session_->Zones().OnZoneTeleport, [this](std::uint16_t zone) { HandleZone(zone); });
    Follow(session_->Zones().OnSelfRegene, [this](Vec3 position) { PlaceCharacter(position); });
    Follow(session_->Party().OnPartyMembersChanged, [this] { RefreshIdentity(); });
    Follow(session_->Achievements().OnAchieveChanged, [this] { HandleTitles(); });
    Follow(session_->Tags().OnTagsChanged, [] { ++ZoNameplate::TitleEpoch; });
    // The own clan's mark may arrive after the plate was written, so the plate is done once more.
    Follow(ZoClanMarkStore::OnMarkReady, [this](std::uint16_t clan) {
        if (session_ && session_->Self().SelfInfo().ClanId == clan) RefreshIdentity();
    });

    world_ = InWorld().Find<NetworkWorldSync>();
    if (world_) world_->Bind(*session_);
    TakeOwnCharacter();
    HandleStage(session_->Stage());
    Log::Info("ZOMOBILE_ONLINEBRIDGE: session devralindi, Pump basliyor");
}

void OnlineSessionBridge::TakeOwnCharacter() {
    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    player_ = actor.Get<LocalPlayer>();
    stats_ = actor.Get<CharacterStats>();
    nameplate_ = &ZoNameplate::Attach(actor, ZoNameplate::HeadHeight(actor, 1.8f));
    RefreshIdentity();
    // Self info that came before this world was listening is applied now.
    if (session_->Self().HasSelfInfo()) HandleSelfInfo(session_->Self().SelfInfo());
}

void OnlineSessionBridge::OnFrame() {
    if (!session_) return;
    // Pumped before the Suspended test, so a suspended client still has its connection served.
    // Reports is asked afterwards and judges the stage as Pump left it.
    session_->Pump();
    const ClientSlot* client = ZoMultiClient::For(*this);
    if (client && client->Suspended) return;
    EnsureTitleNames();
    diagnostics_.Tick(*session_, player_ ? &player_->Owner() : nullptr);
    if (Reports()) reports_.Follow(*session_, player_->Owner());
}

// Its tests of session_ and player_ are also what lets the callers dereference both.
bool OnlineSessionBridge::Reports() const {
    return session_ && player_ && !changesZone_ && session_->Stage() == SessionStage::InWorld;
}

void OnlineSessionBridge::StopMovementForAction() {
    if (Reports()) reports_.Stop(*session_, player_->Owner());
}

// Sends a final position that has not gone out yet, once the character stands still.
void OnlineSessionBridge::TellOfLastStep() {
    if (player_ && !player_->IsMoving() && reports_.HasMore(player_->Owner().Position()))
        StopMovementForAction();
}

void OnlineSessionBridge::OnFocus(bool focused) {
    if (focused && session_) ZoScreenKeepAwake::Hold();
}

void OnlineSessionBridge::StopFollowing() {
    for (Subscription& subscription : following_) subscription.End();
    following_.clear();
}

void OnlineSessionBridge::PrepareRetainedZoneUnload() {
    // Marks the coming destruction as a zone change, so OnDestroyed does not disconnect. The
    // handlers capture this bridge by pointer, so they are ended before it goes.
    changesZone_ = true;
    ready_ = false;
    SetEnabled(false);
    StopFollowing();
    if (world_) world_->SuspendForZone();
}

// A retained session, or a zone change with a live connection, leaves everything as it is.
// Otherwise the screen hold is given back unless other worlds are retained. Disconnecting is for a
// world that closes without a zone change, and only while its session is still the active one, so
// a newer session is not cut off.
void OnlineSessionBridge::OnDestroyed() {
    if (session_ && ZoMultiClient::Retains(session_)) return;
    if (changesZone_ && session_ && session_->GameConnectionActive()) return;
    if (!ZoMultiClient::HasRetainedWorlds()) ZoScreenKeepAwake::Release();
    if (!changesZone_ && session_ && GameSession::Current().ActiveSession() == session_) {
        session_->Disconnect();
        GameSession::Current().SetActiveSession(nullptr);
    }
}

// ---- The own character

void OnlineSessionBridge::HandleStage(SessionStage stage) {
    Log::Info("ZOMOBILE_ONLINEBRIDGE_STAGE: {}", NameOf(stage));
    if (stage == SessionStage::InWorld) EnterWorld();
    if (stage == SessionStage::Failed || stage == SessionStage::Reconnecting) HoldCharacter();
}

void OnlineSessionBridge::EnterWorld() {
    // Placed on the first entry only: after a reconnect entered_ is already true and the character
    // stays where it stands.
    if (!entered_ && player_ && session_->Zones().HasServerSpawnPosition()) {
        const Vec3 spawn = session_->Zones().ServerSpawnPosition();
        PlaceCharacter(spawn);
        float ground = 0;
        Log::Info("ZOMOBILE_GROUNDED_SPAWN: server={} placed={} terrainFound={}", VectorText(spawn),
                  VectorText(player_->Owner().Position()),
                  TrueOrFalse(WorldGround::TryGetHeight(spawn.x, spawn.z, ground)));
    }
    // Comes after placing, so Enter gets the grounded position.
    if (player_) reports_.Enter(*session_, player_->Owner());
    entered_ = true;
    if (player_) player_->MovementLocked.Set(Hold::Connection, false);
    GameSession::Current().IsOnlineConfirmed = true;
    RefreshIdentity();
}

void OnlineSessionBridge::HoldCharacter() {
    GameSession::Current().IsOnlineConfirmed = false;
    if (!player_) return;
    player_->MovementLocked.Set(Hold::Connection, true);
    player_->StopGenieMovement();
}

void OnlineSessionBridge::PlaceCharacter(Vec3 position) {
    if (!player_) return;
    player_->PlaceAt(WorldGround::PlaceOnTerrain(position));
    // Uses the position the character really got, after the height was fitted to the terrain.
    reports_.JumpTo(player_->Owner().Position());
}

void OnlineSessionBridge::HandleSelfInfo(const SelfPlayerInfo& self) {
    // The client data is written first, because RefreshIdentity reads name, clan and class from
    // there, not from self.
    GameSession& client = GameSession::Current();
    client.CharacterName = self.Name;
    client.ClanName = self.ClanName;
    client.Race = self.Race;
    client.ClassId = self.ClassId;
    if (stats_) stats_->SetServerIdentity(self.Name);
    if (player_) player_->Owner().Get<PlayerAppearance>()->RefreshEquipment();
    HandleVitals(self.HP, self.MaxHP, self.MP, self.MaxMP);
    RefreshIdentity();
}

void OnlineSessionBridge::HandleVitals(int hp, int maxHp, int mp, int maxMp) {
    if (stats_) stats_->SetServerVitals(hp, maxHp, mp, maxMp);
    session_->Party().ApplySelfVitalsToParty(hp, maxHp, mp, maxMp);
}

// Can be called before the login is complete: it fills in the HUD, the plate and the self info
// parts as far as they exist. nameplate_ is set after BindSession has a session, so session_ is
// usable past that test.
void OnlineSessionBridge::RefreshIdentity() {
    const GameSession& client = GameSession::Current();
    if (auto* hud = ZoClientContext::Find<HudHost>())
        hud->SetPlayerIdentity(client.CharacterName, client.ClanName,
                               CharacterClassInfo::Name(client.ClassId), client.IsOnlineConfirmed);
    if (!nameplate_) return;
    nameplate_->Set(client.ClanName, client.CharacterName, ZoNameplate::SelfColor);
    const std::uint16_t id = session_->Self().OwnUserId();
    bool leader = false;
    const bool member = session_->Party().TryGetPartyRole(id, leader);
    nameplate_->SetPartyRole(member, leader);
    nameplate_->SetPlayerId(id);
    if (!session_->Self().HasSelfInfo()) return;
    const SelfPlayerInfo& self = session_->Self().SelfInfo();
    nameplate_->SetRank(self.TotalNpRank, self.MonthlyNpRank);
    nameplate_->SetClanDuty(self.ClanId ? self.ClanFame : 0);
    nameplate_->SetRebirthLevel(self.RebirthLevel);
    nameplate_->SetCoverTitle(LocalCoverTitle());
    ShowClanMark(nameplate_->Owner(), *session_, self);
}

// ---- Titles

std::uint16_t OnlineSessionBridge::LocalCoverTitle() const {
    // Once achievements are ready their title wins, even if it is 0; until then the one from self
    // info is used.
    if (session_->Achievements().AchieveStateReady()) return session_->Achievements().Titles().CoverTitleId;
    return session_->Self().HasSelfInfo() ? session_->Self().SelfInfo().CoverTitleId : 0;
}

void OnlineSessionBridge::EnsureTitleNames() {
    // Asks again after 12 seconds until the definitions are there. The time is moved only when a
    // request goes out, so waiting for InWorld adds no delay.
    if (session_->Achievements().AchieveDefsReady() || Clock::UnscaledTime() < nextTitleRequest_) return;
    if (session_->Stage() != SessionStage::InWorld || !session_->GameConnectionActive()) return;
    nextTitleRequest_ = Clock::UnscaledTime() + 12;
    session_->Achievements().RequestAchieveData();
}

void OnlineSessionBridge::HandleTitles() {
    ++ZoNameplate::TitleEpoch;
    const AchievementsFamily& achievements = session_->Achievements();
    // The exchange runs only once the definitions are ready, so an earlier call does not use up
    // the single log line.
    if (achievements.AchieveDefsReady() && !std::exchange(titlesLogged_, true))
        Log::Info("ZOMOBILE_TITLE: unvan adlari yuklendi={} kendi={}", achievements.AchieveTitles().size(),
                  LocalCoverTitle());
    if (nameplate_) nameplate_->SetCoverTitle(LocalCoverTitle());
}

// ---- Zones

void OnlineSessionBridge::HandleZone(int zone) {
    const std::string scene = ZoClientProfile::WorldScene(zone, FindWorldScene(zone));
    if (scene.empty()) {
        Log::Warn("ZOMOBILE_ZONE_UNSUPPORTED: {}", zone);
        session_->Zones().OnWarpFailed("Zone " + std::to_string(zone) + " haritasi mobilde henuz yok.");
    } else if (!changesZone_ && Owner().InScene().Name() == scene) {
        // Already in that scene, so the teleport needs no loading. During a change this branch is
        // closed: the scene still bears the old name but is on its way out.
        session_->Zones().SendZoneChangeAck(1);
        PlaceCharacter(session_->Zones().ServerSpawnPosition());
    } else {
        Start(LoadZone(scene));
    }
}

Routine OnlineSessionBridge::LoadZone(std::string scene) {
    // Stops movement reports and keeps OnDestroyed from disconnecting while the load replaces this
    // world.
    changesZone_ = true;
    // If ZoMultiClient takes the change over, nothing is acknowledged or loaded here.
    if (ZoMultiClient::ChangeZone(*this, scene)) co_return;
    session_->Zones().SendZoneChangeAck(1);
    Log::Info("ZOMOBILE_ZONE_LOADING_ACK: {}", scene);
    // The connection is served all the while.
    co_await ZoSceneLoader::Load(scene, LoadMode::Single, [session = session_](float, const std::string&) {
        if (session) session->Pump();
    });
}

}  // namespace ZoMobile
