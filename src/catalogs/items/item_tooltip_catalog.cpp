/*
 * Answers questions about an item id: its name, type, upgrade level, stack count, who can wear it
 * and how fast it strikes. Find splits the id into a base row and a variant row of one lazily read
 * table, and the other methods combine the two, with a default where either is missing. Load turns
 * a read error into an empty table. An Item points into that table, so it should not be kept
 * across Reset.
 */
#include "catalogs/items/item_tooltip_catalog.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/equipment_slots.h"
#include "catalogs/items/item_upgrades.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using Basic = ItemBasic;
using Extension = ItemExtension;

// Tables of items whose upgrades were turned back.
constexpr int ReverseTable = 11, UniqueReverseTable = 12;
constexpr int UniqueType = 4;
constexpr int PremiumKind = 255, PetKind = 151;

ItemTable Load() {
    auto file = ZoContentResources::Load<DataAsset>("ZoItemTooltipData");
    if (!file) {
        Log::Warn("ZO item tooltip: tablo kaynağı yok");
        return {};
    }
    try {
        ItemTable table = ReadItemTable(file->Data());
        // The upper 32 bits of a key hold the base, so this counts only the shared rows and leaves
        // out those stored for one base.
        auto shared = std::count_if(table.extensions.begin(), table.extensions.end(),
                                    [](const auto& entry) { return entry.first >> 32 == 0; });
        Log::Info("ZO item tooltip: {} temel, {} eklenti, {} set satırı hazır", table.basics.size(), shared,
                  table.sets.size());
        return table;
    } catch (const std::exception& error) {
        Log::Error("ZO item tooltip veri hatası: {}", error.what());
        return {};
    }
}

LazyTable<ItemTable> loaded{Load};

const ItemTable& Table() { return *loaded; }

// Gives a pointer into the map, not a copy, or null when the key is missing.
template <class Map, class Key>
auto Lookup(const Map& map, const Key& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

// Tables 11 and 12 set the type by themselves: a row of table 11 with attribute 1 is of type 11.
int TypeOf(const Extension& row) {
    return row.Table == ReverseTable || row.Table == UniqueReverseTable ? row.Table : row.Attribute;
}

/// Names that were never translated are no use to the player.
bool HasHangul(std::string_view text) {
    for (char32_t c : ToCodePoints(text))
        if ((c >= 0x1100 && c <= 0x11FF) || (c >= 0x3130 && c <= 0x318F) || (c >= 0xAC00 && c <= 0xD7A3))
            return true;
    return false;
}

}  // namespace

ZoItemTooltipCatalog::Item ZoItemTooltipCatalog::Find(std::uint32_t itemId) {
    const ItemTable& table = Table();
    const Basic* basic = Lookup(table.basics, itemId / 1000 * 1000);
    // Some bases span ten thousand ids. If 123456000 is missing, item 123456005 falls back to base
    // 123450000, still with variant row 5.
    if (!basic) basic = Lookup(table.basics, itemId / 10000 * 10000);
    if (!basic) return {};
    auto row = [&](std::uint32_t base) {
        return Lookup(table.extensions,
                      ItemTable::ExtensionKey(base, basic->ExtTable, static_cast<int>(itemId % 1000)));
    };
    const Extension* extension = row(basic->Id);
    // The row made for this base goes before the one that all users of the extension table share.
    // If neither exists, the item still has its base.
    return {basic, extension ? extension : row(0)};
}

const ItemSetBonus* ZoItemTooltipCatalog::FindSet(std::uint32_t setId) { return Lookup(Table().sets, setId); }

void ZoItemTooltipCatalog::Reset() { loaded.Reset(); }

// ---- Names

bool ZoItemTooltipCatalog::IsBaseRow(const Item& item) {
    const Extension* row = item.extension;
    // Comparing the bases matters for rows below 1000: Keep also shares those under base 0, where
    // items of other bases find them without being their owner.
    return row && (row->Id > 999 || (item.basic && row->Base != 0 && row->Base == item.basic->Id));
}

bool ZoItemTooltipCatalog::UsableHeader(const Extension* extension) {
    return extension && !IsBlank(extension->Header) && !HasHangul(extension->Header);
}

// The item must have been found, as the last line reads its base without a check. The result
// refers into the table.
const std::string& ZoItemTooltipCatalog::NameOf(const Item& item) {
    const Extension* row = item.extension;
    if (IsBaseRow(item) && UsableHeader(row)) return row->Header;
    // A shared variant lends its header only when its attribute is 4 or 12; otherwise the base's
    // name is used. Here the header only has to be not blank.
    if (row && (row->Attribute == UniqueType || row->Attribute == UniqueReverseTable) &&
        !IsBlank(row->Header))
        return row->Header;
    return item.basic->Name;
}

std::string ZoItemTooltipCatalog::SelfName(std::string_view text) {
    constexpr std::string_view placeholder = "<selfname>";
    if (text.find(placeholder) == text.npos) return std::string(text);
    // Without a name source, the placeholder is simply removed.
    return Replaced(std::string(text), placeholder, selfName ? selfName() : "");
}

