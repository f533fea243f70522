#pragma once

#include "character/worn/weapon_catalog.h"
#include "tools/figures/looks.h"

namespace ZoMobile::Tools {

/// A weapon as a model file, up along its blade, with the hand at the origin.
Bytes WeaponModel(const WeaponLook& look);
/// How it lies in the hand, or on the arm.
WeaponPlug PlugOf(const std::string& stem, const WeaponLook& look);

}  // namespace ZoMobile::Tools
