/*
 * Lets heroes sell from their bag or post wishes to buy, and trades between them and their
 * visitors. A stall begins closed, is filled by its owner, and becomes visible to others once Open
 * has run; from then on the owner can no longer change its slots. Show remembers whose stall a
 * visitor looks at, and Buy and Sell rely on that, so a visit has to come before a trade. The
 * goods stay in the owner's bag until they are sold, which is why each purchase checks the bag
 * again. Money moves in Pay, as the last of the checks.
 */
#include "realm/items/belongings.h"
#include "realm/merchants/store.h"
#include "realm/world/rules.h"
#include "session/merchants/stall_protocol.h"

namespace ZoMobile::Realm {

namespace {

using Protocol = ZoPlayerMerchantProtocol;
constexpr i16 Done = 1, Refused = -1;

/// The stalls of players, and of two neighbours who never leave theirs.
class Stalls final : public Feature {
public:
    explicit Stalls(GameWorld& world) : Feature(world) {
        Settle("Pervane", 502, false,
               {{LifePotion, 200, 1, 45},
                {SoulStone, 5, 1, 750},
                {330110000, 1, 1, 4200},
                {149901000, 1, 1, 1800, true}});
        Settle("Toygar", 508, true, {{LifePotion, 50, 1, 30}, {389101000, 20, 1, 400}, {Arrow, 500, 1, 2}});
        On(WizMerchant, &Stalls::Hear);
        On(Varlock, Protocol::VarlockMerchant, &Stalls::AddItem);
        On(Varlock, Protocol::VarlockMerchantList, &Stalls::Market);
    }

    void Furnish(Hero& hero) override { hero.Pack(NewItem(Protocol::LaretheItem)); }
    void OnLeft(Hero& hero) override { Close(hero); }
    void OnEntered(Hero& hero) override {
        // Stalls are announced when they open, so somebody who enters later has to be told of
        // those already open in the zone.
        for (const auto& [id, stall] : stalls_)
            if (stall.open && stall.owner->zone == hero.zone)
                hero.SayPayload(WizMerchant, Announcement(stall));
    }

private:
    struct Stall {
        Hero* owner = nullptr;
        // A stall that exists but is not open is still being prepared by its owner.
        bool buying = false, open = false;
        std::string title{};
        Protocol::SlotList slots{}, stock{};     ///< a neighbour has the same again at the next visit
        // Filled in by AddItem alone. For a neighbour's stall it stays at zeros that mean nothing,
        // and Has and Buy do not go by them.
        std::array<u8, Protocol::Slots> from{};  ///< places of the owner's bag
    };

    void Settle(const char* name, float z, bool buying, std::vector<Protocol::Slot> goods) {
        Hero neighbour = MakeHero(name, buying ? 1 : 4, buying ? 101 : 104, 44, {827, TownSquare.y, z});
        neighbour.walksAround = 0;
        neighbour.restState = RestStates::Sitting;
        neighbour.facing = -glm::radians(90.0f);
        neighbour.gold = 1'000'000;
        // The stall must point to the hero that the world returns, because the local one ends with
        // this function.
        Hero& owner = world_.Add(neighbour);
        Stall& stall = stalls_[owner.id] = {&owner, buying, true, "İksir, taş ve yüzük"};
        for (std::size_t i = 0; i < goods.size(); ++i) {
            stall.slots[i] = goods[i];
            // The goods in the list come without a duration, so it is taken from a new item of the
            // same kind.
            stall.slots[i].Duration = NewItem(goods[i].ItemId).Duration;
        }
        // Copied only after the slots are filled, since Show puts this copy back later.
        stall.stock = stall.slots;
    }

    Stall* Find(u16 id, bool open = true) {
        const auto found = stalls_.find(id);
        // The state has to match exactly: visitors find open stalls only, and the owner's changes
        // find only one that is still closed.
        return found != stalls_.end() && found->second.open == open ? &found->second : nullptr;
    }

