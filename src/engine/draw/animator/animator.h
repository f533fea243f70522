#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/draw/animator/avatar.h"
#include "engine/draw/animator/controller.h"
#include "engine/scene/component.h"

namespace ZoMobile {
inline namespace Engine {

class ClipPlayer;

/// Moves a model through the states of a controller, and knows its bones by their roles. Clips find bones by
/// their paths, so models that share clips share the names of their skeleton. Names that the controller does
/// not know change nothing and read as nought.
class Animator final : public Component {
public:
    /// Whether clips may move the animator's own object.
    bool rootMotion = false;
    float speed = 1;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("controller", controller_);
        field("avatar", avatar_);
        field("rootMotion", rootMotion);
    }

    const Ref<AnimatorController>& Controller() const { return controller_; }
    /// With one of the same states it goes on where it is.
    void SetController(Ref<AnimatorController> controller);
    /// It runs, and has a controller.
    bool Plays() const { return Running() && controller_; }

    const Ref<Avatar>& GetAvatar() const { return avatar_; }
    void SetAvatar(Ref<Avatar> avatar) { avatar_ = std::move(avatar); }
    bool IsHuman() const { return avatar_ && avatar_->IsHuman(); }
    /// Null for a model that is no human or has no such bone.
    SceneObject* Bone(HumanBone bone) const;
    /// The same of the first animator at or below an object.
    static SceneObject* BoneBelow(const SceneObject& object, HumanBone bone);

    bool Has(std::string_view parameter, AnimatorController::Kind kind) const;
    float Number(std::string_view parameter) const;
    /// It gets there like a damped spring with that time; at once without one.
    void Set(std::string_view parameter, float value, float damping = 0);
    /// It stays set until a transition takes it.
    void SetTrigger(std::string_view parameter) { Set(parameter, 1); }
    void ResetTrigger(std::string_view parameter) { Set(parameter, 0); }

    bool HasState(std::string_view state) const;
    bool IsIn(std::string_view state) const;
    bool InTransition() const { return next_.has_value(); }
    bool GoesTo(std::string_view state) const;
    /// Into the start of that state.
    void CrossFade(std::string_view state, float seconds);

    /// Begins anew: the first state, all parameters nought, and the model posed for that.
    void Rebind();

    /// While it lives the model stands as it was made, but for its hips, so that it can be measured.
    class NeutralPose {
    public:
        explicit NeutralPose(const Animator& animator);
        ~NeutralPose();
        NeutralPose(const NeutralPose&) = delete;

    private:
        std::vector<std::pair<Ref<SceneObject>, Quat>> before_;
    };

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    /// All that run; called once a frame.
    static void AdvanceAll();

private:
    struct Playing {
        std::size_t state = 0;
        float phase = 0;  ///< 1 is once through
    };
    struct Value {
        float now = 0, wanted = 0, damping = 0, velocity = 0;
    };
    /// The clips of a state at this moment; none in a state without clips.
    struct Blend {
        Ref<AnimationClip> from, to;
        float share = 0;
        float Length() const;
    };
    void Restart();
    /// Null when there is no such parameter.
    const Value* ValueOf(std::string_view parameter) const;
    Blend BlendOf(const Playing& playing) const;
    void Advance(float seconds);
    void TakeTransition();
    void FadeTo(std::size_t state, float seconds);
    void Pose();

    Ref<AnimatorController> controller_;
    Ref<Avatar> avatar_;
    std::vector<Value> values_;
    Playing current_;
    std::optional<Playing> next_;
    float faded_ = 0, fadeSeconds_ = 0;
    Ref<ClipPlayer> player_;                               ///< never runs by itself
    std::vector<std::pair<Ref<SceneObject>, Quat>> made_;  ///< how all below it was turned at first
};

}  // namespace Engine
}  // namespace ZoMobile
