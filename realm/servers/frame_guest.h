#pragma once

#include "net/frames.h"
#include "realm/servers/server_loop.h"
#include "realm/world/beings.h"

namespace ZoMobile::Realm {

/// What happens to a client in place of the answer, the next time that it says this to the game server.
struct Mishap {
    enum Kind {
        Drop,
        Silence,
        Unsaid,  ///< it is done, but the answer gets lost
        Garbage
    };
    std::uint8_t opcode;
    Kind kind;
};

/// What the realm's servers have in common.
struct Common {
    std::vector<Account> accounts = FirstAccounts();
    CipherSettings cipher;
    Line line = Line::Good;
    std::optional<Mishap> mishap;
    int gamePort = 0;
    bool full = false;  ///< the game server lets nobody in
    std::vector<ZoPacket> heardByLogin, heardByGame;

    /// None when the password, in the form that travels, is wrong.
    Account* Find(std::string_view name, std::string_view wirePassword);
};

/// A client that speaks in frames.
class FrameGuest : public Guest {
public:
    void Receive(ByteSpan bytes) override { framer_.Feed(bytes); }

    void SayPayload(std::uint8_t opcode, const ZoByteBuffer& payload);
    template <class... Fields>
    void Say(std::uint8_t opcode, const Fields&... fields) {
        SayPayload(opcode, ZoByteBuffer::Of(fields...));
    }

protected:
    FrameGuest(Common& common, std::vector<ZoPacket>& heard);
    virtual void Take(ZoPacket& packet) = 0;
    /// From the next frame on, both ways.
    void StartCipher(std::uint64_t key);

    Common& common_;
    bool mute_ = false;

private:
    std::vector<ZoPacket>& heard_;
    ZoPacketFramer framer_;
    std::optional<TqCryption> cipher_;
};

}  // namespace ZoMobile::Realm
