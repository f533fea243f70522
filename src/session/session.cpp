/*
 * Owns the families of one account's session and drives them. Pump lets the account family and the
 * game connection handle what has arrived, then looks for a silent server and gives the timed
 * families their turn. The stage, its message and stageSince_ tie this together: SetStage and Fail
 * change the stage and tell listeners, NoteAnswer restarts the clock, and HangUpOnSilence reads
 * it. Disconnect closes the link, after which Pump stops before its timed work.
 */
#include "session/session.h"

#include "base/clock.h"
#include "base/log.h"
#include "net/connection.h"
#include "session/families.h"
#include "session/resets.h"

namespace ZoMobile {

// The order of the two members counts: members are built in the order they are declared, and
// families is built from link. On the way out families goes first, while link is still there.
struct TarrowOnlineSession::Inner {
    explicit Inner(TarrowOnlineSession& session) : link(session), families(link) {}

    SessionLink link;
    Families families;
};

TarrowOnlineSession::TarrowOnlineSession() : inner_(std::make_unique<Inner>(*this)) {}
// Defaulted here and not in the header, because unique_ptr can delete an Inner only where that
// type is complete.
TarrowOnlineSession::~TarrowOnlineSession() = default;

// These accessors hand out references into Inner, which is made once in the constructor and not
// replaced, so a reference stays good as long as the session lives and no longer.
AccountFamily& TarrowOnlineSession::Account() { return inner_->families.account; }
EntryFamily& TarrowOnlineSession::Entry() { return inner_->families.entry; }
RecoveryFamily& TarrowOnlineSession::Recovery() { return inner_->families.recovery; }
HeartbeatFamily& TarrowOnlineSession::Heartbeat() { return inner_->families.heartbeat; }
SelfFamily& TarrowOnlineSession::Self() { return inner_->families.self; }
NearbyFamily& TarrowOnlineSession::Nearby() { return inner_->families.nearby; }
MovementFamily& TarrowOnlineSession::Movement() { return inner_->families.movement; }
ZonesFamily& TarrowOnlineSession::Zones() { return inner_->families.zones; }
StatesFamily& TarrowOnlineSession::States() { return inner_->families.states; }
ItemsFamily& TarrowOnlineSession::Items() { return inner_->families.items; }
LootFamily& TarrowOnlineSession::Loot() { return inner_->families.loot; }
WarehouseFamily& TarrowOnlineSession::Warehouse() { return inner_->families.warehouse; }
VipStorageFamily& TarrowOnlineSession::VipStorage() { return inner_->families.vipStorage; }
TradeFamily& TarrowOnlineSession::Trade() { return inner_->families.trade; }
TimedItemsFamily& TarrowOnlineSession::TimedItems() { return inner_->families.timedItems; }
AutoDropFamily& TarrowOnlineSession::AutoDrop() { return inner_->families.autoDrop; }
MaintenanceFamily& TarrowOnlineSession::Maintenance() { return inner_->families.maintenance; }
LettersFamily& TarrowOnlineSession::Letters() { return inner_->families.letters; }
MagicFamily& TarrowOnlineSession::Magic() { return inner_->families.magic; }
AnvilFamily& TarrowOnlineSession::Anvil() { return inner_->families.anvil; }
GmPanelFamily& TarrowOnlineSession::GmPanel() { return inner_->families.gmPanel; }
StatuesFamily& TarrowOnlineSession::Statues() { return inner_->families.statues; }
PkRankingFamily& TarrowOnlineSession::PkRanking() { return inner_->families.pkRanking; }
KingFamily& TarrowOnlineSession::King() { return inner_->families.king; }
ChaoticFamily& TarrowOnlineSession::Chaotic() { return inner_->families.chaotic; }
ExchangeFamily& TarrowOnlineSession::Exchange() { return inner_->families.exchange; }
UpgradesFamily& TarrowOnlineSession::Upgrades() { return inner_->families.upgrades; }
ShopFamily& TarrowOnlineSession::Shop() { return inner_->families.shop; }
ServicesFamily& TarrowOnlineSession::Services() { return inner_->families.services; }
StallsFamily& TarrowOnlineSession::Stalls() { return inner_->families.stalls; }
OfflineMerchantFamily& TarrowOnlineSession::OfflineMerchant() { return inner_->families.offlineMerchant; }
PremiumFamily& TarrowOnlineSession::Premium() { return inner_->families.premium; }
PerksFamily& TarrowOnlineSession::Perks() { return inner_->families.perks; }
PetFamily& TarrowOnlineSession::Pet() { return inner_->families.pet; }
LabourFamily& TarrowOnlineSession::Labour() { return inner_->families.labour; }
PointsFamily& TarrowOnlineSession::Points() { return inner_->families.points; }
ChatFamily& TarrowOnlineSession::Chat() { return inner_->families.chat; }
SocialHubFamily& TarrowOnlineSession::SocialHub() { return inner_->families.socialHub; }
ChatRoomsFamily& TarrowOnlineSession::ChatRooms() { return inner_->families.chatRooms; }
PartyFamily& TarrowOnlineSession::Party() { return inner_->families.party; }
PartyBoardFamily& TarrowOnlineSession::PartyBoard() { return inner_->families.partyBoard; }
FriendsFamily& TarrowOnlineSession::Friends() { return inner_->families.friends; }
BurningFamily& TarrowOnlineSession::Burning() { return inner_->families.burning; }
ClanFamily& TarrowOnlineSession::Clan() { return inner_->families.clan; }
GenieFamily& TarrowOnlineSession::Genie() { return inner_->families.genie; }
QuestsFamily& TarrowOnlineSession::Quests() { return inner_->families.quests; }
ScheduleFamily& TarrowOnlineSession::Schedule() { return inner_->families.schedule; }
VoiceFamily& TarrowOnlineSession::Voice() { return inner_->families.voice; }
BorderFamily& TarrowOnlineSession::Border() { return inner_->families.border; }
MonsterStoneFamily& TarrowOnlineSession::MonsterStone() { return inner_->families.monsterStone; }
CollectionRaceFamily& TarrowOnlineSession::CollectionRace() { return inner_->families.collectionRace; }
TowerFamily& TarrowOnlineSession::Tower() { return inner_->families.tower; }
DailyQuestsFamily& TarrowOnlineSession::DailyQuests() { return inner_->families.dailyQuests; }
RebirthFamily& TarrowOnlineSession::Rebirth() { return inner_->families.rebirth; }
NamesFamily& TarrowOnlineSession::Names() { return inner_->families.names; }
SecurityFamily& TarrowOnlineSession::Security() { return inner_->families.security; }
HelmetFamily& TarrowOnlineSession::Helmet() { return inner_->families.helmet; }
TagsFamily& TarrowOnlineSession::Tags() { return inner_->families.tags; }
AchievementsFamily& TarrowOnlineSession::Achievements() { return inner_->families.achievements; }
TournamentFamily& TarrowOnlineSession::Tournament() { return inner_->families.tournament; }
SiegeFamily& TarrowOnlineSession::Siege() { return inner_->families.siege; }

// The clock starts afresh even when the stage stays the same. The fields are set before the event,
// so a handler reads the new stage and its name.
void TarrowOnlineSession::SetStage(SessionStage stage) {
    stage_ = stage;
    stageSince_ = Clock::RunningSeconds();
    statusMessage_ = NameOf(stage);
    OnStageChanged(stage);
}

// The message tells whether a reason is known. After SetStage(Failed) it equals the stage's name,
// so the next Fail gets through and stores its reason; a second Fail then finds another text there
// and returns without an event.
void TarrowOnlineSession::Fail(const std::string& message) {
    // A server hangs up on whom it has refused, which must not hide why. After a refused character there is
    // no reason yet.
    if (stage_ == SessionStage::Failed && statusMessage_ != NameOf(stage_)) return;
    stage_ = SessionStage::Failed;
    statusMessage_ = message;
    Log::Warn("ZOMOBILE_SESSION_FAIL: {}", message);
    ClanFamily::OnClanMarkRequestsLost(*this);
    OnStageChanged(stage_);
    OnError(message);
}

bool TarrowOnlineSession::GameConnectionActive() const { return inner_->link.MayPlay(Allow::AnyStage); }
const ZoConnection* TarrowOnlineSession::GameConnection() const { return inner_->link.Game(); }

/// Whether only the server can end this stage, and soon. Players take their time, and the selection of a
/// character may be answered late.
static bool AwaitsServer(SessionStage stage) {
    // Both ranges rest on the order in which SessionStage declares its values, so a stage put
    // between their ends counts as waiting for the server, too.
    return (stage >= SessionStage::LoginVersionCheck && stage <= SessionStage::FetchingServerList) ||
           (stage >= SessionStage::GameVersionCheck && stage <= SessionStage::FetchingCharacterList) ||
           stage == SessionStage::EnteringWorld;
}

// With the stage entered at second 100 and an answer noted at 120, HangUpOnSilence holds off until
// 150 instead of 130.
void TarrowOnlineSession::NoteAnswer() { stageSince_ = Clock::RunningSeconds(); }

void TarrowOnlineSession::HangUpOnSilence() {
    constexpr double longestAnswer = 30;
    if (!AwaitsServer(stage_) || Clock::RunningSeconds() - stageSince_ < longestAnswer) return;
    // Restarted before hanging up, so that a stage that does not change at once brings the next
    // attempt after another 30 seconds and not in the next frame.
    stageSince_ = Clock::RunningSeconds();
    const char* reason = "sunucu yanıt vermiyor";
    // Up to this stage the talk is with the login server, which the account family hangs up on;
    // later on it is with the game server.
    if (stage_ <= SessionStage::FetchingServerList)
        inner_->families.account.HangUp(reason);
    else
        inner_->link.Game()->Disconnect(reason);
}

// Arrivals are handled first, so an answer that sets a stage or calls NoteAnswer in this frame
// counts before the silence is measured.
void TarrowOnlineSession::Pump() {
    Ref<TarrowOnlineSession> held(this);  // a handler may let go of the last reference
    Families& families = inner_->families;
    families.account.Pump();
    inner_->link.PumpGame();
    // A handler above may have called Disconnect; the timed work below must not run on a session
    // that is over.
    if (inner_->link.Closed()) return;
    HangUpOnSilence();
    families.account.TickKickOut();
    families.recovery.Tick();
    families.border.TickBorderDefence();
    families.collectionRace.TickCollectionRace();
    families.entry.Tick();
    families.clan.TickDonation();
    families.trade.Tick();
    families.heartbeat.Tick();
}

void TarrowOnlineSession::Disconnect() {
    // Marked first, so that whatever the steps below set off already finds Closed true, as does a
    // Pump that is still running further up the stack.
    inner_->link.SetClosed(true);
    inner_->families.account.CloseKickSocket();
    Forget::ForDisconnect(*this);
    inner_->families.account.Close();
    if (auto* game = inner_->link.Game()) game->Disconnect("session_closed");
    ClanFamily::OnClanMarkRequestsLost(*this);
}

}  // namespace ZoMobile
