/*
 * Answers with paths that two macros fix at build time.
 */
#include "tests/folders.h"

namespace ZoMobile::Tests {

std::filesystem::path SourceFolder() { return ZO_SOURCE_DIR; }
std::filesystem::path Assets() { return ZO_BUILD_DIR "/client/assets.zip"; }

}  // namespace ZoMobile::Tests
