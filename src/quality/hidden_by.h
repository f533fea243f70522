#pragma once

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

// The game's reasons to hide a renderer. Each belongs to one room, and only that room sets and clears it.
constexpr HiddenBy HiddenByCulling{1u << 1};    ///< too far, out of sight or one too many
constexpr HiddenBy HiddenByBuilding{1u << 2};   ///< its actor is not complete yet
constexpr HiddenBy HiddenByMapChoice{1u << 3};  ///< the player does without such things
constexpr HiddenBy HiddenByPropRange{1u << 4};  ///< a small thing of the map that is too far away
constexpr HiddenBy HiddenByCamera{1u << 5};     ///< it stands between the camera and the own character
constexpr HiddenBy HiddenAsUnposed{1u << 6};  ///< a skin that no motion fits, or that only lends its skeleton
constexpr HiddenBy HiddenByArmor{1u << 7};    ///< a bare part of a figure that armour covers
constexpr HiddenBy HiddenByWaterChoice{1u << 21};     ///< the player does without water
constexpr HiddenBy HiddenAsGate{1u << 15};            ///< a gate's NPC, while it is open or the map shows it
constexpr HiddenBy HiddenByTransformation{1u << 14};  ///< a creature stands in its figure's place

// Wings.
constexpr HiddenBy HiddenAtCamera{1u << 20};  ///< somebody else's, which the camera touches

}  // namespace ZoMobile
