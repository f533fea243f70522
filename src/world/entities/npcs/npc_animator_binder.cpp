/*
 * Gathers the clips of an NPC model, sorts them into motions by name and blends between those.
 * Bind collects, fills the player and reports the result; SetSpeed, PlayAttack and PlayDeath then
 * choose the current motion. OnFrame works only while the weights are not settled, which weighed_
 * records. While hidden, both binder and player are switched off, and on return SetVisualBudget
 * makes up the lost time in one step.
 */
#include "world/entities/npcs/npc_animator_binder.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/models/model_asset.h"
#include "engine/scene/scene_object.h"
#include "world/entities/npcs/npc_model.h"

namespace ZoMobile {

namespace {

using Clips = std::vector<Ref<AnimationClip>>;

/// The first key that fits any name decides.
Ref<AnimationClip> Pick(const Clips& clips, std::initializer_list<std::string_view> keys) {
    // A clip that fits an early key beats one that stands earlier in the list but fits only a
    // later key.
    for (std::string_view key : keys)
        for (const auto& clip : clips)
            if (ContainsIgnoringCase(clip->Name(), key)) return clip;
    return nullptr;
}

}  // namespace

static std::vector<Ref<AnimationClip>> CollectClips(const SceneObject& model, const ObjectTemplate& made,
                                                    const std::string& stem) {
    // The first source that has clips is used alone: the marker on the model, then clips below it,
    // then the files of the stem. Nothing is merged between them.
    if (auto* marker = model.Get<ZoNpcImportedAsset>(); marker && !marker->clips.empty())
        return marker->clips;
    if (auto* own = model.GetBelow<ModelClips>(Among::All); own && !own->clips.empty()) return own->clips;
    static LazyTable<std::map<std::string, std::vector<Ref<AnimationClip>>>> byTemplate;
    // The entry is made even if no clip turns up, so files are searched once for each template
    // name and an empty result is remembered.
    auto [known, first] = byTemplate->try_emplace(made.Name());
    if (first)
        for (const auto& file : ZoContentResources::LoadAll<ModelAsset>("ZoNpcModels/" + stem))
            for (const auto& clip : file->clips)
                if (!clip->Name().starts_with("__preview")) known->second.push_back(clip);
    return known->second;
}

ZoNpcAnimatorBinder* ZoNpcAnimatorBinder::Bind(SceneObject& model, const ObjectTemplate& made,
                                               const std::string& stem) {
    const auto clips = CollectClips(model, made, stem);
    ZoNpcAnimatorBinder* binder = Bind(model, clips);
    static std::set<std::string> logged;
    // A model without clips gets no binder, so callers have to expect null.
    if (!binder) {
        Log::WarnOnce("ZOMOBILE_NPC_CLIPS: " + stem + " yok (hareket sistemi hazir; FBX ekle)");
    } else if (logged.insert(model.Name()).second) {
        auto name = [binder](Motion motion) {
            return binder->Has(motion) ? binder->player_->inputs[motion].clip->Name() : "none";
        };
        Log::Info("ZOMOBILE_NPC_CLIPS: {} total={} idle={} walk={} run={} death={} attack={}", model.Name(),
                  clips.size(), name(Idle), name(Walk), name(Run), name(Death), name(Attack));
    }
    return binder;
}

ZoNpcAnimatorBinder* ZoNpcAnimatorBinder::Bind(SceneObject& model, const Clips& clips) {
    if (clips.empty()) return nullptr;
    // Takes the controller away from an animator of the model, since the motions are to come from
    // the ClipPlayer.
    if (auto* animator = model.GetBelow<Animator>(Among::All)) animator->SetController(nullptr);
    auto& binder = model.GetOrAdd<ZoNpcAnimatorBinder>();
    auto& player = model.GetOrAdd<ClipPlayer>();
    binder.player_ = &player;

    auto idle = Pick(clips, {"basic", "idle", "wait", "stand", "stop", "breath"});
    auto walk = Pick(clips, {"walk", "move", "run_l", "wlk"});
    auto run = Pick(clips, {"run", "sprint", "dash"});
    player.inputs = {};
    player.inputs[Idle] = {.clip = idle ? idle : clips[0], .weight = 1, .loops = true};
    // Without a walking clip the running one serves here, and Run then has it as well.
    player.inputs[Walk] = {.clip = walk ? walk : run, .loops = true};
    if (run != walk) player.inputs[Run] = {.clip = run, .loops = true};
    player.inputs[Death] = {.clip = Pick(clips, {"dead", "death", "die"})};
    player.inputs[Attack] = {.clip = Pick(clips, {"attack0", "attack", "spellmagic0"})};
    // Idle begins with full weight, so there is nothing to blend before the motion changes.
    binder.current_ = binder.weighed_ = Idle;
    return &binder;
}

ZoNpcAnimatorBinder::Motion ZoNpcAnimatorBinder::Gait() const {
    if (speed_ < 0.05f) return Idle;
    if (speed_ > 0.65f && Has(Run)) return Run;
    return Has(Walk) ? Walk : Idle;
}

void ZoNpcAnimatorBinder::SetSpeed(float speed) {
    speed_ = speed;
    // The new speed is kept in any case and decides the gait once an attack is over.
    if (current_ != Death && current_ != Attack) current_ = Gait();
}

// A clip begun while hidden gets a time below zero, which the later catching up cancels. Hidden at
// 10 and begun at 12, it starts at -2; shown at 13, it is moved on by 3 and stands at 1, just as
// long as it has been running at normal speed.
void ZoNpcAnimatorBinder::Begin(Motion motion) {
    // While it is hidden, its clips stand at the moment when it was last seen.
    player_->inputs[motion].time = VisualSuspended() ? hiddenAt_ - Clock::Time() : 0;
    current_ = motion;
}

void ZoNpcAnimatorBinder::PlayAttack() {
    if (current_ == Death || !Has(Attack)) return;
    Begin(Attack);
    // The end is a clock time, so it also passes while the NPC is hidden.
    attackEnds_ = Clock::Time() + std::max(player_->inputs[Attack].clip->Length(), 0.2f);
}

bool ZoNpcAnimatorBinder::PlayDeath() {
    if (!Has(Death)) return false;
    Begin(Death);
    return true;
}

// Called each frame and also on showing, because an attack may have run out while no frames were
// handled.
void ZoNpcAnimatorBinder::EndAttackInTime() {
    if (current_ == Attack && Clock::Time() >= attackEnds_) current_ = Gait();
}

void ZoNpcAnimatorBinder::OnFrame() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::MobAnimation);
    EndAttackInTime();
    if (weighed_ == current_) return;
    // Marks the weights as unsettled. If the motion changes back in the middle of a blend, they
    // still do not count as finished.
    weighed_ = Count;
    // Blows begin faster than steps.
    const float share = 1 - std::exp(-Clock::FrameTime() / (current_ >= Death ? 0.05f : 0.12f));
    // Each weight moves by the same share of its remaining way, so a sum of 1 stays 1 during the
    // blend.
    for (int motion = 0; motion < Count; ++motion) {
        float& weight = player_->inputs[motion].weight;
        weight += ((motion == current_ ? 1 : 0) - weight) * share;
    }
    // The approach alone would never quite arrive. From 0 it takes about 0.55 seconds to get here
    // for a gait and 0.23 for a blow; then the rest is dropped and the blending stops.
    if (player_->inputs[current_].weight > 0.99f) ShowOnlyCurrent();
}

void ZoNpcAnimatorBinder::ShowOnlyCurrent() {
    for (int motion = 0; motion < Count; ++motion) player_->inputs[motion].weight = motion == current_;
    weighed_ = current_;
}

void ZoNpcAnimatorBinder::SetVisualBudget(const VisualBudget& budget) {
    // Nothing to do if it is already as wanted; a second hiding must not overwrite hiddenAt_.
    if (Enabled() == budget.visible) return;
    SetEnabled(budget.visible);
    player_->SetEnabled(budget.visible);
    if (!budget.visible) {
        hiddenAt_ = Clock::Time();
        return;
    }
    // The order matters: an attack that has run out gives way to the gait first, then that motion
    // gets the full weight, and only then are the clips moved on and the pose taken from them.
    EndAttackInTime();
    ShowOnlyCurrent();
    player_->Advance(Clock::Time() - hiddenAt_);
    player_->Sample();  // it is drawn before the next posing
}

}  // namespace ZoMobile
