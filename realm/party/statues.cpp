/*
 * Answers a Statue request with a fixed list of ranked players and puts one townsman into the
 * world. Rank walks the constant table in order and writes a record for each entry, with the look
 * of a hero made up just for that purpose. Nothing is stored between requests.
 */
#include "realm/world/feature.h"
#include "session/items/item_slot.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Statue = 0x90;

struct Ranker {
    const char* name;
    u8 race;
    u16 characterClass;
    u32 loyalty;
};
/// Three of each nation, the best first.
constexpr Ranker Rankers[] = {{"Gorvath", 1, 101, 184'250},  {"Ishkeld", 2, 102, 121'900},
                              {"Nurayle", 4, 104, 96'480},   {"Caldwen", 12, 201, 176'300},
                              {"Sorenne", 13, 203, 140'020}, {"Perrold", 12, 202, 88'750}};

/// The best players of old, whose statues stand in the town, and a lesser monument in the fields.
class Statues final : public Feature {
public:
    explicit Statues(GameWorld& world) : Feature(world) {
        On(Varlock, Statue, &Statues::Rank);
        world.Add(MakeTownsman("Korkuluk", 1161, {878, 4.8f, 420}));
    }

private:
    void Rank(Hero& hero, ZoByteBuffer&) {
        auto out = ZoByteBuffer::Of(Statue, u8(1), u8(1), u8(std::size(Rankers)));
        int place = 0;
        for (const Ranker& ranker : Rankers) {
            // Integer division gives the group and the remainder the rank, so index 4 becomes
            // group 2, place 2, and a group of another size would shift all that follow.
            out.Append(ZoByteBuffer::Of(u8(place / 3 + 1), u8(place % 3 + 1), GameText{ranker.name},
                                        ranker.loyalty, ranker.race, ranker.characterClass)
                           .View());
            const Hero dressed = MakeHero(ranker.name, ranker.race, ranker.characterClass, 60, {});
            for (std::size_t slot : AppearanceSlots) out.Write(dressed.items[slot].Id);
            ++place;
        }
        hero.SayPayload(Varlock, out);
    }
};

}  // namespace

void AddStatues(GameWorld& world) { world.Install<Statues>(); }

}  // namespace ZoMobile::Realm
