/*
 * Registers the control components under their names for scene files, then gives each announced
 * local player a controller and turns the camera to it, if its world has one.
 */
#include "control/register.h"

#include "control/camera_rig.h"
#include "control/layer_distances.h"
#include "control/player_controller.h"
#include "engine/scene/component_types.h"
#include "engine/scene/world.h"
#include "world/entities/player_appearance.h"

namespace ZoMobile {

void StartControl() {
    ComponentTypes::Register<ThirdPersonCameraRig>("ThirdPersonCameraRig");
    ComponentTypes::Register<ZoLayerCullDistances>("ZoLayerCullDistances");
    static Subscription walks;
    // The subscription outlives the call. Ending it first keeps a repeated start from leaving two
    // handlers.
    walks.End();
    walks = PlayerAppearance::OnLocalPlayer.Subscribe([](SceneObject& actor) {
        actor.GetOrAdd<PlayerController>();
        if (auto* camera = actor.InWorld().Find<ThirdPersonCameraRig>()) camera->SetTarget(&actor);
    });
}

}  // namespace ZoMobile
