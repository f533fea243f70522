/*
 * Finds the scene object that stands for a joint, and the offset at which something should hang on
 * it. A rig can carry several skeletons: the first is the body's own, and the others belong to
 * skins that may be drawn in its place. Lookups by joint begin with the body's bone or, through
 * VisibleJoint, with the bone of the shown skin that ranks highest. Offsets between two skeletons
 * are worked out from poses remembered in the actor's space, the breath pose or the bind pose, so
 * they do not depend on how the figure stands at the moment.
 */
#include <algorithm>
#include <cmath>
#include <glm/matrix.hpp>

#include "base/measuring/timing.h"
#include "base/text.h"
#include "character/character_class.h"
#include "character/rig/character_rig.h"
#include "character/rig/shown_skins.h"

// Where the joints of a rig are: on the body's own skeleton, or on the bone that is drawn.

namespace ZoMobile {

using Offset = ZoCleanCharacterRig::Offset;

namespace {

bool IsGrip(int joint) { return joint == 7 || joint == 12 || joint == 23; }
// These joints are ranked by handPriority in VisibleJoint even when the caller does not ask for a
// hand.
bool IsHand(int joint) { return joint == 5 || IsGrip(joint); }

// Includes the root itself and inactive objects; of several with the same name, the first in
// TreeOf's order is taken.
SceneObject* FindNamed(SceneObject* root, std::string_view name) {
    if (!root) return nullptr;
    for (SceneObject* object : TreeOf(*root))
        if (SameIgnoringCase(object->Name(), name)) return object;
    return nullptr;
}

std::string SocketName(int joint) { return "ZO_SOCKET_" + std::to_string(joint); }

// The rotation is handed in rather than read from the matrix, because scale or mirroring in the
// matrix would disturb it.
Offset OffsetOf(const Mat4& matrix, const Quat& rotation) {
    return {Vec3(matrix[3]), rotation, MatrixScale(matrix)};
}

}  // namespace

ZoCleanCharacterRig* ZoCleanCharacterRig::ReadyOn(const SceneObject& actor) {
    auto* rig = actor.Get<ZoCleanCharacterRig>();
    return rig && rig->ready_ ? rig : nullptr;
}

SceneObject* ZoCleanCharacterRig::TryResolveJoint(int joint) const {
    if (!ready_ || joint < 0 || std::size_t(joint) >= skeletons_[0]->bones.size()) return nullptr;
    return skeletons_[0]->bones[std::size_t(joint)].Get();
}

SceneObject* ZoCleanCharacterRig::TryResolveJoint(std::string_view name) const {
    if (!ready_ || name.empty()) return nullptr;
    // A name from the motion data decides the matter, even if that joint's bone is gone. Only
    // other names, such as sockets, are searched for, first below the hip and then in the whole
    // model.
    for (std::size_t i = 0; i < source_->JointCount(); ++i)
        if (JointNameMatches(source_->Joints()[i].name, name)) return TryResolveJoint(int(i));
    SceneObject* found = FindNamed(skeletons_[0]->Hip(), name);
    return found ? found : FindNamed(model_.Get(), name);
}

SceneObject* ZoCleanCharacterRig::VisibleJoint(int joint, bool hand) const {
    auto timing = ZoRuntimeTiming::Measure(WorkKind::VisibleJointLookup);
    if (!ready_ || joint < 0 || !model_ || std::size_t(joint) >= skeletons_[0]->bones.size()) return nullptr;
    hand = hand || IsHand(joint);
    SceneObject* best = nullptr;
    int bestRank = 0;
    for (const SkinBinding& skin : skins_) {
        if (!IsShownSkin(skin.renderer.Get()) || std::size_t(joint) >= skin.skeleton->bones.size()) continue;
        SceneObject* bone = skin.skeleton->bones[std::size_t(joint)].Get();
        const int rank = hand ? skin.handPriority : skin.priority;
        // Only a strictly higher rank replaces the present choice, so the earlier skin wins a tie.
        // The first usable bone is taken whatever its rank, even a negative one.
        if (!bone || !bone->ActiveInHierarchy() || (best && rank <= bestRank)) continue;
        best = bone;
        bestRank = rank;
    }
    // With no shown skin that has the bone, the body's own bone stands in.
    return best ? best : TryResolveJoint(joint);
}

// Unlike TryResolveJoint, this knows only the joints of the motion data; a socket's name gives
// null.
SceneObject* ZoCleanCharacterRig::TryResolveVisibleJoint(std::string_view name) const {
    if (!ready_ || name.empty()) return nullptr;
    for (std::size_t i = 0; i < source_->JointCount(); ++i)
        if (JointNameMatches(source_->Joints()[i].name, name)) return TryResolveVisibleJoint(int(i));
    return nullptr;
}

SceneObject* ZoCleanCharacterRig::TryResolveVisibleGripJoint(int joint) const {
    if (!ready_ || joint < 0 || std::size_t(joint) >= source_->JointCount()) return nullptr;
    const int parent = source_->Joints()[std::size_t(joint)].parent;
    // A grip joint is replaced by its parent, so what is held hangs on the parent's bone; joints
    // without a parent stay as they are. Hand ranking is forced in either case.
    return VisibleJoint(IsGrip(joint) && parent >= 0 ? parent : joint, true);
}

const RigSkeleton* ZoCleanCharacterRig::SkeletonWith(const SceneObject* bone, int& index) const {
    // The index is written on each try, so it is -1 after a search that found nothing.
    for (const auto& skeleton : skeletons_)
        if (index = skeleton->IndexOf(bone); index >= 0) return skeleton.get();
    return nullptr;
}

std::optional<ZoCleanCharacterRig::Socket> ZoCleanCharacterRig::TryResolveVisibleSocket(int joint) const {
    SceneObject* body = TryResolveJoint(joint);
    if (!body) return std::nullopt;
    Socket result;
    // Here the socket may be anywhere in the model, and the bone is the one for grips. Body and
    // bone can differ in place and turn, so the offset is carried over through the breath pose;
    // without an offset there is no socket.
    if (IsYsgar(classId_)) {
        SceneObject* socket = TryResolveJoint(SocketName(joint));
        result.authored = socket != nullptr;
        result.bone = TryResolveVisibleGripJoint(joint);
        auto offset = TryGetVisibleSocketOffset(joint, result.bone, socket ? socket : body);
        if (!offset) return std::nullopt;
        result.offset = *offset;
        return result;
    }
    SceneObject* socket = FindNamed(body, SocketName(joint));
    result.authored = socket != nullptr;
    result.bone = TryResolveVisibleJoint(joint);
    if (!result.bone) return std::nullopt;
    // Without a socket the offset keeps its defaults. With one it is measured from the body's
    // joint, though it is used on the visible bone.
    if (!socket || socket == body) return result;
    if (socket->Parent() == body)
        result.offset = {socket->LocalPosition(), socket->LocalRotation(), socket->LocalScale()};
    else
        result.offset = OffsetOf(ActorMatrix(*body, *socket), ActorRotation(*body, *socket));
    return result;
}

std::optional<Offset> ZoCleanCharacterRig::TryGetVisibleSocketOffset(int joint,
                                                                     const SceneObject* visibleBone,
                                                                     const SceneObject* socket) const {
    const SceneObject* body = TryResolveJoint(joint);
    if (!body || !visibleBone || !socket) return std::nullopt;
    // Starts with the joint itself in the breath pose, so CaptureBreath must have run for the body
    // and for the visible bone's skeleton.
    Mat4 matrix = skeletons_[0]->breathMatrices[std::size_t(joint)];
    Quat rotation = skeletons_[0]->breathRotations[std::size_t(joint)];
    if (socket != body) {
        auto known = std::find_if(sockets_.begin(), sockets_.end(),
                                  [&](const SocketPose& pose) { return pose.socket == socket; });
        if (known != sockets_.end()) {
            matrix = known->matrix;
            rotation = known->rotation;
        } else if (socket->IsBelow(*body)) {
            // A socket that was not remembered is taken as it sits on the joint now and moved
            // along into the breath pose. One outside the joint's branch has no such relation.
            matrix = matrix * ActorMatrix(*body, *socket);
            rotation = rotation * ActorRotation(*body, *socket);
        } else {
            return std::nullopt;
        }
    }
    int index = -1;
    const RigSkeleton* skeleton = SkeletonWith(visibleBone, index);
    if (!skeleton) return std::nullopt;
    // Both poses are in the actor's space, so undoing the bone's leaves the socket as seen from
    // the bone. With an unturned bone at height 1.0 and the socket at 1.2, the offset is 0.2
    // upwards.
    return OffsetOf(glm::inverse(skeleton->breathMatrices[std::size_t(index)]) * matrix,
                    glm::conjugate(skeleton->breathRotations[std::size_t(index)]) * rotation);
}

std::optional<ZoCleanCharacterRig::Socket> ZoCleanCharacterRig::TryResolveNativeAttachment(int joint) const {
    SceneObject* bone = TryResolveVisibleJoint(joint);
    if (!bone) return std::nullopt;
    for (const auto& skeleton : skeletons_) {
        if (skeleton->bones[std::size_t(joint)] != bone) continue;
        Socket result{.bone = bone};
        // This is the inverse of the joint's fromMotion. Pose gives the bone turn * fromMotion, so
        // outside a fade the attachment ends up with the plain turn from the motion data.
        result.offset.rotation = glm::conjugate(skeleton->bindRotations[std::size_t(joint)]) *
                                 glm::conjugate(skeleton->inverseMappedBind[std::size_t(joint)]);
        return result;
    }
    return std::nullopt;
}

/// The matrix of one hand's joint with the turn of the other's, as in a mirror between them.
static Mat4 Mirrored(const Mat4& joint, const Mat4& other) {
    const Vec3 apart = glm::abs(Vec3(joint[3]) - Vec3(other[3]));
    // The mirror lies across the axis on which the hands are farthest apart: a distance of (0.6,
    // 0.02, 0.05) gives x. A tie goes to x before y and y before z.
    const int axis = apart.x >= apart.y && apart.x >= apart.z ? 0 : apart.y >= apart.z ? 1 : 2;
    Mat4 mirrored = other;
    for (int column = 0; column < 3; ++column) mirrored[column][axis] *= -1;
    mirrored[3] = joint[3];
    return mirrored;
}

std::optional<Offset> ZoCleanCharacterRig::TryGetNativeGripOffset(int joint, const SceneObject* visibleBone,
                                                                  int mirrorOf) const {
    if (!ready_ || joint < 0 || !visibleBone || std::size_t(joint) >= source_->JointCount())
        return std::nullopt;
    int index = -1;
    const RigSkeleton* skeleton = SkeletonWith(visibleBone, index);
    if (!skeleton) return std::nullopt;
    const auto& frame = skeleton->bindFrame;
    Mat4 grip = skeleton->calibration * frame[std::size_t(joint)];
    const bool mirrored = mirrorOf >= 0 && mirrorOf != joint && std::size_t(mirrorOf) < frame.size();
    if (mirrored) grip = Mirrored(grip, skeleton->calibration * frame[std::size_t(mirrorOf)]);

    const Mat4 toBone = glm::inverse(skeleton->bindMatrices[std::size_t(index)]);
    Offset offset;
    // The place comes from the model's own joint, not from the motion data; only turn and scale
    // follow the grip.
    offset.position = TransformPoint(toBone, Vec3(skeleton->bindMatrices[std::size_t(joint)][3]));
    offset.rotation = glm::conjugate(skeleton->bindRotations[std::size_t(index)]) * MatrixRotation(grip);
    offset.scale = MatrixScale(toBone * grip);
    // MatrixRotation looks only at the forward and up axes, so a mirrored grip loses the direction
    // of its x axis there. The sign on the scale brings it back.
    if (mirrored) offset.scale.x = std::copysign(offset.scale.x, glm::determinant(glm::mat3(grip)));
    return offset;
}

}  // namespace ZoMobile
