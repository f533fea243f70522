#include "session/resets.h"

#include "session/families.h"
#include "session/session.h"

namespace ZoMobile::Forget {

void ForLogin(TarrowOnlineSession& session) { session.Recovery().Reset(); }

void ForNewServer(TarrowOnlineSession&) {}

void ForNewCharacter(TarrowOnlineSession&) {}

void ForNewZone(TarrowOnlineSession&) {}

void ForReconnect(TarrowOnlineSession&) {}

void ForDisconnect(TarrowOnlineSession& session) {
    session.Entry().ForgetCreation();
    session.Recovery().Reset();
}

}  // namespace ZoMobile::Forget
