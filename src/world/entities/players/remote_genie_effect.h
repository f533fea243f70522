#pragma once

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// The light at the feet of a player whose client hunts by itself.
class ZoRemoteGenieEffect final : public Component {
public:
    /// Off takes it away at once.
    void SetActive(bool on);
    void OnFrame() override;
    void OnDestroyed() override { SetActive(false); }

private:
    Ref<SceneObject> anchor_, effect_;
    float nextRefresh_ = 0;
};

}  // namespace ZoMobile
