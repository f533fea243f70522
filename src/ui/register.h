#pragma once

namespace ZoMobile {

/// Makes this room's components known to scene files.
void RegisterUi();

}  // namespace ZoMobile
