/*
 * Runs the families' own reset calls in a fixed order for each turning point of a session. No
 * state is held here. Leaving a server, zone or connection, and coming back after a loss, share
 * CloseStores, so whatever is bound to an open counter or trade belongs there.
 */
#include "session/resets.h"

#include "session/families.h"
#include "session/session.h"

namespace ZoMobile::Forget {

/// What the character does at the counter of an NPC or with another player, and whose it is.
static void CloseStores(TarrowOnlineSession& session) {
    session.Trade().Forget();
    session.Services().ForgetRepairs();
    session.Shop().ResetMerchant();
    session.Warehouse().Reset();
    session.VipStorage().Reset();
    session.States().ForgetClickedNpc();
}

// Recovery().Reset() ends only the phase; the last disconnect reason can still be read during the
// new login.
void ForLogin(TarrowOnlineSession& session) {
    session.Recovery().Reset();
    session.Genie().ForgetResume();
    session.Genie().ForgetMode();
    session.Loot().ForgetBlockedLootItems();
    session.Premium().Forget();
    session.Perks().Forget();
    session.Points().ForgetRequests();
}

void ForNewServer(TarrowOnlineSession& session) {
    session.Heartbeat().ForgetAnswers();
    session.Chat().ForgetPrivateChat();
    session.Party().ForgetParty();
    session.Genie().ResetGeniePartyPass();
    session.Labour().ResetMining();
    session.Tags().ClearTags();
    // Raised on the class and not through this session, so its listeners are not tied to one
    // session object.
    ClanFamily::OnClanMarksOutdated();
    session.Magic().ForgetSnapshots();
    session.Self().ForgetStatus();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
    CloseStores(session);
    session.Exchange().ResetRightClickExchange();
}

void ForNewCharacter(TarrowOnlineSession& session) {
    session.States().ForgetOwnLook();
    session.AutoDrop().ForgetTool();
    session.OfflineMerchant().ForgetPriestBar();
    session.Pet().ForgetPet();
    session.Items().Inventory().ForgetMove();
}

// Party, private chat and world effects outlast a change of zone; only the magic snapshots and
// open stores go.
void ForNewZone(TarrowOnlineSession& session) {
    session.Magic().ForgetSnapshots();
    CloseStores(session);
}

// Besides what a new server clears, this drops things still under way, such as an inventory move,
// a donation or an upgrade. Daily quests and siege data are kept, unlike in ForDisconnect.
void ForReconnect(TarrowOnlineSession& session) {
    session.Chat().ForgetPrivateChat();
    session.Nearby().ClearPreviousZoneActors();
    session.Clan().ForgetDonation();
    session.Party().ForgetParty();
    session.Genie().ResetGeniePartyPass();
    session.Labour().ResetMining();
    session.Magic().ForgetSnapshots();
    session.Self().ForgetStatus();
    session.States().ForgetWorldEffects();
    CloseStores(session);
    session.Items().Inventory().ForgetMove();
    session.Items().ForgetRemoval();
    session.Letters().ForgetUnreadRequest();
    session.Premium().ForgetSwitch();
    session.Points().ForgetRequests();
    session.Anvil().ForgetUpgrade();
    session.Pet().ResetPet();
    // Raised after the reset, so listeners find the pet as ResetPet left it.
    session.Pet().OnPetChanged();
    session.CollectionRace().ForgetPreviews();
}

void ForDisconnect(TarrowOnlineSession& session) {
    session.Entry().ForgetCreation();
    session.Chat().ForgetSystemChat();
    session.Genie().ForgetResume();
    session.Recovery().Reset();
    session.Chat().ForgetPrivateChat();
    session.Border().ResetBorderDefence();
    session.Siege().ResetCsw();
    // This raises OnDailyQuestsChanged, so a listener may run while the families further down
    // still hold their old state.
    session.DailyQuests().ResetDailyQuests();
    session.CollectionRace().ResetCollectionRace();
    session.Statues().ResetHavelmereStatues();
    session.Party().ForgetParty();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
    CloseStores(session);
    session.Exchange().ResetRightClickExchange();
}

}  // namespace ZoMobile::Forget
