#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "character/rig/motion_source.h"
#include "character/rig/rig_skeleton.h"
#include "engine/scene/component.h"
#include "quality/visual_part.h"

namespace ZoMobile {

inline namespace Engine {
class SkinnedRenderer;
}

/// The animated model of a player: finds the skeletons of a figure, poses them from the race's motion data,
/// and knows where each joint is. Joints are known by their number in the motion data: 2 chest, 5 left elbow,
/// 7 left hand, 9 right shoulder, 10 right elbow, 12 right hand, 13 neck, 14 head.
class ZoCleanCharacterRig final : public Component, public VisualPart {
public:
    static constexpr int AfterAnimationOrder = PoseOrder;

    /// Puts a rig on the actor, or uses the one that is there. Null with the reason; the actor's rig then
    /// rests until the next attempt.
    static ZoCleanCharacterRig* TryAttach(SceneObject* actor, SceneObject* model, std::uint8_t race,
                                          std::uint16_t classId, std::string& error);
    /// Takes in the skins of a part that was put below the model, such as armour.
    bool TryRegisterAdditionalSkins(SceneObject& part, std::string& error);
    /// Call it before such a part goes.
    void UnregisterSkinsBelow(const SceneObject& part);
    /// Raises the hip of every skeleton, in the actor's metres.
    void ShiftHip(float up);

    bool IsReady() const { return ready_; }
    /// That of an actor, if it has one that is ready.
    static ZoCleanCharacterRig* ReadyOn(const SceneObject& actor);
    std::uint8_t Race() const { return race_; }
    std::uint16_t ClassId() const { return classId_; }
    float SourceHeightMeters() const { return height_; }
    /// What figures wear is made for one of 1.8 m.
    float SizeShare() const { return height_ / 1.8f; }
    SceneObject* ModelRoot() const { return model_.Get(); }
    int AnimatedSkeletonCount() const override { return int(skeletons_.size()); }

    // Actions. Names in any case; each does nothing and is false without a ready rig or such an action.

    /// Stands, walks or runs by the speed in metres a second; a one-shot is finished first.
    void SetMovement(float speed, bool backwards, float playbackScale = 1);
    /// How it stands from now on.
    bool SetIdleAction(std::string_view name);
    bool SetIdleActionId(int id);
    /// Once, and back to the movement; or held on its last frame; or again and again.
    bool TryPlayAction(std::string_view name, bool loop = false, bool hold = false);
    bool TryPlayActionId(int id, bool loop = false, bool hold = false, float playbackScale = 1);
    /// Back to the movement at once.
    void StopAction();
    /// Poses the figure for this moment only.
    bool TrySampleAction(std::string_view name, float seconds);
    /// While it lives the figure stands upright, so that it can be measured.
    class StandingPose {
    public:
        explicit StandingPose(ZoCleanCharacterRig& rig);
        ~StandingPose();
        StandingPose(const StandingPose&) = delete;

    private:
        Ref<ZoCleanCharacterRig> rig_;
    };
    bool HasAction(std::string_view name) const { return ready_ && source_->Action(name); }
    bool HasActionId(int id) const { return ready_ && source_->Action(id); }

    std::string_view CurrentActionName() const { return action_ ? std::string_view(action_->name) : ""; }
    std::string_view IdleActionName() const { return idle_ ? std::string_view(idle_->name) : "breath"; }
    /// A blow that goes on while its character walks; nothing else does.
    bool StrikesWalking() const;
    bool IsOneShotPlaying() const { return ready_ && !looping_ && action_; }
    float CurrentActionDuration() const;
    /// The plain way of standing is fully there.
    bool IsAuthoredGripIdle() const;

    // What a distant or hidden figure saves.
    void SetVisualSampleInterval(float seconds);
    void SetVisualVisibility(bool visible);
    void SetVisualBudget(const VisualBudget& budget) override {
        SetVisualVisibility(budget.visible);
        SetVisualSampleInterval(budget.sampleInterval);
    }

