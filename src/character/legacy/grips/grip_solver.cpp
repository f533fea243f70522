/*
 * Fits a held item to its socket by moving the plug that carries it. One mode adds a stored offset
 * to the plug's local placement; the other puts an anchor on the item and moves the plug until
 * that anchor meets a target in the parent's frame. The checks and the path lookup come before the
 * first change.
 */
#include "character/legacy/grips/grip_solver.h"

#include "character/legacy/weapons/weapon_appearance.h"
#include "engine/scene/world.h"

namespace ZoMobile {

bool ZoWeaponGripSolver::Apply(const ZoWeaponGripProfile::Entry* entry, SceneObject* plug,
                               SceneObject* itemRoot, std::string& error) {
    if (!entry || !plug || !itemRoot || !plug->Parent()) {
        error = "Missing grip profile, plug, item, or attachment frame";
        return false;
    }
    if (!entry->IsValid(error)) return false;
    if (entry->mode == ZoGripMode::ClientPlugOffset) {
        Legacy::Place(*plug, plug->LocalPosition() + entry->positionOffset,
                      plug->LocalRotation() * FromEuler(entry->rotationOffsetEuler),
                      plug->LocalScale() * entry->scaleMultiplier);
        return true;
    }
    SceneObject* holder = itemRoot->Path(entry->gripAnchorPath);
    if (!holder) {
        error = "Item grip anchor path was not found: " + entry->gripAnchorPath;
        return false;
    }
    plug->SetLocalScale(plug->LocalScale() * entry->scaleMultiplier);
    constexpr const char* anchorName = "ZO_GripCalibrationAnchor";
    // An anchor left by an earlier call is used again, so repeated fitting adds no further
    // children.
    SceneObject* anchor = holder->Child(anchorName);
    if (!anchor) anchor = &SceneObject::Make(anchorName, holder);
    Legacy::Place(*anchor, entry->gripAnchorLocalPosition, FromEuler(entry->gripAnchorLocalEuler), Vec3(1));

    const SceneObject& frame = *plug->Parent();
    const Quat turn = frame.Rotation() * FromEuler(entry->targetLocalEuler);
    // Taking out the anchor's present rotation leaves it turned exactly as the target.
    plug->SetRotation(turn * glm::inverse(anchor->Rotation()) * plug->Rotation());
    // The anchor's position is read after scaling and turning, since both move it. With the target
    // at x = 5 and the anchor at 3, the plug moves by 2.
    plug->SetPosition(plug->Position() + TransformPoint(frame.ToWorld(), entry->targetLocalPosition) -
                      anchor->Position());
    return true;
}

void ZoWeaponGripLiveTuner::RefreshEquipped() {
    for (auto* appearance : World::Current().FindAll<ZoWeaponAppearance>()) appearance->RefreshGripProfiles();
}

}  // namespace ZoMobile
