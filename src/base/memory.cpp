#include "base/memory.h"

#include <malloc.h>

#include "base/async/background.h"

namespace ZoMobile {

void GiveMemoryBack() {
#ifdef __GLIBC__  // a phone's allocator does so by itself
    InBackground([] { malloc_trim(0); });
#endif
}

}  // namespace ZoMobile
