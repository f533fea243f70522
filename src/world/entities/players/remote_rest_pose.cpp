/*
 * Turns the told rest state into animations of the character rig. SetRestState notes the state and
 * runs a frame at once; OnFrame compares the pose shown with the one wanted and plays the change
 * between them. While the actor sits, the component stays enabled and checks again each frame, and
 * it switches itself off once the actor is to stand.
 */
#include "world/entities/players/remote_rest_pose.h"

#include "character/rig/character_rig.h"
#include "character/worn/wings/wing_appearance.h"
#include "world/entities/remote_entity_mover.h"

namespace ZoMobile {

void ZoRemoteRestPose::SetRestState(bool sitting) {
    // A repeated report ends here, so it does not start the animation again.
    if (std::exchange(sitting_, sitting) == sitting) return;
    SetEnabled(true);
    OnFrame();
}

ZoRemoteRestPose::Pose ZoRemoteRestPose::Wanted() const {
    if (!sitting_) return Pose::Standing;
    return ZoWingAppearance::CanHover(Owner()) ? Pose::Hovering : Pose::Seated;
}

void ZoRemoteRestPose::OnFrame() {
    // Who sits may still get a figure, or wings.
    if (!sitting_) SetEnabled(false);
    auto* rig = Owner().Get<ZoCleanCharacterRig>();
    if (!rig || !rig->IsReady()) return;
    // The dead lie as they fell, and do what they were told when they are revived.
    if (const auto* mover = Owner().Get<RemoteEntityMover>(); mover && mover->Dead()) return;
    // The shown pose is replaced only after the rig is ready and the actor is alive, so until then
    // a sitter's change stays due.
    const Pose before = std::exchange(shown_, Wanted());
    if (shown_ == before) return;
    if (sitting_) rig->SetMovement(0, false);
    switch (shown_) {
        case Pose::Standing:
            rig->SetIdleAction("breath");
            // The way up depends on the pose left: a hovering actor leaves the air, a seated one
            // stands up.
            before == Pose::Hovering ? rig->TryPlayActionId(LeaveAir) : rig->TryPlayAction("StandUp");
            break;
        case Pose::Seated:
            rig->SetIdleAction("SitDown_Breath");
            rig->TryPlayAction("SitDown");
            break;
        case Pose::Hovering:
            rig->SetIdleActionId(HoverInAir);
            rig->TryPlayActionId(RiseIntoAir);
            break;
    }
}

}  // namespace ZoMobile
