#pragma once

#include "base/async/routine.h"
#include "engine/scene/component.h"

namespace ZoMobile {

/// Shows an NPC or monster die: by its model's own motion, or by falling over.
class ZoNpcDeathVisual final : public Component {
public:
    /// Once; further calls do nothing.
    void Play();

private:
    static Routine Fall(Ref<SceneObject> model);
    bool played_ = false;
};

}  // namespace ZoMobile
