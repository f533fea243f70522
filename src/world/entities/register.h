#pragma once

namespace ZoMobile {

/// Makes this room's components known to scene files.
void RegisterEntities();

}  // namespace ZoMobile
