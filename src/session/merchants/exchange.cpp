/*
 * Exchanges bag items that the server has listed as exchangeable. ReadItems fills items_, and both
 * requests for an item refuse an id outside it, so they send nothing until that list has come.
 * Answering a voucher needs no listed item. Packets in both directions carry the kind in their
 * second byte, by which HandleRightClickExchangePacket picks the reader or the event.
 */
#include "session/merchants/exchange.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t RightClickExchange = 0xE6;
enum class Kind : std::uint8_t {
    Choices = 1,
    Result = 2,
    Exchange = 3,
    Items = 4,
    Voucher = 9,
    Accept = 10,
    Decline = 11
};

}  // namespace

bool ExchangeFamily::RequestRightClickExchangeOptions(std::uint32_t item) {
    return link_.MayPlay(Allow::AnyStage) && CanRightClickExchange(item) &&
           link_.Send(Varlock, RightClickExchange, Kind::Choices, item);
}

bool ExchangeFamily::RequestRightClickExchange(std::uint32_t item, std::uint32_t chosen) {
    if (!link_.MayPlay(Allow::AnyStage) || !CanRightClickExchange(item)) return false;
    auto payload = ZoByteBuffer::Of(RightClickExchange, Kind::Exchange, item);
    // Without a choice the packet ends after the item; no 0 is sent in its place.
    if (chosen != 0) payload.Write(chosen);
    return link_.SendPayload(Varlock, payload);
}

bool ExchangeFamily::RespondVoucherExchange(std::uint32_t voucher, bool accept) {
    return link_.MayPlay(Allow::AnyStage) && voucher != 0 &&
           link_.Send(Varlock, RightClickExchange, accept ? Kind::Accept : Kind::Decline, voucher);
}

void ExchangeFamily::ResetRightClickExchange() {
    items_.clear();
    OnRightClickExchangeItemsChanged();
}

void ExchangeFamily::HandleRightClickExchangePacket(ByteSpan payload) {
    if (payload.size() < 3) return;
    // A byte that names no kind matches none of the tests below, so the packet is ignored.
    auto kind = Kind{payload[1]};
    if (kind == Kind::Choices) ReadChoices(payload);
    if (kind == Kind::Result) OnRightClickExchangeResult(payload[2] == 1);
    if (kind == Kind::Items) ReadItems(payload);
    if (kind == Kind::Voucher && payload.size() >= 15)
        OnVoucherExchangeConfirmation(ReadAt<std::uint32_t>(payload, 2), ReadAt<std::uint32_t>(payload, 6),
                                      ReadAt<std::int32_t>(payload, 10), payload[14]);
}

void ExchangeFamily::ReadChoices(ByteSpan payload) {
    // Two leading bytes, 25 choices of 8 bytes, the item's 4 and a flag: 2 + 200 + 4 + 1 = 207.
    if (payload.size() < 207) return;
    ByteReader in(payload.subspan(2));
    Choices choices;
    for (std::uint32_t& choice : choices) {
        choice = in.U32();
        in.Skip(4);
    }
    std::uint32_t item = in.U32();
    OnRightClickExchangeOptions(item, choices, in.U8() != 0);
}

void ExchangeFamily::ReadItems(ByteSpan payload) {
    constexpr std::size_t mostItems = 4096;
    if (payload.size() < 4) return;
    ByteReader in(payload.subspan(2));
    std::size_t count = in.U16();
    // Checked before the old set is cleared, so a list cut short leaves it standing. A count of 3
    // needs 12 more bytes.
    if (count > mostItems || in.Remaining() < 4 * count) return;
    items_.clear();
    while (count-- > 0) items_.insert(in.U32());
    OnRightClickExchangeItemsChanged();
}

}  // namespace ZoMobile
