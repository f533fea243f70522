#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// What the clients know of the component that ties a world to its session. It calls
/// ZoMultiClient::RegisterWorld when it is created. While it runs it pumps the session each frame; otherwise
/// the multi-client does.
class WorldBridge : public Component {
public:
    /// The character stands in the world, and the world follows the session.
    virtual bool WorldReady() const = 0;
    /// Another world takes the session over: stop following it, disable yourself, and do not end it later.
    virtual void PrepareRetainedZoneUnload() = 0;
};

}  // namespace ZoMobile
