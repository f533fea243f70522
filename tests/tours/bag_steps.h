#pragma once

#include <string>

#include "base/errors.h"
#include "core/client_instance.h"
#include "session/items/inventory.h"
#include "tests/driver/visit.h"
#include "ui/information/information_box.h"

namespace ZoMobile::Driver {

/// The name of the element that shows the first such item of the bag, in a window whose slots begin so.
inline std::string BagSlotOf(const ZoInventory& bag, std::uint32_t itemId,
                             const std::string& slots = "Slot_Bag_") {
    for (int position = 0; position < ZoInventory::HaveMax; ++position)
        if (bag.BagSlot(position).Id == itemId) return slots + std::to_string(position);
    throw DataError("the bag lacks " + std::to_string(itemId));
}

inline Routine AwaitNotice(std::string text) {
    co_await Await(text, [&] {
        const auto& lines = ZoClientInstance<ZoInformationBox>::Current()->Lines(InfoChannel::Notice);
        return std::ranges::any_of(lines, [&](const auto& line) { return line.text.starts_with(text); });
    });
}

}  // namespace ZoMobile::Driver
