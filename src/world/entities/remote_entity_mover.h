#pragma once

#include <optional>

#include "actors/local_player.h"
#include "base/object.h"

namespace ZoMobile {

inline namespace Engine {
class Animator;
}
class ZoCleanCharacterRig;
class ZoNpcAnimatorBinder;

/// Takes an actor over the ground to where the server reports it, so that few and uneven reports look like
/// one way. Chooses its speed by how often reports come, and tells its model how to walk.
class RemoteEntityMover final : public Component, public IWalker {
public:
    /// Who walks: players are led a little ahead of their last report, bots arrive with the next one.
    enum class Kind { Npc, Player, Bot };

    /// Who is announced again farther away than this is put there instead of walking.
    static constexpr float RespawnSnapDistance = 8;

    /// Once, when the actor's model is there.
    void Init(float yaw);
    /// Puts it there at once.
    void Snap(Vec3 position);
    /// A report: where to, and units a second. One from far away puts it there at once.
    void MoveTo(Vec3 position, float speed, bool moving, Kind kind = Kind::Npc);
    /// It was announced there without a way: walks over from nearby, and faces where it did.
    void ComeTo(Vec3 position);
    /// Turns it there over the next frames; degrees.
    void FaceYaw(float yaw);
    void FaceImmediately(float yaw) override;

    /// Turns it at once, unless the place is where it stands.
    void Face(Vec3 place);

    /// It lies where it is until it is revived.
    void Kill();
    void Revive();
    bool Dead() const { return dead_; }
    bool IsMoving() const override { return serverMoving_; }

    void OnFrame() override;

private:
    struct Step {
        float left = 0;       ///< to the goal, before this frame
        float realSpeed = 0;  ///< of this frame
    };
    /// A player who casts on the run looks where it runs, and turns when it stops.
    bool Runs() const { return serverMoving_ && eases_; }
    Vec3 Goal(float now) const;
    Step Walk(float now);
    void TurnTo(float yaw) { yaw_ = yaw, turning_ = true; }
    void Turn();
    void SetFacing(float yaw);
    void UpdateGait(float now, const Step& step);
    void ShowGait(float speed);
    void Stand() { ShowGait(0); }
    void FindModel(float now);
    bool AtRest() const { return !serverMoving_ && !turning_ && gait_ == 0 && shownGait_ == 0; }

    Ref<ZoCleanCharacterRig> rig_;
    Ref<ZoNpcAnimatorBinder> binder_;
    Ref<Animator> animator_;  ///< of a model that has neither
    float nextLookup_ = 0;

    Vec3 target_{0};                            ///< where it was last reported
    Vec2 direction_{0};                         ///< of its way from report to report, or zero
    float speed_ = 4;                           ///< to arrive in time
    float moveSpeed_ = 4;                       ///< that of this frame
    float announced_ = 4;                       ///< by the report; what its legs show
    float gait_ = 0;                            ///< eased towards that
    float shownGait_ = -1;                      ///< what the model was last told; -1 for nothing yet
    float lastReport_ = -10, interval_ = 0.5f;  ///< between reports
    bool serverMoving_ = false, leads_ = false, eases_ = false, dead_ = false;
    float yaw_ = 0, facing_ = 0;
    std::optional<float> toldYaw_;  ///< since its last report of a move
    float step_ = 0;                ///< the time since it was last moved
    bool turning_ = false;
};

}  // namespace ZoMobile
