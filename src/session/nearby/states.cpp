/*
 * Sends the own character's emotes, rest states and clicks, and turns messages about attacks,
 * states and effects into events. State changes from packets and from the own character's record
 * meet in TakeState, which stores a value before it raises the event, so listeners already find
 * the new one. The own look is kept here, that of others in the records of NearbyFamily.
 */
#include "session/nearby/states.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/skill_trace.h"
#include "session/nearby/nearby.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

enum StateKind : std::uint8_t { Rest = 1, Transformation = 3, Emote = 4, PartyLeader = 6, Invisible = 7 };
// Lower transformation values are states, not skills.
constexpr std::uint32_t NoTransformation = 1, FirstTransformSkill = 8;

constexpr std::size_t MostWorldEffects = 64;
// Seconds. Age is checked only when another effect arrives, so older ones can stay in the list
// until then.
constexpr double WorldEffectLife = 30;

}  // namespace

bool StatesFamily::SendEmote(std::uint32_t emote) {
    return link_.MayPlay() && link_.Send(WizStateChange, StateKind::Emote, emote);
}

bool StatesFamily::SendRestState(bool sitting) {
    const std::uint32_t state = sitting ? RestStates::Sitting : RestStates::Standing;
    return link_.MayPlay() && link_.Send(WizStateChange, StateKind::Rest, state);
}

bool StatesFamily::RequestNpcEvent(std::uint16_t npcId) {
    if (!link_.MayPlay(Allow::Suspended)) return false;
    // Erasing first keeps each id once and moves a repeated click to the end: clicks on 5, 9, 5
    // leave 9, 5. The click is noted before sending and stays noted when Send fails.
    std::erase(clickedNpcs_, npcId);
    clickedNpcs_.push_back(npcId);
    Log::Info("ZOMOBILE_NPC_CLICK: {}", npcId);
    return link_.Send(WizNpcEvent, std::uint8_t{0}, npcId, std::int32_t{0});
}

bool StatesFamily::RequestObjectEvent(std::uint16_t eventId, std::uint16_t npcId) {
    if (!link_.MayPlay(Allow::Suspended)) return false;
    lastObjectEventId_ = eventId;
    Log::Info("ZOMOBILE_OBJECT_CLICK: {}", eventId);
    return link_.Send(WizObjectEvent, eventId, npcId);
}

void StatesFamily::HandleAttack(ByteSpan payload) {
    if (payload.size() < 6 || payload[0] < 1 || payload[0] > 2) return;
    ByteReader in(payload);
    in.Skip(1);
    std::uint8_t result = in.U8();
    std::uint16_t attacker = in.U16(), target = in.U16();
    OnPlayerAttacked(attacker, target);
    OnPlayerAttackResolved(attacker, target, result);
    std::uint16_t self = link_.Session().Self().OwnUserId();
    // Ids from FirstBotId up do not count: the own attack on 4999 raises the event, one on 5000
    // does not.
    if ((attacker == self && target < FirstBotId) || (target == self && attacker < FirstBotId))
        OnPlayerFight();
}

void StatesFamily::HandleStateChange(ByteSpan payload) {
    if (payload.size() < 7) return;
    ByteReader in(payload);
    std::uint16_t userId = in.U16();
    std::uint8_t kind = in.U8();
    TakeState(userId, kind, in.U32());
}

void StatesFamily::TakeOwnRecord(const PlayerSpawnInfo& record) {
    // A record with 0 means the same as NoTransformation; without the maximum it would look like a
    // change from the initial 1. Only differences go through TakeState, so a record that brings
    // nothing new raises no event.
    const std::uint32_t abnormal = std::max(record.Abnormal, NoTransformation);
    if (abnormal != ownAbnormal_) TakeState(record.UserId, StateKind::Transformation, abnormal);
    if (record.Invisibility != ownInvisibility_)
        TakeState(record.UserId, StateKind::Invisible, record.Invisibility);
}

// Raises no event. Afterwards a record with any other look than the plain one counts as a change
// in TakeOwnRecord.
void StatesFamily::ForgetOwnLook() {
    ownTransformSkillId_ = 0;
    ownAbnormal_ = NoTransformation;
    ownInvisibility_ = 0;
}

// The player is null when out of view, and for the own character, which the nearby table does not
// hold. The events are raised all the same; unknown kinds are ignored.
void StatesFamily::TakeState(std::uint16_t userId, std::uint8_t kind, std::uint32_t value) {
    bool own = userId == link_.Session().Self().OwnUserId();
    PlayerSpawnInfo* player = link_.Session().Nearby().FindPlayer(userId);
    switch (kind) {
        case StateKind::Rest:
            // Mining and fishing are not accepted from this message, though a record may hold
            // them.
            if (value != RestStates::Standing && value != RestStates::Sitting) return;
            if (player) player->RestState = static_cast<std::uint8_t>(value);
            return OnPlayerRestChanged(userId, static_cast<std::uint8_t>(value));
        case StateKind::Transformation:
            if (own && value == NoTransformation) ownTransformSkillId_ = 0;
            // Values from 2 to 7 change ownAbnormal_ but leave the skill: after skill 500, a value
            // of 5 keeps 500 until NoTransformation arrives.
            if (own && value >= FirstTransformSkill) ownTransformSkillId_ = value;
            if (own) ownAbnormal_ = value;
            if (player) player->Abnormal = value;
            return OnPlayerVisualStateChanged(userId, kind, value);
        case StateKind::Emote:
            return OnPlayerEmote(userId, value);
        case StateKind::PartyLeader:
            if (own) link_.Session().Party().MarkSelfAsLeader(value == 1);
            return;
        case StateKind::Invisible:
            if (player) player->Invisibility = static_cast<std::uint8_t>(value);
            if (own) {
                ownInvisibility_ = static_cast<std::uint8_t>(value);
                Log::Info("ZOMOBILE_STEALTH: self invisibility={}", value);
            }
            return OnPlayerVisualStateChanged(userId, kind, value);
    }
}

void StatesFamily::HandleStealthDetect(ByteSpan payload) {
    if (payload.empty()) return;
    // Anything but a leading 1 with a radius behind it switches detection off; an empty payload
    // changes nothing.
    stealthDetectRadius_ = payload.size() >= 3 && payload[0] == 1 ? ReadAt<std::uint16_t>(payload, 1) : 0;
    Log::Info("ZOMOBILE_STEALTH: detect radius={}", stealthDetectRadius_);
}

void StatesFamily::HandleEffect(ByteSpan payload) {
    if (payload.size() < 6) return;
    ByteReader in(payload);
    WorldEffectInfo effect;
    effect.UserId = in.U16();
    effect.SkillId = in.U32();
    // Counted up before use, so the first effect gets 1. ForgetWorldEffects leaves the counter
    // alone, which keeps serials unique after the list is emptied.
    effect.Serial = ++lastWorldEffectSerial_;
    effect.ReceivedAt = Clock::RealSeconds();
    std::erase_if(recentWorldEffects_, [&](const WorldEffectInfo& old) {
        return effect.ReceivedAt - old.ReceivedAt > WorldEffectLife;
    });
    if (recentWorldEffects_.size() >= MostWorldEffects) recentWorldEffects_.pop_front();
    recentWorldEffects_.push_back(effect);
    // Lives until the function returns, so the work of the listeners below falls within the scope.
    const ZoSkillPerformanceTrace::Scope traced(
        {effect.SkillId, 0, effect.UserId, effect.UserId, 0, TraceOrigin::Standalone},
        TraceOperation::Packet);
    OnWorldEffect(effect);
}

}  // namespace ZoMobile
