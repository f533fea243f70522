/*
 * Checks a downloaded content manifest and compares files on disk with its entries. Validate first
 * judges the version as a whole, then the form and place of each entry, and only then touches the
 * disk, so a refused manifest changes nothing there. The hasher works apart from that: ValidFile
 * compares the size first and the digest second, and both steps read sizes through SizeOf.
 */
#include "content/patch_manifest.h"

#include <algorithm>
#include <set>

#include "base/crypto.h"
#include "base/text.h"
#include "content/patch_config.h"

namespace ZoMobile {

namespace fs = std::filesystem;

static constexpr std::string_view GmPanelBundlePrefix = "res_gmpanel_";
static constexpr std::string_view CatalogPath = "catalog/content.json";

std::string_view ZoPatchFileEntry::FileName() const {
    // Without a slash rfind gives npos, and npos + 1 wraps round to 0, so the whole path is the
    // name.
    return std::string_view(path).substr(path.rfind('/') + 1);
}

bool ZoPatchFileEntry::IsOnDemand() const {
    if (path.empty()) return false;
    // The prefix outweighs the flag: such a bundle waits for its feature even when the manifest
    // marks it as required.
    return !required || StartsIgnoringCase(FileName(), GmPanelBundlePrefix);
}

void ZoPatchVersion::Validate(int installedApkVersion) const {
    auto need = [](bool holds, std::string_view message) {
        if (!holds) throw DataError(std::string(message));
    };
    need(contentVersion >= 1 && !files.empty(), "Patch manifesti boş veya geçersiz.");
    need(ZoPatchPlatform::Accepts(platform), "Patch bu cihazın platformuna ait değil.");
    need(installedApkVersion >= minApkVersion, ApkTooOldMessage);
    // In capital letters, since not every device tells them from small ones.
    std::set<fs::path> places;
    // Two spellings of one place must give the same key, so the path is normalised as well as put
    // in capitals: "catalog/a.json" and "catalog/./A.json" collide.
    auto placeOf = [](std::string_view path) {
        return fs::path(UpperInvariant(ZoPatchLocalState::PlaceOf(path).lexically_normal().string()));
    };
    for (const auto& file : files) {
        // A SHA-256 digest has 32 bytes, hence 64 hex digits, in either case.
        bool digest = file.sha256.size() == 64 &&
                      file.sha256.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
        need(file.size >= 1 && digest, "Dosya boyutu/hash eksik.");
        const fs::path place = placeOf(file.path);
        bool admitted = file.path.starts_with("Android/") || file.path.starts_with("catalog/");
        // insert reports false for a place that is already taken, which refuses the second of two
        // equal entries.
        need(admitted && places.insert(place).second, "Geçersiz veya yinelenen dosya yolu.");
    }
    // No file may also serve as a folder of another: with "catalog/a" and "catalog/a/b" listed,
    // the parent of the second is found among the places. This needs the full set, so it cannot
    // join the loop above.
    for (const fs::path& place : places)
        for (fs::path folder = place.parent_path(); folder.has_relative_path(); folder = folder.parent_path())
            need(!places.contains(folder), "Geçersiz veya yinelenen dosya yolu.");
    need(places.contains(placeOf(CatalogPath)), "Oyun içerik kataloğu yok. Örnek patch ile giriş açılamaz.");

    const fs::path root = ZoPatchLocalState::RootDir();
    for (const auto& file : files) {
        // A mistaken manifest may have left a file where a folder belongs.
        for (fs::path folder = ZoPatchLocalState::PlaceOf(file.path).parent_path(); folder != root;
             folder = folder.parent_path())
            if (fs::is_regular_file(folder)) fs::remove(folder);
        // Called for the folder it creates, and its result is dropped. The obstacles above must be
        // gone by then.
        ZoPatchLocalState::LocalPathFor(file.path);
    }
}

bool ZoPatchHasher::Matches(const std::filesystem::path& path, std::string_view expected,
                            const std::function<bool()>& stopped) {
    // Comes before the blank digest is accepted, so that a missing file never matches.
    if (SizeOf(path) < 0) return false;
    if (IsBlank(expected)) return true;
    auto digest = Sha256::OfFile(path, stopped);
    return digest && SameIgnoringCase(LowerHex(*digest), Trimmed(expected));
}

std::int64_t ZoPatchHasher::SizeOf(const std::filesystem::path& path) {
    std::error_code missing;
    // The error code keeps file_size from throwing. Any failure, not just absence, ends as -1.
    auto size = std::filesystem::file_size(path, missing);
    return missing ? -1 : static_cast<std::int64_t>(size);
}

bool ZoPatchHasher::ValidFile(const std::filesystem::path& path, const ZoPatchFileEntry& entry) {
    // A wrong size settles the matter without reading the whole file.
    return SizeOf(path) == entry.size && Matches(path, entry.sha256);
}

}  // namespace ZoMobile
