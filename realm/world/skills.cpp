/*
 * Decides whether a hero may use a skill, takes its price and carries out its effect. An act read
 * from a packet enters through Take, which checks life, target, mana, items and cooldown, and
 * answers with a refusal if one of them fails. Otherwise it pays at the step that costs, and
 * either passes the act on to those in view or lets Work apply it. Work finds the targets and
 * WorkOn handles one of them at a time. Buffs are kept on the hero with their end time, and the
 * last part tells, cancels, extends and expires them.
 */
#include "realm/world/skills.h"

#include <algorithm>
#include <cmath>

#include "realm/items/belongings.h"
#include "realm/servers/game_guest.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr int SpeedBuff = 6;

// Height is ignored, so a slope does not shorten the range.
float Distance(const Being& a, Vec3 b) { return std::hypot(a.position.x - b.x, a.position.z - b.z); }

bool IsFoe(const Hero& hero, const Being& other) {
    constexpr u8 monster = 1;
    const auto* creature = dynamic_cast<const Creature*>(&other);
    // Creatures are judged by kind alone and heroes by nation, so townsmen and summoned guards are
    // no foes even to the other nation.
    return creature ? creature->kind == monster : other.nation != hero.nation;
}

/// The second value says that it works, the fourth how long, the sixth how fast it makes.
std::array<i16, 7> BuffValues(int kind, double seconds) {
    // Rounded up, so a buff with 0.2 seconds left is told as 1 and not as 0.
    return {0, 1, 0, i16(std::ceil(seconds)), 0, i16(kind == SpeedBuff ? 150 : 100), 0};
}

/// As many as a skill uses up at once.
int ItemsFor(const Tools::SkillSource& skill) {
    return skill.useItem ? skill.arrows ? std::max(skill.arrows->count, 1) : 1 : 0;
}

}  // namespace

// ---- As it travels

SkillAct SkillAct::Read(ZoByteBuffer& in) {
    SkillAct act;
    act.step = Step(in.ReadUInt8());
    act.skill = in.ReadUInt32();
    act.caster = in.ReadUInt16();
    act.target = in.ReadUInt16();
    // Step, skill, caster, target and then the values: Record must write in this same order.
    for (auto& value : act.values) value = in.ReadInt16();
    return act;
}

ZoByteBuffer SkillAct::Record() const {
    auto record = ZoByteBuffer::Of(step, skill, caster, target);
    for (std::int16_t value : values) record.Write(value);
    return record;
}

// ---- Whether it may be used

void SkillRules::Take(SkillAct act) {
    const Skill* skill = FindSkill(act.skill);
    // Whatever the packet names as caster, the act counts as this hero's own.
    act.caster = hero_.id;
    if (act.step == SkillAct::Failure) {
        // Others see that the cast has ended.
        return world_.TellPayload(hero_, WizMagicProcess, act.Record(), &hero_);
    }
    const Being* target = act.target == SkillAct::Nobody ? nullptr : world_.Find(act.target);
    // Arrows that were on their way when it fell.
    if (skill && skill->arrows && act.step == SkillAct::Effect && target && !target->Alive()) return;
    // A cast is checked below but not charged, so a hero who cannot pay is stopped at the
    // beginning. The test for a missing skill must come first in both conditions, since the rest
    // dereferences it.
    const bool costs = skill && Costs(*skill, act.step);
    if (!skill || !hero_.Alive() || !Reaches(*skill, target) ||
        ((costs || act.step == SkillAct::Cast) && !CanPay(*skill, act.skill)))
        return Refuse(act);
    if (costs) Pay(*skill, act.skill);
    if (act.step == SkillAct::Effect)
        Work(*skill, act);
    else
        world_.TellPayload(hero_, WizMagicProcess, act.Record());
}

bool SkillRules::Costs(const Skill& skill, SkillAct::Step step) {
    // Arrow skills pay once, when the arrows fly. Each arrow then reports its own effect, which
    // must not cost again.
    return step == (skill.arrows ? SkillAct::Flight : SkillAct::Effect);
}

bool SkillRules::CanPay(const Skill& skill, u32 id) const {
    constexpr double early = 0.3;  // seconds that a client's clock may be ahead
    const auto ready = hero_.skillsReadyAt.find(id);
    int items = 0;
    // Adds up all stacks of the item. A skill without one needs 0, so the sum does not matter
    // then.
    for (std::size_t i = BagStart; i < BagStart + BagSize; ++i)
        if (hero_.items[i].Id == skill.useItem) items += hero_.items[i].Count;
    return hero_.mp >= skill.mana && items >= ItemsFor(skill) &&
           (ready == hero_.skillsReadyAt.end() || Now() >= ready->second - early);
}

bool SkillRules::Reaches(const Skill& skill, const Being* target) const {
    constexpr float bodies = 8;
    // A range of 20 allows 28, measured on the ground. The other kinds, ground skills among them,
    // pass without a check of distance.
    if (skill.on == "foe")
        return target && target->Alive() && IsFoe(hero_, *target) &&
               Distance(hero_, target->position) <= float(skill.range) + bodies;
    if (skill.on == "fallen") return target && !target->Alive() && !IsFoe(hero_, *target);
    return true;
}

void SkillRules::Refuse(SkillAct act) const {
    constexpr std::int16_t reason = -100;
    act.step = SkillAct::Failure;
    act.values = {};
    act.values[3] = reason;
    // Only the hero hears of it, and it must have a player.
    hero_.player->SayPayload(WizMagicProcess, act.Record());
}

