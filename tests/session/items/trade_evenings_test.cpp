/*
 * Simulates evenings of trade requests between the real trade client and a small model of the
 * server, over a line with random delays. Pass moves time on in steps: it lets the players act,
 * carries the client's packets to the server and the server's back, each direction in its own
 * queue. Since both sides act on old news, their messages cross all the time. The test then lets
 * the line run dry and compares Seen, the client's view, with True, the server's. Every choice
 * comes from the seed, so a failing evening can be replayed by its number.
 */
#include <deque>
#include <functional>
#include <map>
#include <random>

#include "session/entry/heartbeat.h"
#include "session/items/trade.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

using enum TradeFamily::Kind;

constexpr u16 Trader = 3, Others[] = {71, 72};

/// Who trades with whom. A newer request takes the place of an older one, or is refused.
struct TradeServer {
    enum State { Asks, IsAsked, Trades };
    struct Side {
        u16 partner;
        State state;
        friend bool operator==(const Side&, const Side&) = default;
    };

    bool Is(u16 player, State state) const {
        const auto side = sides.find(player);
        return side != sides.end() && side->second.state == state;
    }
    // A busy player is refused if the server does not replace requests, if he is already trading,
    // or if he asks the very one who is asking him. Otherwise his old pairing is dropped, its
    // partner is told, and the new request goes on.
    void Ask(u16 player, u16 other) {
        if (sides.contains(player)) {
            const Side side = sides[player];
            if (!replaces || side.state == Trades || side == Side{other, IsAsked})
                return tell(player, Packet(WizExchange, ExchangeAgree, u16(0)));
            Drop(player);
        }
        // Agree with 0 is the refusal, the same message that a declined request brings.
        if (sides.contains(other)) return tell(player, Packet(WizExchange, ExchangeAgree, u16(0)));
        // The map is either empty or holds both halves of one pair. Replacing it whole keeps the
        // two halves matching.
        sides = {{player, {other, Asks}}, {other, {player, IsAsked}}};
        tell(other, Packet(WizExchange, ExchangeReq, player));
    }
    // The one who answers gets no reply unless there was nothing to answer; then he is told of a
    // cancel. An answer from somebody who is asking or trading himself is ignored without a word.
    void Answer(u16 player, bool yes) {
        if (!sides.contains(player)) return tell(player, Packet(WizExchange, ExchangeCancel));
        if (!Is(player, IsAsked)) return;
        const u16 asker = sides[player].partner;
        tell(asker, Packet(WizExchange, ExchangeAgree, u16(yes)));
        if (yes)
            sides = {{player, {asker, Trades}}, {asker, {player, Trades}}};
        else
            sides.clear();
    }
    void Cancel(u16 player) {
        Drop(player);
        if (replaces) tell(player, Packet(WizExchange, ExchangeCancel));  // the other kind saves its words
    }
    void Drop(u16 player) {
        if (!sides.contains(player)) return;
        // The partner has to be told before the map is cleared, because his id is read from it.
        tell(sides[player].partner, Packet(WizExchange, ExchangeCancel));
        sides.clear();
    }

    bool replaces;
    std::function<void(u16, const WirePacket&)> tell;
    std::map<u16, Side> sides{};  ///< of three players, so that only two can be busy
};

/// A trader on a slow line, and two others who do whatever comes to their minds.
struct Evening {
    explicit Evening(unsigned seed) : random(seed) {
        rig->Trade().OnTradeOpened.Subscribe([this](u16 peer) { window = peer; });
        rig->Trade().OnTradePacket.Subscribe([this](ByteSpan packet) {
            // The id of the asker is never reset here, so Seen uses it only while the client says
            // that it is asked.
            if (packet[0] == ExchangeCancel) window = 0;
            if (packet[0] == ExchangeReq) question = ReadAt<u16>(packet, 1);
        });
        rig.Receive(WizPing);
        rig->Heartbeat().Restart();
    }
    // From 0 to count - 1. A plain remainder gives the same rolls with every standard library,
    // which the standard distributions do not promise.
    int Any(int count) { return int(random() % unsigned(count)); }

