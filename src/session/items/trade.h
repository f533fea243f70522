#pragma once

#include <string>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Who has asked whom for a trade. What both offer is kept by whoever shows it.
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

    /// One request is out at a time. A new one takes the old one back, and leaves when the server has done
    /// so.
    bool SendTradeRequest(std::uint16_t targetId);
    bool ReplyTradeRequest(bool accept);
    /// Coins are the item GoldItemId.
    bool SendTradeAdd(std::uint8_t bagPosition, std::uint32_t itemId, std::uint32_t count);
    bool SendTradeDecide() { return link_.MayPlay() && link_.Send(WizExchange, ExchangeDecide); }
    bool SendTradeCancel();
    /// What was asked over a lost connection or in another zone cannot be agreed to any more.
    void Forget();
    /// Sends the request that waits, once nothing can be taken for its answer.
    void Tick();

    void HandleExchangePacket(ByteSpan payload);

    /// Both have agreed; the partner.
    Event<std::uint16_t> OnTradeOpened;
    /// Every packet of the server, never an empty one, but for answers to what was taken back.
    Event<ByteSpan> OnTradePacket;

private:
    void Open(std::uint16_t peer);

    struct Cancellation {};

    SessionLink& link_;
    std::uint16_t asked_ = 0, next_ = 0, requester_ = 0, peer_ = 0;
    bool open_ = false;
    OwedAnswers<Cancellation> cancellations_;
};

}  // namespace ZoMobile
