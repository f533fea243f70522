/*
 * Decides whether a wished skill can be cast now, aims it and sends it to the server. Use runs a
 * chain of checks that may refuse the wish, keep it for a little later, walk towards the target or
 * let the user choose a spot. Send turns what passes into a request, and NoteSent records the
 * times that the next checks read. Each frame takes up waiting wishes again, and Bind ties all
 * this to a session after dropping what the former one left.
 */
#include "control/skills/skill_casting.h"

#include <algorithm>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "control/skills/ground_skill_target.h"
#include "control/skills/skill_range.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/line_of_sight.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "control/walking/sit_controller.h"
#include "core/client_context.h"
#include "effects/skills/skill_animation_player.h"
#include "session/events/monster_stone.h"
#include "session/items/items.h"
#include "session/nearby/states.h"
#include "session/party/party.h"
#include "session/self/genie.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "world/entities/session_bridge.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

constexpr std::uint32_t ExtensionItem = 800'022'000;
// Stands for "a point, nobody in particular"; as a signed 16-bit number it is -1.
constexpr std::uint16_t NoTarget = 0xFFFF;
// PendingReply is how long an instant skill is held back while the server's answer is awaited; an
// answer ends the wait early.
constexpr float PotionInterval = 2.4f, PendingReply = 1.2f;
constexpr const char* NothingLeft = "Envanterde eşya kalmadı";
constexpr float InputWindow = 0.2f, ArrowGateWindow = 1.5f;

// Goes by the name alone. Such skills neither wait for the action before them nor delay the next.
bool IsMinor(const ZoSkillCatalog::Skill& skill) { return ContainsIgnoringCase(skill.Name, "Minor"); }

/// They need somebody; others fall back to the caster.
bool NeedsTarget(int moral) {
    return moral == Rules::OnOtherFriend || moral == Rules::OnNpc || moral == Rules::OnFoe ||
           moral == Rules::OnFallenFriend;
}

// Clamped before the cast, so that 40000 becomes 32767 and does not wrap to a negative number.
std::int16_t OnWire(float coordinate) { return std::int16_t(Clamp(RoundToInt(coordinate), -32768, 32767)); }

}  // namespace

// ---- Life

SkillCasting* SkillCasting::Current() { return ZoClientContext::Find<SkillCasting>(); }

bool SkillCasting::DrawsBowSlowly() {
    const SkillCasting* casting = Current();
    // An active genie switches this off, as it does for the transformed cast time in CastSeconds.
    return casting && casting->Session() && !casting->Hunts() &&
           casting->Session()->States().OwnTransformSkillId();
}

void SkillCasting::OnCreated() {
    Listen(Walker().OnWalking, [this] { CancelLocalCast(); });
}

void SkillCasting::Bind(TarrowOnlineSession& session) {
    // Comes first, because the loop over the snapshots below fills effects_ anew.
    Forget();
    MagicFamily& magic = session.Magic();
    Listen(magic.OnMagicProcess, [this](const MagicProcessInfo& step) { Hear(step); });
    Listen(magic.OnBuffTypeExpired, [this](std::uint8_t code) { effects_.Expire(code, Walker()); });
    Listen(magic.OnMovementSpeedBuffExpired, [this] { effects_.ExpireSpeed(Walker()); });
    Listen(magic.OnBuffExtended,
           [this](std::uint32_t skill, int seconds) { effects_.Extend(skill, seconds, Walker()); });
    Listen(session.Self().OnSelfInfoReceived, [this](const SelfPlayerInfo&) { RefreshSkills(); });
    Listen(session.Self().OnSelfStatsChanged, [this](const SelfPlayerInfo&) { RefreshSkills(); });
    Listen(session.OnStageChanged, [this](SessionStage) { CancelLocalCast(); });
    // The server tells again what goes on in the new place.
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) { effects_.Clear(Walker()); });
    for (const MagicBuffSnapshot& buff : magic.ActiveMagicSnapshots()) {
        const Skill* skill = ZoSkillCatalog::TryGet(buff.Magic.SkillId);
        // Rounded up to whole seconds: 12.3 left counts as 13. A buff that has already ended gives
        // 0 or less and is skipped.
        const int left = RoundToInt(std::ceil(buff.EndsAt - Clock::Time()));
        if (skill && left > 0 && buff.Magic.Y >= 1) effects_.Begin(*skill, buff.Magic, left, Walker());
    }
    // Self info may have arrived before the listeners were added, so it is read once here.
    RefreshSkills();
}

