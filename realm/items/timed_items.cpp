/*
 * Answers a request with the items a hero carries that have an end date, wherever in hero.items
 * they lie. Tell writes their number first and then a record for each, so both passes have to use
 * the same test.
 */
#include <algorithm>
#include <ctime>

#include "realm/world/feature.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// Lists what a hero carries that will expire.
class TimedItems final : public Feature {
public:
    explicit TimedItems(GameWorld& world) : Feature(world) { On(Varlock, List, &TimedItems::Tell); }

private:
    static constexpr u8 List = 0xB8;

    void Furnish(Hero& hero) override {
        constexpr u32 earring = 310'110'000, threeDays = 3 * 24 * 3600;
        ZoItemSlot lent = NewItem(earring);
        // Expiration holds the moment of the end in seconds, not a duration.
        lent.Expiration = u32(std::time(nullptr)) + threeDays;
        if (hero.name == "Marisk") hero.Pack(lent);
    }

    void Tell(Hero& hero, ZoByteBuffer&) {
        auto timed = [](const ZoItemSlot& item) { return item.Id && item.Expiration; };
        auto answer = ZoByteBuffer::Of(List, u8(std::ranges::count_if(hero.items, timed)));
        for (std::size_t i = 0; i < hero.items.size(); ++i) {
            if (!timed(hero.items[i])) continue;
            // The boundaries are asked from the highest down; the other way round, a place in the
            // magic bag would already count as 1.
            answer.Write(u8(i >= MagicBagStart ? 2 : i >= CostumeStart ? 1 : 0));
            answer.Write(hero.items[i].Id);
            answer.Write(u8(i));
            answer.Write(hero.items[i].Expiration);
        }
        hero.SayPayload(Varlock, answer);
    }
};

}  // namespace

void AddTimedItems(GameWorld& world) { world.Install<TimedItems>(); }

}  // namespace ZoMobile::Realm
