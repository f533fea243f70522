#pragma once

#include <filesystem>

namespace ZoMobile::Realm {

/// The editable sources of the client's content; the realm plays by the same tables.
std::filesystem::path AssetSources();
/// The bundles and their catalog, as the packer wrote them.
std::filesystem::path DeliveredContent();

}  // namespace ZoMobile::Realm
