#pragma once

#include "net/byte_buffer.h"
#include "net/opcodes.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// What a request may do without although most may not.
enum class Allow : unsigned {
    Nothing = 0,
    AnyStage = 1,   ///< also outside the world
    Suspended = 2,  ///< also while a reconnect holds gameplay back
};
constexpr Allow operator|(Allow a, Allow b) { return static_cast<Allow>(unsigned(a) | unsigned(b)); }
constexpr bool Has(Allow set, Allow flag) { return (unsigned(set) & unsigned(flag)) != 0; }

/// What a family uses of its session.
class SessionLink {
public:
    explicit SessionLink(TarrowOnlineSession& session) : session_(session) {}

    /// The session itself, for its other families.
    TarrowOnlineSession& Session() const { return session_; }

    /// "May I send?": in the world, connected and not suspended, but for what `allow` names.
    bool MayPlay(Allow allow = Allow::Nothing) const;

    /// Queues a packet of these fields on the game connection; true, so that a request can end with it.
    template <class... Fields>
    bool Send(std::uint8_t opcode, const Fields&... fields) const {
        return SendPayload(opcode, ZoByteBuffer::Of(fields...));
    }
    bool SendPayload(std::uint8_t opcode, const ZoByteBuffer& payload) const;

private:
    TarrowOnlineSession& session_;
};

}  // namespace ZoMobile
