/*
 * Runs the shared Answers tests on trade requests. Ask sends through a session and Serve plays the
 * server, while the two subscriptions keep the peer that the player is shown.
 */
#include "tests/session/answers.h"

#include "session/items/trade.h"

namespace ZoMobile {

namespace {

/// Everybody agrees to trade, and the server holds one trade at a time.
struct TradeRequests {
    TradeRequests() {
        rig->Trade().OnTradeOpened.Subscribe([this](u16 peer) { shown = peer; });
        rig->Trade().OnTradePacket.Subscribe([this](ByteSpan packet) {
            if (packet[0] == TradeFamily::ExchangeCancel) shown = 0;
        });
    }
    void Ask(int which) { rig->Trade().SendTradeRequest(u16(70 + which)); }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        const bool asks = request.U8() == TradeFamily::ExchangeReq;
        // A request while a partner is held is answered with 0 and leaves that partner in place. A
        // packet of another kind clears the partner, as no player number is read from it.
        if (asks && partner) return {Packet(WizExchange, TradeFamily::ExchangeAgree, u16(0))};
        partner = asks ? request.U16() : u16(0);
        return {asks ? Packet(WizExchange, TradeFamily::ExchangeAgree, u16(1))
                     : Packet(WizExchange, TradeFamily::ExchangeCancel)};
    }
    u16 Shown() const { return shown; }
    u16 Done() const { return partner; }

    SessionRig rig;
    u16 shown = 0, partner = 0;
};

}  // namespace

using Talks = testing::Types<TradeRequests>;
INSTANTIATE_TYPED_TEST_SUITE_P(Items, Answers, Talks);

}  // namespace ZoMobile
