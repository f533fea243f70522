#pragma once

#include "character/legacy/common.h"

namespace ZoMobile {

/// Holds a model's legs as they were when it was put on: always, or with an animator, in attacks and while
/// it stands nearly still.
class ZoSelectionRestLegs final : public Component {
public:
    static constexpr int AfterAnimationOrder = Legacy::RestLegsStep;

    void UseForGameplayIdle(Animator* source) { gameplayAnimator_ = source; }
    void RecaptureBindPose();

    void OnCreated() override { RecaptureBindPose(); }
    void OnAfterAnimation() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("gameplayAnimator", gameplayAnimator_);
    }

private:
    struct Held {
        Ref<SceneObject> bone;
        Vec3 position;
        Quat rotation;
    };
    float Weight() const;

    std::vector<Held> held_;
    Ref<Animator> gameplayAnimator_;
};

}  // namespace ZoMobile
