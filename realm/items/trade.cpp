/*
 * Lets two heroes offer each other items and gold, and exchanges them once both have decided. Ask
 * creates a Side for each, Agree opens both, Add collects the offers, and the second decision runs
 * Close. The two entries in sides_ name each other and are created and removed as a pair. Offers
 * are mere notes: the goods stay in the bag until Close, which therefore checks them again.
 */
#include "session/items/trade.h"
#include "realm/items/belongings.h"
#include "realm/world/rules.h"
#include "session/items/storage_items.h"

namespace ZoMobile::Realm {

namespace {

using enum TradeFamily::Kind;

/// Trades between players. A neighbour agrees to each one, and gives three wolf's teeth for anything.
class Trades final : public Feature {
public:
    explicit Trades(GameWorld& world) : Feature(world) { On(WizExchange, &Trades::Hear); }

private:
    struct Side {
        u16 partner = 0;
        bool asking = false, open = false, decided = false;
        u32 gold = 0;
        std::map<u8, ZoItemSlot> items{};  ///< what each bag position gives
    };

    Hero* HeroOf(u16 id) { return dynamic_cast<Hero*>(world_.Find(id)); }

    void OnLeft(Hero& hero) override { Cancel(hero); }

    void Cancel(const Hero& hero) {
        // extract removes this side and still hands out its partner. Without a trade nothing
        // happens.
        if (auto side = sides_.extract(hero.id)) {
            sides_.erase(side.mapped().partner);
            if (const Hero* partner = HeroOf(side.mapped().partner))
                partner->Say(WizExchange, ExchangeCancel);
        }
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        const u8 kind = in.ReadUInt8();
        if (kind == ExchangeReq) return Ask(hero, HeroOf(in.ReadUInt16()));
        // contains comes first because [] would create a side for a hero who has none.
        Hero* partner = sides_.contains(hero.id) ? HeroOf(sides_[hero.id].partner) : nullptr;
        if (kind == ExchangeCancel || !partner) {
            Cancel(hero);
            return hero.Say(WizExchange, ExchangeCancel);
        }
        // The question must have come from the partner, so an asker cannot agree in the other's
        // name.
        if (kind == ExchangeAgree && sides_[partner->id].asking)
            return Agree(hero, *partner, in.ReadUInt8() != 0);
        if (!sides_[hero.id].open) return;
        if (kind == ExchangeAdd) {
            const u8 position = in.ReadUInt8();
            const u32 id = in.ReadUInt32();
            hero.Say(WizExchange, ExchangeAdd, Add(hero, *partner, position, id, in.ReadUInt32()));
        } else if (kind == ExchangeDecide) {
            sides_[hero.id].decided = true;
            partner->Say(WizExchange, ExchangeOtherDecide);
            if (sides_[partner->id].decided) Close(hero, *partner);
        }
    }

    void Ask(Hero& hero, Hero* partner) {
        constexpr u32 Tooth = 389101000;
        // Whoever trades goes on, and who asks back has a question to answer.
        if (const auto side = sides_.find(hero.id); side != sides_.end() && partner)
            if (side->second.open || (side->second.partner == partner->id && !side->second.asking))
                return hero.Say(WizExchange, ExchangeAgree, u16(0));
        // Withdraws the hero's own earlier question. This has to precede the next test, or asking
        // the same partner twice would find that partner still taken.
        Cancel(hero);
        if (!partner || partner == &hero || sides_.contains(partner->id))
            return hero.Say(WizExchange, ExchangeAgree, u16(0));
        sides_[hero.id] = {.partner = partner->id, .asking = true};
        sides_[partner->id] = {.partner = hero.id};
        if (partner->player) return partner->Say(WizExchange, ExchangeReq, hero.id);
        Agree(*partner, hero, true);
        // The neighbour's bag is emptied so that Pack finds a place for the teeth. The decision
        // follows after Add, which refuses once a side has decided.
        std::fill_n(partner->items.begin() + BagStart, BagSize, ZoItemSlot{});
        Add(*partner, hero, u8(partner->Pack(NewItem(Tooth, 3))), Tooth, 3);
        sides_[partner->id].decided = true;
        hero.Say(WizExchange, ExchangeOtherDecide);
    }

    void Agree(Hero& hero, Hero& asker, bool yes) {
        asker.Say(WizExchange, ExchangeAgree, u16(yes));
        for (u16 id : {hero.id, asker.id}) {
            // The partner is read from the old entry while a fresh side is built, which clears
            // asking.
            sides_[id] = {.partner = sides_[id].partner, .open = true};
            if (!yes) sides_.erase(id);
        }
    }

    bool Add(Hero& hero, Hero& partner, u8 position, u32 id, u32 count) {
        Side& side = sides_[hero.id];
        const ZoItemSlot* item = BagPlace(hero, position);
        if (side.decided) return false;
        if (id == GoldItem) {
            // The min keeps the unsigned difference from wrapping if gold was spent since. With
            // 1000 coins and 300 offered, up to 700 more pass.
            if (count > hero.gold - std::min(hero.gold, side.gold)) return false;
            side.gold += count;
        } else {
            // Added in 64 bits, a huge count cannot wrap past the test. Of a stack of 50 with 30
            // offered, 20 more pass and 21 do not. A refusal here can leave an entry with count 0,
            // which Close skips.
            if (!item || item->Id != id || item->Flag != 0 || item->Expiration != 0 ||
                u64{count} + side.items[position].Count > item->Count)
                return false;
            side.items[position] = {.Id = id, .Count = u16(side.items[position].Count + count)};
        }
        partner.Say(WizExchange, ExchangeOtherAdd, id, count, item ? item->Duration : i16(0));
        return true;
    }

    /// All of it happens, or nothing.
    void Close(Hero& one, Hero& other) {
        // The exchange is tried on copies; the heroes themselves are written at the very end, if
        // good still holds.
        std::array<Hero, 2> after{one, other};
        std::array<std::vector<ZoItemSlot>, 2> gets;
        std::array<ZoByteBuffer, 2> records;
        bool good = true;
        for (std::size_t i : {0u, 1u}) {
            // Taking out both sides ends the trade even if the exchange fails.
            const Side side = sides_.extract(after[i].id).mapped();
            good &= after[i].gold >= side.gold;
            after[i].gold -= side.gold;
            after[1 - i].gold += side.gold;
            // What was moved away since is not replaced by what lies there now.
            for (const auto& [position, given] : side.items)
                if (given.Count > 0)
                    good &= MoveStack(*BagPlace(after[i], position), gets[1 - i].emplace_back(), given.Id,
                                      given.Count);
        }
        // Runs after both have given, so a place just emptied can take what comes in, even if the
        // bag was full before.
        for (std::size_t i : {0u, 1u})
            for (const ZoItemSlot& item : gets[i]) {
                const int position = Stow(after[i], item);
                good &= position >= 0;
                records[i].Append(
                    ZoByteBuffer::Of(u8(position), item.Id, item.Count, item.Duration, u8(0), u32(0)).View());
            }
        for (std::size_t i : {0u, 1u}) {
            Hero& hero = i == 0 ? one : other;
            if (!good) {
                hero.Say(WizExchange, ExchangeDone, u8(0));
                continue;
            }
            hero.items = after[i].items;
            hero.gold = after[i].gold;
            hero.Say(WizExchange, ExchangeDone, u8(1), hero.gold, u16(gets[i].size()), records[i].View());
        }
    }

    std::map<u16, Side> sides_;
};

}  // namespace

void AddTrades(GameWorld& world) { world.Install<Trades>(); }

}  // namespace ZoMobile::Realm
