/*
 * Collects what the player wants to buy from or sell to a merchant and turns it into lines tied to
 * bag positions. Buying and selling have separate lists with the same capacity. Sales keep a copy
 * of the bag slot as it was when added, and PruneSales and TryPlan compare it with the bag to
 * notice changes. TryPlan changes neither the basket nor the bag; it only works out where bought
 * items would go.
 */
#include "session/merchants/basket.h"

#include <algorithm>
#include <bitset>

#include "session/items/inventory.h"
#include "session/merchants/refusal.h"

namespace ZoMobile {

int ZoMerchantBasket::SellIndex(int position) const {
    const auto found = std::ranges::find(sell_, position, &Entry::BagPosition);
    return found == sell_.end() ? -1 : int(found - sell_.begin());
}

// An index outside the list is ignored, so the -1 of SellIndex does no harm here.
void ZoMerchantBasket::Remove(bool selling, int index) {
    Entries& entries = selling ? sell_ : buy_;
    if (index >= 0 && index < std::ssize(entries)) entries.erase(entries.begin() + index);
}

// A stackable product that is already in the basket grows its entry and needs no free place.
// Others take one entry for each piece.
bool ZoMerchantBasket::AddBuy(const ZoMerchantCatalog::Product& product, std::uint16_t count, bool stackable,
                              std::string& error) {
    const int most = stackable ? BuyCountLimit : 1;
    if (count == 0 || count > most || product.ItemId == 0)
        return Refuse(error, "Geçerli adet: 1–" + std::to_string(most));
    if (auto same = std::ranges::find(buy_, product.ItemId, &Entry::ItemId);
        stackable && same != buy_.end()) {
        // The sum is made as int, so two 16-bit counts cannot wrap around before the comparison.
        if (same->Count + count > most) return Refuse(error, "Bir yığında en fazla 9998 adet alınabilir");
        same->Count += count;
        return true;
    }
    if (buy_.size() >= Capacity) return Refuse(error, "Alış sepetindeki 14 slot dolu");
    buy_.push_back({product, count});
    return true;
}

// A count of 0 means the whole stack, and a larger count than the slot holds is cut down: asking
// for 50 of 20 sells 20.
bool ZoMerchantBasket::AddSell(int position, const ZoItemSlot& item, std::string& error,
                               std::uint16_t count) {
    if (position < 0 || position >= ZoInventory::HaveMax || item.IsEmpty() || item.Count == 0)
        return Refuse(error, "Çantada eşya yok");
    if (!MayChangeHands(item)) return Refuse(error, "Kiralık, mühürlü veya süreli eşya satılamaz");
    // A position that is already in the basket counts as done, and its entry keeps the count it
    // had.
    if (SellIndex(position) >= 0) return true;
    if (sell_.size() >= Capacity) return Refuse(error, "Satış sepetindeki 14 slot dolu");
    sell_.push_back({{.ItemId = item.Id},
                     count ? std::min(count, item.Count) : item.Count,
                     std::uint8_t(position),
                     item});
    return true;
}

int ZoMerchantBasket::PruneSales(const ZoInventory& inventory) {
    return int(std::erase_if(
        sell_, [&](const Entry& sale) { return inventory.BagSlot(sale.BagPosition) != sale.Original; }));
}

// Refusals leave lines empty, since a purchase is planned in a list of its own and handed over
// only when everything fits.
bool ZoMerchantBasket::TryPlan(bool selling, const ZoInventory& inventory, bool (*stackable)(std::uint32_t),
                               Entries& lines, std::string& error) const {
    lines.clear();
    error.clear();
    if (Of(selling).empty()) return Refuse(error, "Önce sepete eşya ekle");
    if (selling) {
        for (const Entry& sale : sell_)
            if (inventory.BagSlot(sale.BagPosition) != sale.Original)
                return Refuse(error, "Çantadaki eşya değişti; satış sepetini yenile");
        lines = sell_;
        return true;
    }
    Entries plan;
    // Shared by all entries, so that no two lines claim the same bag position, even if the first
    // leaves room there.
    std::bitset<ZoInventory::HaveMax> used;
    for (const Entry& entry : buy_) {
        const bool stacks = stackable(entry.ItemId());
        int remaining = entry.Count;
        // Walks the bag from the front and gives each fitting slot as much as it can hold. The
        // position is a byte, so the loop relies on HaveMax being at most 255.
        auto fill = [&](auto fits) {
            for (std::uint8_t position = 0; position < ZoInventory::HaveMax && remaining > 0; ++position) {
                const ZoItemSlot& slot = inventory.BagSlot(position);
                if (used[position] || slot.Count >= StackLimit || !fits(slot)) continue;
                // Suppose 25 pieces are bought and a matching stack is 10 short of StackLimit: it
                // takes 10, and the first empty slot takes the other 15. Items that do not stack
                // take one slot for each piece.
                const int count = std::min(remaining, stacks ? StackLimit - slot.Count : 1);
                plan.push_back({entry.Product, std::uint16_t(count), position, slot});
                used[position] = true;
                remaining -= count;
            }
        };
        // Existing stacks are filled first, which saves empty slots for the entries that follow.
        if (stacks)
            fill([&](const ZoItemSlot& slot) {
                return slot.Id == entry.ItemId() && slot.Flag == 0 && MayChangeHands(slot);
            });
        fill([](const ZoItemSlot& slot) { return slot.IsEmpty(); });
        if (remaining > 0) return Refuse(error, "Çantada tüm sepet için yer yok");
    }
    lines = std::move(plan);
    return true;
}

}  // namespace ZoMobile