void SkillCasting::Unbind() {
    Forget();
    RefreshSkills();
}

void SkillCasting::Forget() {
    // Stopped before cast_ is emptied, since the handle to the routine lies in it.
    cast_.routine.Stop();
    cast_ = {};
    repeats_.StopAll();
    effects_.Clear(Walker());
    arrows_ = {};
    for (auto* times : {&lastUse_, &pending_, &magicFlights_}) times->clear();
    for (auto* echoes : {&arrowsShown_, &givenUp_}) echoes->clear();
    nextAction_ = nextPotion_ = nextBasicShot_ = releasedUntil_ = 0;
    lastAction_ = 0;
    cancelled_ = fell_ = {};
    buffered_.reset();
    approach_.reset();
}

void SkillCasting::RefreshSkills() {
    std::optional<Known> now;
    if (Session() && Session()->Self().HasSelfInfo()) {
        const SelfPlayerInfo& self = Session()->Self().SelfInfo();
        now = {self.ClassId, self.Level, self.SkillPoints.value_or(std::array<std::uint8_t, 9>{})};
    }
    // Stats change for many reasons; the list is rebuilt only when class, level or points differ.
    // A rebuild makes pointers from Find and RepeatedSkills::SkillOf invalid.
    if (now == known_) return;
    known_ = now;
    skills_ = now ? ZoSkillCatalog::For(now->classId, now->level, now->points) : std::vector<Skill>();
    OnSkillsChanged();
}

const SkillCasting::Skill* SkillCasting::Find(std::uint32_t skillId) const {
    auto found = std::find_if(skills_.begin(), skills_.end(),
                              [skillId](const Skill& skill) { return skill.Id == skillId; });
    return found == skills_.end() ? nullptr : &*found;
}

void SkillCasting::SetMessage(std::string message) {
    message_ = std::move(message);
    OnMessageChanged();
}

void SkillCasting::OnFrame() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::SkillLoop);
    // Wishes of the user come before the repeated skills, so a press that has waited gets the turn
    // first.
    TickApproach();
    TickBuffer();
    repeats_.Tick();
}

PlayerController& SkillCasting::Walker() const { return Owner().GetOrAdd<PlayerController>(); }
TargetSelector& SkillCasting::Selector() const { return Owner().GetOrAdd<TargetSelector>(); }
Vec3 SkillCasting::At() const { return Owner().Position(); }
bool SkillCasting::Hunts() const { return Session() && Session()->Genie().GenieActive(); }

// ---- How long things take

float SkillCasting::CastSeconds(const Skill& skill) const {
    const bool transformed = Session() && Session()->States().OwnTransformSkillId() && !Hunts();
    const float seconds = Rules::CastSeconds(skill, transformed);
    return Hunts() && Session()->Self().HasSelfInfo()
               ? Rules::GenieCastSeconds(skill, seconds, Session()->Self().SelfInfo().ClassId)
               : seconds;
}

float SkillCasting::ActionDelay(const Skill& skill) {
    // The table holds milliseconds. For a type 1 skill 400 becomes 0.65 s and 1200 stays 1.2 s; a
    // skill that is neither type 1 nor a staff skill gets 0.12 s, whatever the table says.
    const float table = float(skill.ActionDelay) / 1000;
    if (Rules::IsServerStaffSkill(skill.Id)) return std::max(table, 0.85f);
    return Rules::HasType(skill, 1) ? std::max(table, 0.65f) : 0.12f;
}

// Tells which skills may go off in mid-stride: Send does not stop the walker for them, and no
// motion is shown.
bool SkillCasting::InstantWhileMoving(const Skill& skill) const {
    return skill.CastTime <= 0 && !Rules::HasType(skill, 1) &&
           (Walker().HasMovementInput() || Walker().FollowActive());
}

