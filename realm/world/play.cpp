/*
 * Answers the ordinary packets of a player: moving, hitting, using skills, rising from death,
 * going home, spending points and asking who stands nearby. The handlers read the fields in wire
 * order and leave movement, damage and zone changes to the world, and skills to a SkillRules made
 * for the one packet. Points and the rest state are changed here, directly on the hero. Step uses
 * that rest state to heal those who sit.
 */
#include "realm/world/feature.h"
#include "realm/world/records.h"
#include "realm/world/rules.h"
#include "realm/world/skills.h"

namespace ZoMobile::Realm {

namespace {

/// Walking, fighting, points, and who is in view.
class Play final : public Feature {
public:
    explicit Play(GameWorld& world) : Feature(world) {
        On(WizPing, &Play::Ping);
        On(WizMove, &Play::Move);
        On(WizRotate, &Play::Rotate);
        On(WizAttack, &Play::Attack);
        On(WizTargetHp, &Play::TargetHp);
        On(WizMagicProcess, &Play::Magic);
        On(WizRegene, &Play::Regene);
        On(WizHome, &Play::Home);
        On(WizStateChange, &Play::ChangeState);
        On(WizPointChange, &Play::SpendStatPoint);
        On(WizSkillptChange, &Play::SpendSkillPoint);
        On(WizReqUserin, &Play::ShowPlayers);
        On(WizReqNpcin, &Play::ShowCreatures);
    }

private:
    void Ping(Hero& hero, ZoByteBuffer&) { hero.Say(WizPing); }

    void Move(Hero& hero, ZoByteBuffer& in) {
        // Read in statements of their own, because the order in which C++ evaluates the arguments
        // of a call is not fixed and the fields must come off the packet in order.
        Vec3 to = ReadPosition(in);
        i16 speed = in.ReadInt16();
        world_.Walk(hero, to, speed, in.ReadUInt8());
    }

    void Rotate(Hero& hero, ZoByteBuffer& in) { world_.Turn(hero, in.ReadInt16()); }

    void Attack(Hero& hero, ZoByteBuffer& in) {
        in.Skip(2);
        // An unknown id gives null and is ignored, as is a blow at oneself.
        if (Being* target = world_.Find(in.ReadUInt16()); target && target != &hero)
            world_.Hit(hero, *target, PlainDamage);
    }

    void TargetHp(Hero& hero, ZoByteBuffer& in) {
        u16 id = in.ReadUInt16();
        u8 flag = in.ReadUInt8();
        if (const Being* target = world_.Find(id))
            hero.Say(WizTargetHp, id, flag, u32(target->maxHp), u32(target->hp));
    }

    void Magic(Hero& hero, ZoByteBuffer& in) {
        const SkillAct act = SkillAct::Read(in);
        SkillRules rules(world_, hero);
        // These two steps concern a buff that already runs; all others, a reported failure
        // included, go through Take.
        if (act.step == SkillAct::CancelBuff)
            rules.CancelBuff(act.skill);
        else if (act.step == SkillAct::ExtendBuff)
            rules.ExtendBuff(act);
        else
            rules.Take(act);
    }

    void Regene(Hero& hero, ZoByteBuffer&) {
        // Rises at the arrival point, which Home moves back to the hero's home.
        if (!hero.Alive()) world_.Revive(hero, hero.arrival);
    }

    /// From any zone. Nobody flees from death that way.
    void Home(Hero& hero, ZoByteBuffer&) {
        constexpr u8 town = 21;
        // Doubling instead of halving keeps odd maxima exact: with 401 at most, 200 is refused and
        // 201 will do. The dead, at 0, are refused as well.
        if (2 * hero.hp < hero.maxHp) return;
        if (hero.zone != town) return world_.ChangeZone(hero, town, hero.home);
        // The assignment comes first, so a later Regene also leads home.
        world_.Warp(hero, hero.arrival = hero.home);
    }

    /// The client has forgotten the buffs that still last.
    void OnEntered(Hero& hero) override { SkillRules(world_, hero).TellBuffs(); }

