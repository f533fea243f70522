#pragma once

#include <map>
#include <vector>

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

class ZoCleanVisibleJointFollower;
class ZoNpcAnimatorBinder;

/// Shows a creature in the place of a player whom a skill has transformed. A creature with arms like a
/// human's holds the player's weapons.
class ZoTransformVisual final : public Component {
public:
    /// What hands hold follows the creature where it stands in this frame.
    static constexpr int AfterAnimationOrder = PoseOrder;

    struct Row {
        int Size = 0;   ///< in percent; below 1 as it was made
        int Looks = 0;  ///< the picture of an NPC
        int Use = 0;
    };
    /// Null for a skill that transforms nobody.
    static const Row* TryGetRow(std::uint32_t skill);
    /// Values below 8 are states, such as a giant's size.
    static bool IsTransformSkill(std::uint32_t value) { return value >= 8 && TryGetRow(value); }
    /// Any value that is no such skill ends the transformation.
    static void Apply(SceneObject& actor, std::uint32_t value);

    void Set(std::uint32_t skill);
    void Clear();
    std::uint32_t SkillId() const { return model_ ? skill_ : 0; }
    /// A root object of its own, or null.
    SceneObject* Model() const { return model_.Get(); }
    void SetStealthHidden(bool hidden);

    void OnEnabled() override { SetStealthHidden(stealthHidden_); }
    void OnDisabled() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override { Clear(); }

private:
    void FindArms();
    void FollowRoot();
    void RetargetHeld();
    void HideOwnVisuals();
    void ShowOwnVisuals();
    void ShowGait();

    std::uint32_t skill_ = 0;
    Ref<SceneObject> model_;
    Ref<ZoNpcAnimatorBinder> binder_;
    LocalPlacement placement_;  ///< of the model, seen from the actor
    bool stealthHidden_ = false;
    std::vector<Ref<Renderer>> hidden_;
    std::map<int, Ref<SceneObject>> joints_;
    std::vector<Ref<ZoCleanVisibleJointFollower>> retargeted_;
    Vec3 lastPosition_{0};
    float shownGait_ = -1, smoothSpeed_ = 0, nextScan_ = 0;
};

}  // namespace ZoMobile
