#include "session/resets.h"

#include "session/families.h"
#include "session/session.h"

namespace ZoMobile::Forget {

void ForLogin(TarrowOnlineSession& session) { session.Recovery().Reset(); }

void ForNewServer(TarrowOnlineSession& session) {
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
}

void ForNewCharacter(TarrowOnlineSession&) {}

void ForNewZone(TarrowOnlineSession& session) { session.Items().ForgetRemoval(); }

void ForReconnect(TarrowOnlineSession& session) {
    session.Nearby().ClearPreviousZoneActors();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
}

void ForDisconnect(TarrowOnlineSession& session) {
    session.Entry().ForgetCreation();
    session.Recovery().Reset();
    session.States().ForgetWorldEffects();
    session.Items().ForgetRemoval();
}

}  // namespace ZoMobile::Forget
