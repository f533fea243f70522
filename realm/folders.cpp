/*
 * Joins each content folder to a directory macro set at compile time.
 */
#include "realm/folders.h"

namespace ZoMobile::Realm {

std::filesystem::path AssetSources() { return ZO_SOURCE_DIR "/assets"; }
std::filesystem::path DeliveredContent() { return ZO_BUILD_DIR "/client/delivered"; }

}  // namespace ZoMobile::Realm
