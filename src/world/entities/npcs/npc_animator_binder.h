#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/draw/models/clip_player.h"
#include "engine/scene/templates.h"
#include "quality/visual_part.h"

namespace ZoMobile {

/// Animates the model of an NPC or monster: picks its motions by their names, and blends from one into the
/// next. What is hidden rests and catches up when it is seen again.
class ZoNpcAnimatorBinder final : public Component, public VisualPart {
public:
    /// With the motions that the copy of that template came with, or else those of files of their own below
    /// "ZoNpcModels/" and the stem. Null when there are none.
    static ZoNpcAnimatorBinder* Bind(SceneObject& model, const ObjectTemplate& made, const std::string& stem);
    static ZoNpcAnimatorBinder* Bind(SceneObject& model, const std::vector<Ref<AnimationClip>>& clips);

    /// 0 stands, up to 0.65 walks, above runs.
    void SetSpeed(float speed);
    /// Once; a dying one attacks nobody.
    void PlayAttack();
    /// For good. False when there is no such motion.
    bool PlayDeath();

    void SetVisualBudget(const VisualBudget& budget) override;
    bool VisualSuspended() const { return !Enabled(); }
    int AnimatedSkeletonCount() const override { return 1; }

    void OnFrame() override;

private:
    enum Motion { Idle, Walk, Run, Death, Attack, Count };
    static_assert(Count == ClipPlayer::Most);
    bool Has(Motion motion) const { return bool(player_->inputs[motion].clip); }
    Motion Gait() const;
    void Begin(Motion motion);
    void EndAttackInTime();
    void ShowOnlyCurrent();

    Ref<ClipPlayer> player_;
    Motion current_ = Idle;
    Motion weighed_ = Idle;  ///< the only one that is shown; Count while it blends
    float speed_ = 0;
    float attackEnds_ = 0;
    float hiddenAt_ = 0;
};

}  // namespace ZoMobile
