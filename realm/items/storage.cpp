/*
 * Keeps items and coins outside the bag: a warehouse and a premium vault for each character, and a
 * warehouse for each clan. Messages for own and clan warehouses meet in Serve, which picks the
 * Store's Shift for items or ShiftCoins for gold. The vault has its own path in Premium, since it
 * depends on a key that runs out and on a password. Both shifts check first, and their bool goes
 * straight into the answer.
 */
#include <ctime>

#include "realm/items/belongings.h"
#include "realm/party/clans.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"
#include "session/items/storage_items.h"
#include "session/items/vip_storage.h"

namespace ZoMobile::Realm {

namespace {

enum Operation : u8 {
    Open = 1,
    Deposit = 2,
    Withdraw = 3,
    Move = 4,
    UseKey = 6,
    SetPassword = 8,
    EnterPassword = 11,
    InnMenu = 16
};
constexpr u32 Day = 86400;
u32 Now() { return u32(std::time(nullptr)); }

struct Store {
    std::vector<ZoItemSlot> items;
    u64 coins = 0;

    // Empty places are written as well, since no record names its place and the order alone tells
    // it.
    void Write(ZoByteBuffer& out) const {
        for (const ZoItemSlot& item : items)
            out.Append(
                ZoByteBuffer::Of(item.Id, item.Duration, item.Count, item.Flag, u32(0), item.Expiration)
                    .View());
    }

    /// Between a page of so many places and the bag, or within the page.
    bool Shift(Hero& hero, u8 operation, u32 itemId, std::size_t page, std::size_t pageSize, u8 from, u8 to,
               u32 count) {
        // The place is checked against the page before the sum, or place 30 of page 0 would reach
        // into page 1. With pages of 24, place 5 of page 2 is items[53].
        auto stored = [&](u8 place) {
            return place < pageSize && page * pageSize + place < items.size()
                       ? &items[page * pageSize + place]
                       : nullptr;
        };
        // Deposit takes from the bag and Withdraw puts into it; the remaining ends lie in the
        // store, both of them for Move.
        ZoItemSlot* source = operation == Deposit ? BagPlace(hero, from) : stored(from);
        ZoItemSlot* goal = operation == Withdraw ? BagPlace(hero, to) : stored(to);
        if (!source || !goal || source == goal) return false;
        const auto* kind = FindItem(itemId);
        if (!goal->IsEmpty() && !(kind && kind->stacks)) return false;
        // Serve reads no count for Move and passes 0, so the whole stack goes.
        if (operation == Move) count = source->Count;
        return MayMoveStack(*source, *goal, count) && MoveStack(*source, *goal, itemId, count);
    }

    bool ShiftCoins(Hero& hero, u8 operation, u64 amount) {
        // A deposit is held against the purse, a withdrawal against both the store and what a u32
        // purse can hold. With 4,294,967,000 coins in hand, 500 more are refused.
        if (operation == Deposit ? amount > hero.gold : amount > coins || hero.gold + amount > UINT32_MAX)
            return false;
        // Signed, so that one sum serves both ways: withdrawing 300 makes it -300, which lowers
        // the store and raises the purse.
        const i64 more = operation == Deposit ? i64(amount) : -i64(amount);
        coins = u64(i64(coins) + more);
        hero.gold = u32(hero.gold - more);
        return true;
    }
};

/// The innkeeper, with each character's warehouse and premium storage, and those of the clans.
class Storage final : public Feature {
public:
    explicit Storage(GameWorld& world) : Feature(world) {
        world.Get<NpcMenus>().Add(MakeTownsman("Konukçu Berrin", 1101, {808, TownSquare.y, 500}),
                                  [](Hero& hero, Creature&) { hero.Say(WizWarehouse, InnMenu); });
        On(WizWarehouse, &Storage::Own);
        On(WizClanwarehouse, &Storage::OfClan);
        On(Varlock, 0xF4, &Storage::Coins);
        On(WizVipwarehouse, &Storage::Premium);
    }

private:
    struct Guest {
        // 192 places are eight of the pages of 24 that Serve uses; the vault is a single page of
        // 48.
        Store warehouse{std::vector<ZoItemSlot>(192)}, vault{std::vector<ZoItemSlot>(48)};
        std::string password;
        u32 keyEnds = 0;
    };

    void Furnish(Hero& hero) override {
        constexpr u32 Kept[] = {149901000, 189901000, 149111007, 121101003, 330910000,
                                320110000, 310110000, 340110000, 508013000, 700011000};
        Store& store = guests_[hero.id].warehouse;
        std::ranges::transform(Kept, store.items.begin(), [](u32 id) { return NewItem(id); });
        // Has to follow the transform, which overwrites places 0 to 9. Place 10 below is the first
        // one behind them.
        store.items[8].Expiration = Now() + 5 * Day;
        store.items[10] = NewItem(LifePotion, 150);
        store.coins = 2'500'000;
    }

