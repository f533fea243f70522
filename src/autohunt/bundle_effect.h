#pragma once

#include "core/session_follower.h"

namespace ZoMobile {

class ZoRemoteGenieEffect;

/// While the hunt is on, the own character has the same light at its feet as other hunters.
class ZoGenieBundleEffect final : public SessionFollower {
public:
    void OnFrame() override;
    void OnDestroyed() override { Unbind(); }

private:
    void Bind(TarrowOnlineSession&) override { Unbind(); }
    void Unbind() override;

    Ref<ZoRemoteGenieEffect> light_;
    float nextOwnerSearch_ = 0;
};

}  // namespace ZoMobile
