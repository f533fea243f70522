/*
 * Sends the priest's settings and turns the server's messages about both apprentices into events.
 * HandleSlaveVarlock tells them apart by the first byte; those about the merchant also need a
 * second byte of 1 and then a kind. Only the state of the priest's bar is kept, while panel, price
 * and status go straight to the listeners.
 */
#include "session/merchants/offline_merchant.h"

namespace ZoMobile {

bool OfflineMerchantFamily::RequestSlavePriest(bool start, std::uint8_t healPercent, bool buff, bool ac,
                                               bool heal, bool torment) {
    return link_.MayPlay() && link_.Send(Varlock, VarlockSlavePriest, std::uint8_t(start ? 1 : 2),
                                         healPercent, buff, ac, heal, torment);
}

static SlaveMerchantData ReadPanel(ZoByteBuffer& in) {
    SlaveMerchantData data{in.ReadUInt32(), in.ReadUInt32()};
    auto read = [&](auto& ids, auto& counts) {
        // Each row takes 6 bytes, 4 for the id and 2 for the count. Rows that a short packet lacks
        // stay zero.
        for (std::size_t i = 0; i < ids.size() && in.Remaining() >= 6; ++i) {
            ids[i] = in.ReadUInt32();
            counts[i] = in.ReadUInt16();
        }
    };
    read(data.SoldId, data.SoldCount);
    read(data.BagId, data.BagCount);
    return data;
}

bool OfflineMerchantFamily::HandleSlaveVarlock(ZoByteBuffer& in) {
    // The kinds count on from 3, so NewStatus is 7.
    enum Kind { Panel = 3, Accept, Price, Expired, NewStatus };
    const std::uint8_t first = in.ReadUInt8(), second = in.ReadUInt8();
    if (first == VarlockSlavePriest) {
        priestBar_ = second == 1;
        return OnSlavePriestBar(priestBar_), true;
    }
    if (first != VarlockUserTools || second != 1) return false;
    switch (in.ReadUInt8()) {
        case Panel:
            // A known kind that is too short raises no event, yet counts as handled.
            if (in.Remaining() >= 8) OnSlaveMerchantPanel(ReadPanel(in));
            return true;
        case Accept:
            return OnSlaveMerchantAccept(), true;
        case Price:
            if (in.Remaining() >= 5) {
                const std::uint32_t total = in.ReadUInt32();
                OnSlaveMerchantPrice(total, in.ReadUInt8());
            }
            return true;
        case Expired:
            // Listeners hear of the inactive state at once, whether or not this request could be
            // sent.
            RequestSlaveMerchantOpen(false);
            return OnSlaveMerchantStatus(Inactive), true;
        case NewStatus:
            if (in.Remaining() >= 1) OnSlaveMerchantStatus(in.ReadUInt8());
            return true;
    }
    return false;
}

}  // namespace ZoMobile
