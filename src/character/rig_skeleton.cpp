/*
 * Maps the joints of a motion to the bones of a model and carries the motion over to them.
 * MapBones gives one bone per joint; RememberRest then stores how they stand, and FitTo finds the
 * motion frame closest to that. Pose applies only what has changed since that frame, so a model
 * keeps its own proportions. All lists of a skeleton are indexed by joint, and parents must come
 * before their children.
 */
#include "character/rig_skeleton.h"

#include <algorithm>
#include <cmath>
#include <glm/matrix.hpp>
#include <limits>

#include "base/numbers.h"
#include "base/text.h"

namespace ZoMobile {

static bool IsNumber(std::string_view text) {
    auto number = ParseInteger(text);
    return number && *number >= std::numeric_limits<std::int32_t>::min() &&
           *number <= std::numeric_limits<std::int32_t>::max();
}

// Strips a number with a dash in front and one with a dot behind, so "12-Spine.3" matches "spine".
// Without a valid number the name is left whole.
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
        // Reads a bone mapped earlier, which is why a joint's parent must precede it.
        const SceneObject* parent = joints[i].parent < 0 ? nullptr : mapped[std::size_t(joints[i].parent)];
        auto find = [&](auto&& placed) {
            auto found = std::find_if(candidates.begin(), candidates.end(), [&](SceneObject* bone) {
                return bone && placed(*bone) && JointNameMatches(bone->Name(), joints[i].name) &&
                       std::find(mapped.begin(), mapped.end(), bone) == mapped.end();
            });
            return found == candidates.end() ? nullptr : *found;
        };
        // A direct child of the parent's bone is preferred; only if there is none may the bone lie
        // deeper. This keeps equal names in different branches apart, and a bone already taken is
        // not used twice.
        SceneObject* bone = find([&](SceneObject& bone) { return !parent || bone.Parent() == parent; });
        if (!bone && parent)
            bone = find([&](SceneObject& bone) { return &bone == parent || bone.IsBelow(*parent); });
        if (!bone) throw DataError("Missing joint " + std::to_string(i) + ":" + joints[i].name);
        mapped.push_back(bone);
    }
    return {mapped.begin(), mapped.end()};
}

// The root comes first and each object before what is below it; Configure relies on that when it
// drops the first entry.
std::vector<SceneObject*> TreeOf(SceneObject& root) {
    std::vector<SceneObject*> tree{&root};
    for (SceneObject* child : root.Children()) {
        const auto below = TreeOf(*child);
        tree.insert(tree.end(), below.begin(), below.end());
    }
    return tree;
}

// Relative to the actor, so that stored poses hold when the actor moves or turns.
Mat4 ActorMatrix(const SceneObject& actor, const SceneObject& object) {
    return actor.ToLocal() * object.ToWorld();
}
Quat ActorRotation(const SceneObject& actor, const SceneObject& object) {
    return glm::conjugate(actor.Rotation()) * object.Rotation();
}

Quat MatrixRotation(const Mat4& matrix) {
    constexpr float least = 1e-8f;
    const Vec3 forward(matrix[2]), up(matrix[1]);
    // Axes of almost no length give no direction, so no turn is returned instead.
    if (glm::dot(forward, forward) < least || glm::dot(up, up) < least) return {1, 0, 0, 0};
    return LookRotation(forward, up);
}

Vec3 MatrixScale(const Mat4& matrix) {
    const glm::mat3 axes(matrix);
    const Vec3 scale(glm::length(axes[0]), glm::length(axes[1]), glm::length(axes[2]));
    // Lengths alone lose a mirroring. A negative determinant shows it, and it is put on x: a
    // mirrored unit matrix gives (-1, 1, 1).
    return glm::determinant(axes) < 0 ? Vec3(-scale.x, scale.y, scale.z) : scale;
}

int RigSkeleton::IndexOf(const SceneObject* bone) const {
    auto found = std::find(bones.begin(), bones.end(), bone);
    return !bone || found == bones.end() ? -1 : int(found - bones.begin());
}

// Appends to the lists, so it may run only once per skeleton.
void RigSkeleton::RememberRest(const SceneObject& actor, float hipShift) {
    for (const Ref<SceneObject>& bone : bones) {
        restPositions.push_back(bone->LocalPosition());
        restScales.push_back(bone->LocalScale());
        bindMatrices.push_back(ActorMatrix(actor, *bone));
        bindRotations.push_back(ActorRotation(actor, *bone));
    }
    blendFrom = bindRotations;
    hip = Vec3(bindMatrices[0][3]) + Vec3(0, hipShift, 0);
}

