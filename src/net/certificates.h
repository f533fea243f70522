#pragma once

#include <filesystem>

/// Whom a connection without a pinned certificate trusts.
namespace ZoMobile::Certificates {

/// A file or a folder; set once, before the first connection. Empty: the TLS library's own.
void Use(const std::filesystem::path& store);
const std::filesystem::path& Store();

}  // namespace ZoMobile::Certificates
