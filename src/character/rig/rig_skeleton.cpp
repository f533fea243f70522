/*
 * Lines a model's bones up with the joints of the motion data and then moves them by it. MapBones
 * pairs bones with joints by name and place in the tree. After that the order counts: RememberRest
 * while the model stands as it came, then FitTo, which looks for the motion frame nearest to that
 * stance and derives a correcting turn for each joint, and only then Pose. CaptureBlendStart keeps
 * the present turns as the start of a fade. Matrices and turns are held in the space of the actor,
 * so the actor itself can move freely.
 */
#include "character/rig/rig_skeleton.h"

#include <algorithm>
#include <cmath>
#include <glm/matrix.hpp>
#include <limits>

#include "base/numbers.h"
#include "base/text.h"

namespace ZoMobile {

// A number beyond 32 bits does not count, so such a prefix or suffix stays part of the name.
static bool IsNumber(std::string_view text) {
    auto number = ParseInteger(text);
    return number && *number >= std::numeric_limits<std::int32_t>::min() &&
           *number <= std::numeric_limits<std::int32_t>::max();
}

// Only the bone's name is stripped, at its first dash and last dot: "12-Hand.L.001" becomes
// "Hand.L", whose ending stays because L is no number.
bool JointNameMatches(std::string_view bone, std::string_view joint) {
    if (auto dash = bone.find('-'); dash != bone.npos && dash > 0 && IsNumber(bone.substr(0, dash)))
        bone.remove_prefix(dash + 1);
    if (auto dot = bone.rfind('.'); dot != bone.npos && dot > 0 && IsNumber(bone.substr(dot + 1)))
        bone = bone.substr(0, dot);
    return SameIgnoringCase(bone, joint);
}

std::vector<Ref<SceneObject>> MapBones(std::span<SceneObject* const> candidates,
                                       const std::vector<MotionJoint>& joints) {
    std::vector<SceneObject*> mapped;
    for (std::size_t i = 0; i < joints.size(); ++i) {
        // Relies on parents standing before their children in the joint list.
        const SceneObject* parent = joints[i].parent < 0 ? nullptr : mapped[std::size_t(joints[i].parent)];
        auto find = [&](auto&& placed) {
            auto found = std::find_if(candidates.begin(), candidates.end(), [&](SceneObject* bone) {
                return bone && placed(*bone) && JointNameMatches(bone->Name(), joints[i].name) &&
                       std::find(mapped.begin(), mapped.end(), bone) == mapped.end();
            });
            return found == candidates.end() ? nullptr : *found;
        };
        // A direct child is preferred; only without one is the whole branch searched, which allows
        // for extra objects between two joints. A bone is given out once, so joints with the same
        // name get different bones.
        SceneObject* bone = find([&](SceneObject& bone) { return !parent || bone.Parent() == parent; });
        if (!bone && parent)
            bone = find([&](SceneObject& bone) { return &bone == parent || bone.IsBelow(*parent); });
        if (!bone) throw DataError("Missing joint " + std::to_string(i) + ":" + joints[i].name);
        mapped.push_back(bone);
    }
    return {mapped.begin(), mapped.end()};
}

std::vector<SceneObject*> TreeOf(SceneObject& root) {
    std::vector<SceneObject*> tree{&root};
    for (SceneObject* child : root.Children()) {
        const auto below = TreeOf(*child);
        tree.insert(tree.end(), below.begin(), below.end());
    }
    return tree;
}

Mat4 ActorMatrix(const SceneObject& actor, const SceneObject& object) {
    return actor.ToLocal() * object.ToWorld();
}
Quat ActorRotation(const SceneObject& actor, const SceneObject& object) {
    return glm::conjugate(actor.Rotation()) * object.Rotation();
}

Quat MatrixRotation(const Mat4& matrix) {
    constexpr float least = 1e-8f;
    const Vec3 forward(matrix[2]), up(matrix[1]);
    // The limit is on squared length, so an axis shorter than 0.0001 gives no direction and the
    // result is the identity.
    if (glm::dot(forward, forward) < least || glm::dot(up, up) < least) return {1, 0, 0, 0};
    return LookRotation(forward, up);
}

Vec3 MatrixScale(const Mat4& matrix) {
    const glm::mat3 axes(matrix);
    const Vec3 scale(glm::length(axes[0]), glm::length(axes[1]), glm::length(axes[2]));
    return glm::determinant(axes) < 0 ? Vec3(-scale.x, scale.y, scale.z) : scale;
}

int RigSkeleton::IndexOf(const SceneObject* bone) const {
    auto found = std::find(bones.begin(), bones.end(), bone);
    return !bone || found == bones.end() ? -1 : int(found - bones.begin());
}

// Adds to the lists without clearing them, so it may run only once for each skeleton, and there
// must be at least one bone. Until a fade is captured, blendFrom is the bind turn.
void RigSkeleton::RememberRest(const SceneObject& actor, float hipShift) {
    for (const Ref<SceneObject>& bone : bones) {
        bindMatrices.push_back(ActorMatrix(actor, *bone));
        bindRotations.push_back(ActorRotation(actor, *bone));
        joints_.push_back({.blendFrom = bindRotations.back(),
                           .restPosition = bone->LocalPosition(),
                           .restScale = bone->LocalScale()});
    }
    hip = Vec3(bindMatrices[0][3]) + Vec3(0, hipShift, 0);
}

float RigSkeleton::FitTo(const ZoCleanMotionSource& source) {
    const auto& joints = source.Joints();
    std::vector<Mat4> frame(joints.size());
    bindError = std::numeric_limits<float>::infinity();
    auto tryFrame = [&](float clientFrame) {
        source.Sample(clientFrame, frame);
        // The frame is only shifted, never turned, so that both hips coincide before the other
        // joints are compared.
        const Vec3 move = Vec3(bindMatrices[0][3]) - Vec3(frame[0][3]);
        float sum = 0;
        int count = 0;
        for (std::size_t i = 1; i < joints.size(); ++i) {
            if (StartsIgnoringCase(joints[i].name, "end_site")) continue;
            const Vec3 apart = Vec3(frame[i][3]) + move - Vec3(bindMatrices[i][3]);
            sum += glm::dot(apart, apart);
            ++count;
        }
        // Root mean square of the distances: joints off by 0.03 and 0.04 give about 0.035. The hip
        // is left out, as it matches by construction, and so are the end_site joints.
        const float error = count ? std::sqrt(sum / float(count)) : std::numeric_limits<float>::infinity();
        // The first frame tried is taken whatever its error, so that there is a bindFrame to work
        // with. Later ones must be strictly better.
        if (!bindFrame.empty() && !(error < bindError)) return;
        bindError = error;
        bindFrame = frame;
        calibration = Placement(move, Quat(1, 0, 0, 0), Vec3(1));
    };
    tryFrame(0);
    for (const MotionAction& action : source.Actions())
        if (action.fps > 0 && StartsIgnoringCase(action.name, "breath")) tryFrame(action.start);

    inverseMappedBind.clear();
    for (std::size_t i = 0; i < bindFrame.size(); ++i) {
        inverseMappedBind.push_back(glm::conjugate(MatrixRotation(calibration * bindFrame[i])));
        // Chosen so that the bind frame gives back the bind pose: with M the joint's turn in that
        // frame and B the bone's, M * (inverse of M * B) = B. Other turns carry the bone along
        // from there.
        joints_[i].fromMotion = inverseMappedBind[i] * bindRotations[i];
    }
    mappedBindHip = Vec3((calibration * bindFrame[0])[3]);
    return bindError;
}

Skeleton* RigSkeleton::Packed() {
    if (packed_) return packed_.Get();
    packed_ = Skeleton::For(bones);
    for (std::size_t i = 0; packed_ && i < bones.size(); ++i) {
        joints_[i].packed = packed_->IndexOf(bones[i].Get());
        const int parent = bones[i] ? IndexOf(bones[i]->Parent()) : -1;
        // A parent counts only if it comes earlier in the list, because Pose and CaptureBlendStart
        // go through the joints once and need the parent's result first. Otherwise the joint is
        // treated as hanging on no bone.
        joints_[i].parent = parent < int(i) ? parent : -1;
    }
    return packed_.Get();
}

void RigSkeleton::CaptureBlendStart(const SceneObject& actor) {
    const Skeleton* skeleton = Packed();
    for (std::size_t i = 0; skeleton && i < joints_.size(); ++i) {
        Joint& joint = joints_[i];
        // Follows the chain of local turns, so only bones without a parent joint have to ask the
        // scene. A joint whose bone is gone keeps its old value.
        if (joint.parent >= 0)
            joint.blendFrom = joints_[std::size_t(joint.parent)].blendFrom *
                              skeleton->Locals()[std::size_t(joint.packed)].rotation;
        else if (joint.packed >= 0)
            joint.blendFrom = ActorRotation(actor, *bones[i]);
    }
}

// Records whatever pose the bones are in now, so the model must already stand in the breath frame.
// It may be repeated, as the old lists are cleared.
void RigSkeleton::CaptureBreath(const SceneObject& actor) {
    breathMatrices.clear();
    breathRotations.clear();
    for (const Ref<SceneObject>& bone : bones) {
        breathMatrices.push_back(ActorMatrix(actor, *bone));
        breathRotations.push_back(ActorRotation(actor, *bone));
    }
}

void RigSkeleton::Pose(const SceneObject& actor, Vec3 root, std::span<const Quat> turns, float share) {
    Skeleton* skeleton = Packed();
    if (!skeleton) return;
    // Shared by all skeletons to spare an allocation on each call, so two calls must not run at
    // the same time.
    static std::vector<Quat> posed;  // in the actor
    posed.resize(joints_.size());
    skeleton->Repose([&](std::span<LocalPlacement> locals) {
        for (std::size_t i = 0; i < joints_.size(); ++i) {
            const Joint& joint = joints_[i];
            posed[i] = turns[i] * joint.fromMotion;
            // The blend is made in the actor's space, before the turn is made local to the parent.
            if (share < 1) posed[i] = Between(joint.blendFrom, posed[i], share);
            if (joint.packed < 0) continue;
            LocalPlacement& local = locals[std::size_t(joint.packed)];
            // Place and scale go back to rest each time, so changes made to them elsewhere do not
            // last.
            local.position = joint.restPosition;
            local.scale = joint.restScale;
            if (joint.parent >= 0)
                local.rotation = glm::conjugate(posed[std::size_t(joint.parent)]) * posed[i];
        }
    });
    // The hip, and whatever else hangs on something that is no bone.
    for (std::size_t i = 0; i < joints_.size(); ++i)
        if (joints_[i].parent < 0 && joints_[i].packed >= 0)
            bones[i]->SetRotation(actor.Rotation() * posed[i]);
    // The root's way since the bind frame is added to the shifted hip: a mapped root at height
    // 0.95, mappedBindHip at 0.90 and hip at 0.92 give 0.97. This comes last because Repose has
    // just put the hip at its rest place. The share does not touch it.
    if (SceneObject* bone = Hip())
        bone->SetPosition(
            TransformPoint(actor.ToWorld(), TransformPoint(calibration, root) - mappedBindHip + hip));
}

}  // namespace ZoMobile
