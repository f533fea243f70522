#pragma once

#include "actors/targets.h"
#include "base/event.h"
#include "control/targets/target_facing.h"

namespace ZoMobile {

class NetworkTarget;
class PlayerController;

enum class Foes : std::uint8_t { All, Players, Monsters };

/// Whom the user has selected. It stands on the own character, which turns towards its target. The floors
/// below read it in the world's PlayerFocus.
class TargetSelector final : public Component {
public:
    static constexpr int AfterAnimationOrder = TargetMarkerOrder - 1;

    /// That of the current client, or null.
    static TargetSelector* Current();

    /// Null when nobody is selected. It may be a fallen friend: ask IsAlive.
    IDamageable* CurrentTarget() const { return target_.Get(); }
    /// The same, if the server knows it.
    NetworkTarget* CurrentNetworkTarget() const;
    bool TargetWasHostile() const { return target_ && hostile_; }  ///< when it was selected
    /// Null selects nobody, as does somebody who cannot be selected.
    void SetTarget(IDamageable* target);
    /// Players come before monsters.
    void SelectNearestEnemy(Foes foes = Foes::All);
    /// Whether there is somebody to fight: the target, or else the next one of its kind if the last one fell
    /// a moment ago.
    bool TryRetargetAfterKill();
    /// Counts as such a fall, if the selected one was hostile.
    void RememberLostTarget(const IDamageable* target) {
        if (target) RememberLoss();
    }

    /// For a blow, which needs it quickly.
    void FaceSelectedTargetForAttack();
    void FacePointForAttack(Vec3 point) { facing_.FacePoint(Owner(), point); }

    /// After every selection, the same one included; null when nobody is selected any more.
    Event<IDamageable*> OnTargetChanged;
    /// By a tap: somebody new, or the target once more.
    Event<IDamageable*> OnTargetTapped, OnTargetRetapped;

    void OnFrame() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    void RememberLoss();

    Ref<IDamageable> target_;
    Ref<SceneObject> marker_;
    TargetFacing facing_;
    bool hostile_ = false, isPlayer_ = false;  ///< when it was selected
    float lostAt_ = -999;
    bool lostPlayer_ = false;
};

}  // namespace ZoMobile