    void TellCoins(const Hero& hero) {
        hero.Say(Varlock, u8(0xF3), u64(hero.gold), guests_[hero.id].warehouse.coins, u64(0));
    }

    void Own(Hero& hero, ZoByteBuffer& in) { Serve(hero, in, WizWarehouse, guests_[hero.id].warehouse); }

    void OfClan(Hero& hero, ZoByteBuffer& in) {
        const Clans::Clan* clan = world_.Get<Clans>().Of(hero);
        if (!clan) return hero.Say(WizClanwarehouse, in.ReadUInt8(), u8(0));
        // try_emplace leaves an existing store alone, so the empty one counts just for a clan's
        // first visit, and its members share what is kept.
        Serve(hero, in, WizClanwarehouse,
              clans_.try_emplace(clan->look.ClanId, Store{std::vector<ZoItemSlot>(192)}).first->second);
    }

    void Serve(Hero& hero, ZoByteBuffer& in, u8 opcode, Store& store) {
        const u8 operation = in.ReadUInt8();
        if (operation == Open) {
            // This field has 32 bits while the store's coins have 64, so it shows at most
            // 4,294,967,295.
            ZoByteBuffer out = ZoByteBuffer::Of(Open, u8(1), u32(std::min<u64>(store.coins, UINT32_MAX)));
            store.Write(out);
            hero.SayPayload(opcode, out);
            return TellCoins(hero);
        }
        in.Skip(2);
        const u32 id = in.ReadUInt32();
        const u8 page = in.ReadUInt8(), from = in.ReadUInt8(), to = in.ReadUInt8();
        const u32 count = operation == Move ? 0 : in.ReadUInt32();
        hero.Say(opcode, operation,
                 id == GoldItem ? store.ShiftCoins(hero, operation, count)
                                : store.Shift(hero, operation, id, page, 24, from, to, count));
        if (id == GoldItem) TellCoins(hero);
    }

    void Coins(Hero& hero, ZoByteBuffer& in) {
        const u8 operation = in.ReadUInt8();
        in.Skip(2);
        hero.Say(WizWarehouse, operation,
                 guests_[hero.id].warehouse.ShiftCoins(hero, operation, in.ReadUInt64()));
        TellCoins(hero);
    }

    void Premium(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 NoKey = 21;
        Guest& guest = guests_[hero.id];
        const bool active = guest.keyEnds > Now();
        auto show = [&] {
            ZoByteBuffer out = ZoByteBuffer::Of(Open, u8(1), !guest.password.empty(), active, guest.keyEnds,
                                                ByteSpan(Bytes(15)));
            guest.vault.Write(out);
            hero.SayPayload(WizVipwarehouse, out);
        };
        in.SByte();
        const u8 operation = in.ReadUInt8();
        if (operation == Open) {
            // A first field of 0 is turned away without a running key; with another value the
            // opening goes on regardless.
            if (in.ReadUInt16() == 0 && !active) return hero.Say(WizVipwarehouse, Open, NoKey);
            return guest.password.empty() ? show() : hero.Say(WizVipwarehouse, EnterPassword, u8(1));
        }
        if (operation == EnterPassword)
            return in.ReadZoString() == guest.password ? show() : hero.Say(WizVipwarehouse, operation, u8(2));
        if (operation == SetPassword) {
            guest.password = in.ReadZoString();
            return hero.Say(WizVipwarehouse, operation, u8(1));
        }
        in.Skip(2);
        const u32 id = in.ReadUInt32();
        const u8 page = in.ReadUInt8(), from = in.ReadUInt8(), to = in.ReadUInt8();
        // Without a running key the && stops before Shift, so nothing moves and the answer is
        // false.
        if (operation != UseKey)
            return hero.Say(
                WizVipwarehouse, operation,
                active && guest.vault.Shift(hero, operation, id, page, 48, from, to, in.ReadUInt16()));
        // Here from is a bag position. Moving one key into spent, a local slot that is dropped
        // afterwards, is how the key is used up.
        ZoItemSlot *key = BagPlace(hero, from), spent;
        if (!key || !VipStorageFamily::IsVipKey(id) || !MoveStack(*key, spent, id, 1))
            return hero.Say(WizVipwarehouse, operation, u8(2));
        // Time left is kept: with two days remaining the new end is nine days away, with an
        // expired key seven.
        guest.keyEnds = std::max(guest.keyEnds, Now()) + 7 * Day;
        hero.Say(WizVipwarehouse, operation, u8(1), u8(0), guest.keyEnds);
    }

    std::map<u16, Guest> guests_;
    std::map<u16, Store> clans_;
};

}  // namespace

void AddStorage(GameWorld& world) { world.Install<Storage>(); }

}  // namespace ZoMobile::Realm