void SkillRules::Pay(const Skill& skill, u32 id) {
    // Relies on CanPay having agreed just before; nothing here keeps mana from going below 0.
    hero_.mp -= skill.mana;
    hero_.player->Say(WizMspChange, u16(hero_.maxMp), u16(hero_.mp));
    // Clients count from the beginning of the cast.
    constexpr double longestFlight = 1;
    // Payment comes after the cast, so the cast time is taken off: a cooldown of 10 with a cast of
    // 2 ends 8 seconds from now, or 7 for a skill that flies.
    hero_.skillsReadyAt[id] =
        Now() + double(skill.cooldown - skill.cast) - (skill.flight ? longestFlight : 0);
    int left = ItemsFor(skill);
    for (std::size_t i = BagStart; left > 0 && i < BagStart + BagSize; ++i) {
        ZoItemSlot& slot = hero_.items[i];
        if (slot.Id != skill.useItem) continue;
        // May draw on several stacks: 5 arrows from stacks of 3 and 4 leave 0 and 2.
        const int used = std::min<int>(left, slot.Count);
        left -= used;
        slot.Count = u16(slot.Count - used);
        // Told before the slot is cleared, while it still holds the item's id beside a count of 0.
        TellBagPlace(hero_, int(i - BagStart));
        if (!slot.Count) slot = {};
    }
}

// ---- What it does

void SkillRules::Work(const Skill& skill, const SkillAct& act) {
    if (act.target != SkillAct::Nobody) {
        // If the target is gone by now, nothing happens, though the price has been paid.
        if (Being* target = world_.Find(act.target)) WorkOn(skill, act, *target);
        return;
    }
    world_.TellPayload(hero_, WizMagicProcess, act.Record());
    if (skill.on != "ground") return;
    // A blow strikes around the hero, other ground skills around the point in the act.
    const Vec3 center = skill.blow ? hero_.position : act.Point();
    for (Being* being : world_.Near(hero_, center, float(std::max(skill.radius, 1)))) {
        if (!IsFoe(hero_, *being)) continue;
        // Each foe gets a copy of the act with its own id, so WorkOn announces every hit
        // separately.
        SkillAct hit = act;
        hit.target = being->id;
        WorkOn(skill, hit, *being);
    }
}

void SkillRules::WorkOn(const Skill& skill, const SkillAct& act, Being& target) {
    SkillAct said = act;
    auto* hero = dynamic_cast<Hero*>(&target);
    if (skill.buff) {
        said.values = BuffValues(skill.buff->kind, skill.buff->seconds);
        // Everybody in view is told of the buff, but it is stored only for heroes with a player. A
        // buff of the same kind is replaced, not added to.
        if (hero && hero->player) {
            std::erase_if(hero->buffs, [&](const auto& buff) { return buff.kind == skill.buff->kind; });
            hero->buffs.push_back({act.skill, skill.buff->kind, Now() + skill.buff->seconds});
        }
    }
    world_.TellPayload(hero_, WizMagicProcess, said.Record());
    // DamageOf counts all arrows together, while this runs once for each: 180 for five arrows is
    // 36 here.
    if (const int damage = DamageOf(skill); damage > 0 && &target != &hero_)
        world_.Hit(hero_, target, skill.arrows ? damage / std::max(skill.arrows->count, 1) : damage, false);
    if (skill.life && skill.life->first > 0 && target.Alive()) {
        if (skill.life->mana && hero)
            hero->mp = std::min(hero->maxMp, hero->mp + skill.life->first);
        else
            target.hp = std::min(target.maxHp, target.hp + skill.life->first);
        world_.TellLife(target);
    }
    // Rises where it fell, unlike Regene, which uses the arrival point.
    if (skill.revives && hero && !hero->Alive()) world_.Revive(*hero, hero->position);
}

// ---- Buffs

void SkillRules::TellBuffs() const {
    for (const Hero::Buff& buff : hero_.buffs) {
        // The hero stands as caster and target, whoever cast the buff, and the time is what
        // remains.
        const SkillAct act{SkillAct::Effect, buff.skill, hero_.id, hero_.id,
                           BuffValues(buff.kind, buff.until - Now())};
        hero_.SayPayload(WizMagicProcess, act.Record());
    }
}

void SkillRules::CancelBuff(u32 skill) {
    for (auto& buff : hero_.buffs)
        if (buff.skill == skill) buff.until = 0;
    ExpireBuffs(hero_, Now());
}

void SkillRules::ExtendBuff(SkillAct act) {
    constexpr u32 continuance = 492'022;
    // Dereferenced at once, so the table must contain this skill. Its mana and item are the price
    // of the extension.
    const Skill& price = *FindSkill(continuance);
    const auto buff = std::ranges::find(hero_.buffs, act.skill, &Hero::Buff::skill);
    // A buff can be extended once; the price is taken only after this check.
    if (buff == hero_.buffs.end() || buff->extended || !CanPay(price, continuance)) return Refuse(act);
    Pay(price, continuance);
    buff->extended = true;
    // Adds the full length again: with 100 of 600 seconds left, 700 remain.
    buff->until += FindSkill(act.skill)->buff->seconds;
    hero_.Say(WizMagicProcess, SkillAct::ExtendBuff, act.skill);
}

void SkillRules::ExpireBuffs(Hero& hero, double now) {
    constexpr u8 expired = 5;
    std::erase_if(hero.buffs, [&](const auto& buff) {
        // A buff ends at the very moment of its end time. The client is told the kind, not the
        // skill, which is enough because WorkOn keeps one buff of a kind.
        if (now < buff.until) return false;
        if (hero.player) hero.player->Say(WizMagicProcess, expired, u8(buff.kind));
        return true;
    });
}

}  // namespace ZoMobile::Realm
