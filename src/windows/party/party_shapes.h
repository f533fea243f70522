#pragma once

#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

/// White shapes that the party bar and its voice controls are drawn with.
enum class PartyShape { Round, Frame, Diamond, DiamondRing, List, Gear, Close, Mic, Slash, Headset };
/// Made once. Round and Frame keep their corners in any size.
Ref<Sprite> ShapeSprite(PartyShape shape);

}  // namespace ZoMobile
