#pragma once

namespace ZoMobile {

/// Enters what buttons do without a window of their own: the party, a rest and the way home.
/// A start-up hook.
void EnterPlayerActions();

}  // namespace ZoMobile
