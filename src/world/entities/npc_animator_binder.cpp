/*
 * Finds the clips of an NPC by parts of their names and blends between them by weight. Bind fills
 * one input for each motion and has to come first, since the other methods use the player it sets.
 * Speed chooses the gait, but an attack holds until its time is over and death is not left by
 * speed or attack. OnFrame shifts the weights towards the current motion.
 */
#include "world/entities/npc_animator_binder.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/text.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

namespace {

using Clips = std::vector<Ref<AnimationClip>>;

/// The first key that fits any name decides.
Ref<AnimationClip> Pick(const Clips& clips, std::initializer_list<std::string_view> keys) {
    // The order of the keys counts before that of the clips: with "idle" and "basic" both there,
    // Pick for idle takes "basic".
    for (std::string_view key : keys)
        for (const auto& clip : clips)
            if (ContainsIgnoringCase(clip->Name(), key)) return clip;
    return nullptr;
}

}  // namespace

ZoNpcAnimatorBinder* ZoNpcAnimatorBinder::Bind(SceneObject& model, const Clips& clips) {
    if (clips.empty()) return nullptr;
    auto& binder = model.GetOrAdd<ZoNpcAnimatorBinder>();
    auto& player = model.GetOrAdd<ClipPlayer>();
    binder.player_ = &player;

    auto idle = Pick(clips, {"basic", "idle", "wait", "stand", "stop", "breath"});
    auto walk = Pick(clips, {"walk", "move", "run_l", "wlk"});
    auto run = Pick(clips, {"run", "sprint", "dash"});
    player.inputs = {};
    // Falls back to the first clip, so that there is something to show at rest.
    player.inputs[Idle] = {.clip = idle ? idle : clips[0], .weight = 1, .loops = true};
    player.inputs[Walk] = {.clip = walk ? walk : run, .loops = true};
    // One clip that fits both stays with Walk alone.
    if (run != walk) player.inputs[Run] = {.clip = run, .loops = true};
    player.inputs[Death] = {.clip = Pick(clips, {"dead", "death", "die"})};
    player.inputs[Attack] = {.clip = Pick(clips, {"attack0", "attack", "spellmagic0"})};
    binder.current_ = Idle;
    return &binder;
}

ZoNpcAnimatorBinder::Motion ZoNpcAnimatorBinder::Gait() const {
    if (speed_ < 0.05f) return Idle;
    // A speed of 0.65 still walks; anything above runs if there is a clip for it.
    if (speed_ > 0.65f && Has(Run)) return Run;
    return Has(Walk) ? Walk : Idle;
}

void ZoNpcAnimatorBinder::SetSpeed(float speed) {
    speed_ = speed;
    if (current_ != Death && current_ != Attack) current_ = Gait();
}

void ZoNpcAnimatorBinder::Begin(Motion motion) {
    player_->inputs[motion].time = 0;
    current_ = motion;
}

void ZoNpcAnimatorBinder::PlayAttack() {
    if (current_ == Death || !Has(Attack)) return;
    Begin(Attack);
    // Even a very short clip holds the attack for 0.2 seconds.
    attackEnds_ = Clock::Time() + std::max(player_->inputs[Attack].clip->Length(), 0.2f);
}

bool ZoNpcAnimatorBinder::PlayDeath() {
    if (!Has(Death)) return false;
    Begin(Death);
    return true;
}

void ZoNpcAnimatorBinder::OnFrame() {
    if (current_ == Attack && Clock::Time() >= attackEnds_) current_ = Gait();
    if (suspended_ || player_->inputs[current_].weight > 0.999f) return;
    // Blows begin faster than steps.
    const float share = 1 - std::exp(-Clock::FrameTime() / (current_ >= Death ? 0.05f : 0.12f));
    // In a frame of 1/60 second a weight covers about 13 percent of what is left for a gait, and
    // 28 percent for a blow.
    for (int motion = 0; motion < Count; ++motion) {
        float& weight = player_->inputs[motion].weight;
        weight += ((motion == current_ ? 1 : 0) - weight) * share;
        if (motion != current_ && weight < 0.001f) weight = 0;
    }
}

void ZoNpcAnimatorBinder::SetVisualBudget(const VisualBudget& budget) {
    if (suspended_ == !budget.visible) return;
    suspended_ = !budget.visible;
    player_->SetEnabled(!suspended_);
    if (suspended_) {
        hiddenAt_ = Clock::Time();
        return;
    }
    for (auto& input : player_->inputs) {
        // Makes up for the hidden time, so the clips go on where they would have been.
        input.time += (Clock::Time() - hiddenAt_) * input.speed;
        input.weight = 0;
    }
    // Shown again, it stands in its current motion at once instead of blending from an old one.
    player_->inputs[current_].weight = 1;
}

}  // namespace ZoMobile
