#pragma once

#include <cstdint>

#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

constexpr int ClassFamilies = 5, ClassIcons = 2 * ClassFamilies;

/// 0 warrior, 1 rogue, 2 mage, 3 priest, 4 Ysgar; -1 for a class that is none of them.
int ClassFamily(std::uint16_t classId);
/// The family, plus 5 in the second nation; -1 for a class of neither nation.
int ClassIconIndex(std::uint16_t classId);
/// None for -1, and where the content has none.
Ref<Sprite> ClassIcon(int index);

}  // namespace ZoMobile
