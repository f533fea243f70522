#pragma once

#include "engine/draw/renderers/sprite.h"

/// The pictures of the stalls that are painted by formulas, each at its first use.
namespace ZoMobile::StallArt {

Ref<Sprite> Frame();
Ref<Sprite> Pill();
Ref<Sprite> IconFrame();
Ref<Sprite> ButtonFace();
/// For the upper left corner.
Ref<Sprite> Ornament();
Ref<Sprite> Eye();
Ref<Sprite> SpeechBubble();

}  // namespace ZoMobile::StallArt
