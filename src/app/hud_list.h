#pragma once

namespace ZoMobile {

/// The windows, bars and managers that stand on the HUD of every world, in the order of their coming.
void ListHudParts();

}  // namespace ZoMobile
