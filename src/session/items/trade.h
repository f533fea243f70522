#pragma once

#include <string>

#include "base/event.h"
#include "session/one_request.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Who has asked whom for a trade. What both offer is kept by whoever shows it.
///
/// "Yes", "no" and a cancellation name nobody: the server takes them for whatever it has when they arrive. So
/// what was sent is fresh while its answer may still come, and
///   - after a fresh cancellation no answer opens a trade, and the next request waits;
///   - after a fresh "yes" another question is cancelled, as the server may have counted the "yes" for it;
///   - after a fresh request whoever else asks is declined.
/// This holds whether a newer request takes the place of an older one or is refused.
class TradeFamily {
public:
    explicit TradeFamily(SessionLink& link) : link_(link) {}

    /// The first byte of the packets, in both directions.
    enum Kind : std::uint8_t {
        ExchangeReq = 1,
        ExchangeAgree = 2,
        ExchangeAdd = 3,
        ExchangeOtherAdd = 4,
        ExchangeDecide = 5,
        ExchangeOtherDecide = 6,
        ExchangeDone = 7,
        ExchangeCancel = 8
    };

    /// Of the open trade, or of the last one.
    std::uint16_t TradePeerId() const { return peer_; }
    /// The id as a number when nobody in view has it.
    std::string PlayerNameOf(std::uint16_t userId) const;

    /// Somebody waits for the own answer.
    bool IsAsked() const { return requester_ != 0; }

    /// Asks that player, or agrees if they have asked already. One request is out at a time: one to somebody
    /// else takes it back. False while a trade is open.
    bool SendTradeRequest(std::uint16_t targetId);
    bool ReplyTradeRequest(bool accept);
    /// Coins are the item GoldItemId.
    bool SendTradeAdd(std::uint8_t bagPosition, std::uint32_t itemId, std::uint32_t count);
    bool SendTradeDecide() { return link_.MayPlay() && link_.Send(WizExchange, ExchangeDecide); }
    /// Ends whatever the server has: a trade, a question or a request.
    bool SendTradeCancel();
    /// Nothing goes on over a lost connection or in another place; the server hears of it if it can.
    void Forget();
    /// Sends the request that waits, and ends a trade whose cancellation was never confirmed.
    void Tick();

    void HandleExchangePacket(ByteSpan payload);

    /// Both have agreed; the partner.
    Event<std::uint16_t> OnTradeOpened;
    /// The packets of the server, never an empty one, but for those about what the player has not seen or has
    /// taken back.
    Event<ByteSpan> OnTradePacket;

private:
    bool Fresh(const OneRequest& sent) const;
    bool HearQuestion(std::uint16_t asker);
    void Open(std::uint16_t peer);
    void End();

    SessionLink& link_;
    std::uint16_t next_ = 0;       ///< whom to ask as soon as no cancellation is fresh
    std::uint16_t asked_ = 0;      ///< whose answer is awaited
    bool doubted_ = false;         ///< a cancellation came since, and may have meant that request
    std::uint16_t requester_ = 0;  ///< whose question stands
    std::uint16_t peer_ = 0;
    bool open_ = false, cancelled_ = false;  ///< the trade; it may be open still when it is cancelled
    OneRequest request_, yes_, cancellation_;
};

}  // namespace ZoMobile
