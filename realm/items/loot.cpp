/*
 * Fills a numbered bundle when a player kills a creature that leaves loot, and lets clients open
 * it and take from it. OnKilled rolls nothing at random: it adds a drop's rate to a running sum
 * per item and hands the item out when the sum is full. Places keep their numbers from OpenBundle
 * to TakeLoot, as a taken item leaves an empty slot behind. ListDrops reads the same table that
 * the kills use.
 */
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

struct Drop {
    u32 item;
    u16 count;
    u16 rate;  ///< in hundredths of a percent
};
constexpr u16 Always = 10'000;

std::vector<Drop> DropsOf(int prototype) {
    constexpr int GreyWolf = 101, Boar = 102, BlackWolf = 103;
    constexpr u32 Earring = 310'110'000, Pendant = 320'110'000, LeadersRing = 330'910'000,
                  Sword = 121'101'008;
    // Every prototype gets these two. A bundle has eight places and OnKilled fills them without
    // counting, so a list may not grow past eight; the longest here has five.
    std::vector<Drop> drops{{GoldItem, 120, Always}, {LifePotion, 2, Always}};
    if (prototype == GreyWolf)
        drops.insert(drops.end(), {{Arrow, 20, 5000}, {ExtensionItem, 1, 3500}, {Earring, 1, 1250}});
    if (prototype == Boar)
        drops.insert(drops.end(), {{ManaPotion, 3, 6000}, {SoulStone, 1, 2000}, {Sword, 1, 2500}});
    if (prototype == BlackWolf) drops.insert(drops.end(), {{Pendant, 1, 1500}, {LeadersRing, 1, 5000}});
    return drops;
}

/// What monsters leave on the ground, and what is told about that.
class Loot final : public Feature {
public:
    explicit Loot(GameWorld& world) : Feature(world) {
        On(WizBundleOpenReq, &Loot::OpenBundle);
        On(WizItemGet, &Loot::TakeLoot);
        On(Varlock, TargetDrops, &Loot::ListDrops);
        On(Varlock, BlockedDrops, &Loot::Block);
    }

private:
    static constexpr u8 TargetDrops = 0xAE, BlockedDrops = 0xE5;

    void OnKilled(Being& killer, Being& victim) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        auto* creature = dynamic_cast<Creature*>(&victim);
        if (!hero || !hero->player || !creature || !creature->leavesLoot) return;
        constexpr std::size_t mostBundles = 200;
        // Bundle numbers rise and the map is sorted by them, so the first entry is the oldest.
        if (bundles_.size() == mostBundles) bundles_.erase(bundles_.begin());
        const u32 bundle = nextBundle_++;
        auto place = bundles_[bundle].begin();
        for (const Drop& drop : DropsOf(creature->prototype)) {
            // Luck adds up, so that a player sees everything soon: the first kill has only what always falls.
            int& luck = luck_[drop.item];
            // What exceeds 10,000 is carried over: at 3500 a kill the sum goes 3500, 7000, 10,500,
            // so the third kill drops the item and 500 remain. The sums are shared by all players.
            if ((luck += drop.rate) < Always) continue;
            luck -= Always;
            *place++ = drop.item == GoldItem ? ZoItemSlot{.Id = GoldItem, .Count = drop.count}
                                             : NewItem(drop.item, drop.count);
        }
        hero->Say(WizItemDrop, victim.id, bundle, u8(1));
    }

    void OpenBundle(Hero& hero, ZoByteBuffer& in) {
        u32 bundle = in.ReadUInt32();
        auto found = bundles_.find(bundle);
        if (found == bundles_.end()) return hero.Say(WizBundleOpenReq, bundle, u8(0));
        auto answer = ZoByteBuffer::Of(bundle, u8(1));
        // Empty places are written too, so that an item's rank in the answer is the place TakeLoot
        // looks in.
        for (const ZoItemSlot& item : found->second) {
            answer.Write(item.Id);
            answer.Write(item.Count);
        }
        hero.SayPayload(WizBundleOpenReq, answer);
    }

    void TakeLoot(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 refused = 0, taken = 1, bagFull = 7;
        u32 bundle = in.ReadUInt32(), id = in.ReadUInt32();
        u16 place = in.ReadUInt16();
        auto found = bundles_.find(bundle);
        // An emptied place has id 0 and would match a request for 0, hence the last test.
        if (found == bundles_.end() || place >= found->second.size() || found->second[place].Id != id ||
            id == 0)
            return hero.Say(WizItemGet, refused);
        const ZoItemSlot item = found->second[place];
        const u16 coins = id == GoldItem ? item.Count : 0;
        const int position = id == GoldItem ? -1 : Stow(hero, item);
        // Leaving before the place is cleared keeps the item in the bundle for another try.
        if (position < 0 && id != GoldItem) return hero.Say(WizItemGet, bagFull);
        found->second[place] = {};
        hero.gold += coins;
        // For an item the count is that of the whole stack in the bag, not of what was taken: 3
        // added to 40 sends 43. Coins go with position -1.
        hero.Say(WizItemGet, taken, bundle, i8(position), id,
                 id == GoldItem ? coins : BagPlace(hero, std::size_t(position))->Count, hero.gold, place,
                 u32(coins));
    }

    bool ListDrops(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 ofMonster = 3, list = 1;
        if (in.ReadUInt8() != ofMonster) return false;
        const u16 prototype = in.ReadUInt16();
        // DropsOf gives coins and potions for any number, so this bound is what makes the list
        // empty for higher ones.
        const auto drops = prototype < 1000 ? DropsOf(prototype) : std::vector<Drop>();
        auto answer = ZoByteBuffer::Of(TargetDrops, list, prototype, u32(drops.size()));
        for (const Drop& drop : drops) {
            answer.Write(drop.item);
            answer.Write(drop.rate);
        }
        answer.Write(list);
        hero.SayPayload(Varlock, answer);
        return true;
    }

    /// The client leaves blocked items lying by itself; only the end of the list is answered.
    bool Block(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 reset = 1;
        const u8 kind = in.ReadUInt8();
        if (kind == reset) hero.Say(Varlock, BlockedDrops, reset);
        return kind <= reset;  // the others are the exchange generator's
    }

    std::map<u32, std::array<ZoItemSlot, 8>> bundles_;
    // Stays below Always between kills, as long as no rate exceeds it.
    std::map<u32, int> luck_;
    u32 nextBundle_ = 1;
};

}  // namespace

void AddLoot(GameWorld& world) { world.Install<Loot>(); }

}  // namespace ZoMobile::Realm
