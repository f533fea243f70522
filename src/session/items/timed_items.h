#pragma once

#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct TempItem {
    std::uint8_t Place = 0;  ///< the storage that it lies in
    std::uint32_t ItemId = 0;
    std::uint8_t Pos = 0;
    std::uint32_t Expiration = 0;
    friend bool operator==(const TempItem&, const TempItem&) = default;
};

/// The character's items that will expire.
class TimedItemsFamily {
public:
    explicit TimedItemsFamily(SessionLink& link) : link_(link) {}

    const std::vector<TempItem>& TempItems() const { return items_; }
    /// May be called in every frame: it asks once for each stay in the world.
    void RequestTempItems();

    void HandleTempItemsVarlock(ZoByteBuffer& in);

    Event<> OnTempItems;

private:
    SessionLink& link_;
    std::vector<TempItem> items_;
    bool requested_ = false;
};

}  // namespace ZoMobile
