/*
 * Looks the character up in the client context on every call.
 */
#include "actors/local_player.h"

#include "core/client_context.h"

namespace ZoMobile {

LocalPlayer* LocalPlayer::Find() { return ZoClientContext::Find<LocalPlayer>(); }

}  // namespace ZoMobile
