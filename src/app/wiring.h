#pragma once

namespace ZoMobile {

/// Fills in every hook by which a lower floor reaches a higher one, and the actions of the HUD that are no
/// windows.
void WireFloors();

}  // namespace ZoMobile
