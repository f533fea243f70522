#pragma once

#include "base/event.h"
#include "session/session_link.h"
#include "session/social/hub_protocol.h"

namespace ZoMobile {

/// Carries the frames of the social hub; SocialHubManager says what is sent when.
class SocialHubFamily {
public:
    explicit SocialHubFamily(SessionLink& link) : link_(link) {}

    bool SocialHubReady() const { return link_.MayPlay(); }
    /// A whole frame, as SocialHubProtocol builds them.
    bool SendSocialHub(const ZoByteBuffer& request);
    /// Tells everybody who counts unread private lines.
    void NotifyPrivateThreadRead(const std::string& name);

    void HandleSocialHubVarlock(ZoByteBuffer& in);

    Event<const SocialHubStatus&> OnSocialHubState;
    /// With the number of those online; -1 for lines of the history.
    Event<const std::vector<SocialHubLine>&, int> OnSocialHubLines;
    Event<const SocialHubSayResult&> OnSocialHubSayResult;
    Event<const SocialHubPage&> OnSocialHubPage;
    Event<std::uint16_t, const std::vector<SocialHubPlayer>&> OnSocialHubLookup;
    Event<const std::string&> OnPrivateThreadRead;

private:
    void ReadReply(ZoByteBuffer& in);

    SessionLink& link_;
};

}  // namespace ZoMobile
