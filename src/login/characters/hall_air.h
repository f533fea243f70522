#pragma once

namespace ZoMobile {

/// Teaches the renderer what moves in the halls of the character selection: "Login/Fire", "Login/Dust" and
/// "Login/Beams". Call it before their materials are read.
void RegisterHallAir();

}  // namespace ZoMobile
