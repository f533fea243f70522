/*
 * Sends skill, buff and attack requests and reads what the server answers about them. Skills and
 * basic attacks go through the genie family, which picks the packet that fits the current mode.
 * HandleMagicProcess sorts messages by their first byte: some concern buffs directly, the rest are
 * parsed as skill steps. From those steps it keeps a list of snapshots of effects on the own
 * character, which expiry and extension messages then shorten or prolong. The list is brought up
 * to date before the matching event is raised, so listeners see the new state.
 */
#include "session/self/magic.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/skill_trace.h"
#include "catalogs/combat_skill_rules.h"
#include "session/nearby/states.h"
#include "session/self/genie.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace Rules = ZoCombatSkillRules;

namespace {

constexpr std::int16_t None = 0;
constexpr int MovementSpeedBuff = 6;
constexpr std::int16_t OwnFailureEcho = -101;
constexpr int AttackMoral = 7;

// First bytes of messages about buffs; those of skill steps are below them.
constexpr std::uint8_t BuffExpired = 5;
constexpr std::uint8_t BuffExtended = 8;
constexpr std::uint8_t TransformList = 9;

}  // namespace

bool MagicFamily::MayUseSkills() const {
    // The character's data must have arrived, since the requests carry its user id.
    return link_.MayPlay(Allow::Suspended) && link_.Session().Self().HasSelfInfo();
}

bool MagicFamily::RequestSkill(std::uint32_t skillId, std::int16_t targetId, std::uint8_t step,
                               std::int16_t x, std::int16_t y, std::int16_t z, std::int16_t projectileIndex) {
    // Only steps from Cast to Effect pass here; failures and buff requests have senders of their
    // own.
    if (skillId == 0 || step < SkillStep::Cast || step > SkillStep::Effect || !MayUseSkills()) return false;
    auto payload = ZoByteBuffer::Of(step, skillId, link_.Session().Self().OwnUserId(), targetId, x, y, z,
                                    projectileIndex, None, None, None);
    link_.Session().Genie().SendAct(GenieFamily::Act::Skill, WizMagicProcess, payload);
    ZoSkillPerformanceTrace::Sent(skillId, link_.Session().Self().OwnUserId(), targetId, step);
    OnSkillRequested(skillId, targetId, step);
    // True means that the request passed the checks, not that the server accepted the skill.
    return true;
}

bool MagicFamily::RequestCancelSkill(std::uint32_t skillId, std::int16_t targetId, std::int16_t x,
                                     std::int16_t y, std::int16_t z, std::int16_t failCode,
                                     std::int16_t projectileIndex) {
    // The fail code takes the place where RequestSkill puts the projectile index, which moves one
    // field on. One filler fewer keeps the number of fields the same.
    return skillId != 0 && MayUseSkills() &&
           link_.Send(WizMagicProcess, SkillStep::Failure, skillId, link_.Session().Self().OwnUserId(),
                      targetId, x, y, z, failCode, projectileIndex, None, None);
}

bool MagicFamily::SendBuffRequest(std::uint8_t step, std::uint32_t skillId) {
    std::uint16_t self = link_.Session().Self().OwnUserId();
    // The own character is both caster and target; position and the remaining fields are zero.
    return link_.Send(WizMagicProcess, step, skillId, self, self, None, None, None, None, None, None, None);
}

bool MagicFamily::RequestCancelBuff(std::uint32_t skillId) {
    return skillId != 0 && MayUseSkills() && SendBuffRequest(SkillStep::CancelBuff, skillId);
}

bool MagicFamily::RequestExtendBuff(std::uint32_t skillId) {
    // Ids outside 1 to 499999 are refused before anything is sent.
    if (skillId < 1 || skillId > 499999 || !MayUseSkills()) return false;
    SendBuffRequest(SkillStep::ExtendBuff, skillId);
    Log::Info("ZOMOBILE_BUFF_EXTEND: istek skill={}", skillId);
    return true;
}

