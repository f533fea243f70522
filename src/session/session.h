#pragma once

#include <memory>
#include <string>

#include "base/event.h"
#include "base/object.h"
#include "session/stage.h"

namespace ZoMobile {

class AccountFamily;
class AchievementsFamily;
class AnvilFamily;
class ChatFamily;
class ChatRoomsFamily;
class ClanFamily;
class EntryFamily;
class GenieFamily;
class HeartbeatFamily;
class HelmetFamily;
class ItemsFamily;
class LabourFamily;
class LootFamily;
class MagicFamily;
class MovementFamily;
class NamesFamily;
class NearbyFamily;
class PartyFamily;
class PerksFamily;
class PetFamily;
class PointsFamily;
class PremiumFamily;
class QuestsFamily;
class RebirthFamily;
class RecoveryFamily;
class SecurityFamily;
class SelfFamily;
class SiegeFamily;
class StatesFamily;
class TagsFamily;
class ZonesFamily;
class ZoConnection;
struct ZoPacket;

/// One account's conversation with the login server and then with a game server. What it keeps and can ask
/// for stands in families, each with a small header of its own: session->Chat().SendChat(…). It is ended by
/// Disconnect and never used again.
class TarrowOnlineSession final : public Object {
public:
    TarrowOnlineSession();
    ~TarrowOnlineSession() override;

    SessionStage Stage() const { return stage_; }
    /// The stage's name, or why the session failed.
    const std::string& StatusMessage() const { return statusMessage_; }
    void SetStage(SessionStage stage);
    /// Ends in stage Failed; the connections stay until Disconnect.
    void Fail(const std::string& message);

    /// Once a frame, by the session's one owner. All that arrived is handled in here.
    void Pump();
    /// Ends the session for good; what its connections still report is ignored.
    void Disconnect();

    /// Connected to a game server and not held back by a reconnect, whatever the stage.
    bool GameConnectionActive() const;
    /// The connection to the game server, for figures about it; null before there is one.
    const ZoConnection* GameConnection() const;

    Event<SessionStage> OnStageChanged;
    Event<const std::string&> OnError;

    AccountFamily& Account();
    EntryFamily& Entry();
    RecoveryFamily& Recovery();
    HeartbeatFamily& Heartbeat();
    SelfFamily& Self();
    NearbyFamily& Nearby();
    MovementFamily& Movement();
    ZonesFamily& Zones();
    StatesFamily& States();
    ItemsFamily& Items();
    LootFamily& Loot();
    MagicFamily& Magic();
    AnvilFamily& Anvil();
    PremiumFamily& Premium();
    PerksFamily& Perks();
    PetFamily& Pet();
    LabourFamily& Labour();
    PointsFamily& Points();
    ChatFamily& Chat();
    ChatRoomsFamily& ChatRooms();
    PartyFamily& Party();
    ClanFamily& Clan();
    GenieFamily& Genie();
    QuestsFamily& Quests();
    RebirthFamily& Rebirth();
    NamesFamily& Names();
    SecurityFamily& Security();
    HelmetFamily& Helmet();
    TagsFamily& Tags();
    AchievementsFamily& Achievements();
    SiegeFamily& Siege();

private:
    struct Inner;

    void HangUpOnSilence();

    SessionStage stage_ = SessionStage::Idle;
    double stageSince_ = 0;
    std::string statusMessage_;
    std::unique_ptr<Inner> inner_;
};

}  // namespace ZoMobile
