/*
 * Holds the wearing rules in use behind one shared pointer, which Use replaces and Current reads.
 * UseTable puts in rules that pass the questions on to ZoItemTooltipCatalog.
 */
#include "catalogs/items/item_rules.h"

#include "catalogs/items/item_tooltip_catalog.h"

namespace ZoMobile {

namespace {

std::shared_ptr<const ItemRules>& InUse() {
    static std::shared_ptr<const ItemRules> rules = std::make_shared<ItemRules>();
    return rules;
}

struct TableRules final : ItemRules {
    bool IsTwoHanded(std::uint32_t item) const override { return ZoItemTooltipCatalog::IsTwoHanded(item); }
    bool CanEquip(std::uint32_t item, int slot, const ItemWearer& wearer,
                  std::string& reason) const override {
        return ZoItemTooltipCatalog::CanEquip(item, slot, wearer, reason);
    }
};

}  // namespace

// The pointer is never null, since Use replaces null with the plain rules. Fetch the reference
// anew after Use, which may end the old rules.
const ItemRules& ItemRules::Current() { return *InUse(); }

void ItemRules::Use(std::shared_ptr<const ItemRules> rules) {
    InUse() = rules ? std::move(rules) : std::make_shared<ItemRules>();
}

void ItemRules::UseTable() { Use(std::make_shared<TableRules>()); }

}  // namespace ZoMobile
