#pragma once

#include "net/packet.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// Hands a packet of the game server to the families that want it. Who gets what, and in which order,
/// stands in two tables in dispatch.cpp. An error that a handler throws goes on to the caller.
void DispatchGamePacket(TarrowOnlineSession& session, ZoPacket& packet);

}  // namespace ZoMobile
