#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "character/worn/armor_mount.h"

namespace ZoMobile {

/// A place of the body that armour covers.
struct ArmorPiece {
    int slot;               ///< in the appearance
    int inventorySlot;      ///< ends the names of the bare body parts
    std::string_view code;  ///< the part of a set in the names of models
};
inline constexpr ArmorPiece ArmorPieces[] = {
    {0, 1, "30"}, {1, 4, "10"}, {3, 10, "20"}, {4, 12, "40"}, {5, 13, "50"}};
constexpr int ChestPiece = 1;

inline std::uint32_t ItemAt(Appearance equipment, int slot) {
    return std::size_t(slot) < equipment.size() ? equipment[std::size_t(slot)] : 0;
}

/// The model of an item for a race; empty for what is no armour.
std::string ArmorStem(std::uint32_t itemId, int race);
/// The same set's piece for another place.
std::string ReplacePieceCode(const std::string& stem, std::string_view code);
/// An item that is worn across several places shows the set of the upper armour there.
bool BorrowsChest(Appearance equipment, int piece, const std::string& stem);
/// The race whose models fit.
int ArmorRace(std::uint8_t race, std::uint16_t classId);

std::string ArmorPath(const std::string& stem);
Ref<ObjectTemplate> LoadArmor(const std::string& stem);
/// False while it is still loading.
bool TryLoadArmor(const std::string& stem, Ref<ObjectTemplate>& prefab);

}  // namespace ZoMobile
