/*
 * Keeps track of who has asked whom for a trade and sends the packets for it. SendTradeRequest
 * only notes the target in next_; Tick sends the request once no cancellation is fresh, so Tick
 * must be called regularly. HandleExchangePacket takes the server's packets, changes the state and
 * hands on those that concern the player.
 */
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

bool TradeFamily::Fresh(const OneRequest& sent) const { return sent.Waits(link_.Session().Heartbeat()); }

bool TradeFamily::SendTradeRequest(std::uint16_t targetId) {
    if (!link_.MayPlay() || targetId == 0 || targetId == link_.Session().Self().OwnUserId()) return false;
    if (open_ && !cancelled_) return false;
    if (targetId == requester_) return ReplyTradeRequest(true);
    // A "yes" that is on its way would count for another request as well.
    if (targetId == next_ || (targetId == asked_ && Fresh(request_) && !doubted_)) return true;
    // The cancellation just sent keeps the Tick below from asking while it is fresh. With 7 asked
    // and 9 wanted, 9 waits in next_ for a later Tick.
    if (asked_ != 0) SendTradeCancel();
    next_ = targetId;
    Tick();
    return true;
}

void TradeFamily::Tick() {
    if (!link_.MayPlay() || Fresh(cancellation_)) return;
    // The cancellation is no longer fresh and the trade still stands, so no confirmation came and
    // it is closed here.
    if (cancelled_) End();
    if (next_ == 0) return;
    if (requester_ != 0) ReplyTradeRequest(false);
    asked_ = std::exchange(next_, 0);
    request_.Sent();
    doubted_ = false;
    link_.Send(WizExchange, ExchangeReq, asked_);
}

bool TradeFamily::ReplyTradeRequest(bool accept) {
    if (!link_.MayPlay()) return false;
    link_.Send(WizExchange, ExchangeAgree, accept);
    const std::uint16_t asker = std::exchange(requester_, 0);
    if (accept) yes_.Sent();
    if (accept && asker != 0) Open(asker);
    return true;
}

bool TradeFamily::SendTradeAdd(std::uint8_t bagPosition, std::uint32_t itemId, std::uint32_t count) {
    constexpr std::uint8_t Purse = 255;
    return link_.MayPlay() && itemId != 0 && count != 0 &&
           link_.Send(WizExchange, ExchangeAdd, itemId == GoldItemId ? Purse : bagPosition, itemId, count);
}

bool TradeFamily::SendTradeCancel() {
    if (!link_.MayPlay()) return false;
    asked_ = 0;
    // An open trade stays open until the server confirms or Tick gives up waiting.
    cancelled_ = open_;
    cancellation_.Sent();
    return link_.Send(WizExchange, ExchangeCancel);
}

void TradeFamily::Forget() {
    // Comes before the fields are cleared, as they tell whether there is anything to cancel.
    if (open_ || requester_ != 0 || asked_ != 0) SendTradeCancel();
    next_ = asked_ = requester_ = 0;
    if (open_) End();
}

void TradeFamily::Open(std::uint16_t peer) {
    next_ = requester_ = 0;
    peer_ = peer;
    open_ = true;
    OnTradeOpened(peer);
}

/// As if the server had said so.
void TradeFamily::End() {
    // Taking the usual way through HandleExchangePacket resets the state and tells the listeners
    // as well.
    const std::uint8_t cancel[] = {ExchangeCancel};
    HandleExchangePacket(cancel);
}

/// Whether the player is to answer it.
bool TradeFamily::HearQuestion(std::uint16_t asker) {
    if (Fresh(yes_)) {
        SendTradeCancel();
        return false;
    }
    // Someone who asks while being asked by the player does not count as another person, so that
    // question is let through.
    const bool askedElse = asked_ != 0 && asked_ != asker;
    if (open_ || (askedElse && Fresh(request_))) {
        ReplyTradeRequest(false);
        return false;
    }
    if (askedElse) asked_ = 0;      // the server has dropped it
    if (next_ == asker) next_ = 0;  // the player answers instead
    requester_ = asker;
    return true;
}

void TradeFamily::HandleExchangePacket(ByteSpan payload) {
    if (payload.empty()) return;
    const std::uint16_t value = payload.size() >= 3 ? ReadAt<std::uint16_t>(payload, 1) : 0;
    switch (payload[0]) {
        case ExchangeReq:
            if (value != 0 && !HearQuestion(value)) return;
            break;
        case ExchangeAgree: {
            // Any answer uses up the request, a refusal included. A refusal, with value 0, still
            // reaches the listeners unless a trade is open or a cancellation is fresh.
            const std::uint16_t asked = std::exchange(asked_, 0);
            if (open_ || Fresh(cancellation_)) return;
            if (value != 0 && asked != 0) Open(asked);
            if (value != 0 && asked == 0) SendTradeCancel();  // or the server kept open what nobody sees
            break;
        }
        case ExchangeCancel:
            if (!open_ && requester_ == 0 && asked_ == 0) return;  // the player knows of nothing
            // The request in asked_ is kept, since the cancellation may have meant something else,
            // but SendTradeRequest may now ask the same player again.
            doubted_ = true;
            [[fallthrough]];
        case ExchangeDone:
            requester_ = 0;
            open_ = cancelled_ = false;
            break;
    }
    OnTradePacket(payload);
}

}  // namespace ZoMobile
