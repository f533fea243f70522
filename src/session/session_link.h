#pragma once

#include <memory>

#include "net/byte_buffer.h"
#include "net/opcodes.h"

namespace ZoMobile {

class TarrowOnlineSession;
class ZoConnection;

/// What a request may do without although most may not.
enum class Allow : unsigned {
    Nothing = 0,
    AnyStage = 1,   ///< also outside the world
    Suspended = 2,  ///< also while a reconnect holds gameplay back
};
constexpr Allow operator|(Allow a, Allow b) { return static_cast<Allow>(unsigned(a) | unsigned(b)); }
constexpr bool Has(Allow set, Allow flag) { return (unsigned(set) & unsigned(flag)) != 0; }

/// What a family uses of its session: the session itself and the connection to the game server.
class SessionLink {
public:
    explicit SessionLink(TarrowOnlineSession& session) : session_(session) {}
    ~SessionLink();

    /// The session itself, for its other families.
    TarrowOnlineSession& Session() const { return session_; }

    /// "May I send?": in the world, connected and not suspended, but for what `allow` names.
    bool MayPlay(Allow allow = Allow::Nothing) const;

    /// Queues a packet of these fields on the game connection; true, so that a request can end with it.
    /// False only when there never was a connection.
    template <class... Fields>
    bool Send(std::uint8_t opcode, const Fields&... fields) const {
        return SendPayload(opcode, ZoByteBuffer::Of(fields...));
    }
    bool SendPayload(std::uint8_t opcode, const ZoByteBuffer& payload) const;

    /// The connection to the game server: null before there is one, another one after each reconnect.
    ZoConnection* Game() const { return game_.get(); }
    void SetGame(std::shared_ptr<ZoConnection> connection) { game_ = std::move(connection); }
    void PumpGame() const;

    /// After Disconnect nothing that the connections still report counts any more.
    bool Closed() const { return closed_; }
    void SetClosed(bool closed) { closed_ = closed; }

private:
    TarrowOnlineSession& session_;
    std::shared_ptr<ZoConnection> game_;
    bool closed_ = false;
};

}  // namespace ZoMobile
