#pragma once

#include "engine/canvas/elements.h"

namespace ZoMobile {

/// Shows for a moment which skill the own character uses: its picture rises beside the head.
class ZoSkillNamePopup final : public Component {
public:
    static constexpr int AfterAnimationOrder = NameplatesOrder;

    /// The user pressed it.
    static void OnPressed(SceneObject& caster, std::uint32_t skillId);
    /// A step of it was sent or heard of: shown unless it was a moment ago.
    static void OnStep(SceneObject& caster, std::uint32_t skillId);

    void OnAfterAnimation() override;

private:
    static void Show(SceneObject& caster, std::uint32_t skillId);

    Ref<SceneObject> caster_;
    float height_ = 2, born_ = 0;
};

}  // namespace ZoMobile
