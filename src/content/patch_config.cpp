/*
 * Turns the deployment's patch values into the addresses and limits of a patch run, and maps
 * manifest paths to files below one folder of the persistent storage. Content version and channel
 * outlive the process: they sit in the settings and are saved at each change. LocalPathFor goes
 * through PlaceOf before it makes a folder, so a refused path leaves nothing behind. The iOS
 * address comes from an asset instead and is held against the deployment's own.
 */
#include "content/patch_config.h"

#include "base/deployment.h"
#include "base/files.h"
#include "base/numbers.h"
#include "base/record.h"
#include "base/settings.h"
#include "base/text.h"
#include "content/client_profile.h"
#include "content/web_address.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {

static constexpr const char* VersionKey = "zo.mobilpach.contentVersion";
static constexpr const char* ChannelKey = "zo.mobilpach.channel";

static const Deployment::Section<ZoPatchConfig> section("patch");
ZoPatchConfig ZoPatchConfig::Current() { return section.Read(); }

std::string ZoPatchConfig::PatchBaseUrl() const {
    // The client profile decides on the address, given the configured one. The slash is added to
    // its answer, since VersionUrl appends the file name directly.
    std::string url = ZoClientProfile::PatchBaseUrl(Trimmed(patchBaseUrl));
    if (!url.ends_with('/')) url += '/';
    return url;
}

std::string ZoPatchConfig::VersionUrl() const {
    return PatchBaseUrl() + (versionFileName.empty() ? "version.json" : versionFileName);
}

int ZoPatchConfig::RequestTimeoutSeconds() const { return Clamp(requestTimeoutSeconds, 10, 600); }

static std::filesystem::path Root() { return Files::PersistentFolder() / "mobilpach"; }

std::filesystem::path ZoPatchLocalState::RootDir() {
    auto root = Root();
    std::filesystem::create_directories(root);
    return root;
}

std::filesystem::path ZoPatchLocalState::PlaceOf(std::string_view relativePath) {
    auto refuse = [] { throw DataError("Geçersiz patch yolu"); };
    // The view has an explicit length of 2 so that the NUL belongs to the forbidden characters.
    // The blank test stands first, as [0] and back() need a character.
    if (IsBlank(relativePath) ||
        relativePath.find_first_of(std::string_view(":\0", 2)) != std::string_view::npos ||
        relativePath[0] == '/' || relativePath[0] == '\\' || relativePath.back() == '/' ||
        relativePath.back() == '\\')
        refuse();
    std::string path = Replaced(std::string(relativePath), "\\", "/");
    // Backslashes are already slashes here, so "a\..\b" is refused like "a/../b". Only whole parts
    // count: "a..b" passes.
    for (std::string_view part : Split(path, '/'))
        if (part == "." || part == "..") refuse();
    return Root() / path;
}

std::filesystem::path ZoPatchLocalState::LocalPathFor(std::string_view relativePath) {
    auto local = PlaceOf(relativePath);
    std::filesystem::create_directories(local.parent_path());
    return local;
}

int ZoPatchLocalState::LocalContentVersion() { return Settings::GetInt(VersionKey); }
void ZoPatchLocalState::SetLocalContentVersion(int version) {
    Settings::SetInt(VersionKey, version);
    Settings::Save();
}
std::string ZoPatchLocalState::LocalChannel() { return Settings::GetText(ChannelKey, "release"); }
void ZoPatchLocalState::SetLocalChannel(std::string_view channel) {
    Settings::SetText(ChannelKey, channel.empty() ? "release" : channel);
    Settings::Save();
}

namespace {
struct IosConfig {
    std::string patchBaseUrl;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("patchBaseUrl", patchBaseUrl);
    }
};
}  // namespace

std::string ZoPatchPlatform::IosBaseUrl() {
    const auto file = AssetStore::Load<DataAsset>("ZoIosBuildConfig");
    if (!file) throw DataError("iOS patch adresi derlemeye eklenmemiş.");
    return ValidateIosBaseUrl(ReadJson<IosConfig>(file->Text()).patchBaseUrl);
}

std::string ZoPatchPlatform::ValidateIosBaseUrl(std::string_view url) {
    // Without a readable deployment address the host stays empty, and then only https passes
    // below.
    auto ours = WebAddress::Parse(ZoPatchConfig::Current().patchBaseUrl);
    std::string host = ours ? ours->host : "";
    auto address = WebAddress::Parse(Trimmed(url));
    bool plain = address && address->userInfo.empty() && address->query.empty() && address->fragment.empty();
    if (!plain || !(address->scheme == "https" || (address->scheme == "http" && !host.empty() &&
                                                   address->host == host && address->port == 80)))
        throw DataError("iOS patch için mevcut " + host + " sunucusu veya HTTPS adresi kullanılmalı.");
    std::string text = address->ToText();
    while (text.ends_with('/')) text.pop_back();
    return text + '/';
}

}  // namespace ZoMobile
