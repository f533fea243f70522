/*
 * Tells the kind and weight of a weapon and picks the idle animation that fits what a character
 * holds. Weapon rows are keyed by base id, so all look-ups go through Get, which clears the last
 * three digits of the item id. IdleFor reads both hands and tries a fixed series of cases, in
 * which the right hand mostly goes before the left. The order of these cases matters, because
 * several of them can fit the same pair of hands.
 */
#include "catalogs/items/weapon_types.h"

#include <unordered_map>

#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"

namespace ZoMobile {

namespace {

using Table = std::unordered_map<std::uint32_t, ZoWeaponTypeCatalog::WeaponInfo>;

constexpr std::string_view JamadarType = "type140";
// From these weights on, in tenths, a weapon is held as a heavy one.
constexpr int HeavyBlade = 50, HeavyClub = 80;

Table LoadTable() {
    Table table;
    const auto rows = ReadTable("ZoWeaponTypes");
    if (!rows) return table;
    for (const TableRow& row : *rows) {
        auto id = row.TryNumber<std::uint32_t>(0);
        // Lines without a numeric id are skipped, as are those that lack a type.
        if (!id || row.Size() < 2) continue;
        ZoWeaponTypeCatalog::WeaponInfo info{std::string(row.Text(1))};
        info.Kind = row.TryNumber<int>(3).value_or(0);
        // A kind of 0, or one that cannot be read, is derived from the type text instead; the
        // weight falls back to 0, which counts as light.
        if (!info.Kind) info.Kind = ZoWeaponTypeCatalog::KindForType(info.Type);
        info.WeightTenths = row.TryNumber<int>(4).value_or(0);
        table[*id] = std::move(info);
    }
    return table;
}

LazyTable<Table> loaded{LoadTable};

/// Empty for what is no weapon of the main hand.
std::string_view IdleWith(int kind, int weight) {
    switch (kind) {
        case DaggerKind:
            return "breath_Dagger";
        case SwordKind:
            // The limit itself is already heavy: 49 tenths gives "breath_sword0" and 50 gives
            // "breath_sword1".
            return weight < HeavyBlade ? "breath_sword0" : "breath_sword1";
        case AxeKind:
            return weight < HeavyBlade ? "breath_Axe0" : "breath_Axe1";
        case ClubKind:
        case MaceKind:
            return weight < HeavyClub ? "breath_blunt0" : "breath_blunt1";
        case SpearKind:
            return "breath_Spear0";
        case PolearmKind:
            return "breath_Polearm0";
        case CrossbowKind:
            return "breath_CrossBow0";
        default:
            return "";
    }
}

// These stances are asked for the right hand alone. IdleFor tests for bows in the left hand
// itself, while a staff or javelin there ends in the plain stance.
std::string_view IdleOfRightHandOnly(int kind) {
    switch (kind) {
        case TwoHandSwordKind:
            return "breath_TwoHand0";
        case TwoHandAxeKind:
        case TwoHandClubKind:
            return "breath_Twoblunt0";
        case BowKind:
        case LongBowKind:
            return "breath_Bow0";
        case JavelinKind:
            return "breath_javelin0";
        case StaffKind:
            return "breath";
        default:
            return "";
    }
}

}  // namespace

const ZoWeaponTypeCatalog::WeaponInfo& ZoWeaponTypeCatalog::Get(std::uint32_t itemId) {
    static const WeaponInfo none;
    if (!itemId) return none;
    // Item 111311041 is looked up as 111311000.
    auto found = loaded->find(itemId / 1000 * 1000);
    return found == loaded->end() ? none : found->second;
}

std::string_view ZoWeaponTypeCatalog::TypeOf(std::uint32_t itemId) {
    // Jamadars are reported as daggers here, although Get keeps the type as the table writes it.
    // Other results view the string inside the table and last only as long as that.
    return IsJamadar(itemId) ? "dagger" : std::string_view(Get(itemId).Type);
}

bool ZoWeaponTypeCatalog::IsJamadar(std::uint32_t itemId) { return Get(itemId).Type == JamadarType; }

int ZoWeaponTypeCatalog::KindForType(std::string_view type) {
    // A jamadar row without a kind of its own gets the dagger kind from this map, while a row that
    // states 140 keeps 140.
    static const std::unordered_map<std::string_view, int> kinds = {
        {"dagger", DaggerKind},     {JamadarType, DaggerKind},
        {"sword", SwordKind},       {"twoHandSword", TwoHandSwordKind},
        {"axe", AxeKind},           {"twoHandAxe", TwoHandAxeKind},
        {"club", ClubKind},         {"twoHandClub", TwoHandClubKind},
        {"spear", SpearKind},       {"polearm", PolearmKind},
        {"shield", ShieldKind},     {"bow", BowKind},
        {"crossbow", CrossbowKind}, {"longbow", LongBowKind},
        {"javelin", JavelinKind},   {"staff", StaffKind},
        {"type181", MaceKind}};
    auto found = kinds.find(type);
    return found == kinds.end() ? NoWeapon : found->second;
}

std::string_view ZoWeaponTypeCatalog::IdleFor(std::span<const std::uint32_t> equipment, bool preview) {
    constexpr std::string_view plain = "breath";
    // Places 6 and 7 are read below, so at least eight entries are needed.
    if (equipment.size() < 8) return plain;
    auto hand = [&](int entry) {
        const WeaponInfo& info = Get(equipment[std::size_t(entry)]);
        // Both ways of numbering a jamadar are brought together as a dagger. A preview weighs
        // everything as 0 and so gets the light stances.
        return std::pair(info.Kind == JamadarKind ? int(DaggerKind) : info.Kind,
                         preview ? 0 : info.WeightTenths);
    };
    const auto [right, rightWeight] = hand(6);
    const auto [left, leftWeight] = hand(7);
    // This must come before the single-hand cases, since the right hand alone would already match
    // there. Only its weight decides between the two stances.
    if (IsSwordOrAxe(right) && IsSwordOrAxe(left))
        return rightWeight < HeavyBlade ? "breath_dual0" : "breath_dual1";
    if (auto idle = IdleWith(right, rightWeight); !idle.empty()) return idle;
    if (auto idle = IdleOfRightHandOnly(right); !idle.empty()) return idle;
    if (left == BowKind || left == LongBowKind) return "breath_Bow0";
    // Here the right hand holds a known kind without a stance, such as a shield. Past this line it
    // is empty or holds an item without a row.
    if (right) return plain;
    if (left == ShieldKind) return "breath_Bash0";
    // A single weapon in the left hand uses the same stances as in the right.
    auto idle = IdleWith(left, leftWeight);
    return idle.empty() ? plain : idle;
}

void ZoWeaponTypeCatalog::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
