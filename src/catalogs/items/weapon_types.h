#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace ZoMobile {

/// Kinds of weapons as the tables number them.
enum WeaponKind : int {
    NoWeapon = 0,
    DaggerKind = 11,
    SwordKind = 21,
    TwoHandSwordKind = 22,
    AxeKind = 31,
    TwoHandAxeKind = 32,
    ClubKind = 41,
    TwoHandClubKind = 42,
    SpearKind = 51,
    PolearmKind = 52,
    ShieldKind = 60,
    BowKind = 70,
    CrossbowKind = 71,
    LongBowKind = 80,
    JavelinKind = 100,
    StaffKind = 110,
    JamadarKind = 140,
    MaceKind = 181
};

/// What kind of weapon an item is, and how heavy: decides how a character stands with it and strikes. From
/// "ZoWeaponTypes".
class ZoWeaponTypeCatalog {
public:
    struct WeaponInfo {
        std::string Type;  ///< as the table writes it; empty for what is no weapon
        int Kind = NoWeapon;
        int WeightTenths = 0;
    };

    static const WeaponInfo& Get(std::uint32_t itemId);
    /// Empty when the item has no row.
    static std::string_view TypeOf(std::uint32_t itemId);
    static int KindOf(std::uint32_t itemId) { return Get(itemId).Kind; }
    /// Daggers that are worn over the fists.
    static bool IsJamadar(std::uint32_t itemId);
    static int KindForType(std::string_view type);
    /// Those for one hand.
    static bool IsSwordOrAxe(int kind) { return kind == SwordKind || kind == AxeKind; }

    /// How a character with these hands stands: right hand at 6, left hand at 7. A preview takes no account
    /// of the weight.
    static std::string_view IdleFor(std::span<const std::uint32_t> equipment, bool preview);

    static void Reset();
};

}  // namespace ZoMobile
