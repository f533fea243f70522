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
class AutoDropFamily;
class BorderFamily;
class BurningFamily;
class ChaoticFamily;
class ChatFamily;
class ChatRoomsFamily;
class ClanFamily;
class CollectionRaceFamily;
class DailyQuestsFamily;
class EntryFamily;
class ExchangeFamily;
class FriendsFamily;
class GenieFamily;
class GmPanelFamily;
class HeartbeatFamily;
class HelmetFamily;
class ItemsFamily;
class KingFamily;
class LabourFamily;
class LettersFamily;
class LootFamily;
class MagicFamily;
class MaintenanceFamily;
class MonsterStoneFamily;
class MovementFamily;
class NamesFamily;
class NearbyFamily;
class OfflineMerchantFamily;
class PartyFamily;
class PartyBoardFamily;
class PerksFamily;
class PetFamily;
class PkRankingFamily;
class PointsFamily;
class PremiumFamily;
class QuestsFamily;
class RebirthFamily;
class RecoveryFamily;
class ScheduleFamily;
class SecurityFamily;
class SelfFamily;
class ServicesFamily;
class ShopFamily;
class SiegeFamily;
class SocialHubFamily;
class StallsFamily;
class StatesFamily;
class StatuesFamily;
class TagsFamily;
class TimedItemsFamily;
class TournamentFamily;
class TowerFamily;
class TradeFamily;
class UpgradesFamily;
class VipStorageFamily;
class VoiceFamily;
class WarehouseFamily;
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
    /// Ends in stage Failed; the connections stay until Disconnect. What follows from the first failure is
    /// not told.
    void Fail(const std::string& message);
    /// The server is there, though the stage stays: its silence counts from now on.
    void NoteAnswer();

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

    // By shelf.
    AccountFamily& Account();
    EntryFamily& Entry();
    RecoveryFamily& Recovery();
    HeartbeatFamily& Heartbeat();
    SecurityFamily& Security();

    SelfFamily& Self();
    MovementFamily& Movement();
    ZonesFamily& Zones();
    MagicFamily& Magic();
    PointsFamily& Points();
    PerksFamily& Perks();
    RebirthFamily& Rebirth();
    NamesFamily& Names();
    PetFamily& Pet();
    LabourFamily& Labour();
    GenieFamily& Genie();
    AchievementsFamily& Achievements();
    BurningFamily& Burning();

    NearbyFamily& Nearby();
    StatesFamily& States();
    HelmetFamily& Helmet();
    TagsFamily& Tags();
    StatuesFamily& Statues();

    ItemsFamily& Items();
    LootFamily& Loot();
    WarehouseFamily& Warehouse();
    VipStorageFamily& VipStorage();
    TradeFamily& Trade();
    TimedItemsFamily& TimedItems();
    AutoDropFamily& AutoDrop();
    MaintenanceFamily& Maintenance();

    ShopFamily& Shop();
    ServicesFamily& Services();
    StallsFamily& Stalls();
    OfflineMerchantFamily& OfflineMerchant();
    PremiumFamily& Premium();
    AnvilFamily& Anvil();
    UpgradesFamily& Upgrades();
    ExchangeFamily& Exchange();
    ChaoticFamily& Chaotic();

    ChatFamily& Chat();
    ChatRoomsFamily& ChatRooms();
    LettersFamily& Letters();
    FriendsFamily& Friends();
    SocialHubFamily& SocialHub();

    PartyFamily& Party();
    PartyBoardFamily& PartyBoard();
    VoiceFamily& Voice();
    ClanFamily& Clan();
    KingFamily& King();
    PkRankingFamily& PkRanking();

    QuestsFamily& Quests();
    DailyQuestsFamily& DailyQuests();

    ScheduleFamily& Schedule();
    BorderFamily& Border();
    MonsterStoneFamily& MonsterStone();
    CollectionRaceFamily& CollectionRace();
    SiegeFamily& Siege();
    TowerFamily& Tower();
    TournamentFamily& Tournament();
    GmPanelFamily& GmPanel();

private:
    struct Inner;

    void HangUpOnSilence();

    SessionStage stage_ = SessionStage::Idle;
    double stageSince_ = 0;  ///< or since the last answer
    std::string statusMessage_;
    std::unique_ptr<Inner> inner_;
};

}  // namespace ZoMobile
