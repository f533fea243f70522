#pragma once

#include <set>

#include "catalogs/items/item_rules.h"

namespace ZoMobile {

/// For its life time some items take both hands, and some can be worn by nobody.
struct ItemRulesForTests {
    ItemRulesForTests() { ItemRules::Use(std::make_shared<Rules>(*this)); }
    ~ItemRulesForTests() { ItemRules::Use(nullptr); }
    ItemRulesForTests(const ItemRulesForTests&) = delete;

    std::set<std::uint32_t> twoHanded, notForUs;

private:
    struct Rules : ItemRules {
        explicit Rules(const ItemRulesForTests& test) : test(test) {}
        bool IsTwoHanded(std::uint32_t item) const override { return test.twoHanded.contains(item); }
        bool CanEquip(std::uint32_t item, int, const ItemWearer&, std::string&) const override {
            return !test.notForUs.contains(item);
        }
        const ItemRulesForTests& test;
    };
};

}  // namespace ZoMobile
