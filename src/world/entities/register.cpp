/*
 * Registers three component types under the names by which they can be asked for, one of which is
 * defined here.
 */
#include "world/entities/register.h"

#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/scene/component_types.h"
#include "world/entities/npcs/npc_model.h"
#include "world/objects/castle_gates.h"

namespace ZoMobile {

namespace {

/// Keeps its object turned as its client's camera is.
class FaceWorldCamera final : public Component {
public:
    // Runs after the animation, so that an animated pose does not undo the turn. It copies the
    // camera's rotation instead of aiming at its position; without a camera nothing changes.
    void OnAfterAnimation() override {
        if (const Camera* camera = ZoClientContext::Camera()) Owner().SetRotation(camera->Owner().Rotation());
    }
};

}  // namespace

void RegisterEntities() {
    ComponentTypes::Register<ZoCswMapObject>("ZoCswMapObject");
    ComponentTypes::Register<ZoNpcImportedAsset>("ZoNpcImportedAsset");
    ComponentTypes::Register<FaceWorldCamera>("FaceWorldCamera");
}

}  // namespace ZoMobile
