/*
 * Supplies three kinds of request to a shared set of typed tests about answers. Each type owns a
 * session, makes a request in Ask, plays the server in Serve, and reports what the client believes
 * in Shown and what really happened in Done. The two can then be compared after answers were
 * handled in whatever way the shared tests choose.
 */
#include "tests/session/answers.h"

#include "session/merchants/premium.h"
#include "session/merchants/shop.h"
#include "session/merchants/stalls.h"
#include "session/nearby/states.h"
#include "tests/session/merchants/customer.h"

namespace ZoMobile {

namespace {

/// Potions are sold one by one, and after each request another one is drunk.
struct Sales {
    Sales() {
        TellOwnRecord(rig);
        // Must follow the own record, which loads an empty bag.
        potions = {77, 1, u16(left)};
        rig->States().RequestNpcEvent(40);
        rig.Receive(WizTradeNpc, i32(101));
    }
    void Ask(int) {
        if (!rig->Shop().RequestMerchantSell(0, 1)) return;
        // Drinking one between request and answer means that the count from the time of asking is
        // outdated. From 30, one is drunk and one sold, which leaves 28; a client that restores
        // the old count would show 29.
        --potions.Count;
        --left;
    }
    std::vector<WirePacket> Serve(u8, ByteReader) {
        --left;
        return {Packet(WizItemTrade, u8(1), u32(9000), u32(0), u8(0))};
    }
    int Shown() const { return potions.Count; }
    int Done() const { return left; }

    SessionRig rig;
    int left = 30;
    ZoItemSlot& potions = rig->Items().Inventory().BagSlot(0);
};

/// The server tells each time which premium is in use.
struct PremiumSwitches {
    PremiumSwitches() {
        rig->Premium().OnPremiumSwitchResult.Subscribe([this](bool done) { told.push_back(done); });
    }
    // Numbers start at 3, so which 0 asks for premium 3.
    void Ask(int which) { rig->Premium().SwitchPremium(u8(3 + which)); }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        // The byte after the skipped one is the premium asked for, and it is sent back in the
        // answer.
        request.Skip(1);
        done.push_back(true);
        return {Packet(WizPremium, u8(1), u8(0), request.U8(), u32(0))};
    }
    auto Shown() const { return told; }
    auto Done() const { return done; }

    SessionRig rig;
    std::vector<bool> told, done;
};

/// The first stall has a customer already, the second shows what it has.
struct VisitsOfStalls {
    VisitsOfStalls() {
        TellOwnRecord(rig);
        for (u16 sid : {9, 10}) rig.Receive(StallAppears(sid));
    }
    void Ask(int which) { rig->Stalls().RequestMerchantLook(u16(9 + which)); }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        constexpr u8 ItemList = 5;
        // Other stall requests get no answer and leave open as it was.
        if (request.U8() != ItemList) return {};
        const u16 sid = request.U16();
        // A refused visit to stall 9 also ends an earlier one to stall 10, so 0 is then expected.
        open = sid == 10 ? sid : 0;
        return {open ? SellerList(sid, 77, 3, 500)
                     : Packet(WizMerchant, ItemList, i16(-7), LatinText{"Marisk"})};
    }
    int Shown() const { return rig->Stalls().MerchantLookSlots() ? rig->Stalls().MerchantLookSid() : 0; }
    int Done() const { return open; }

    SessionRig rig;
    u16 open = 0;
};

}  // namespace

using Talks = testing::Types<Sales, PremiumSwitches, VisitsOfStalls>;
INSTANTIATE_TYPED_TEST_SUITE_P(Merchants, Answers, Talks);

}  // namespace ZoMobile
