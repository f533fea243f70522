/*
 * Builds the first inhabitants of the realm: accounts with their characters, neighbours who walk
 * about, and monsters in the fields. MakeHero and MakeCreature fill in the common values, and the
 * functions that return the lists then add adornments, advanced classes and other exceptions.
 * Equip chooses clothes and bag contents by class, so the class must be set before it runs.
 * Hero::Pack, which puts an item into the first free bag place, is also here.
 */
#include "catalogs/new_character_set.h"
#include "realm/world/beings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// What a class has on, and what it needs with it.
void Equip(Hero& hero) {
    // A class without an entry gets no clothes but still gets its bag. The list runs parallel to
    // AppearanceSlots, and a 0 in it leaves that slot as it was.
    if (auto worn = ZoNewCharSet::EquipmentFor(hero.characterClass))
        for (std::size_t i = 0; i < worn->size(); ++i)
            if ((*worn)[i]) hero.items[AppearanceSlots[i]] = NewItem((*worn)[i]);
    // Fills the bag from its first place without looking for free ones, so it must run on an empty
    // bag. For class 102 the two potions take places 0 and 1, the bow 2, the arrows 3 and the
    // second bow 4.
    auto pack = hero.items.begin() + BagStart;
    *pack++ = NewItem(LifePotion, 20);
    *pack++ = NewItem(ManaPotion, 20);
    constexpr int rogue = 2, priest = 4;
    // The last two digits are the class without its nation: 102 and 202 both give 2. An advanced
    // class such as 107 gives 7 and gets neither bow nor stones.
    if (hero.characterClass % 100 == rogue) {
        *pack++ = NewItem(Bow);
        *pack++ = NewItem(Arrow, 500);
        constexpr std::uint32_t stormBow = 170801000;
        *pack++ = NewItem(stormBow);
    }
    if (hero.characterClass % 100 == priest) *pack++ = NewItem(SoulStone, 10);
}

constexpr std::uint32_t DawnWings = 810178000, EmberWings = 810179000, Fairy = 810180000, Tattoo = 810181000,
                        AttackPathos = 502573000, DefensePathos = 514573000;

void Adorn(Hero& hero, std::initializer_list<std::pair<AdornmentSlot, std::uint32_t>> things) {
    // Replaces whatever the slot held.
    for (const auto& [slot, item] : things) hero.items[slot] = NewItem(item);
}

constexpr std::uint8_t Monster = 0;  // type
constexpr std::size_t RightHand = 6, LeftHand = 8;
constexpr Vec3 Town = TownSquare;
/// Monsters roam them; they lie on both sides of the road before the south gate.
constexpr Vec3 Fields[] = {{788, 5, 398}, {838, 5, 394}};

}  // namespace

Hero MakeHero(const char* name, std::uint8_t race, std::uint16_t characterClass, std::uint8_t level,
              Vec3 home) {
    Hero hero;
    hero.name = name;
    // Races below 10 belong to nation 1, the others to nation 2: race 3 gives 1, race 12 gives 2.
    hero.nation = race < 10 ? 1 : 2;
    hero.race = race;
    hero.characterClass = characterClass;
    hero.level = level;
    hero.position = hero.home = hero.arrival = home;
    // Level 35 gives 1800. Mana is not set here and keeps the default of Hero.
    hero.hp = hero.maxHp = 400 + 40 * level;
    Equip(hero);
    return hero;
}

Creature MakeCreature(const char* name, std::int16_t prototype, std::uint8_t type, Vec3 home, int hp,
                      float walksAround) {
    Creature creature;
    creature.name = name;
    creature.prototype = prototype;
    creature.type = type;
    creature.nation = 0;
    creature.level = 20;
    creature.position = creature.home = home;
    creature.hp = creature.maxHp = hp;
    creature.walksAround = walksAround;
    // SkillRules takes kind 1 for a foe, so anything made with another type cannot be chosen by
    // skills against foes.
    creature.kind = type == Monster ? 1 : 2;
    return creature;
}

Creature MakeTownsman(const char* name, std::int16_t prototype, Vec3 home, std::uint8_t type) {
    // The 5000 are only a start; the guard of the automatic hunt is set to 600 after this call.
    Creature creature = MakeCreature(name, prototype, type, home, 5000, 0);
    creature.leavesLoot = false;
    return creature;
}

int Hero::Pack(const ZoItemSlot& item) {
    for (std::size_t place = 0; place < BagSize; ++place) {
        // Id 0 marks a free place. Stacks of the same item are not joined. The result counts from
        // the start of the bag, not of items, and is -1 when the bag is full.
        if (items[BagStart + place].Id != 0) continue;
        items[BagStart + place] = item;
        return static_cast<int>(place);
    }
    return -1;
}

