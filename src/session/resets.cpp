#include "session/resets.h"

#include "session/families.h"
#include "session/session.h"

namespace ZoMobile::Forget {

void ForLogin(TarrowOnlineSession& session) {
    session.Recovery().Reset();
    session.Loot().ForgetBlockedLootItems();
    session.Premium().Forget();
    session.Perks().Forget();
    session.Points().ForgetRequest();
}

void ForNewServer(TarrowOnlineSession& session) {
    session.Chat().ForgetPrivateChat();
    session.Party().ForgetParty();
    session.Labour().ResetMining();
    ClanFamily::OnClanMarksOutdated();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
}

void ForNewCharacter(TarrowOnlineSession&) {}

void ForNewZone(TarrowOnlineSession& session) {
    session.Magic().ForgetSnapshots();
    session.Items().ForgetRemoval();
}

void ForReconnect(TarrowOnlineSession& session) {
    session.Nearby().ClearPreviousZoneActors();
    session.Clan().ForgetDonation();
    session.Party().ForgetParty();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
    session.Points().ForgetRequest();
    session.Anvil().ForgetUpgrade();
}

void ForDisconnect(TarrowOnlineSession& session) {
    session.Entry().ForgetCreation();
    session.Chat().ForgetSystemChat();
    session.Recovery().Reset();
    session.Chat().ForgetPrivateChat();
    session.Party().ForgetParty();
    session.Magic().ForgetSnapshots();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
}

}  // namespace ZoMobile::Forget
