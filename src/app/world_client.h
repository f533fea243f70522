#pragma once

namespace ZoMobile {

/// From now on every world that is loaded gets what its client needs there: the bridge to the session, the
/// HUD, and a camera and an own character that follow the user. A start-up hook; HUD parts come after it.
void FurnishWorlds();

}  // namespace ZoMobile
