#pragma once

namespace ZoMobile {

/// Makes the land's shaders and components known to material and scene files.
void RegisterWorld();

}  // namespace ZoMobile
