#pragma once

namespace ZoMobile {

class TarrowOnlineSession;

/// What a session forgets, and in which order. A family that keeps something only for as long as a server,
/// a character, a zone or a connection lasts has its lines in resets.cpp, and nowhere else.
namespace Forget {

void ForLogin(TarrowOnlineSession& session);         ///< a login begins
void ForNewServer(TarrowOnlineSession& session);     ///< a game server was chosen
void ForNewCharacter(TarrowOnlineSession& session);  ///< a character is being selected
void ForNewZone(TarrowOnlineSession& session);       ///< the server moves the character to a zone
void ForReconnect(TarrowOnlineSession& session);     ///< the server took the character back
void ForDisconnect(TarrowOnlineSession& session);    ///< the session ends

}  // namespace Forget
}  // namespace ZoMobile