std::string ZoItemTooltipCatalog::DisplayName(std::uint32_t itemId) {
    Item item = itemId ? Find(itemId) : Item();
    // Items that are missing or nameless in this table, and id 0, get their name from
    // EquipmentNameCatalog.
    if (!item || IsBlank(item.basic->Name)) return EquipmentNameCatalog::NameOf(itemId);
    // The level is added last, to the finished name, and worked out from the whole id.
    return ZoItemUpgradeCatalog::AddPlus(SelfName(NameOf(item)), itemId);
}

std::optional<std::string> ZoItemTooltipCatalog::BasicNameOrNull(std::uint32_t itemId) {
    Item item = itemId ? Find(itemId) : Item();
    if (!item || IsBlank(item.basic->Name)) return std::nullopt;
    return SelfName(item.basic->Name);
}

// ---- Upgrades

int ZoItemTooltipCatalog::EffectiveType(std::uint32_t itemId, const Item& item) {
    // Three sources are asked in turn: the variant, the base's grade and the upgrade level. A
    // variant of type 0 says nothing and lets the next one answer.
    if (item.extension)
        if (int type = TypeOf(*item.extension)) return type;
    if (item && item.basic->Grade >= 1 && item.basic->Grade <= 3) return item.basic->Grade;
    constexpr int upgraded = 5;
    int plus = ZoItemUpgradeCatalog::PlusOf(itemId);
    // Level 11 and above gives type 11, 1 to 10 gives 5, and below 1 gives 0.
    return plus > 10 ? ReverseTable : plus < 1 ? 0 : upgraded;
}

std::optional<int> ZoItemTooltipCatalog::TryGetHeaderPlus(std::uint32_t itemId) {
    Item item = Find(itemId);
    if (!item.extension) return std::nullopt;
    if (int level = ZoItemUpgradeCatalog::PlusFromName(item.extension->Header)) return level;
    // A row made for this base and showing no level is a definite 0. A shared row without one
    // leaves the question open, which the empty result tells the caller.
    return IsBaseRow(item) ? std::optional(0) : std::nullopt;
}

std::optional<ZoItemTooltipCatalog::Upgrade> ZoItemTooltipCatalog::TryGetExplicitUpgrade(
    std::uint32_t itemId) {
    Item item = Find(itemId);
    if (!item) return std::nullopt;
    Upgrade upgrade;
    // The level comes from the first source that has one: the variant's header, the variant's row
    // number, then the base's name.
    if (const Extension* row = item.extension) {
        upgrade.ItemType = TypeOf(*row);
        upgrade.Level = ZoItemUpgradeCatalog::PlusFromName(row->Header);
        // Row numbers stand for levels only in shared rows of upgradable kinds; the row of a
        // single base is numbered without regard to its level.
        if (!upgrade.Level && row->Id != 0 && !IsBaseRow(item) && UpgradableKind(item.basic->Kind)) {
            // Reverse tables count in runs of 30: row 30 is level 30, row 31 is level 1 and row 45
            // is level 15. Other tables count in tens, so row 23 is level 3; row 20 is level 10
            // only for the attributes listed, and otherwise has no level yet.
            constexpr int stepsOfReverse = 30, steps = 10;
            if (upgrade.ItemType == ReverseTable || upgrade.ItemType == UniqueReverseTable)
                upgrade.Level = (row->Id - 1) % stepsOfReverse + 1;
            else if (int step = row->Id % steps)
                upgrade.Level = step;
            else if (int type = row->Attribute; type == 1 || type == 2 || type == 5 || type == 6)
                upgrade.Level = steps;
        }
    }
    if (!upgrade.Level && UpgradableKind(item.basic->Kind))
        upgrade.Level = ZoItemUpgradeCatalog::PlusFromName(item.basic->Name);
    // Level 0 gives nothing at all, even if a type was found. Without a variant the type stays 0.
    return upgrade.Level > 0 ? std::optional(upgrade) : std::nullopt;
}

// ---- Kinds

int ZoItemTooltipCatalog::KindOf(std::uint32_t itemId) {
    Item item = Find(itemId);
    return item ? item.basic->Kind : 0;
}
// Kinds 101 and 152 share the label "Familiar" but do not count here.
bool ZoItemTooltipCatalog::IsPetItem(std::uint32_t itemId) { return KindOf(itemId) == PetKind; }
bool ZoItemTooltipCatalog::IsTwoHanded(std::uint32_t itemId) {
    Item item = Find(itemId);
    // The place where the item is worn decides, not its kind, so a "Two-handed" label has no
    // effect here.
    return item && (item.basic->Slot == 3 || item.basic->Slot == 4);
}
bool ZoItemTooltipCatalog::IsStackable(std::uint32_t itemId) {
    Item item = Find(itemId);
    return item && item.basic->Countable != 0;
}
// An item that the table lacks has kind 0, which is not among the upgradable ones.
bool ZoItemTooltipCatalog::IsUpgradable(std::uint32_t itemId) { return UpgradableKind(KindOf(itemId)); }
int ZoItemTooltipCatalog::MaxDurabilityOf(std::uint32_t itemId) {
    Item item = Find(itemId);
    return item ? item.basic->MaxDurability : 0;
}