// Cooldown is in tenths of a second, so 50 means 5 s. after asks about a later moment: 4.9 s after
// use, with after at 0.2, the skill counts as ready.
bool SkillCasting::CoolingDown(const Skill& skill, float after) const {
    const auto last = lastUse_.find(skill.Id);
    return last != lastUse_.end() &&
           Clock::Time() + after - last->second < float(std::max(skill.Cooldown, 0)) / 10;
}

bool SkillCasting::Pending(std::uint32_t skillId, float after) const {
    const auto pending = pending_.find(skillId);
    return pending != pending_.end() && Clock::Time() + after < pending->second;
}

bool SkillCasting::Aiming() const {
    const auto* aim = Owner().Get<ZoGroundSkillTarget>();
    return aim && aim->IsAiming();
}

bool SkillCasting::LocalCastActive() const { return CastRunning() || Clock::Time() < releasedUntil_; }

// Of cast, cooldown and potion interval the longest remaining wait wins, given with its full
// length. The delay after an action is shown only for the last skill, and only if nothing else
// holds it.
SkillCasting::Wait SkillCasting::WaitFor(std::uint32_t skillId) const {
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    if (!skill) return {};
    const float now = Clock::Time();
    const bool bow = Rules::IsBowSkill(*skill);
    Wait wait;
    if (cast_.skill == skillId && skill->CastTime > 0 && !bow) {
        wait.whole = CastSeconds(*skill);
        wait.left = std::max(0.0f, wait.whole - (now - cast_.startedAt));
    }
    if (const auto last = lastUse_.find(skillId); last != lastUse_.end()) {
        const float whole = float(std::max(skill->Cooldown, 0)) / 10, left = whole - (now - last->second);
        if (left > wait.left) wait = {left, std::max(whole, 0.05f)};
    }
    if (nextPotion_ - now > wait.left && IsPotion(*skill)) wait = {nextPotion_ - now, PotionInterval};
    // The full length equals the rest until 0.15 s are left, so the ratio of the two stays at 1
    // until then.
    if (skillId == lastAction_ && wait.left <= 0 && now < nextAction_ && !bow)
        wait = {nextAction_ - now, std::max(nextAction_ - now, 0.15f)};
    return wait;
}

// ---- Whether a skill can be used

bool SkillCasting::IsPotion(const Skill& skill) { return ZoSkillCatalog::IsRecoveryPotion(skill); }

// Always returns false, so that checks can end in "condition || Block(...)".
bool SkillCasting::Block(const Skill& skill, const char* reason) {
    Log::Warn("ZOMOBILE_HOTKEY_BLOCKED: skill={} name={} reason={}", skill.Id, skill.Name, reason);
    ZoTaskbar::Report(skill.Name + " [" + std::to_string(skill.Id) + "]: " + reason);
    SetMessage(reason);
    return false;
}

static bool UseMonsterStone(TarrowOnlineSession* session, std::uint32_t stone) {
    if (!session) return false;
    if (SkillSupplies::CountBagItem(session, stone) > 0)
        return session->MonsterStone().RequestMonsterStone(stone);
    ZoTaskbar::Report("Çantada Monster Stone yok.");
    return false;
}

