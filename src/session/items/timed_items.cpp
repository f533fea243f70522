/*
 * Asks for the list of expiring items and replaces the stored one when it arrives.
 */
#include "session/items/timed_items.h"

#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

void TimedItemsFamily::RequestTempItems() {
    constexpr std::uint8_t VarlockTempItems = 0xB8;
    if (!link_.MayPlay())
        requested_ = false;
    else if (!requested_ && link_.Session().Self().HasSelfInfo())
        requested_ = link_.Send(Varlock, VarlockTempItems);
}

void TimedItemsFamily::HandleTempItemsVarlock(ZoByteBuffer& in) {
    constexpr int EntrySize = 10;
    ReadMessage("ZOMOBILE_TEMPITEMS: paket okunamadı", [&] {
        in.Skip(1);
        items_.clear();
        for (int count = in.ReadUInt8(); count > 0 && in.Remaining() >= EntrySize; --count) {
            // Braces make the reads run from left to right, in the order of the packet; 1 + 4 + 1
            // + 4 bytes are one entry.
            const TempItem item{in.ReadUInt8(), in.ReadUInt32(), in.ReadUInt8(), in.ReadUInt32()};
            if (item.ItemId != 0) items_.push_back(item);
        }
        OnTempItems();
    });
}

}  // namespace ZoMobile