/// For what the first classes cannot do.
static Hero MakeMaster(const char* name, std::uint8_t race, std::uint16_t beganAs, std::uint16_t now,
                       Vec3 home) {
    // Equipped as the first class and renamed afterwards, because Equip knows the first classes
    // only: made directly as 107, the hero would have no bow or arrows.
    Hero hero = MakeHero(name, race, beganAs, 60, home);
    hero.characterClass = now;
    // Entry 0 is what is still free to spend; the entries from 5 on are the categories.
    hero.skillPoints = {5, 0, 0, 0, 0, 10, 5, 5, 5};
    return hero;
}

std::vector<Account> FirstAccounts() {
    Account first{.name = "deneme", .password = "liman42", .wirePassword = {}, .nation = 1, .slots = {}};
    first.slots[0] = MakeHero("Selvora", 1, 101, 35, Town);
    first.slots[1] = MakeHero("Marisk", 3, 103, 28, Town + Vec3(4, 0, 0));
    Account second{.name = "deneme2", .password = "cinar17", .wirePassword = {}, .nation = 2, .slots = {}};
    second.slots[0] = MakeHero("Tuvarin", 12, 202, 40, Town + Vec3(0, 0, 6));
    // Place 1 stays empty, so this account also shows a gap between characters.
    second.slots[2] = MakeHero("Ildemar", 12, 204, 12, Town + Vec3(-5, 0, 2));
    Account third{.name = "deneme3", .password = "sahil99", .wirePassword = {}, .nation = 1, .slots = {}};
    third.slots[0] = MakeHero("Yelvara", 4, 104, 31, Town + Vec3(3, 0, 4));
    Adorn(*first.slots[1],
          {{WingSlot, EmberWings}, {LeftPathosSlot, DefensePathos}, {RightPathosSlot, AttackPathos}});
    Adorn(*third.slots[0], {{WingSlot, DawnWings}, {FairySlot, Fairy}, {TattooSlot, Tattoo}});
    second.slots[0]->clan.CapeId = 98;  // a king's
    third.slots[1] = MakeMaster("Derkan", 2, 102, 107, Town + Vec3(-3, 0, 4));
    third.slots[2] = MakeMaster("Orvane", 3, 103, 110, Town + Vec3(-3, 0, 2));
    // A reference into the account, not a copy. The bow goes into the right hand and the left is
    // cleared, whatever Equip put there.
    Hero& archer = *third.slots[1];
    archer.items[RightHand] = NewItem(Bow);
    archer.items[LeftHand] = {};
    Account fourth{.name = "deneme4", .password = "kumsal23", .wirePassword = {}, .nation = 1, .slots = {}};
    fourth.slots[0] = MakeMaster("Hadrek", 1, 101, 106, Town + Vec3(-3, 0, 6));
    fourth.slots[1] = MakeMaster("Nivara", 4, 104, 112, Town + Vec3(-3, 0, 8));
    // The list copies the accounts, so all changes must be made before this line.
    return {first, second, third, fourth};
}

std::vector<Hero> FirstNeighbours() {
    std::vector<Hero> heroes{MakeHero("Korhen", 1, 101, 33, Town + Vec3(8, 0, 5)),
                             MakeHero("Bestrin", 2, 102, 47, Town + Vec3(-9, 0, 7)),
                             MakeHero("Avelune", 13, 203, 52, Town + Vec3(12, 0, -8))};
    Adorn(heroes[0], {{LeftPathosSlot, DefensePathos}, {RightPathosSlot, AttackPathos}});
    Adorn(heroes[1], {{WingSlot, EmberWings}});
    Adorn(heroes[2], {{WingSlot, DawnWings}, {FairySlot, Fairy}, {TattooSlot, Tattoo}});
    // Iterates by reference; a copy would lose the change.
    for (Hero& hero : heroes) hero.walksAround = 12;
    return heroes;
}

std::vector<Creature> FirstCreatures() {
    std::vector<Creature> creatures;
    // Even numbers go to the first field and odd ones to the second, where each four form a square
    // of 9 by 12. Number 7 has prototype 102 and stands at (847, 5, 406).
    for (int i = 0; i < 8; ++i)
        creatures.push_back(MakeCreature("", static_cast<std::int16_t>(101 + i % 3), Monster,
                                         Fields[i % 2] + Vec3(9 * (i / 4), 0, 12 * (i / 2 % 2)), 300, 8));
    return creatures;
}

}  // namespace ZoMobile::Realm