bool SkillCasting::Use(const Wish& wish) {
    const Skill& skill = wish.skill;
    // The pressed item and the skill's own item are both looked at. A stone takes its own road
    // past all skill checks, and an automated wish never spends one.
    for (const std::uint32_t item : {wish.item, skill.UseItem})
        if (MonsterStoneFamily::IsMonsterStone(item))
            return !wish.automated && UseMonsterStone(Session().Get(), item);
    if (skill.Moral == Rules::ExtendsBuff) return ExtendBuff(wish);
    // MayStart has to be first: it makes sure of the session, the self info and the world, which
    // the later steps use without asking.
    if (!MayStart(wish) || RefuseRunningBuff(wish) || !HasWhatItNeeds(wish) || !IsItsTurn(wish)) return false;

    // Nothing is sent yet. The chosen spot comes back through Use, and all checks run again, as
    // much may have changed meanwhile.
    if (MustChoosePoint(wish)) return ChoosePoint(wish);
    Aim aim{.candidate = Candidate(wish)};
    // Another skill of the user ends an open aiming; potions and automated skills leave it open.
    if (!wish.automated && !IsPotion(skill))
        if (auto* aiming = Owner().Get<ZoGroundSkillTarget>()) aiming->Cancel();
    if (!TakeAim(wish, aim)) return false;
    // Area skills are not named, so they pass here; TakeAim judges their spot. Only a wish of the
    // user may set the character walking.
    if (aim.named && !ZoSkillRange::Contains(skill, aim.candidate, At(), aim.candidate->Owner().Position()))
        return (!wish.automated && StartApproach(wish, *aim.candidate)) ||
               Block(skill, "Hedef menzil dışında");
    if (!Sees(wish, aim) || !ArrowMayLeave(wish)) return false;
    return Send(wish, aim);
}

bool SkillCasting::ExtendBuff(const Wish& wish) {
    if (wish.automated || !Session()) return false;
    auto has = [this](std::uint32_t item) { return SkillSupplies::CountBagItem(Session().Get(), item) > 0; };
    // Either item will do. Without a BeginExtendingBuff callback the answer is false.
    if (has(ExtensionItem) || (wish.item && has(wish.item)))
        return BeginExtendingBuff && BeginExtendingBuff();
    ZoTaskbar::Report("Çantada Continuance Item yok.");
    return false;
}

bool SkillCasting::MayStart(const Wish& wish) {
    const Skill& skill = wish.skill;
    TarrowOnlineSession* session = Session().Get();
    const bool known = session && session->Self().HasSelfInfo();
    // Comes before the checks, so that a press that is then refused has also ended a repeating
    // Sorvel.
    if (!wish.automated && !wish.item && !IsPotion(skill)) repeats_.NoteUse(skill.Id);
    if (!SkillSupplies::HasRequiredWeapon(session, skill)) return false;
    // Refused without a word: a dead character, or a skill whose answer is still awaited.
    if ((known && session->Self().SelfInfo().HP < 1) || Pending(skill.Id)) return false;
    if (!known || session->Stage() != SessionStage::InWorld || !skill.Unlocked) {
        Log::Warn("ZOMOBILE_HOTKEY_BLOCKED: skill={} stage={} unlocked={}", skill.Id,
                  session ? NameOf(session->Stage()) : "no session", TrueOrFalse(skill.Unlocked));
        ZoTaskbar::Report("Skill kullanılamıyor: " + skill.Name + " [" + std::to_string(skill.Id) + "]");
        return false;
    }
    // 0 means that the skill needs no other buff first.
    const std::uint32_t required = Rules::RequiredBuff(skill.Id);
    if (required && !effects_.Running(required))
        return !wish.automated && Block(skill, "Önce Battle Cry kullanmalısın");
    // Must happen before Candidate reads the selected target, or the attack would go to the one
    // just killed.
    if (!wish.automated && !wish.onSelf && Rules::IsAttack(skill) && !Rules::IsStomp(skill))
        Selector().TryRetargetAfterKill();
    return true;
}

bool SkillCasting::RefuseRunningBuff(const Wish& wish) {
    const Skill& skill = wish.skill;
    // Without a selected target a friendly skill falls back to the caster, so it counts as meant
    // for the own character. With one selected, the own buff is no obstacle.
    const bool forSelf = wish.onSelf || Rules::TargetsSelf(skill) || skill.Moral == Rules::AroundFriends ||
                         !Selector().CurrentNetworkTarget();
    // Another running buff of the same kind refuses it too, not just the same skill.
    if (!forSelf || !Rules::IsSupport(skill) || !effects_.Running(skill.Id)) return false;
    if (!wish.automated) ZoTaskbar::Report("Buff zaten aktif. Kaldırmak için üstteki simgeye çift dokun.");
    return true;
}

