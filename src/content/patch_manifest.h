#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/record.h"

namespace ZoMobile {

/// One file of a content version.
struct ZoPatchFileEntry {
    std::string path;
    std::int64_t size = 0;
    std::string sha256;
    bool required = true;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("path", path);
        field("size", size);
        field("sha256", sha256);
        field("required", required);
    }

    /// Fetched when a feature asks for it, not at start-up.
    bool IsOnDemand() const;
    std::string_view FileName() const;
};

/// The manifest: every file of the content, in the order in which they are brought up to date.
struct ZoPatchVersion {
    std::string platform, vantorVersion;
    int contentVersion = 0;
    int minApkVersion = 1;
    std::string baseUrl;
    std::vector<ZoPatchFileEntry> files;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("platform", platform);
        field("vantorVersion", vantorVersion);
        field("contentVersion", contentVersion);
        field("minApkVersion", minApkVersion);
        field("baseUrl", baseUrl);
        field("files", files);
    }

    /// Throws DataError with the text that the player sees. Afterwards every file's folder exists, and files
    /// that lay in its place are gone.
    void Validate(int installedApkVersion) const;
};

inline constexpr std::string_view ApkTooOldMessage = "Yeni uygulama sürümünü yüklemelisin.";

/// SHA-256 digests of files, as manifests write them.
class ZoPatchHasher {
public:
    /// A blank digest matches any file that exists. `stopped` ends a long hashing early, as no match.
    static bool Matches(const std::filesystem::path& path, std::string_view expected,
                        const std::function<bool()>& stopped = nullptr);
    /// In bytes, -1 for a missing file.
    static std::int64_t SizeOf(const std::filesystem::path& path);
    static bool ValidFile(const std::filesystem::path& path, const ZoPatchFileEntry& entry);
};

}  // namespace ZoMobile
