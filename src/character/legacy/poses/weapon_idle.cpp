/*
 * Picks one clip for a weapon's model and plays it in one of two ways. With a valid avatar a
 * ClipPlayer beside the animator plays it; otherwise the clip is sampled straight onto the model
 * after the animation step, counted from the time that Configure stored.
 */
#include "character/legacy/poses/weapon_idle.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/draw/models/clip_player.h"

namespace ZoMobile {

void ZoNativeWeaponIdle::Configure(const std::string& resourcePath) {
    Animator* target = Owner().GetBelow<Animator>(Among::All);
    if (!target) target = &Owner().Add<Animator>();
    if (!target->GetAvatar())
        for (const auto& avatar : ZoContentResources::LoadAll<Avatar>(resourcePath))
            if (!target->GetAvatar() && avatar->IsValid()) target->SetAvatar(avatar);
    const Ref<Avatar>& avatar = target->GetAvatar();
    const bool valid = avatar && avatar->IsValid();

    Ref<AnimationClip> clip;
    // The first clip with a length serves until one whose name starts with "breath" comes, and a
    // later such clip replaces an earlier one. The length above zero also keeps the fmod in
    // OnAfterAnimation from dividing by zero.
    for (const auto& each : Legacy::ClipsBelow(resourcePath))
        if (each->Length() > 0 && !each->Name().starts_with("__preview__") &&
            (!clip || each->Name().starts_with("breath")))
            clip = each;
    if (!clip) {
        Log::Warn("ZOMOBILE_NATIVE_WEAPON: breath clip missing {} animator={} avatar={} valid={} clip=none",
                  resourcePath, target->Owner().Name(), avatar ? avatar->Name() : "none", TrueOrFalse(valid));
    } else if (valid) {
        target->SetController(nullptr);
        target->rootMotion = false;
        if (!player_) player_ = &target->Owner().Add<ClipPlayer>();
        player_->Play(clip);
        Log::Info("ZOMOBILE_NATIVE_WEAPON: playing {} duration={}s on {}", clip->Name(),
                  Fixed(clip->Length(), 2), Owner().Name());
    } else {
        target->SetEnabled(false);
        sampled_ = clip;
        sampleStartedAt_ = Clock::Time();
        clip->Sample(Owner(), 0);
        Log::Info("ZOMOBILE_NATIVE_WEAPON: sampling {} directly on {}", clip->Name(), Owner().Name());
    }
}

void ZoNativeWeaponIdle::OnAfterAnimation() {
    if (sampled_) sampled_->Sample(Owner(), std::fmod(Clock::Time() - sampleStartedAt_, sampled_->Length()));
}

void ZoNativeWeaponIdle::OnDestroyed() {
    // The player was added to the animator's object, which may lie below this one, so it is
    // removed by hand.
    if (player_) player_->Destroy();
}

}  // namespace ZoMobile
