#pragma once

namespace ZoMobile {

/// Enters what buttons do without a window of their own: the party, a rest, the way home and the way out of
/// the game. A start-up hook.
void EnterPlayerActions();

}  // namespace ZoMobile
