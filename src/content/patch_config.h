#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace ZoMobile {

/// Where patches come from and whether they are asked for. Read from the deployment values ("patch").
struct ZoPatchConfig {
    std::string patchBaseUrl;
    std::string versionFileName = "version.json";
    std::string downloadPage;  ///< where a newer app is to be had
    bool blockLoginUntilPatched = true;
    bool checkOnStartup = true;
    int requestTimeoutSeconds = 60;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("patchBaseUrl", patchBaseUrl);
        field("versionFileName", versionFileName);
        field("downloadPage", downloadPage);
        field("blockLoginUntilPatched", blockLoginUntilPatched);
        field("checkOnStartup", checkOnStartup);
        field("requestTimeoutSeconds", requestTimeoutSeconds);
    }

    static ZoPatchConfig Current();

    std::string PatchBaseUrl() const;  ///< always ends with "/"
    std::string VersionUrl() const;
    int RequestTimeoutSeconds() const;  ///< 10 to 600
};

/// A patch host may send its clients on, to https or to a mirror; what comes is checked against the manifest.
constexpr int PatchRedirects = 5;

/// The patched files on this device.
class ZoPatchLocalState {
public:
    static std::filesystem::path RootDir();
    /// The file of a manifest path. The only way from such a path to a file: one that could leave the folder
    /// throws DataError. Touches nothing.
    static std::filesystem::path PlaceOf(std::string_view relativePath);
    /// The same; the file's folder exists afterwards.
    static std::filesystem::path LocalPathFor(std::string_view relativePath);

    static int LocalContentVersion();
    static void SetLocalContentVersion(int version);
    static std::string LocalChannel();
    static void SetLocalChannel(std::string_view channel);
};

/// Whose content this client takes.
class ZoPatchPlatform {
public:
    static constexpr std::string_view Name = "Android";
    static bool Accepts(std::string_view platform) { return platform.empty() || platform == Name; }
    /// The patch address that an iOS build carries in "ZoIosBuildConfig". Throws DataError.
    static std::string IosBaseUrl();
    /// Checks the patch address that such a build carries, and gives its plain form. Throws DataError.
    static std::string ValidateIosBaseUrl(std::string_view url);
};

}  // namespace ZoMobile
