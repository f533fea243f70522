#pragma once

#include <array>
#include <cstdint>

namespace ZoMobile {

/// The choices of somebody who makes a new character, and the rules that they follow. Choices that are not
/// allowed return false and change nothing. Each change of race or class starts with fresh stats, and throws
/// DataError when the starting stats of that pair are missing.
class ZoCharacterCreationState {
public:
    /// Strength, stamina, dexterity, intelligence, magic power.
    using StatList = std::array<int, 5>;

    /// Of an account that has that nation; 0 while it may still choose.
    void Open(std::uint8_t accountNation);
    bool SetNation(std::uint8_t nation);
    /// The server says that the account has that nation.
    void LockNation(std::uint8_t nation);
    /// Begins with the race's first class.
    bool SelectRace(std::uint8_t race);
    bool SelectClass(std::uint16_t classId);
    /// Spends one bonus point, or takes it back.
    bool Adjust(int stat, int delta);

    std::uint8_t AccountNation() const { return accountNation_; }
    std::uint8_t Nation() const { return nation_; }
    std::uint8_t Race() const { return race_; }
    std::uint16_t ClassId() const { return classId_; }
    int Remaining() const { return remaining_; }
    const StatList& Stats() const { return stats_; }
    /// All points are spent, and the stats add up to what the server expects.
    bool Complete() const;

    static bool IsValidPair(std::uint8_t race, std::uint16_t classId);
    static std::uint8_t NationOf(std::uint8_t race) { return race < 10 ? 1 : 2; }

private:
    void ResetStats();

    std::uint8_t accountNation_ = 0, nation_ = 0, race_ = 0;
    std::uint16_t classId_ = 0;
    int remaining_ = 0;
    StatList stats_{}, baseline_{};
};

}  // namespace ZoMobile
