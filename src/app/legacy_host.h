#pragma once

namespace ZoMobile {

/// Gives the older avatar rig the effects and the player that it asks for.
void HostLegacyRig();

}  // namespace ZoMobile
