#pragma once

#include <cstdint>

#include "engine/draw/animator/animator.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

class CharacterStats;
class ZoNpcAnimatorBinder;

/// Guards the place where a scene has put it, and fights the own character there. With a session it is not
/// there.
class NpcAI final : public Component {
public:
    enum class State { Idle, Chase, Attack, Return, Dead };
    State CurrentState() const { return state_; }

    std::uint32_t groundMask = ~0u;
    Ref<Animator> animator;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("groundMask", groundMask);
        field("animator", animator);
    }

private:
    void Think();
    void Strike();
    void Die();
    void SetSpeed(float speed);
    void MoveToward(Vec3 point);
    void Face(Vec3 point);

    Ref<CharacterStats> stats_, playerStats_;
    Ref<SceneObject> player_;
    Ref<ZoNpcAnimatorBinder> binder_;  ///< for a figure that has motions, but no animator
    Vec3 spawnPosition_{0};
    Quat spawnRotation_{1, 0, 0, 0};
    State state_ = State::Idle;
    float lastAttackTime_ = -999;
};

}  // namespace ZoMobile