bool SkillCasting::HasWhatItNeeds(const Wish& wish) {
    return wish.item && SkillSupplies::CountBagItem(Session().Get(), wish.item) < 1
               ? Block(wish.skill, NothingLeft)
               : Affords(wish.skill);
}

bool SkillCasting::Affords(const Skill& skill) {
    if (!SkillSupplies::HasSkillReagent(Session().Get(), skill)) return Block(skill, NothingLeft);
    return Session()->Self().SelfInfo().MP >= skill.Mana || Block(skill, "Yetersiz MP");
}

/// Presses that come a little early wait for their turn. A place for the skill is chosen at once, under the
/// finger that pressed it, and then waits with it.
bool SkillCasting::IsItsTurn(const Wish& wish) {
    const Skill& skill = wish.skill;
    // Potions look only at their shared interval and their own cooldown, so they can be drunk
    // between two actions.
    if (IsPotion(skill)) {
        if (Clock::Time() < nextPotion_) return false;
    } else if (!IsMinor(skill) && !ActionReady()) {
        if (wish.automated || !BufferForAction(wish)) return Block(skill, "Önceki skill bitmedi");
        // A skill that needs a spot goes on, so that Use opens the aiming. ChoosePoint then drops
        // the wish buffered here, and the one with a spot takes its place.
        if (!MustChoosePoint(wish)) return false;
    }
    if (!CoolingDown(skill)) return true;
    // CoolingDown has just found this entry, so at() cannot fail. Used at 100.0 with a cooldown of
    // 50, the skill is ready at 105.0.
    const float readyAt = lastUse_.at(skill.Id) + float(skill.Cooldown) / 10;
    if (wish.automated || !Buffer(wish, readyAt, InputWindow, false))
        return Block(skill, "Skill bekleme süresinde");
    return MustChoosePoint(wish);
}

// ---- Whom it is aimed at

NetworkTarget* SkillCasting::Candidate(const Wish& wish) const {
    // Null means that the wish has no selected target to go to; TakeAim then keeps the own id or
    // refuses.
    if (wish.onSelf || Rules::TargetsSelf(wish.skill)) return nullptr;
    NetworkTarget* target = Selector().CurrentNetworkTarget();
    if (!target) return nullptr;
    const bool livingPlayer = !target->IsNpc && target->IsAlive();
    // A foe, an NPC or a dead friend is passed over, so the skill goes to the caster and is not
    // refused.
    if (wish.skill.Moral == Rules::OnFriend && !(livingPlayer && target->IsFriend())) return nullptr;
    if (wish.skill.Moral == Rules::OnPartyMember &&
        (!livingPlayer || !Session()->Party().ContainsPartyMember(target->Id)))
        return nullptr;
    return target;
}

bool SkillCasting::MustChoosePoint(const Wish& wish) const {
    // An automated wish never opens the aiming, and one that already carries a spot does not open
    // it again.
    if (!ZoSkillCatalog::UsesGroundPoint(wish.skill) || wish.automated || wish.point) return false;
    return !FliesAtFoe(wish, {.candidate = Candidate(wish)});
}

/// It finds its place by itself.
bool SkillCasting::FliesAtFoe(const Wish& wish, const Aim& aim) {
    return Rules::IsFlyingMagic(wish.skill) && wish.skill.Moral == Rules::FirstAreaOnGround && !wish.point &&
           aim.candidate && aim.candidate->IsAlive() && aim.candidate->IsHostile();
}

bool SkillCasting::ChoosePoint(const Wish& wish) {
    // Whatever was pressed before would end the aiming, but for a potion.
    CancelApproach(true);
    if (buffered_ && !IsPotion(buffered_->wish.skill)) buffered_.reset();
    // The wish is copied into the callback, because the one passed in may be gone when the user
    // has chosen.
    Owner().GetOrAdd<ZoGroundSkillTarget>().Begin(wish.skill, [this, wish](Vec3 point) {
        Wish chosen = wish;
        chosen.point = point;
        Use(chosen);
    });
    return true;
}

