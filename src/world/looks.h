#pragma once

namespace ZoMobile {

/// The shaders of the land: "World/Ground", "World/Built", "World/Leaves", "World/Water" and "World/Sky".
void RegisterWorldLooks();

}  // namespace ZoMobile
