#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "catalogs/items/item_rules.h"
#include "catalogs/items/item_table.h"

namespace ZoMobile {

/// The item table, from "ZoItemTooltipData". An item's id is that of its base and, in the last three digits,
/// the row of its variant. What the table lacks has an answer everywhere: no name, kind 0, not wearable.
class ZoItemTooltipCatalog {
public:
    using Basic = ItemBasic;
    using Extension = ItemExtension;
    using SetBonus = ItemSetBonus;

    struct Item {
        const Basic* basic = nullptr;  ///< none: the table lacks the item
        const Extension* extension = nullptr;
        explicit operator bool() const { return basic != nullptr; }
    };
    /// Rows stay where they are.
    static Item Find(std::uint32_t itemId);
    static const SetBonus* FindSet(std::uint32_t setId);

    // Names.
    /// As lists, chat and notices show it, with its upgrade level.
    static std::string DisplayName(std::uint32_t itemId);
    /// Nothing for a blank one.
    static std::optional<std::string> BasicNameOrNull(std::uint32_t itemId);
    /// That of the variant, where it has one that counts.
    static const std::string& NameOf(const Item& item);
    static bool UsableHeader(const Extension* extension);
    /// The variant belongs to one base item alone.
    static bool IsBaseRow(const Item& item);
    /// With the own character's name where "<selfname>" stands.
    static std::string SelfName(std::string_view text);
    static void SetSelfName(std::function<std::string()> name) { selfName = std::move(name); }

    // The item type tells how rare an item is: 0 to 12.
    static int ItemTypeOf(std::uint32_t itemId) { return EffectiveType(itemId, Find(itemId)); }
    static int EffectiveType(std::uint32_t itemId, const Item& item);
    /// Red in the lowest byte, then green, blue and opacity.
    static std::uint32_t ItemTypeColor(int itemType);
    static std::string_view GradeName(int itemType);

    // Kinds and classes.
    static std::string_view KindName(int kind);
    static std::string_view ClassName(int code);
    /// Whether a class comes from the one that the item is for. CanEquip knows more.
    static bool ClassFits(int itemClass, int playerClass);
    static int ClassGroupOf(int classId);
    static int KindOf(std::uint32_t itemId);
    static bool IsPetItem(std::uint32_t itemId);
    static bool IsTwoHanded(std::uint32_t itemId);
    static bool IsStackable(std::uint32_t itemId);
    static bool IsUpgradable(std::uint32_t itemId);
    static bool UpgradableKind(int kind);
    static int MaxDurabilityOf(std::uint32_t itemId);

    /// The number on a slot; empty for none.
    static std::string CountLabel(std::uint32_t itemId, int count);
    /// Some items show how much is left of them instead.
    static std::string CountLabel(std::uint32_t itemId, int count, int durability);

    /// At that place of the inventory; a refusal gives its reason.
    static bool CanEquip(std::uint32_t itemId, int destination, const ItemWearer& wearer,
                         std::string& reason);

    struct AttackTiming {
        int Delay = 100;  ///< in percent of the plain one
        int Range = 0;    ///< in tenths of a metre
    };
    static std::optional<AttackTiming> TryGetAttackTiming(std::uint32_t itemId);

    struct Upgrade {
        int Level = 0, ItemType = 0;
    };
    // What the table knows about upgrade levels; ask ZoItemUpgradeCatalog instead.
    static std::optional<int> TryGetHeaderPlus(std::uint32_t itemId);
    static std::optional<Upgrade> TryGetExplicitUpgrade(std::uint32_t itemId);

    /// One line about an item, for logs.
    static std::string Diag(std::uint32_t itemId);

    /// The next look-up reads the table again; a new run of the client starts so.
    static void Reset();

private:
    static inline std::function<std::string()> selfName;
};

}  // namespace ZoMobile