bool SkillCasting::TakeAim(const Wish& wish, Aim& aim) {
    const Skill& skill = wish.skill;
    if (Rules::IsArea(skill)) {
        // The chosen spot comes before the target's place, and that before the own place.
        const Vec3 at = wish.point ? *wish.point : aim.candidate ? aim.candidate->Owner().Position() : At();
        aim.point = Rules::AreaCenter(skill, At(), at);
        aim.id = NoTarget;
        // Only skills that use a ground point are tested for range, ground and obstacles; other
        // areas pass.
        return !ZoSkillCatalog::UsesGroundPoint(skill) ||
               ZoGroundSkillTarget::Valid(Owner(), skill, aim.point) ||
               Block(skill, "Geçersiz alan veya alan menzil dışında");
    }
    // The own id holds unless a target is named further down.
    aim.id = Session()->Self().OwnUserId();
    if (skill.Moral == Rules::OnSelf) return true;
    // The dead count as targets only for skills on fallen friends.
    aim.named = aim.candidate && (aim.candidate->IsAlive() || skill.Moral == Rules::OnFallenFriend);
    if (!aim.named) return !NeedsTarget(skill.Moral) || Block(skill, "Önce uygun hedef seç");
    aim.id = aim.candidate->Id;
    return FitsTarget(skill, *aim.candidate) || Block(skill, "Bu hedef için skill kullanılamaz");
}

bool SkillCasting::FitsTarget(const Skill& skill, const NetworkTarget& target) {
    switch (skill.Moral) {
        case Rules::OnFoe:
            return target.IsHostile();
        case Rules::OnNpc:
            return target.IsNpc;
        case Rules::OnFriend:
        case Rules::OnPartyMember:
            return !target.IsNpc;
        case Rules::OnOtherFriend:
            return target.IsFriend();
        case Rules::OnFallenFriend:
            return target.IsFriend() && !target.IsAlive();
        default:
            return true;
    }
}

bool SkillCasting::Sees(const Wish& wish, const Aim& aim) {
    constexpr float noticeEvery = 1.5f;
    if (wish.automated || !aim.named || !ZoLineOfSight::Blocked(At(), aim.candidate->Owner().Position()))
        return true;
    // The cast is refused each time, but the user is told at most every 1.5 seconds.
    if (Clock::Time() < nextSightNotice_) return false;
    nextSightNotice_ = Clock::Time() + noticeEvery;
    return Block(wish.skill, "Arada engel var");
}

bool SkillCasting::ArrowMayLeave(const Wish& wish) {
    const Skill& skill = wish.skill;
    if (!Rules::IsBowSkill(skill) || skill.CastTime < 1 || wish.point) return true;
    // What must wait is the arrow's flight, not the draw of the bow. If it may fly at 10.0 and the
    // cast takes 1.5 s, casting may start at 8.5.
    const float readyAt = arrows_.FlyingReadyAt(skill, Hunts()) - CastSeconds(skill);
    if (Clock::Time() >= readyAt) return true;
    // An automated wish is not kept, since its owner tries again by itself.
    if (!wish.automated) Buffer(wish, readyAt, ArrowGateWindow, true);
    return false;
}

// ---- Sending it