    // Adds the ids of the filled slots alone, so the length varies with the goods.
    static ZoByteBuffer WithItems(ZoByteBuffer head, const Stall& stall) {
        for (const Protocol::Slot& slot : stall.slots)
            if (!slot.IsEmpty()) head.Write(slot.ItemId);
        return head;
    }
    static ZoByteBuffer Announcement(const Stall& stall) {
        return WithItems(stall.buying ? ZoByteBuffer::Of(Protocol::BuyRegionInsert, stall.owner->id)
                                      : ZoByteBuffer::Of(Protocol::Insert, Done, GameText{stall.title},
                                                         stall.owner->id, false),
                         stall);
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        const u8 sub = in.ReadUInt8();
        switch (sub) {
            case Protocol::Open:
            case Protocol::BuyOpen:
                // Starts with blank slots and open left at false. A dead hero gets no stall and
                // the answer -2.
                if (hero.Alive()) stalls_[hero.id] = {&hero, sub == Protocol::BuyOpen};
                return hero.Say(WizMerchant, sub, hero.Alive() ? Done : i16(-2));
            case Protocol::Close:
            case Protocol::BuyClose:
                return Close(hero);
            case Protocol::ItemCancel:
                if (Stall* stall = Find(hero.id, false)) {
                    // The remainder keeps whatever the client sends inside the array.
                    const u8 slot = in.ReadUInt8() % Protocol::Slots;
                    stall->slots[slot] = {};
                    hero.Say(WizMerchant, sub, Done, slot);
                }
                return;
            case Protocol::Insert:
            case Protocol::BuyInsert:
                return Open(hero, in);
            case Protocol::List:
                if (const Stall* stall = Find(in.ReadUInt16()))
                    hero.SayPayload(WizMerchant, WithItems(ZoByteBuffer::Of(sub, true, stall->owner->id,
                                                                            stall->buying, false),
                                                           *stall));
                return;
            case Protocol::ItemList:
            case Protocol::BuyList:
                // The id is remembered even when no open stall belongs to it. Buy and Sell search
                // again by this id, so a stall that has closed in the meantime is refused there.
                return Show(hero, Find(visits_[hero.id] = in.ReadUInt16()));
            case Protocol::ItemBuy:
                return Buy(hero, in);
            case Protocol::BuyBuy:
                return Sell(hero, in);
        }
    }

    // ---- The own stall

    void AddItem(Hero& hero, ZoByteBuffer& in) {
        in.Skip(1);
        // Braces evaluate their values from left to right, so the reads follow the order of the
        // message: id, count, price.
        Protocol::Slot offer{.ItemId = in.ReadUInt32(), .Count = in.ReadUInt16(), .Price = in.ReadUInt32()};
        const u8 from = in.ReadUInt8(), slot = in.ReadUInt8() % Protocol::Slots;
        in.Skip(1);
        offer.IsTC = in.ReadUInt8() != 0;
        Stall* stall = Find(hero.id, false);
        const ZoItemSlot* item = BagPlace(hero, from);
        // The place must hold the named item in at least the offered count. Nothing is taken from
        // the bag here; the stall just notes the place.
        const bool good = stall && item && item->Id == offer.ItemId && item->Count >= offer.Count;
        if (good) {
            offer.Duration = item->Duration;
            stall->slots[slot] = offer;
            stall->from[slot] = from;
        }
        // A refusal sends the same fields back, with the duration left as it was in the fresh
        // offer.
        hero.Say(WizMerchant, Protocol::ItemAdd, good ? Done : Refused, offer.ItemId, offer.Count,
                 offer.Duration, offer.Price, from, slot);
    }

    void Open(Hero& hero, ZoByteBuffer& in) {
        Stall* stall = Find(hero.id, false);
        if (!stall) return;
        if (stall->buying) {
            // The number of wishes comes from the client and is capped at the number of slots, so
            // the span cannot reach past the array.
            for (Protocol::Slot& wish :
                 std::span(stall->slots).first(std::min<int>(in.ReadUInt8(), Protocol::Slots))) {
                wish = {.ItemId = in.ReadUInt32(), .Count = in.ReadUInt16(), .Price = in.ReadUInt32()};
                wish.Duration = NewItem(wish.ItemId).Duration;
            }
            hero.Say(WizMerchant, Protocol::BuyInsert, true);
        } else {
            stall->title = in.ReadZoText();
        }
        stall->open = true;
        world_.TellPayload(hero, WizMerchant, Announcement(*stall));
    }

