#pragma once

#include "tools/effects/plan.h"

namespace ZoMobile::Tools {

/// A binary bundle of parts whose pictures and meshes lie in the folder "fx".
Bytes BundleFile(const FxPartsPlan& parts);

}  // namespace ZoMobile::Tools
