/*
 * Serves a client until it has its list of servers; of the game world it only asks who is playing,
 * hence the const reference.
 */
#pragma once

#include "realm/servers/frame_guest.h"

namespace ZoMobile::Realm {

class GameWorld;

/// A client of the login server.
class LoginGuest final : public FrameGuest {
public:
    LoginGuest(Common& common, const GameWorld& world)
        : FrameGuest(common, common.heardByLogin), world_(world) {}

private:
    void Take(ZoPacket& packet) override;
    void AnswerLogin(ZoByteBuffer& in);
    void ListServers();

    const GameWorld& world_;
};

}  // namespace ZoMobile::Realm
