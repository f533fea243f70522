#pragma once

namespace ZoMobile {

/// Makes this room's components known to scene files, and lets own characters walk from now on.
void StartControl();

}  // namespace ZoMobile