    // Joints; null or nothing when there is none. The body's own skeleton may be invisible, so what hangs on
    // a figure asks for the drawn bone.
    SceneObject* TryResolveJoint(int joint) const;
    SceneObject* TryResolveJoint(std::string_view name) const;
    SceneObject* TryResolveVisibleJoint(int joint) const { return VisibleJoint(joint, false); }
    SceneObject* TryResolveVisibleJoint(std::string_view name) const;
    /// The drawn bone that holds what is gripped at a joint.
    SceneObject* TryResolveVisibleGripJoint(int joint) const;

    struct Offset {
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0};
        Vec3 scale{1};
    };
    struct Socket {
        SceneObject* bone = nullptr;
        Offset offset;
        bool authored = false;  ///< the model has a socket of its own there
    };
    /// Where something held at a joint belongs on the drawn bone.
    std::optional<Socket> TryResolveVisibleSocket(int joint) const;
    std::optional<Offset> TryGetVisibleSocketOffset(int joint, const SceneObject* visibleBone,
                                                    const SceneObject* socket) const;
    /// The drawn bone, and the turn from it to the joint as the motion data has it.
    std::optional<Socket> TryResolveNativeAttachment(int joint) const;
    /// From a drawn bone to the grip at a joint; `mirrorOf` takes the turn of the other hand's joint.
    std::optional<Offset> TryGetNativeGripOffset(int joint, const SceneObject* visibleBone,
                                                 int mirrorOf = -1) const;

    void OnAfterAnimation() override;

private:
    using Skeletons = std::vector<std::unique_ptr<RigSkeleton>>;
    struct SkinBinding {
        Ref<SkinnedRenderer> renderer;
        const RigSkeleton* skeleton;
        int priority, handPriority;
    };
    struct SocketPose {
        Ref<SceneObject> socket;
        Mat4 matrix;
        Quat rotation;
    };

    // Skins and skeletons; rig_skins.cpp.
    void Configure(SceneObject& model);
    void Forget();
    void RegisterModelSkin(SkinnedRenderer& skin);
    void RegisterSkeleton(std::span<SceneObject* const> candidates, const std::string& label);
    bool TryShareBodySkin(SkinnedRenderer& skin);
    void TryPromoteBodySkeleton(SkinnedRenderer& skin);
    bool IsNativeBodySkin(const SkinnedRenderer& skin) const;
    std::optional<std::vector<Mat4>> PlainBind(std::span<const Ref<SceneObject>> bones) const;
    void CaptureSockets(const SceneObject& below);
    void RebuildSkinBindings();
    void DropSpareSkeletons();

    // Playing.
    void ChangeAction(const MotionAction& action, bool loop);
    void ChangeToMovement();
    float DurationOf(const MotionAction& action) const;
    /// How far the last change of actions has got.
    float BlendShare() const;
    void SampleAndPose(float clientFrame, float share);
    void PoseSkeletons(float clientFrame, float share, std::size_t first = 0);

    // Joints; rig_joints.cpp.
    SceneObject* VisibleJoint(int joint, bool hand) const;
    const RigSkeleton* SkeletonWith(const SceneObject* bone, int& index) const;

    bool ready_ = false;
    std::uint8_t race_ = 0;
    std::uint16_t classId_ = 0;
    Ref<SceneObject> model_;
    std::shared_ptr<const ZoCleanMotionSource> source_;
    float height_ = 1.8f, hipShift_ = 0;

    Skeletons skeletons_;  ///< the first one answers for the body
    const RigSkeleton* sharedBody_ = nullptr;
    std::vector<Mat4> sharedBind_;         ///< in the model, of the shared skeleton's bones
    std::vector<Ref<SceneObject>> spare_;  ///< hips of copies that were exchanged for the shared skeleton
    std::vector<SkinBinding> skins_;
    std::vector<SocketPose> sockets_;  ///< as they are in "breath"

    float frame_ = 0;  ///< of the motion data, as it was posed last
    const MotionAction* action_ = nullptr;
    const MotionAction* movement_ = nullptr;  ///< what it comes back to
    const MotionAction* idle_ = nullptr;
    float elapsed_ = 0, blendElapsed_ = 0, movementScale_ = 1, oneShotScale_ = 1;
    bool looping_ = false, hold_ = false, posedOnce_ = false, walks_ = false;
    float sampleInterval_ = 0, nextSample_ = 0;
    bool visible_ = true;
};

}  // namespace ZoMobile
