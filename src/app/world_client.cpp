/*
 * Listens for loaded scenes and equips those whose name starts with "World_" with session objects,
 * camera and HUD, while LetWalk equips the own character. The two meet at the camera rig: Furnish
 * puts it on the main camera, and LetWalk finds it there and gives it the character to follow.
 */
#include "app/world_client.h"

#include "control/fighter.h"
#include "control/offline/npc_ai.h"
#include "control/offline/offline_loot.h"
#include "control/walking/camera_rig.h"
#include "control/walking/layer_distances.h"
#include "control/walking/player_controller.h"
#include "engine/canvas/elements.h"
#include "engine/draw/camera.h"
#include "engine/scene/component_types.h"
#include "engine/scene/scene.h"
#include "hud/hud.h"
#include "world/entities/session_bridge.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

namespace {

void Furnish(const Scene& scene) {
    // A bridge that is already there marks the world as furnished, so nothing is added twice.
    if (!scene.Name().starts_with("World_") || scene.InWorld().Find<OnlineSessionBridge>()) return;
    SceneObject& client = SceneObject::Make("Client");
    client.Add<NetworkWorldSync>();
    client.Add<OnlineSessionBridge>();

    Camera* camera = Camera::Main();
    if (!camera) {
        SceneObject& eye = SceneObject::Make("Main Camera");
        eye.SetTag("MainCamera");
        camera = &eye.Add<Camera>();
    }
    camera->Owner().GetOrAdd<ThirdPersonCameraRig>();
    camera->Owner().GetOrAdd<ZoLayerCullDistances>();

    if (scene.InWorld().Find<HUDController>()) return;
    // As large as on a screen of that height, whatever its width.
    Canvas& canvas = Canvas::Make("HUD", 0, {.reference = {1920, 1080}, .match = 1});
    AddElement(canvas, "HUD", Place::Fill()).Owner().Add<HUDController>();
}

}  // namespace

void LetWalk(SceneObject& actor) {
    actor.GetOrAdd<PlayerController>();
    LetFight(actor);
    actor.GetOrAdd<InventorySystem>();
    // Without a rig in this world the character still gets its controls; just the following is
    // left out.
    if (auto* camera = actor.InWorld().Find<ThirdPersonCameraRig>()) camera->SetTarget(&actor);
}

void FurnishWorlds() {
    ComponentTypes::Register<HUDController>("HUDController");
    ComponentTypes::Register<NpcAI>("NpcAI");
    ComponentTypes::Register<LootDrop>("LootDrop");
    // Static, so that the subscription outlives this call; ending the former one first leaves a
    // single listener however often this runs.
    static Subscription furnishing;
    furnishing.End();
    furnishing = Scenes::OnLoaded.Subscribe([](Scene& scene, LoadMode) { Furnish(scene); });
}

}  // namespace ZoMobile
