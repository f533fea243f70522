#pragma once

#include "base/async/routine.h"
#include "engine/draw/animator/animator.h"
#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

/// What becomes of the own character when it dies, and when it lives again. It stands on that character.
/// The server decides when; only without one it comes back by itself.
class PlayerRespawn final : public Component {
public:
    /// Shows the death of a figure without a rig; unless it is set, the first one there is.
    Ref<Animator> animator;
    Animator* CurrentAnimator() const;

    void OnCreated() override;

private:
    void Fall();
    void Rise();
    Routine RiseWithoutServer();

    Vec3 home_{0};
    Quat homeTurn_{1, 0, 0, 0};
    RoutineRunner::Handle waiting_;
};

}  // namespace ZoMobile