    // A quarter of a second is exact in binary, so now does not drift: 60 seconds are 240 steps.
    // With act set, the trader and the others each get a turn in about one step of six.
    void Pass(double seconds, bool act = false) {
        for (const double end = now + seconds; now < end; now += 0.25) {
            rig.Pump(0.25);
            if (act && Any(6) == 0) TraderActs();
            if (act && Any(6) == 0) OthersAct(Others[Any(2)]);
            // Each packet is delayed by some tenths of slowest, from none to all ten.
            for (const WirePacket& packet : rig.Sent())
                toServer.emplace_back(now + slowest * Any(11) / 10, packet);
            while (const auto packet = Arrived(toServer)) Serve(*packet);
            while (const auto packet = Arrived(toTrader)) rig.Receive(*packet);
        }
    }
    void TraderActs() {
        TradeFamily& trade = rig->Trade();
        if (trade.IsAsked())
            trade.ReplyTradeRequest(Any(3));
        else if (window && Any(2))
            trade.SendTradeCancel();
        else if (Any(12) == 0)
            Tell(Packet(WizZoneChange, u8(3), u16(21), u16(100), u16(100), i16(0)));
        else
            trade.SendTradeRequest(Others[Any(2)]);
    }
    // The others have no line of their own. They act on the server at once and see its true state,
    // so being late is the trader's problem alone.
    void OthersAct(u16 player) {
        if (server.Is(player, TradeServer::IsAsked))
            server.Answer(player, Any(3));
        else if (server.sides.contains(player))
            server.Drop(player);  // takes back, cancels, leaves
        else
            server.Ask(player, Trader);
    }
    void Serve(const WirePacket& packet) {
        // Pings are sent back through the same delayed queue, so they keep their order among the
        // trade messages.
        if (packet.opcode == WizPing) Tell(packet);
        if (packet.opcode != WizExchange) return;
        ByteReader in(packet.payload);
        switch (in.U8()) {
            case ExchangeReq:
                return server.Ask(Trader, in.U16());
            case ExchangeAgree:
                return server.Answer(Trader, in.U8());
            case ExchangeCancel:
                return server.Cancel(Trader);
        }
    }
    void Tell(const WirePacket& packet) { toTrader.emplace_back(now + slowest * Any(11) / 10, packet); }

    using Line = std::deque<std::pair<double, WirePacket>>;
    // Looks at the front only. A packet whose time has come still waits behind a slower one sent
    // earlier, so the line delays but never reorders.
    std::optional<WirePacket> Arrived(Line& line) const {
        if (line.empty() || line.front().first > now) return {};
        const WirePacket packet = line.front().second;
        line.pop_front();
        return packet;
    }

    /// What the trader sees, and what the server has.
    std::pair<u16, u16> Seen() { return {window, rig->Trade().IsAsked() ? question : u16(0)}; }
    // Names the partner as an open trade or as an open question. While the trader is the one
    // asking, both are 0.
    std::pair<u16, u16> True() {
        const u16 partner = server.sides.contains(Trader) ? server.sides[Trader].partner : u16(0);
        return {server.Is(Trader, TradeServer::Trades) ? partner : u16(0),
                server.Is(Trader, TradeServer::IsAsked) ? partner : u16(0)};
    }

    // Has to be declared before slowest and server, whose initial values are already rolled with
    // it.
    std::mt19937 random;
    // Between 0.1 and 3.0 seconds: 0.1 + 0.29 * 10 at most.
    double slowest = 0.1 + 0.29 * Any(11), now = 0;
    TradeServer server{.replaces = Any(2) == 0, .tell = [this](u16 player, const WirePacket& packet) {
                           if (player == Trader) Tell(packet);
                       }};
    Line toServer, toTrader;
    SessionRig rig;
    u16 window = 0, question = 0;
};

}  // namespace

/// Whatever came too late meanwhile, at the end the trader sees what the server has, and can trade on.
TEST(Trade, EveningsEndWithWhomTheServerHas) {
    constexpr unsigned Evenings = 200;
    for (unsigned seed = 0; seed < Evenings; ++seed) {
        SCOPED_TRACE(testing::Message() << "evening " << seed);
        Evening evening(seed);
        TradeServer& server = evening.server;
        evening.Pass(60, true);
        evening.Pass(30);
        // A request of the trader's that is still open would stay so, as the others no longer act.
        // It is accepted here, and a question to the trader is accepted below.
        for (const u16 other : Others)
            if (server.Is(other, TradeServer::IsAsked)) server.Answer(other, true);
        // Longer than the slowest line of 3.0 seconds, so whatever was told before has arrived.
        evening.Pass(4);
        if (evening.rig->Trade().IsAsked()) evening.rig->Trade().ReplyTradeRequest(true);
        evening.Pass(30);
        EXPECT_EQ(evening.Seen(), evening.True());

        // Every pair includes the trader, so dropping both others leaves the server empty.
        for (const u16 other : Others) server.Drop(other);
        evening.Pass(30);
        evening.rig->Trade().SendTradeRequest(Others[0]);
        evening.Pass(20);
        EXPECT_TRUE(server.Is(Others[0], TradeServer::IsAsked));
        // The cancel and the next request leave in the same moment and arrive in this order. The
        // client must close the first matter and still show the second.
        server.Drop(Others[0]);  // and leaves
        server.Ask(Others[1], Trader);
        evening.Pass(4);
        EXPECT_EQ(evening.Seen(), std::pair(u16(0), Others[1]));
    }
}

}  // namespace ZoMobile
