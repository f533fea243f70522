#include "session/resets.h"

#include "session/families.h"
#include "session/session.h"

namespace ZoMobile::Forget {

void ForLogin(TarrowOnlineSession& session) {
    session.Recovery().Reset();
    session.Genie().ForgetResume();
    session.Genie().ForgetMode();
    session.Loot().ForgetBlockedLootItems();
    session.Premium().Forget();
    session.Perks().Forget();
    session.Points().ForgetRequest();
}

void ForNewServer(TarrowOnlineSession& session) {
    session.Chat().ForgetPrivateChat();
    session.Party().ForgetParty();
    session.Genie().ResetGeniePartyPass();
    session.Labour().ResetMining();
    session.Tags().ClearTags();
    ClanFamily::OnClanMarksOutdated();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
    session.Services().ForgetRepairs();
    session.Shop().ResetMerchant();
    session.Warehouse().Reset();
    session.VipStorage().Reset();
    session.Exchange().ResetRightClickExchange();
    session.States().ForgetClickedNpc();
}

void ForNewCharacter(TarrowOnlineSession& session) {
    session.AutoDrop().ForgetTool();
    session.OfflineMerchant().ForgetPriestBar();
    session.Pet().ForgetPet();
}

void ForNewZone(TarrowOnlineSession& session) {
    session.Magic().ForgetSnapshots();
    session.Items().ForgetRemoval();
    session.Services().ForgetRepairs();
    session.Shop().ResetMerchant();
    session.Warehouse().Reset();
    session.VipStorage().Reset();
    session.States().ForgetClickedNpc();
}

void ForReconnect(TarrowOnlineSession& session) {
    session.Chat().ForgetPrivateChat();
    session.Nearby().ClearPreviousZoneActors();
    session.Clan().ForgetDonation();
    session.Party().ForgetParty();
    session.Genie().ResetGeniePartyPass();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
    session.Services().ForgetRepairs();
    session.Shop().ResetMerchant();
    session.Warehouse().Reset();
    session.VipStorage().Reset();
    session.Points().ForgetRequest();
    session.States().ForgetClickedNpc();
    session.Anvil().ForgetUpgrade();
    session.Pet().ForgetMove();
}

void ForDisconnect(TarrowOnlineSession& session) {
    session.Entry().ForgetCreation();
    session.Chat().ForgetSystemChat();
    session.Genie().ForgetResume();
    session.Recovery().Reset();
    session.Chat().ForgetPrivateChat();
    session.Border().ResetBorderDefence();
    session.Siege().ResetCsw();
    session.DailyQuests().ResetDailyQuests();
    session.CollectionRace().ResetCollectionRace();
    session.Statues().ResetHavelmereStatues();
    session.Party().ForgetParty();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
    session.Services().ForgetRepairs();
    session.Shop().ResetMerchant();
    session.Warehouse().Reset();
    session.VipStorage().Reset();
    session.Exchange().ResetRightClickExchange();
    session.States().ForgetClickedNpc();
}

}  // namespace ZoMobile::Forget
