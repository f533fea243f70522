#pragma once

#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

class CharacterStats;

/// A small box with bars of life and mana, which follow the stats for as long as it is there.
UiRect& AddVitalsBox(UiRect& plate, std::string name, const Place& place, CharacterStats& stats);

}  // namespace ZoMobile