    /// Whoever sits recovers.
    void Step(double now) override {
        constexpr u8 sitting = 2;
        constexpr int share = 20;
        if (now < nextRest_) return;
        // One round every two seconds. A maximum of 1800 gives back 90 a round, so a full recovery
        // from 0 takes 20 rounds; the division drops fractions.
        nextRest_ = now + 2;
        for (Hero* hero : world_.Players()) {
            // Those who are full in both are passed over, which also spares the message about
            // their life.
            if (hero->restState != sitting || !hero->Alive() ||
                (hero->hp == hero->maxHp && hero->mp == hero->maxMp))
                continue;
            hero->hp = std::min(hero->maxHp, hero->hp + hero->maxHp / share);
            hero->mp = std::min(hero->maxMp, hero->mp + hero->maxMp / share);
            world_.TellLife(*hero);
        }
    }

    void ChangeState(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 rest = 1;
        u8 kind = in.ReadUInt8();
        u32 value = in.ReadUInt32();
        // Only this kind changes the hero; the value 2 is what Step looks for. Every kind is
        // passed on with its value as it came.
        if (kind == rest) hero.restState = static_cast<u8>(value);
        world_.Tell(hero, WizStateChange, hero.id, kind, value);
    }

    void SpendStatPoint(Hero& hero, ZoByteBuffer& in) {
        u8 type = in.ReadUInt8();
        // Types count from 1 and stats from 0, so type 3 raises stats[2]. Without a free point
        // there is no answer.
        if (type < 1 || type > hero.stats.size() || hero.freeStatPoints < 1) return;
        --hero.freeStatPoints;
        u8 value = ++hero.stats[type - 1];
        hero.Say(WizPointChange, type, value, u8(0), u16(hero.maxHp), u16(hero.maxMp), AttackOf(hero),
                 u32(Hero::MaxWeight), u16(hero.hp), u16(hero.mp));
    }

    void SpendSkillPoint(Hero& hero, ZoByteBuffer& in) {
        u8 category = in.ReadUInt8();
        if (category < 5 || category >= hero.skillPoints.size()) return;
        // Entry 0 holds the free points and the categories start at 5. With 5 free and 10 in
        // category 5, one request leaves 4 and 11. The answer goes out even when nothing was free,
        // with the value unchanged.
        if (hero.skillPoints[0] > 0) {
            --hero.skillPoints[0];
            ++hero.skillPoints[category];
        }
        hero.Say(WizSkillptChange, category, hero.skillPoints[category]);
    }

    void ShowPlayers(Hero& hero, ZoByteBuffer& in) {
        u16 found = 0;
        ZoByteBuffer records;
        for (int left = in.ReadUInt16(); left > 0; --left) {
            // The id is read before anything is skipped, so the next one stays in step. The cast
            // gives null for creatures as well as for unknown ids.
            auto* other = dynamic_cast<Hero*>(world_.Find(in.ReadUInt16()));
            if (!other) continue;
            ++found;
            records.Append(ZoByteBuffer::Of(u8(0), other->id, PlayerRecord(*other).View()).View());
        }
        // The count stands before the records but is known only after the loop, hence the separate
        // buffer.
        hero.Say(WizReqUserin, found, records.View());
    }

    void ShowCreatures(Hero& hero, ZoByteBuffer& in) {
        u16 found = 0;
        ZoByteBuffer records;
        for (int left = in.ReadUInt16(); left > 0; --left) {
            auto* creature = dynamic_cast<Creature*>(world_.Find(in.ReadUInt16()));
            if (!creature) continue;
            ++found;
            // Unlike a player's record, this one has no zero byte before the id.
            records.Append(ZoByteBuffer::Of(creature->id, CreatureRecord(*creature).View()).View());
        }
        hero.Say(WizReqNpcin, found, records.View());
    }

    double nextRest_ = 0;
};

}  // namespace

void AddPlay(GameWorld& world) { world.Install<Play>(); }

}  // namespace ZoMobile::Realm
