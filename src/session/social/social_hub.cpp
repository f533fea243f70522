/*
 * Turns social hub frames into events and sends ready-made frames out through the session link.
 * Sending stops with false while the link does not allow play. Replies are told apart by one type
 * byte, and an unknown type raises nothing.
 */
#include "session/social/social_hub.h"

#include "session/read_message.h"

namespace ZoMobile {

bool SocialHubFamily::SendSocialHub(const ZoByteBuffer& request) {
    return link_.MayPlay() && link_.SendPayload(Varlock, request);
}

void SocialHubFamily::NotifyPrivateThreadRead(const std::string& name) {
    if (!name.empty()) OnPrivateThreadRead(name);
}

void SocialHubFamily::HandleSocialHubVarlock(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_SOCIALHUB: paket okunamadı", [&] { ReadReply(in); });
}

void SocialHubFamily::ReadReply(ZoByteBuffer& in) {
    using namespace SocialHubProtocol;
    // The type byte is the second one, so the first is stepped over.
    in.Skip(1);
    switch (in.ReadUInt8()) {
        case State:
            return OnSocialHubState(ReadState(in));
        case History:
            return OnSocialHubLines(ReadHistory(in), -1);
        case Message: {
            // The line comes before the count in the buffer, and a statement of its own fixes that
            // order, which call arguments would not.
            const std::vector lines{ReadLine(in)};
            return OnSocialHubLines(lines, in.ReadUInt16());
        }
        case SayResult:
            return OnSocialHubSayResult(ReadSayResult(in));
        case ListResult:
            return OnSocialHubPage(ReadPage(in));
        case LookupResult: {
            std::uint16_t request = 0;
            const auto players = ReadLookup(in, request);
            return OnSocialHubLookup(request, players);
        }
    }
}

}  // namespace ZoMobile