bool MagicFamily::RequestBasicAttack(std::uint16_t targetId, std::int16_t delay, std::int16_t distance) {
    if (targetId == 0 || !MayUseSkills()) return false;
    auto payload =
        ZoByteBuffer::Of(std::uint8_t{1}, std::uint8_t{0}, targetId, delay, distance, std::uint8_t{0});
    return link_.Session().Genie().SendAct(GenieFamily::Act::Attack, WizAttack, payload);
}

void MagicFamily::RequestTargetHP(std::uint16_t targetId, bool updateImmediately) {
    constexpr float RepeatAfter = 0.15f;
    if (!link_.MayPlay(Allow::Suspended)) return;
    // Repeats are held back for the same target only. Asking for target 12 at 1.00 and 1.10
    // seconds sends once, but asking for 13 at 1.10 goes out at once.
    if (targetId == lastHpRequestTarget_ && Clock::Time() - lastHpRequestAt_ < RepeatAfter) return;
    lastHpRequestTarget_ = targetId;
    lastHpRequestAt_ = Clock::Time();
    link_.Send(WizTargetHp, targetId, updateImmediately);
}

void MagicFamily::HandleMagicProcess(ByteSpan payload) {
    ByteReader in(payload);
    std::uint8_t kind = payload.empty() ? 0 : in.U8();
    // Each size covers the first byte and the value after it: 2 for a one-byte type, 5 for a
    // 32-bit number. Shorter messages fall through to the parser below.
    if (kind == BuffExpired && payload.size() >= 2) return HandleBuffExpired(in.U8());
    if (kind == TransformList && payload.size() >= 5) return OnTransformList(in.U32());
    if (kind == BuffExtended && payload.size() >= 5) return HandleBuffExtended(in.U32());

    auto magic = MagicProcessInfo::TryParse(payload);
    if (!magic) return;
    // Ids are signed in the parsed message, so 40000 appears there as -25536; the cast turns it
    // back before comparing.
    bool own = static_cast<std::uint16_t>(magic->CasterId) == link_.Session().Self().OwnUserId();
    // Dropped before tracing, snapshots and events, so this echo of an own failure has no effect
    // at all.
    if (own && magic->Stage == SkillStep::Failure && magic->DurationSeconds == OwnFailureEcho) return;
    const auto traced =
        ZoSkillPerformanceTrace::Packet(magic->SkillId, magic->CasterId, magic->TargetId, magic->Stage);
    TrackMagicSnapshot(*magic);
    OnMagicProcess(*magic);
}

void MagicFamily::HandleBuffExpired(std::uint8_t buffType) {
    if (buffType == Rules::StealthExpiry || buffType == Rules::StealthDetectExpiry)
        Log::Info("ZOMOBILE_STEALTH: expired {}", buffType);
    // Done before the events, so that their listeners find the detection already gone.
    if (buffType == Rules::StealthDetectExpiry) link_.Session().States().ClearStealthDetection();
    ExpireMagicSnapshots(buffType);
    OnBuffTypeExpired(buffType);
    if (buffType == MovementSpeedBuff) OnMovementSpeedBuffExpired();
}

void MagicFamily::HandleBuffExtended(std::uint32_t skillId) {
    const ZoSkillCatalog::Skill* skill = ZoSkillCatalog::TryGet(skillId);
    int seconds = skill ? Rules::Type4Duration(*skill) : 0;
    // A skill that the catalog lacks, or that has no such duration, ends here without an event.
    if (seconds < 1) return;
    // Added to the old end, not counted from now: with 30 seconds left, an extension by 60 leaves
    // 90. The event below is raised even if no snapshot exists.
    if (MagicBuffSnapshot* snapshot = FindSnapshot(skillId)) snapshot->EndsAt += static_cast<float>(seconds);
    Log::Info("ZOMOBILE_BUFF_EXTEND: onay skill={} +{}", skillId, seconds);
    OnBuffExtended(skillId, seconds);
}

