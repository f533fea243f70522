#pragma once

namespace ZoMobile {

/// The layers of the game's worlds, by the numbers that scene files use.
enum WorldLayer : int { TargetableLayer = 6, GroundLayer = 7, MapObjectLayer = 8, DecorLayer = 9 };

}  // namespace ZoMobile
