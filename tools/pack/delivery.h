#pragma once

#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// Divides all content as players get it. `builtIn` becomes the archive of what the client needs up to its
/// login page. `delivered` becomes a folder as a patch server holds it: the bundles below Android/, and their
/// catalog.
void WriteDelivery(const std::filesystem::path& all, const std::filesystem::path& builtIn,
                   const std::filesystem::path& delivered);

}  // namespace ZoMobile::Tools