// Records an effect that lasts at least a second and either targets the own character or is cast
// by it with a negative target. Other messages leave the list alone.
void MagicFamily::TrackMagicSnapshot(const MagicProcessInfo& magic) {
    auto own = static_cast<std::int16_t>(link_.Session().Self().OwnUserId());
    if (own == 0 || magic.Stage != SkillStep::Effect || magic.DurationSeconds < 1 || magic.Y < 1) return;
    bool aroundSelf = magic.CasterId == own && magic.TargetId < 0;
    if (magic.TargetId != own && !aroundSelf) return;

    const ZoSkillCatalog::Skill* skill = ZoSkillCatalog::TryGet(magic.SkillId);
    if (!skill || (Rules::Duration(*skill) < 1 && !Rules::IsTransform(*skill))) return;
    // An own cast of this kind without a single target leaves no snapshot on the caster.
    if (aroundSelf && skill->Moral == AttackMoral) return;

    int buffType = Rules::Type4Duration(*skill) >= 1 ? skill->Type4BuffType : 0;
    // Must precede FindSnapshot, because erasing moves entries and would leave its pointer astray.
    // It removes effects that the new one replaces; type 0 replaces nothing.
    if (buffType > 0) ExpireMagicSnapshots(buffType);
    MagicBuffSnapshot* snapshot = FindSnapshot(magic.SkillId);
    // A skill that is still listed is overwritten, so casting it again renews its entry and adds
    // no second one.
    if (!snapshot) snapshot = &activeMagicSnapshots_.emplace_back();
    *snapshot = {magic, Clock::Time() + static_cast<float>(magic.DurationSeconds), buffType};
}

void MagicFamily::ExpireMagicSnapshots(int buffType) {
    if (buffType == 0) return;
    std::erase_if(activeMagicSnapshots_, [buffType](const MagicBuffSnapshot& snapshot) {
        const ZoSkillCatalog::Skill* skill = ZoSkillCatalog::TryGet(snapshot.Magic.SkillId);
        // An entry whose skill is not in the catalog stays, as its type cannot be compared.
        return skill && Rules::ExpiryMatches(buffType, *skill);
    });
}

// The pointer holds only until the list changes; null means that the skill has no snapshot.
MagicBuffSnapshot* MagicFamily::FindSnapshot(std::uint32_t skillId) {
    auto found = std::ranges::find(activeMagicSnapshots_, skillId,
                                   [](const MagicBuffSnapshot& snapshot) { return snapshot.Magic.SkillId; });
    return found == activeMagicSnapshots_.end() ? nullptr : &*found;
}

void MagicFamily::HandleTargetHp(ByteSpan payload) {
    // Target 2, flag 1, maximum 4 and current value 4 make 11 bytes.
    if (payload.size() < 11) return;
    ByteReader in(payload);
    std::uint16_t target = in.U16();
    bool immediately = in.U8() != 0;
    auto maximum = static_cast<int>(in.U32());
    auto hp = static_cast<int>(in.U32());
    // Raised before the tails are looked at, so a short message still updates the health.
    OnTargetHP(target, hp, maximum, immediately);

    // The tails came with later servers: first the damage, which was then always ours, then who did it.
    if (in.Remaining() < 2) return;
    std::int16_t damage = in.I16();
    // Stays the attacker when a message of 13 bytes brings only the damage; from 16 bytes on, the
    // message names the attacker and kind itself.
    std::uint16_t attacker = link_.Session().Self().OwnUserId();
    std::uint8_t kind = 0;
    if (in.Remaining() >= 3) {
        attacker = in.U16();
        kind = in.U8();
        OnTargetPrototype(target, kind);
    }
    // Zero damage raises no damage event, though the prototype may already have been reported
    // above.
    if (damage != 0) OnTargetDamage(target, damage, attacker, kind);
}

void MagicFamily::SetMagicSnapshotBuffType(std::uint32_t skillId, int buffType) {
    // Does nothing for a skill without a snapshot.
    if (MagicBuffSnapshot* snapshot = FindSnapshot(skillId)) snapshot->BuffType = buffType;
}

}  // namespace ZoMobile
