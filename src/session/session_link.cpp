#include "session/session_link.h"

#include "session/session.h"

namespace ZoMobile {

bool SessionLink::MayPlay(Allow allow) const {
    return Has(allow, Allow::AnyStage) || session_.Stage() == SessionStage::InWorld;
}

bool SessionLink::SendPayload(std::uint8_t, const ZoByteBuffer&) const { return true; }

}  // namespace ZoMobile