    void Close(Hero& hero) {
        // Taking the entry out of the map first leaves its data readable for the message. Without
        // a stall nothing happens, so OnLeft can call this for any hero.
        if (auto stall = stalls_.extract(hero.id))
            world_.Tell(hero, WizMerchant, stall.mapped().buying ? Protocol::BuyClose : Protocol::Close,
                        hero.id);
    }

    // ---- Visits

    static void Show(Hero& hero, Stall* stall) {
        // A closed stall and an unknown id both arrive here as null.
        if (!stall) return hero.Say(WizMerchant, Protocol::ItemList, Refused);
        if (!stall->owner->player) stall->slots = stall->stock;
        auto out = stall->buying ? ZoByteBuffer::Of(Protocol::BuyList, true)
                                 : ZoByteBuffer::Of(Protocol::ItemList, Done);
        out.Write(stall->owner->id);
        for (const Protocol::Slot& slot : stall->slots) {
            // Empty slots are sent too, since the position in the list is the slot number that the
            // client names when it trades.
            out.Append(ZoByteBuffer::Of(slot.ItemId, slot.Count, slot.Duration, slot.Price).View());
            if (!stall->buying) out.Write(u32(0));
        }
        // The flags follow as a block of their own behind all the slots, not within each record.
        for (const Protocol::Slot& slot : stall->slots) out.Write(slot.IsTC);
        hero.SayPayload(WizMerchant, out);
    }

    static void Take(Hero& hero, u8 position, u16 count) {
        // The place must exist, as the pointer is used without a test; the callers pass places
        // that were looked up before.
        ZoItemSlot& item = *BagPlace(hero, position);
        // The count is unsigned, so the smaller of the two is taken to keep it from wrapping below
        // zero.
        item.Count -= std::min(count, item.Count);
        if (item.Count == 0) item = {};
        TellBagPlace(hero, position);
    }

    bool Pay(Hero& payer, Hero& payee, const Protocol::Slot& offer, u16 count) {
        Store& store = world_.Get<Store>();
        // Worked out in 64 bits, because a 32-bit price times a count can exceed 32 bits:
        // 3000000000 times 2 already does. Three potions at 45 make 135.
        const i64 sum = i64{offer.Price} * count;
        // Returns before either side is touched, so a refused payment leaves both balances as they
        // were.
        if (sum > (offer.IsTC ? store.CashOf(payer) : payer.gold)) return false;
        // The same sum leaves one hero and reaches the other, in cash or in gold as the slot says.
        for (auto [hero, by] : {std::pair(&payer, -sum), std::pair(&payee, sum)})
            offer.IsTC ? store.ChangeCash(*hero, by) : ChangeGold(*hero, by);
        return true;
    }

    /// A player may have used up what the stall still shows.
    static bool Has(const Stall& stall, u8 slot, u16 count) {
        const ZoItemSlot& item = *BagPlace(*stall.owner, stall.from[slot]);
        // An owner without a player always passes, as the goods of such a stall are not in a bag.
        return !stall.owner->player || (item.Id == stall.slots[slot].ItemId && item.Count >= count);
    }

