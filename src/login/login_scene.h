#pragma once

namespace ZoMobile {

/// Makes the scene "Login": the controller, its page, and the selection of characters.
void RegisterLoginScene();

/// Begins to read what the player sees first.
void PrepareLoginPictures();

}  // namespace ZoMobile
