/*
 * Lets heroes spend a few points on perks and shows one hero's equipment, stats and perks to
 * another. The table of perks is sent on entering, together with the hero's levels, and later
 * requests name a perk by its index in that table. Levels are kept per hero id, and the points
 * left are worked out from them each time. Inspection answers in several messages and reads the
 * same levels.
 */
#include <numeric>

#include "realm/items/belongings.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 PerkOperation = 0xE3, Notice = 0xBC;
constexpr u16 Points = 5, MostOfOne = 3;
constexpr u32 ResetPrice = 1000;
constexpr struct {
    const char* name;
    u16 amount;
    bool percent;
} perks[] = {{"Can", 100, false},  {"Mana", 100, false}, {"Savunma", 20, false}, {"Saldırı", 2, true},
             {"Tecrübe", 4, true}, {"Gildra", 3, true},  {"Ganimet", 2, true},   {"Yük", 150, false}};

/// Perks, and what one player may see of another.
class Perks final : public Feature {
public:
    explicit Perks(GameWorld& world) : Feature(world) {
        On(Varlock, PerkOperation, &Perks::Hear);
        On(WizUserInformatin, &Perks::Inspect);
        // Korhen must already be in the world when this is built. The levels add up to 5, so this
        // hero starts with no point left.
        levels_[world.FindHero("Korhen")->id] = {2, 0, 1, 2};
    }

private:
    using Levels = std::array<u16, 13>;
    // Nothing stores the points left, so they cannot drift from the levels. The sum must stay
    // within 5, or the unsigned result would wrap; Hear sees to that by refusing a raise at 0.
    static u16 Left(const Levels& levels) {
        return u16(Points - std::accumulate(levels.begin(), levels.end(), 0));
    }

    void OnEntered(Hero& hero) override {
        const Levels& levels = levels_[hero.id];
        auto out = ZoByteBuffer::Of(PerkOperation, u8(0), Left(levels), ResetPrice, u16(std::size(perks)));
        // The index sent is the place in the table and comes back in Hear, so the order of the
        // table is part of the exchange with the client.
        for (u32 index = 0; const auto& perk : perks)
            out.Append(
                ZoByteBuffer::Of(index++, true, perk.amount, MostOfOne, GameText{perk.name}, perk.percent)
                    .View());
        // Writes all 13 places of the array, more than the 8 perks in the table; the rest stay 0.
        // Inspect sends the same 13.
        for (u16 level : levels) out.Write(level);
        hero.SayPayload(Varlock, out);
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 Reset = 2, NoPoints = 0, Unknown = 1, Full = 2, Raised = 3;
        Levels& levels = levels_[hero.id];
        const u8 mode = in.ReadUInt8();
        if (mode == Reset) {
            if (hero.gold < ResetPrice) return hero.Say(Varlock, Notice, GameText{"Yeterli Gildran yok."});
            ChangeGold(hero, -i64{ResetPrice});
            // Clears the levels and counts in one expression, so the answer always names the full
            // 5 points.
            return hero.Say(Varlock, PerkOperation, mode, Left(levels = {}));
        }
        const u32 index = in.ReadUInt32();
        // The index is tested first because the later tests read levels[index]. With no point left
        // the answer is NoPoints, even for a perk that is also full.
        const u8 result = index >= std::size(perks)    ? Unknown
                          : Left(levels) == 0          ? NoPoints
                          : levels[index] >= MostOfOne ? Full
                                                       : Raised;
        // The level is 0 in refusals and the new one after a raise: a fresh hero who raises index
        // 3 gets level 1 and 4 points left.
        const u16 level = result == Raised ? ++levels[index] : 0;
        hero.Say(Varlock, PerkOperation, mode, result, index, level, Left(levels));
    }

    bool Inspect(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 ByName = 2, ById = 5, Coins = 0xF5, QuestsAndPerks = 0xD9;
        const u8 sub = in.ReadUInt8();
        in.SByte();
        // An id may belong to a creature; the cast then gives null, as do an unknown name and
        // other kinds of request, and the method returns false without an answer.
        const Hero* other = sub == ByName ? world_.FindHero(in.ReadZoText())
                            : sub == ById ? dynamic_cast<Hero*>(world_.Find(in.ReadUInt16()))
                                          : nullptr;
        if (!other) return false;
        const auto& points = other->skillPoints;
        auto out =
            ZoByteBuffer::Of(u8(9), u8(4), u8(1), ShortGameText{other->name}, other->nation, other->race,
                             other->characterClass, other->level, other->loyalty, ByteSpan(other->stats),
                             other->gold, points[0], u32(0), ByteSpan(points).last(4));
        // Stops before the costume places, so those are not shown to the other player.
        for (const ZoItemSlot& item : std::span(other->items).first(CostumeStart))
            out.Append(ZoByteBuffer::Of(item.Id, item.Duration, item.Count, item.Flag).View());
        hero.SayPayload(WizItemUpgrade, out);
        hero.Say(Varlock, Coins, u64(other->gold));
        out = ZoByteBuffer::Of(QuestsAndPerks, ByteSpan(Bytes(57)));
        // Looking up a hero without an entry creates one with zeros, which is what such a hero
        // has.
        for (u16 level : levels_[other->id]) out.Write(level);
        hero.SayPayload(Varlock, out);
        return true;
    }

    std::map<u16, Levels> levels_;
};

}  // namespace

void AddPerks(GameWorld& world) { world.Install<Perks>(); }

}  // namespace ZoMobile::Realm