float RigSkeleton::FitTo(const ZoCleanMotionSource& source) {
    const auto& joints = source.Joints();
    std::vector<Mat4> frame(joints.size());
    bindError = std::numeric_limits<float>::infinity();
    auto tryFrame = [&](float clientFrame) {
        source.Sample(clientFrame, frame);
        // Lays the hips on each other first, so that only the shape is compared; the loop can
        // therefore start at joint 1.
        const Vec3 move = Vec3(bindMatrices[0][3]) - Vec3(frame[0][3]);
        float sum = 0;
        int count = 0;
        for (std::size_t i = 1; i < joints.size(); ++i) {
            if (LowerInvariant(joints[i].name).starts_with("end_site")) continue;
            const Vec3 apart = Vec3(frame[i][3]) + move - Vec3(bindMatrices[i][3]);
            sum += glm::dot(apart, apart);
            ++count;
        }
        // Two joints that are 0.3 and 0.1 apart give the root of 0.05, about 0.22.
        const float error = count ? std::sqrt(sum / float(count)) : std::numeric_limits<float>::infinity();
        // The first frame is taken whatever its error, so bindFrame is filled even when nothing
        // could be compared. Later frames must be strictly better.
        if (!bindFrame.empty() && !(error < bindError)) return;
        bindError = error;
        bindFrame = frame;
        calibration = Placement(move, Quat(1, 0, 0, 0), Vec3(1));
    };
    tryFrame(0);
    for (const MotionAction& action : source.Actions())
        if (action.fps > 0 && LowerInvariant(action.name).starts_with("breath")) tryFrame(action.start);

    inverseMappedBind.clear();
    // Stored inverted, so that Pose can take the bind rotation out of each turn.
    for (const Mat4& joint : bindFrame)
        inverseMappedBind.push_back(glm::conjugate(MatrixRotation(calibration * joint)));
    mappedBindHip = Vec3((calibration * bindFrame[0])[3]);
    return bindError;
}

// Bones that are gone keep their earlier rotation.
void RigSkeleton::CaptureBlendStart(const SceneObject& actor) {
    const Quat inverse = glm::conjugate(actor.Rotation());
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (bones[i]) blendFrom[i] = inverse * bones[i]->Rotation();
}

void RigSkeleton::CaptureBreath(const SceneObject& actor) {
    breathMatrices.clear();
    breathRotations.clear();
    for (const Ref<SceneObject>& bone : bones) {
        breathMatrices.push_back(ActorMatrix(actor, *bone));
        breathRotations.push_back(ActorRotation(actor, *bone));
    }
}

void RigSkeleton::Pose(const SceneObject& actor, const ZoCleanMotionSource& source,
                       std::span<const Mat4> frame, std::span<const Quat> turns, float share) {
    constexpr float samePlace = 9.9999994e-11f;
    auto differs = [](Vec3 a, Vec3 b) { return glm::dot(a - b, a - b) >= samePlace; };
    posed_.resize(bones.size());
    for (std::size_t i = 0; i < bones.size(); ++i) {
        // If the motion stands in its bind frame, the first two factors cancel out and the bone
        // gets its own bind rotation.
        const Quat target = turns[i] * inverseMappedBind[i] * bindRotations[i];
        posed_[i] = share < 1 ? glm::slerp(blendFrom[i], target, Clamp01(share)) : target;
        SceneObject* bone = bones[i].Get();
        if (!bone) continue;
        // The hip is left out, as it is placed from the motion at the end.
        if (i > 0 && differs(bone->LocalPosition(), restPositions[i]))
            bone->SetLocalPosition(restPositions[i]);
        if (differs(bone->LocalScale(), restScales[i])) bone->SetLocalScale(restScales[i]);
        // Most bones hang directly on their parent's; that spares working out where the parent is.
        const int parent = source.Joints()[i].parent;
        // The parent's rotation is already in posed_, as parents come first; taking it out leaves
        // the local one.
        if (parent >= 0 && bone->Parent() == bones[std::size_t(parent)].Get())
            bone->SetLocalRotation(glm::conjugate(posed_[std::size_t(parent)]) * posed_[i]);
        else
            bone->SetRotation(actor.Rotation() * posed_[i]);
    }
    // Adds the hip's way since the bind frame: 0.05 up in the motion lifts it 0.05 above hip.
    if (SceneObject* bone = Hip())
        bone->SetPosition(
            TransformPoint(actor.ToWorld(), Vec3((calibration * frame[0])[3]) - mappedBindHip + hip));
}

}  // namespace ZoMobile
