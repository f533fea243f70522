#pragma once

namespace ZoMobile {

/// After much was freed: the system gets back the pages that are empty now. In the background.
void GiveMemoryBack();

}  // namespace ZoMobile
