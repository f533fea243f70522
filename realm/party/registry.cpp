#include "realm/world/addressing.h"

namespace ZoMobile::Realm {

namespace {

constexpr i16 Registrar = 1157, Scribe = 1158, Envoy = 1159;
constexpr u8 TagInfo = 0xD1;

/// New names, tags and nations. Their clerks ask for no scroll or card.
class Registry final : public Feature {
public:
    explicit Registry(GameWorld& world) : Feature(world) {
        world.Add(MakeTownsman("Nüfus Memuru", Registrar, {850, 4.8f, 493}));
        world.Add(MakeTownsman("Lakap Memuru", Scribe, {850, 4.8f, 500}));
        world.Add(MakeTownsman("Hudut Elçisi", Envoy, {845, 4.8f, 500}));
        On(WizNpcEvent, &Registry::Talk);
        On(WizNameChange, &Registry::Rename);
        On(Varlock, TagInfo, &Registry::Tag);
        On(WizNationTransfer, &Registry::Transfer);
    }

private:
    static u16 OtherClass(const Hero& hero) {
        return u16(hero.characterClass + (hero.nation == 1 ? 100 : -100));
    }

    bool Talk(Hero& hero, ZoByteBuffer& in) {
        const int npc = Addressed(world_, in);
        if (npc == Registrar) hero.Say(WizNameChange, u8(1));
        if (npc == Scribe) hero.Say(Varlock, TagInfo, u8(0));
        if (npc == Envoy)
            hero.Say(WizNationTransfer, u8(2), u8(1), u8(1), u16(0), LatinText{hero.name},
                     u8(hero.nation == 1 ? 12 : 2), u8(3 - hero.nation), OtherClass(hero), hero.face,
                     hero.hair);
        return npc >= Registrar && npc <= Envoy;
    }

    void Rename(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 ofClan = 16, taken = 6, renamed = 3, inClan = 4, notLeader = 4, leader = 1;
        const u8 kind = in.ReadUInt8();
        const std::string name = in.ReadZoString();
        if (kind == ofClan) {
            if (hero.clan.ClanFame != leader) return hero.Say(WizNameChange, ofClan, notLeader);
            hero.clan.ClanName = name;
            return hero.Say(WizNameChange, ofClan, ofClan, LatinText{name});
        }
        if (hero.clan.ClanId != 0) return hero.Say(WizNameChange, inClan);
        if (world_.FindHero(name)) return hero.Say(WizNameChange, taken);
        hero.name = name;
        hero.Say(WizNameChange, renamed, LatinText{name});
    }

    bool Tag(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 tags = 1, change = 2, own = 3;
        if (in.ReadUInt8() != change) return false;
        world_.Tell(hero, Varlock, TagInfo, tags, u16(1), hero.id, in.PeekRemaining());
        hero.Say(Varlock, TagInfo, own, u8(0), hero.id, in.PeekRemaining());
        return true;
    }

    void Transfer(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 answer = 2, moved = 1, inClan = 2, king = 3;
        if (hero.clan.ClanId != 0 || hero.name == "Tuvarin")
            return hero.Say(WizNationTransfer, answer, hero.clan.ClanId != 0 ? inClan : king);
        in.Skip(5);
        in.ReadZoString();
        hero.race = in.ReadUInt8();
        hero.face = in.ReadUInt8();
        hero.hair = in.ReadUInt32();
        hero.characterClass = OtherClass(hero);
        hero.nation = u8(3 - hero.nation);
        hero.Say(WizNationTransfer, answer, moved);
    }
};

}  // namespace

void AddRegistry(GameWorld& world) { world.Install<Registry>(); }

}  // namespace ZoMobile::Realm
