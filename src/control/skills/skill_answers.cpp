#include <algorithm>
#include <cmath>

#include "actors/character_stats.h"
#include "base/clock.h"
#include "control/skills/skill_casting.h"
#include "control/walking/player_controller.h"
#include "effects/skills/skill_animation_player.h"
#include "effects/skills/skill_fx.h"
#include "session/self/magic_process.h"
#include "session/self/self.h"
#include "session/session.h"

// What the server says about skills that the own character casts, or that are cast on it.

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

}  // namespace

void SkillCasting::Hear(const MagicProcessInfo& magic) {
    constexpr std::int16_t answersFall = -102;
    if (!Session()) return;
    const auto self = std::int16_t(Session()->Self().OwnUserId());
    const bool own = magic.CasterId == self;
    if (!own && magic.TargetId != self) return;
    const float now = Clock::Time();
    const Skill* skill = ZoSkillCatalog::TryGet(magic.SkillId);
    if (own) {
        for (auto* echoes : {&arrowsShown_, &givenUp_})
            std::erase_if(*echoes, [now](const auto& echo) { return now >= echo.second; });
        if (magic.Stage == SkillStep::Failure && magic.DurationSeconds == answersFall &&
            magic.SkillId == fell_.skill && now < fell_.until)
            return;
        if (magic.Stage >= SkillStep::Effect) pending_.erase(magic.SkillId);
        if (magic.Stage == SkillStep::Cast && cast_.skill == magic.SkillId && !cast_.acknowledgedAt)
            cast_.acknowledgedAt = now;
        if (magic.Stage == SkillStep::Effect && skill && IsPotion(*skill))
            nextPotion_ = std::max(nextPotion_, now + 2.4f);
    }
    if (magic.Stage == SkillStep::Effect && skill &&
        (magic.TargetId == self || (own && Rules::TargetsSelf(*skill))))
        HearOwnEffect(magic, *skill);
    if (own) HearOwnStep(magic, skill);
}

/// Something works on the own character from now on.
void SkillCasting::HearOwnEffect(const MagicProcessInfo& magic, const Skill& skill) {
    if (Rules::Type4Duration(skill) >= 1 && magic.Y < 1) return;  // it was refused
    const int seconds = magic.DurationSeconds > 0 ? magic.DurationSeconds : Rules::Duration(skill);
    effects_.Begin(skill, magic, seconds, Walker());
    OnMessageChanged();
}

void SkillCasting::HearOwnStep(const MagicProcessInfo& magic, const Skill* skill) {
    const float now = Clock::Time();
    if (magic.Stage == SkillStep::Failure) return HearRefusal(magic);
    if (magic.SkillId == cancelled_.skill && now < cancelled_.until) return;
    // A slow line tells of a cast that is over already, and nothing would end its pose.
    if (magic.Stage == SkillStep::Cast && magic.SkillId != cast_.skill &&
        (magic.SkillId == lastAction_ || givenUp_.contains(magic.SkillId)))
        return;
    const auto flight = magicFlights_.find(magic.SkillId);
    const bool flies = flight != magicFlights_.end() && now < flight->second;
    if (flies && magic.Stage == SkillStep::Flight) return;

    const bool effect = magic.Stage == SkillStep::Effect;
    // Whom an area skill has hit.
    const bool report = effect && magic.TargetId != -1 && skill && skill->Moral == Rules::FirstAreaOnGround;
    const bool moves = effect && skill && InstantWhileMoving(*skill);
    if (!report && !moves && !(flies && effect) && skill) ShowMotion(*skill, magic.Stage, false);

    const auto area = ZoSkillFxRenderer::AreaPoint(magic), impact = ZoSkillFxRenderer::ImpactPoint(magic);
    SceneObject* target = EffectTarget(magic.TargetId == -1 ? -1 : std::uint16_t(magic.TargetId));
    // Arrows fly as soon as they are shot, and a slow line tells of them long afterwards.
    const bool echo = magic.Stage == SkillStep::Flight && arrowsShown_.extract(magic.SkillId);
    if (!echo) ZoSkillFxRenderer::Play(magic.SkillId, &Owner(), target, magic.Stage, area, impact);
    if (effect) SetMessage(impact ? "Mermi zemine çarptı." : "Skill uygulandı; hasar sunucudan güncellenir.");
}

void SkillCasting::HearRefusal(const MagicProcessInfo& magic) {
    constexpr std::int16_t noReason = 0;
    // The server repeats that a cast has ended; the skill may have been cast anew since.
    if (magic.DurationSeconds == noReason && givenUp_.extract(magic.SkillId)) return;
    if (cast_.skill == magic.SkillId) {
        cast_.routine.Stop();
        cast_ = {};
    }
    if (!Hunts()) lastUse_.erase(magic.SkillId);
    if (const Skill* skill = ZoSkillCatalog::TryGet(magic.SkillId)) ShowMotion(*skill, magic.Stage, false);
    SetMessage("Skill sunucu tarafından reddedildi.");
}

}  // namespace ZoMobile
