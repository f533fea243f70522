#pragma once

#include <filesystem>

namespace ZoMobile::Tests {

/// The top of the checkout.
std::filesystem::path SourceFolder();
/// All content in one archive, as if everything were built in.
std::filesystem::path Assets();

}  // namespace ZoMobile::Tests
