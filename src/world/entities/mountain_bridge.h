#pragma once

#include "engine/scene/component.h"
#include "engine/scene/space.h"
#include "session/nearby/npc_records.h"

namespace ZoMobile {

inline namespace Engine {
class Collider;
}

/// On the NPC of a drawbridge of Tolvenn. Shut, its model stands upright and blocks the lane; opened, it
/// falls onto the slope and can be walked on.
class ZoTolvennBridge final : public Component {
public:
    static bool IsBridge(const NpcSpawnInfo& info, std::uint8_t zone) {
        return info.PictureId == 6700 && zone == 87;
    }

    /// One whose model or place does not fit stays as it was built.
    void Apply(std::uint8_t state);

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    bool Setup();
    Collider& Box(const char* name, Vec3 position, const Quat& rotation, Vec3 size);
    void Pose();

    Ref<SceneObject> model_;
    Ref<Collider> wall_, deck_;
    Quat basis_{1, 0, 0, 0};
    Vec3 hinge_{0}, dir_{0}, side_{0}, pivot_{0};
    float progress_ = 0;  ///< 0 upright, 1 lying
    int lane_ = -1;
    bool open_ = false;
};

}  // namespace ZoMobile
