/*
 * Tries three ways to show a death and takes the first that the model offers: the binder's death
 * motion, a death state of an Animator with a controller, or a routine that tips over the first
 * model child it finds by name.
 */
#include "world/entities/npcs/npc_death_visual.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/draw/animator/animator.h"
#include "engine/scene/scene_object.h"
#include "world/entities/npcs/npc_animator_binder.h"

namespace ZoMobile {

void ZoNpcDeathVisual::Play() {
    if (std::exchange(played_, true)) return;
    auto* binder = Owner().GetBelow<ZoNpcAnimatorBinder>(Among::All);
    if (binder && binder->PlayDeath()) return;
    if (auto* animator = Owner().GetBelow<Animator>(Among::All); animator && animator->Controller()) {
        animator->rootMotion = false;
        for (const char* state : {"Death", "Die", "die", "death"})
            if (animator->HasState(state)) return animator->CrossFade(state, 0.08f);
    }
    for (const char* name :
         {"ClientNpcModel", "NpcModel", "UnconvertedNpcHumanoid", "UnmappedMonsterStub", "UnmappedNpcStub"})
        if (SceneObject* model = Owner().Child(name)) {
            Start(Fall(model));
            return;
        }
}

Routine ZoNpcDeathVisual::Fall(Ref<SceneObject> model) {
    constexpr float Seconds = 0.55f, Degrees = 82;
    const Quat standing = model->LocalRotation();
    for (float passed = 0; passed < Seconds;) {
        co_await NextFrame();
        // The model may have been destroyed during the wait.
        if (!model) co_return;
        passed += Clock::FrameTime();
        const float t = Clamp01(passed / Seconds);
        // Eases in and out: at half time t is 0.5 and the tilt 41 degrees, and it ends at 82.
        model->SetLocalRotation(standing * FromEuler({0, 0, Degrees * t * t * (3 - 2 * t)}));
    }
}

}  // namespace ZoMobile
