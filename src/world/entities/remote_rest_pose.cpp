/*
 * Holds the wanted pose apart from the shown one and tries each frame until the rig is ready, so a
 * state told early still gets shown.
 */
#include "world/entities/remote_rest_pose.h"

#include "character/character_rig.h"

namespace ZoMobile {

void ZoRemoteRestPose::SetRestState(bool sitting) {
    sitting_ = sitting;
    OnFrame();
}

void ZoRemoteRestPose::OnFrame() {
    // The figure may take some frames to be ready.
    if (sitting_ == seated_) return;
    if (!rig_) rig_ = Owner().Get<ZoCleanCharacterRig>();
    if (rig_ && rig_->IsReady()) Apply(*rig_);
}

void ZoRemoteRestPose::Apply(ZoCleanCharacterRig& rig) {
    // From here OnFrame rests until the next change.
    seated_ = sitting_;
    if (sitting_) rig.SetMovement(0, false);
    rig.SetIdleAction(sitting_ ? "SitDown_Breath" : "breath");
    rig.TryPlayAction(sitting_ ? "SitDown" : "StandUp");
}

}  // namespace ZoMobile
