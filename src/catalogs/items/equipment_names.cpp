/*
 * Gives items their names from a JSON table that is loaded on first use, and searches that table
 * by text or by family. Single look-ups go through a map of positions, while searches walk the
 * entries in file order. A name missing here is sought in the item tooltip table, and as a last
 * resort the id itself is shown.
 */
#include "catalogs/items/equipment_names.h"

#include <algorithm>
#include <unordered_map>

#include "base/letters.h"
#include "base/log.h"
#include "base/record.h"
#include "base/text.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/item_upgrades.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

struct Entry {
    std::uint32_t id = 0;
    std::string name;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("name", name);
    }
};
struct Data {
    // Optional, so that an entry may be absent from the list; Load passes over those.
    std::vector<std::optional<Entry>> items;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("items", items);
    }
};

struct Names {
    std::vector<Entry> inOrder;
    // Positions in inOrder, not pointers, since the vector moves its entries as it grows.
    std::unordered_map<std::uint32_t, std::size_t> places;

    const std::string* Find(std::uint32_t id) const {
        auto found = places.find(id);
        return found == places.end() ? nullptr : &inOrder[found->second].name;
    }
};

Names Load() {
    Names names;
    auto file = ZoContentResources::Load<DataAsset>("EquipmentNames");
    if (!file) {
        Log::Warn("ZOMOBILE_EQUIPMENT: EquipmentNames.json bulunamadi");
        return names;
    }
    try {
        for (auto& entry : ReadJson<Data>(file->Text()).items) {
            if (!entry || !entry->id || entry->name.empty()) continue;
            // An id that comes twice keeps its first place but takes the later name. Its position
            // is the size before the entry is added, so try_emplace must come before push_back.
            auto [place, isNew] = names.places.try_emplace(entry->id, names.inOrder.size());
            if (isNew)
                names.inOrder.push_back(std::move(*entry));
            else
                names.inOrder[place->second].name = std::move(entry->name);
        }
    } catch (const JsonError& error) {
        Log::Error("ZOMOBILE_EQUIPMENT: {}", error.what());
        // After an error no names are used at all, and look-ups fall back to the tooltip table.
        return {};
    }
    Log::Info("ZOMOBILE_EQUIPMENT: {} esya adi yuklendi", names.inOrder.size());
    return names;
}

LazyTable<Names> loaded{Load};

const Names& Table() { return *loaded; }

}  // namespace

std::string EquipmentNameCatalog::NameOf(std::uint32_t itemId) {
    return itemId ? ZoItemUpgradeCatalog::AddPlus(RawNameOf(itemId), itemId) : "-";
}

std::string EquipmentNameCatalog::RawNameOf(std::uint32_t itemId) {
    if (!itemId) return "-";
    // Tries the item itself, then its thousand, then its ten thousand: 123456, 123000, 120000.
    // Small ids round to 0, which Load never stores, so they cannot match by accident.
    for (std::uint32_t family : {1u, 1000u, 10000u})
        if (auto* name = Table().Find(itemId / family * family)) return *name;
    return ZoItemTooltipCatalog::BasicNameOrNull(itemId).value_or("#" + std::to_string(itemId));
}

std::vector<std::pair<std::uint32_t, std::string>> EquipmentNameCatalog::Search(std::string_view text,
                                                                                int limit) {
    std::vector<std::pair<std::uint32_t, std::string>> found;
    if (text.empty()) return found;
    for (const Entry& entry : Table().inOrder) {
        if (!ContainsPlainly(entry.name, text)) continue;
        found.emplace_back(entry.id, entry.name);
        if (int(found.size()) >= limit) break;
    }
    return found;
}

std::vector<std::uint32_t> EquipmentNameCatalog::Variants(std::uint32_t itemId) {
    std::vector<std::uint32_t> found;
    // Items sharing all but the last three digits are variants: 123001 and 123456 belong together.
    // The file need not be in order of ids, hence the sort.
    for (const Entry& entry : Table().inOrder)
        if (entry.id / 1000 == itemId / 1000) found.push_back(entry.id);
    std::sort(found.begin(), found.end());
    return found;
}

void EquipmentNameCatalog::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
