#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace ZoMobile {

/// What counts when a character wants to wear something.
struct ItemWearer {
    std::uint16_t ClassId = 0;
    std::uint8_t Level = 0;
    std::uint8_t Strength = 0, Stamina = 0, Dexterity = 0, Intelligence = 0, MagicAttack = 0;
};

/// What the item table says about wearing. Until a table is in use, everything can be worn anywhere and
/// nothing takes both hands; the server has the last word anyway.
class ItemRules {
public:
    virtual ~ItemRules() = default;

    virtual bool IsTwoHanded(std::uint32_t) const { return false; }
    /// For that inventory slot; a refusal gives its reason for the player.
    virtual bool CanEquip(std::uint32_t, int, const ItemWearer&, std::string&) const { return true; }

    static const ItemRules& Current();
    /// None goes back to the rules without a table.
    static void Use(std::shared_ptr<const ItemRules> rules);
    /// Those of the item table; the client starts so.
    static void UseTable();
};

}  // namespace ZoMobile
