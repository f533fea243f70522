#include "session/items/trade.h"

#include <utility>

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
    requestTarget_ = targetId;
    return link_.Send(WizExchange, ExchangeReq, targetId);
}

bool TradeFamily::ReplyTradeRequest(bool accept) {
    if (!link_.MayPlay()) return false;
    link_.Send(WizExchange, ExchangeAgree, accept);
    if (const std::uint16_t asker = std::exchange(requester_, 0); accept && asker != 0) {
        // A late answer to an own request must not begin the trade anew: the server keeps what lies in it.
        requestTarget_ = 0;
        Open(asker);
    }
    return true;
}

bool TradeFamily::SendTradeAdd(std::uint8_t bagPosition, std::uint32_t itemId, std::uint32_t count) {
    constexpr std::uint8_t Purse = 255;
    return link_.MayPlay() && itemId != 0 && count != 0 &&
           link_.Send(WizExchange, ExchangeAdd, itemId == GoldItemId ? Purse : bagPosition, itemId, count);
}

void TradeFamily::Open(std::uint16_t peer) {
    peer_ = peer;
    OnTradeOpened(peer);
}

void TradeFamily::HandleExchangePacket(ByteSpan payload) {
    if (payload.empty()) return;
    const bool hasValue = payload.size() >= 3;
    const std::uint16_t value = hasValue ? ReadAt<std::uint16_t>(payload, 1) : 0;
    if (payload[0] == ExchangeReq && hasValue) requester_ = value;
    if (payload[0] == ExchangeAgree)
        if (const std::uint16_t asked = std::exchange(requestTarget_, 0); value != 0 && asked != 0)
            Open(asked);
    if (payload[0] == ExchangeDone || payload[0] == ExchangeCancel) ForgetRequests();
    OnTradePacket(payload);
}

}  // namespace ZoMobile
