#pragma once

namespace ZoMobile {

/// Enters what buttons do without a window of their own: the party, a rest, the way home and the way out of
/// the game. A start-up hook.
void EnterPlayerActions();
/// The ways out of the game, for when the list of timed items cannot show them.
void OpenPlainExitMenu();

}  // namespace ZoMobile
