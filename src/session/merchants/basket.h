#pragma once

#include <string>
#include <vector>

#include "catalogs/items/merchant_catalog.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

class ZoInventory;

/// Neither bound, sealed, rented nor running out.
inline bool MayChangeHands(const ZoItemSlot& item) {
    return item.Flag != 1 && item.Flag != 3 && item.Flag != 4 && !item.RentalMinutes && !item.Expiration;
}

/// What is to be bought from an NPC and what is to be sold to it. Refusals give their reason for the player.
class ZoMerchantBasket {
public:
    static constexpr int Capacity = 14, StackLimit = 9999, BuyCountLimit = 9998;
    struct Entry {
        ZoMerchantCatalog::Product Product{};
        std::uint16_t Count = 0;
        // Of sales and of planned lines: the place in the bag, and what lay there.
        std::uint8_t BagPosition = 0;
        ZoItemSlot Original{};

        std::uint32_t ItemId() const { return Product.ItemId; }
    };
    using Entries = std::vector<Entry>;

    const Entries& Buy() const { return buy_; }
    const Entries& Sell() const { return sell_; }
    const Entries& Of(bool selling) const { return selling ? sell_ : buy_; }
    /// -1 when that place of the bag is not for sale.
    int SellIndex(int position) const;

    void Clear(bool selling) { (selling ? sell_ : buy_).clear(); }
    void Clear() { *this = {}; }
    void Remove(bool selling, int index);
    bool AddBuy(const ZoMerchantCatalog::Product& product, std::uint16_t count, bool stackable,
                std::string& error);
    /// A count of 0 is the whole stack.
    bool AddSell(int position, const ZoItemSlot& item, std::string& error, std::uint16_t count = 0);
    /// Drops the sales whose items have changed; how many.
    int PruneSales(const ZoInventory& inventory);

    /// The lines of one request, each with a place of the bag to itself.
    bool TryPlan(bool selling, const ZoInventory& inventory, bool (*stackable)(std::uint32_t), Entries& lines,
                 std::string& error) const;

private:
    Entries buy_, sell_;
};

}  // namespace ZoMobile
