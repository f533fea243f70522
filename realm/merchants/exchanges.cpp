/*
 * Trades two kinds of items by right click: a chest for one reward out of a fixed list, and a
 * stack of vouchers for national points. The client first asks what an item offers and then sends
 * its decision in a second message. Nothing is kept between the two, so Hear looks up the item and
 * checks it again each time.
 */
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 RightClick = 0xE6;
constexpr u32 Chest = 810601000, Voucher = 810602000, PointsPerVoucher = 500;
constexpr u32 Rewards[] = {379021000, 379205000, 379221000, 379257000, 379258000,
                           700002000, 890092000, 700009000, 800032000, 800086000};

/// Chests that give a reward of the player's choice, and vouchers for national points.
class Exchanges final : public Feature {
public:
    explicit Exchanges(GameWorld& world) : Feature(world) { On(Varlock, RightClick, &Exchanges::Hear); }

    void Furnish(Hero& hero) override {
        if (hero.name != "Selvora") return;
        hero.Pack(NewItem(Chest, 10));
        hero.Pack(NewItem(Voucher, 3));
    }
    void OnEntered(Hero& hero) override { hero.Say(Varlock, RightClick, u8(4), u16(2), Chest, Voucher); }

private:
    void Hear(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 ask = 1, result = 2, exchange = 3, offer = 9, accept = 10, nationalPoints = 2;
        const u8 kind = in.ReadUInt8();
        const u32 id = in.ReadUInt32();
        const auto stack = std::ranges::find(hero.items, id, &ZoItemSlot::Id);
        const bool owned = stack != hero.items.end();
        if (kind == ask && owned && id == Voucher)
            return hero.Say(Varlock, RightClick, offer, id, u32(stack->Count),
                            stack->Count * PointsPerVoucher, nationalPoints);
        if (kind == ask) {
            auto choices = ZoByteBuffer::Of(RightClick, ask);
            // The list has a fixed length of 25 entries: the ten rewards, then fifteen zeros.
            for (std::size_t i = 0; i < 25; ++i) choices.Write(u64(i < std::size(Rewards) ? Rewards[i] : 0));
            return hero.Say(Varlock, choices.View(), id, true);
        }
        if (kind != exchange && kind != accept) return;
        const u32 chosen = in.Remaining() >= 4 ? in.ReadUInt32() : 0;
        // Stow changes the bag, so it stands last, after ownership and choice are checked. The
        // chest is still there at that moment, so the reward needs room of its own.
        const bool done = owned && (kind == accept ? id == Voucher
                                                   : id == Chest && std::ranges::count(Rewards, chosen) &&
                                                         Stow(hero, NewItem(chosen)) >= 0);
        if (done && kind == accept) {
            // The whole stack goes at once: three vouchers bring 1500 points. The count must be
            // read before the slot is cleared below.
            hero.loyalty += stack->Count * PointsPerVoucher;
            hero.Say(WizLoyaltyChange, u8(1), hero.loyalty, hero.monthlyLoyalty, u32(0), u32(0));
        }
        // For vouchers the left side is already true, so nothing is decremented and the stack is
        // cleared whole; chests go one by one.
        if (done && (kind == accept || --stack->Count == 0)) *stack = {};
        TellBag(hero);
        hero.Say(Varlock, RightClick, result, done);
    }
};

}  // namespace

void AddExchanges(GameWorld& world) { world.Install<Exchanges>(); }

}  // namespace ZoMobile::Realm