std::string ZoItemTooltipCatalog::CountLabel(std::uint32_t itemId, int count) {
    // A single item shows "1" only if it stacks; a count above 1 is shown for others too.
    if (itemId == 0 || count < 1 || (count == 1 && !IsStackable(itemId))) return "";
    return std::to_string(count);
}

std::string ZoItemTooltipCatalog::CountLabel(std::uint32_t itemId, int count, int durability) {
    Item item = Find(itemId);
    // Items of kind 255 that do not stack show their durability, and nothing once it falls below
    // 1.
    if (item && item.basic->Kind == PremiumKind && item.basic->Countable == 0)
        return durability < 1 ? "" : std::to_string(durability);
    return CountLabel(itemId, count);
}

// ---- Wearing and fighting

bool ZoItemTooltipCatalog::CanEquip(std::uint32_t itemId, int destination, const ItemWearer& wearer,
                                    std::string& reason) {
    // Cleared first, so that a reason from an earlier call does not remain beside a yes. The
    // checks below stop at the first refusal, so their order decides which reason the player
    // reads.
    reason.clear();
    auto refuse = [&](const char* why) {
        reason = why;
        return false;
    };
    Item item = Find(itemId);
    if (!item) return refuse("Eşyanın ekipman verisi bulunamadı");
    const Basic& basic = *item.basic;
    // What the variant asks for is added to the base's demand: level 60 with a need of 10 asks for
    // 70. The sum is an int, so it does not wrap at 255, and a negative need lowers the demand.
    auto more = [&](std::size_t need) { return item.extension ? item.extension->Need[need] : 0; };
    if (!EquipmentSlotResolver::IsInventorySlotCompatible(basic.Slot, destination))
        return refuse("Bu eşya bu yuvaya takılamaz");
    if (!EquipmentSlotResolver::MatchesRequiredClass(basic.RequiredClass, wearer.ClassId))
        return refuse("Eşya sınıfına uygun değil");
    // A highest level of 0 means no upper limit. With 35, level 35 still passes and 36 does not.
    if (wearer.Level < basic.RequiredLevel + more(0) ||
        (basic.HighestLevel != 0 && basic.HighestLevel < wearer.Level))
        return refuse("Eşyanın seviye şartı sağlanmıyor");
    // The order must match RequiredStats and the needs from index 3 on; stamina is compared with
    // the value called health there.
    const std::uint8_t stats[] = {wearer.Strength, wearer.Stamina, wearer.Dexterity, wearer.Intelligence,
                                  wearer.MagicAttack};
    for (std::size_t i = 0; i < std::size(stats); ++i)
        if (stats[i] < basic.RequiredStats[i] + more(3 + i)) return refuse("Eşyanın stat şartı sağlanmıyor");
    return true;
}

std::optional<ZoItemTooltipCatalog::AttackTiming> ZoItemTooltipCatalog::TryGetAttackTiming(
    std::uint32_t itemId) {
    Item item = Find(itemId);
    if (!item) return std::nullopt;
    constexpr int plain = 100, longest = 32767;
    // The variant scales the base's delay: 90 percent of 120 gives 108. A percentage below 1
    // counts as 100.
    double percent =
        item.extension && item.extension->Combat[1] >= 1 ? double(item.extension->Combat[1]) : plain;
    int delay = std::min(RoundToInt(percent * item.basic->AttackDelay / 100), longest);
    // The delay never falls below 100, so a base delay of 80 without a variant gives 100; a
    // negative range becomes 0.
    return AttackTiming{std::max(delay, plain), std::max<int>(item.basic->Range, 0)};
}

std::string ZoItemTooltipCatalog::Diag(std::uint32_t itemId) {
    if (!itemId) return "bos";
    Item item = Find(itemId);
    if (!item) return fmt::format("{} Item_Org YOK (temel {})", itemId, itemId / 1000 * 1000);
    const Basic& basic = *item.basic;
    // Assumes that the variant is missing and names the table and row that were looked for; a
    // variant found below replaces the text.
    std::string variant = fmt::format("Item_Ext YOK (tablo {} satir {})", basic.ExtTable, itemId % 1000);
    if (const Extension* row = item.extension)
        variant =
            fmt::format("Item_Ext {}/{}{} nitelik {} '{}'", row->Table, row->Id,
                        row->Base ? fmt::format(" temel {}", row->Base) : "", row->Attribute, row->Header);
    // The type printed is the effective one, so it can differ from the attribute shown before it.
    return fmt::format("{} '{}' kind {} slot {} sinif {} | {} | tur {} yukseltilebilir {} +{}", itemId,
                       basic.Name, basic.Kind, basic.Slot, basic.RequiredClass, variant,
                       EffectiveType(itemId, item), TrueOrFalse(UpgradableKind(basic.Kind)),
                       ZoItemUpgradeCatalog::PlusOf(itemId));
}

}  // namespace ZoMobile
