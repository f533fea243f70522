/*
 * Keeps one shared rule set that is never null: Use(nullptr) puts default rules back. A reference
 * from Current may end with the next Use.
 */
#include "catalogs/item_rules.h"

namespace ZoMobile {

namespace {
std::shared_ptr<const ItemRules>& InUse() {
    static std::shared_ptr<const ItemRules> rules = std::make_shared<ItemRules>();
    return rules;
}
}  // namespace

const ItemRules& ItemRules::Current() { return *InUse(); }

void ItemRules::Use(std::shared_ptr<const ItemRules> rules) {
    InUse() = rules ? std::move(rules) : std::make_shared<ItemRules>();
}

}  // namespace ZoMobile