bool SkillCasting::Send(const Wish& wish, const Aim& aim) {
    const Skill& skill = wish.skill;
    if (aim.named)
        Selector().FaceSelectedTargetForAttack();
    else if (ZoSkillCatalog::UsesGroundPoint(skill))
        Selector().FacePointForAttack(aim.point);

    // Potions and small healings hold nobody up.
    const bool free = IsPotion(skill) || IsMinor(skill);
    const bool still = free || skill.CastAnimation < 0;
    // A skill without a cast animation skips the Cast stage even if it has a cast time, and goes
    // out at once.
    const bool area = Rules::IsArea(skill), casts = !still && skill.CastTime > 0;
    Shot shot{.skill = skill, .target = aim.id};
    shot.point = {OnWire(aim.point.x), OnWire(aim.point.y), OnWire(aim.point.z)};
    if (!area && !casts && Rules::HasType(skill, 1)) shot.point = {1, 1, 0};
    shot.arrow = Rules::HasType(skill, 2) && skill.ProjectileFx != 0;
    shot.magic = Rules::IsFlyingMagic(skill);
    // Area magic follows a foe only when no spot was chosen; other flying magic follows its named
    // target.
    if (shot.magic && (area ? FliesAtFoe(wish, aim) : aim.named)) shot.homing = aim.candidate;
    const std::uint8_t stage = casts                      ? SkillStep::Cast
                               : shot.arrow || shot.magic ? SkillStep::Flight
                                                          : SkillStep::Effect;
    if (shot.arrow || shot.magic) {
        const int count = shot.arrow ? Clamp(skill.ProjectileCount, 1, 5) : 1;
        // Numbers stay between 1 and 32767 and are handed out in blocks. With five arrows 32762 is
        // the last start that fits; from 32763 on counting begins at 1 again.
        if (nextProjectile_ < 1 || nextProjectile_ > 32767 - count) nextProjectile_ = 1;
        shot.projectile = nextProjectile_;
        nextProjectile_ = std::int16_t(nextProjectile_ + count);
    }

    const bool walks = stage == SkillStep::Effect && !still && InstantWhileMoving(skill);
    // Whoever drinks or shouts on the way to an enemy goes on, and strikes there.
    if ((!still && !walks) || (approach_ && approach_->wish.skill.Id == skill.Id)) CancelApproach(true);
    // OnCreated lets walking cancel the local cast, so a character that still walked would break
    // off what is about to begin.
    if (!still && !walks) {
        Walker().StopGenieMovement();
        PlayerSitController::CancelIfSitting(Owner());
        if (auto* bridge = ZoClientContext::Find<OnlineSessionBridge>()) bridge->StopMovementForAction();
    }
    // On failure neither cooldown nor pending time is noted, so the skill can be pressed again at
    // once.
    if (!Request(shot, shot.target, stage, shot.point, shot.projectile)) {
        ZoTaskbar::Report("Oyun sunucusuna bağlı değil");
        SetMessage("Oyun sunucusuna bağlı değil");
        return false;
    }
    if (!still && stage != SkillStep::Flight && !walks) ShowMotion(skill, stage, true);
    NoteSent(shot, stage, free);
    ZoTaskbar::Report(skill.Name + " gönderildi [" + std::to_string(skill.Id) + "]");
    SetMessage(skill.Name + " gönderildi");
    return true;
}

void SkillCasting::NoteSent(const Shot& shot, std::uint8_t stage, bool free) {
    const Skill& skill = shot.skill;
    const float now = Clock::Time();
    // The cooldown runs from the sending, not from the answer. A refusal by the server removes the
    // entry again, except while the genie is active.
    lastUse_[skill.Id] = now;
    if (stage == SkillStep::Effect) pending_[skill.Id] = now + PendingReply;
    if (IsPotion(skill)) {
        nextPotion_ = now + PotionInterval;
    } else {
        // A mark left from a cancelled cast would mute the server's answers to this new one.
        // Potions leave it alone, as they are not the action it belongs to.
        cancelled_ = {};
        lastAction_ = skill.Id;
    }
    if (stage == SkillStep::Cast) {
        // Filled before the routine starts, because the routine may look at it. If the cast is
        // over when Start returns, the handle is not stored into the emptied cast_.
        cast_ = {.number = ++casts_, .skill = skill.Id, .target = shot.target, .startedAt = now};
        const auto routine = Start(CompleteCast(shot));
        if (CastRunning()) cast_.routine = routine;
        return;
    }
    if (shot.arrow)
        LaunchArrow(shot);
    else if (shot.magic)
        LaunchMagic(shot);
    // Reached only by skills that leave at once; a skill with a Cast stage has returned above.
    if (!free) nextAction_ = now + ActionDelay(skill);
}

// predicted is true for a motion shown at sending, before the server has said anything, and false
// for those that its answers bring.
void SkillCasting::ShowMotion(const Skill& skill, std::uint8_t stage, bool predicted) const {
    ZoSkillAnimationPlayer::Play(&Owner(), skill.Id, stage, GameSession::Current().Race, predicted);
}

}  // namespace ZoMobile
