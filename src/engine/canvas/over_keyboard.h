#pragma once

namespace ZoMobile {
inline namespace Engine {

/// Lifts the window whose text field is being edited as far as the device's keyboard would cover that field,
/// or the buttons below it if there is room for both, and lets it down again afterwards. Meanwhile it stands
/// in front of its neighbours; its place stays as it is written. Part of every frame.
void KeepOverKeyboard();
/// A window stands higher than it belongs, for a moment: nothing else needs to keep clear of it there.
bool LiftedOverKeyboard();

}  // namespace Engine
}  // namespace ZoMobile
