#include "content/patch_manifest.h"

#include <algorithm>
#include <set>

#include "base/crypto.h"
#include "base/text.h"
#include "content/patch_config.h"

namespace ZoMobile {

static constexpr std::string_view GmPanelBundlePrefix = "res_gmpanel_";
static constexpr std::string_view CatalogPath = "catalog/content.json";

std::string_view ZoPatchFileEntry::FileName() const {
    return std::string_view(path).substr(path.rfind('/') + 1);
}

bool ZoPatchFileEntry::IsOnDemand() const {
    if (path.empty()) return false;
    return !required || StartsIgnoringCase(FileName(), GmPanelBundlePrefix);
}

void ZoPatchVersion::Validate(int installedApkVersion) const {
    auto need = [](bool holds, std::string_view message) {
        if (!holds) throw DataError(std::string(message));
    };
    need(contentVersion >= 1 && !files.empty(), "Patch manifesti boş veya geçersiz.");
    need(ZoPatchPlatform::Accepts(platform), "Patch bu cihazın platformuna ait değil.");
    need(installedApkVersion >= minApkVersion, ApkTooOldMessage);
    std::set<std::string> paths;
    for (const auto& file : files) {
        bool digest = file.sha256.size() == 64 &&
                      file.sha256.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
        need(file.size >= 1 && digest, "Dosya boyutu/hash eksik.");
        ZoPatchLocalState::LocalPathFor(file.path);
        bool admitted = file.path.starts_with("Android/") || file.path.starts_with("catalog/");
        need(admitted && paths.insert(UpperInvariant(file.path)).second,
             "Geçersiz veya yinelenen dosya yolu.");
    }
    for (const std::string& path : paths)
        for (std::size_t end = path.find('/'); end != std::string::npos; end = path.find('/', end + 1))
            need(!paths.contains(path.substr(0, end)), "Geçersiz veya yinelenen dosya yolu.");
    need(paths.contains(UpperInvariant(CatalogPath)),
         "Oyun içerik kataloğu yok. Örnek patch ile giriş açılamaz.");
}

bool ZoPatchHasher::Matches(const std::filesystem::path& path, std::string_view expected,
                            const std::function<bool()>& stopped) {
    if (SizeOf(path) < 0) return false;
    if (IsBlank(expected)) return true;
    auto digest = Sha256::OfFile(path, stopped);
    return digest && SameIgnoringCase(LowerHex(*digest), Trimmed(expected));
}

std::int64_t ZoPatchHasher::SizeOf(const std::filesystem::path& path) {
    std::error_code missing;
    auto size = std::filesystem::file_size(path, missing);
    return missing ? -1 : static_cast<std::int64_t>(size);
}

bool ZoPatchHasher::ValidFile(const std::filesystem::path& path, const ZoPatchFileEntry& entry) {
    return SizeOf(path) == entry.size && Matches(path, entry.sha256);
}

}  // namespace ZoMobile
