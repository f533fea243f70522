#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "character/rig/motion_source.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/skeleton.h"

namespace ZoMobile {

/// One copy of the skeleton in a model, and how it lines up with the motion data. Every list goes by joint.
/// "Actor" is the space of the object that carries the rig.
struct RigSkeleton {
    std::vector<Ref<SceneObject>> bones;  ///< the first one is the hip

    // As the model came: the bones, and the frame of the motion data that fits them best.
    std::vector<Mat4> bindMatrices;
    std::vector<Quat> bindRotations;
    std::vector<Mat4> bindFrame;
    Mat4 calibration{1};  ///< moves the motion data's root onto the hip
    std::vector<Quat> inverseMappedBind;
    Vec3 mappedBindHip{0};
    float bindError = 0;  ///< in metres

    Vec3 hip{0};  ///< in the actor, with all shifts
    // In the first frame of "breath".
    std::vector<Mat4> breathMatrices;
    std::vector<Quat> breathRotations;

    SceneObject* Hip() const { return bones.empty() ? nullptr : bones.front().Get(); }
    /// The joint that this bone stands for, or -1.
    int IndexOf(const SceneObject* bone) const;

    void RememberRest(const SceneObject& actor, float hipShift);
    /// Finds the frame that the model was built in; the result is its error.
    float FitTo(const ZoCleanMotionSource& source);
    void CaptureBlendStart(const SceneObject& actor);
    void CaptureBreath(const SceneObject& actor);
    /// Turns every bone as the sampled joints do; `share` below 1 blends with the start of the fade.
    void Pose(const SceneObject& actor, Vec3 root, std::span<const Quat> turns, float share);

private:
    /// What posing needs of a joint, all in one place.
    struct Joint {
        Quat fromMotion;  ///< follows the motion data's turn to give the bone's in the actor
        Quat blendFrom;   ///< what the present action fades in from
        Vec3 restPosition, restScale;
        int packed = -1;  ///< its bone's place in the skeleton; -1 when the bone is gone
        int parent = -1;  ///< the joint whose bone it hangs on directly, if any
    };
    /// Null when all bones are gone.
    Skeleton* Packed();

    std::vector<Joint> joints_;
    Ref<Skeleton> packed_;
};

/// Whether a bone of a model stands for a joint: exporters put numbers around the name, as in "3-Spine.002".
bool JointNameMatches(std::string_view bone, std::string_view joint);
/// The bone for each joint, in the joints' own order. Throws DataError when one is missing.
std::vector<Ref<SceneObject>> MapBones(std::span<SceneObject* const> candidates,
                                       const std::vector<MotionJoint>& joints);

/// The object and all below it, inactive ones too, parents first.
std::vector<SceneObject*> TreeOf(SceneObject& root);

Mat4 ActorMatrix(const SceneObject& actor, const SceneObject& object);
Quat ActorRotation(const SceneObject& actor, const SceneObject& object);
Quat MatrixRotation(const Mat4& matrix);
/// Lengths of the axes; x is negative for a mirrored matrix.
Vec3 MatrixScale(const Mat4& matrix);

}  // namespace ZoMobile