    void Buy(Hero& hero, ZoByteBuffer& in) {
        const u32 id = in.ReadUInt32();
        const u16 count = in.ReadUInt16();
        const u8 slot = in.ReadUInt8() % Protocol::Slots, to = in.ReadUInt8();
        Stall* stall = Find(visits_[hero.id]);
        ZoItemSlot* place = BagPlace(hero, to);
        // The order matters: null pointers are ruled out first, and Pay comes last because it
        // already moves the money. The chosen place must be empty or hold the same item, so that
        // the purchase can join the stack.
        if (!stall || stall->buying || !place || (place->Id && place->Id != id) ||
            stall->slots[slot].ItemId != id || stall->slots[slot].Count < count ||
            !Has(*stall, slot, count) || !Pay(hero, *stall->owner, stall->slots[slot], count))
            return hero.Say(WizMerchant, Protocol::ItemBuy, Refused);
        Protocol::Slot& offer = stall->slots[slot];
        // Cannot wrap, as the condition above has made sure that the slot holds at least this
        // many.
        offer.Count -= count;
        *place = {id, offer.Duration, u16(place->Count + count)};
        TellBagPlace(hero, to);
        hero.Say(WizMerchant, Protocol::ItemBuy, Done, id, offer.Count, slot);
        // Only a player's goods lie in a bag; for a neighbour the count in the slot is all there
        // is to lower.
        if (stall->owner->player) Take(*stall->owner, stall->from[slot], count);
        stall->owner->Say(WizMerchant, Protocol::ItemPurchased, id, GameText{hero.name});
        world_.Tell(*stall->owner, WizMerchantInout, u8(2), u32(stall->owner->id), u8(0));
    }

    void Sell(Hero& hero, ZoByteBuffer& in) {
        const u8 from = in.ReadUInt8(), slot = in.ReadUInt8() % Protocol::Slots;
        const u16 count = in.ReadUInt16();
        Stall* stall = Find(visits_[hero.id]);
        const ZoItemSlot* item = BagPlace(hero, from);
        // Both the visitor's stack and the open wish must cover the count: with 30 in the bag and
        // 20 wished for, 25 is refused. Pay gets its heroes the other way round than in Buy, since
        // here the owner pays.
        if (!stall || !stall->buying || !item || item->Id != stall->slots[slot].ItemId ||
            std::min(item->Count, stall->slots[slot].Count) < count ||
            !Pay(*stall->owner, hero, stall->slots[slot], count))
            return hero.Say(WizMerchant, Protocol::BuyBuy, false);
        Protocol::Slot& wish = stall->slots[slot];
        wish.Count -= count;
        // The pointer to the item was only needed for the checks; Take finds the slot again by its
        // place and tells the client.
        Take(hero, from, count);
        hero.Say(WizMerchant, Protocol::BuySold, true, slot, wish.Count);
        if (const int place = Stow(*stall->owner, NewItem(wish.ItemId, count)); place >= 0)
            TellBagPlace(*stall->owner, place);
        stall->owner->Say(WizMerchant, Protocol::BuyBought, slot, wish.Count, GameText{hero.name});
    }

    void Market(Hero& hero, ZoByteBuffer& in) {
        // A 1 asks to be taken to a seller, who must be in the same zone; the hero lands three
        // units beside the stall. Any other value asks for the list, which covers the open stalls
        // of all zones.
        if (in.ReadUInt8() == 1) {
            const Hero* seller = world_.FindHero(in.ReadZoText());
            if (!seller || seller->zone != hero.zone) return;
            return world_.Warp(hero, seller->position + Vec3(-3, 0, 0));
        }
        ZoByteBuffer rows;
        u32 count = 0;
        for (const auto& [id, stall] : stalls_)
            for (const Protocol::Slot& slot : stall.slots) {
                if (!stall.open || slot.IsEmpty()) continue;
                const Vec3 at = stall.owner->position;
                // The counter numbers the rows from 1 and ends as their total, which is sent in
                // front of them.
                rows.Append(ZoByteBuffer::Of(id, ++count, GameText{stall.owner->name}, stall.buying,
                                             slot.ItemId, slot.Count, slot.Price, slot.IsTC, at.x, at.y, at.z)
                                .View());
            }
        hero.Say(Varlock, Protocol::VarlockMerchantList, count, rows.View());
    }

    // Each entry holds a bare pointer to its owner, so it must go when the hero leaves; OnLeft
    // sees to that.
    std::map<u16, Stall> stalls_;  ///< by their owners
    // From the visitor's id to the id of the stall's owner asked for last.
    std::map<u16, u16> visits_;
};

}  // namespace

void AddStalls(GameWorld& world) { world.Install<Stalls>(); }

}  // namespace ZoMobile::Realm
