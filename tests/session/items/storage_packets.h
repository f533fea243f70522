#pragma once

#include <map>

#include "session/items/item_slot.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

/// The list of a storage with so many places, of which some are filled.
inline Bytes StoredItems(int places, std::map<int, ZoItemSlot> items = {}) {
    ByteWriter out;
    for (int place = 0; place < places; ++place) {
        const ZoItemSlot& item = items[place];
        out.Put(item.Id).Put(item.Duration).Put(item.Count).Put(item.Flag).Put(u32(0)).Put(item.Expiration);
    }
    return out.Release();
}

inline WirePacket VipOpened(bool keyAndPassword, std::map<int, ZoItemSlot> items = {}) {
    return Packet(0x8B, u8(1), u8(1), keyAndPassword, keyAndPassword, u32(keyAndPassword ? 1'800'000'000 : 0),
                  ByteSpan(Bytes(15)), ByteSpan(StoredItems(48, std::move(items))));
}

/// Many of its records read as ones with an extension of either width, and there are too few of them.
inline Bytes ForkingList() {
    Bytes list(3000);
    for (std::size_t at = 0; at < list.size(); ++at) list[at] = at % 6 == 1;
    return list;
}

}  // namespace ZoMobile
