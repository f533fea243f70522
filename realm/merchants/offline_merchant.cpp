/*
 * Answers the panel of the offline merchant from sums kept in memory for each hero. An entry
 * starts with the default earnings at the hero's first request, and only withdrawals change it
 * afterwards. The other requests get fixed replies or have their own data sent back.
 */
#include "realm/items/belongings.h"
#include "realm/merchants/store.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// Everybody has an apprentice here who has sold a little already.
class OfflineMerchant final : public Feature {
public:
    explicit OfflineMerchant(GameWorld& world) : Feature(world) { On(Varlock, 0xE9, &OfflineMerchant::Hear); }

private:
    struct Earnings {
        u32 cash = 120, gold = 18'400;
    };
    // Scroll is 3 and Keep is 6. Numbers without a name here, such as 4, match no case and get no
    // answer.
    enum Request : u8 { Panel = 1, Withdraw, Scroll, PriceBox = 5, Keep };
    static constexpr u8 PanelReply = 3, AcceptReply = 4, PriceReply = 5, StatusReply = 7, HourAdded = 1,
                        Inactive = 2, Active = 3;

    void Hear(Hero& hero, ZoByteBuffer& in) {
        auto say = [&](u8 kind, const auto&... fields) {
            hero.Say(Varlock, u8(0xF9), u8(1), kind, fields...);
        };
        Earnings& earned = earnings_[hero.id];
        switch (in.ReadUInt8()) {
            case Panel:
                return say(PanelReply, earned.cash, earned.gold, LifePotion, u16(40), SoulStone, u16(1),
                           ByteSpan(Bytes(10 * 6)), ManaPotion, u16(25));
            case Withdraw:
                // The amounts that stay; the other currency comes as 0.
                if (const u32 cash = in.ReadUInt32(); cash && cash < earned.cash)
                    world_.Get<Store>().ChangeCash(hero, std::exchange(earned.cash, cash) - cash);
                // With 18400 earned and 18000 to stay, the exchange stores 18000 and 400 goes to
                // the hero. Amounts that are 0 or not below the earnings change nothing.
                if (const u32 gold = in.ReadUInt32(); gold && gold < earned.gold)
                    ChangeGold(hero, std::exchange(earned.gold, gold) - gold);
                return;
            case Scroll:
                say(StatusReply, HourAdded);
                return say(AcceptReply);
            case PriceBox:
                return say(PriceReply, in.PeekRemaining());
            case Keep:
                return say(StatusReply, in.ReadUInt8() ? Active : Inactive);
        }
    }

    std::map<u16, Earnings> earnings_;
};

}  // namespace

void AddOfflineMerchant(GameWorld& world) { world.Install<OfflineMerchant>(); }

}  // namespace ZoMobile::Realm
