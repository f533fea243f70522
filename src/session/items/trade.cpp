#include "session/items/trade.h"

#include <utility>

#include "session/entry/heartbeat.h"
#include "session/items/storage_items.h"
#include "session/nearby/nearby.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

std::string TradeFamily::PlayerNameOf(std::uint16_t userId) const {
    const PlayerSpawnInfo* player = link_.Session().Nearby().FindPlayer(userId);
    return player ? player->Name : std::to_string(userId);
}

bool TradeFamily::SendTradeRequest(std::uint16_t targetId) {
    if (!link_.MayPlay() || targetId == 0 || targetId == link_.Session().Self().OwnUserId()) return false;
    // An open trade is not taken back: the server refuses another one meanwhile.
    if (std::exchange(asked_, 0) != 0 && !open_) SendTradeCancel();
    next_ = targetId;
    Tick();
    return true;
}

void TradeFamily::Tick() {
    if (next_ == 0 || !link_.MayPlay()) return;
    if (cancellations_.StillDue(link_.Session().Heartbeat().AnsweredBefore())) return;
    cancellations_.Clear();
    asked_ = std::exchange(next_, 0);
    link_.Send(WizExchange, ExchangeReq, asked_);
}

bool TradeFamily::ReplyTradeRequest(bool accept) {
    if (!link_.MayPlay()) return false;
    link_.Send(WizExchange, ExchangeAgree, accept);
    if (const std::uint16_t asker = std::exchange(requester_, 0); accept && asker != 0) {
        // A late answer to an own request must not begin the trade anew: the server keeps what lies in it.
        asked_ = next_ = 0;
        Open(asker);
    }
    return true;
}

bool TradeFamily::SendTradeAdd(std::uint8_t bagPosition, std::uint32_t itemId, std::uint32_t count) {
    constexpr std::uint8_t Purse = 255;
    return link_.MayPlay() && itemId != 0 && count != 0 &&
           link_.Send(WizExchange, ExchangeAdd, itemId == GoldItemId ? Purse : bagPosition, itemId, count);
}

bool TradeFamily::SendTradeCancel() {
    if (!link_.MayPlay()) return false;
    cancellations_.Add({});
    return link_.Send(WizExchange, ExchangeCancel);
}

void TradeFamily::Forget() {
    asked_ = next_ = requester_ = 0;
    open_ = false;
    cancellations_.Clear();
}

void TradeFamily::Open(std::uint16_t peer) {
    peer_ = peer;
    open_ = true;
    OnTradeOpened(peer);
}

void TradeFamily::HandleExchangePacket(ByteSpan payload) {
    if (payload.empty()) return;
    const bool hasValue = payload.size() >= 3;
    const std::uint16_t value = hasValue ? ReadAt<std::uint16_t>(payload, 1) : 0;
    const bool wasOpen = open_;
    const double answered = link_.Session().Heartbeat().AnsweredBefore();
    if (payload[0] == ExchangeReq && hasValue) requester_ = value;
    if (payload[0] == ExchangeAgree)
        if (const std::uint16_t asked = std::exchange(asked_, 0); value != 0 && !wasOpen) {
            if (asked != 0)
                Open(asked);
            else if (!cancellations_.StillDue(answered))
                SendTradeCancel();  // or the server keeps a trade open that nobody sees
        }
    const bool takenBack = !wasOpen && cancellations_.StillDue(answered) &&
                           (payload[0] == ExchangeAgree || payload[0] == ExchangeCancel);
    if (payload[0] == ExchangeCancel) cancellations_.Take(answered);
    // An own request stays: where both cancel at once it may have left between the two confirmations.
    if (payload[0] == ExchangeDone || payload[0] == ExchangeCancel) {
        requester_ = 0;
        open_ = false;
    }
    if (!takenBack) OnTradePacket(payload);
    Tick();
}

}  // namespace ZoMobile
