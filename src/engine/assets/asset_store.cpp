/*
 * Finds files by type and path, turns them into objects in two steps and keeps the objects for
 * later requests. LoadObject runs both steps at once, unless a prepared load is waiting; StartLoad
 * puts the first in the background, and Finished, asked repeatedly, carries the load through its
 * needs to the second. Both ways meet in the loaded map, so they hand out the same object. The
 * maps, reader tables and miss count have no lock and belong to the main thread; background work
 * gets copies of what it needs from them.
 */
#include "engine/assets/asset_store.h"

#include <physfs.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <set>
#include <thread>
#include <unordered_map>

#include "base/async/background.h"
#include "base/log.h"
#include "base/measuring/timing.h"

namespace ZoMobile {
inline namespace Engine {

// 1 GiB, or 1,073,741,824 bytes. ReadFile refuses more before it allocates the buffer.
static constexpr PHYSFS_sint64 LargestFile = 1 << 30;

/// What the first step of a reader leaves.
struct DecodedFile {
    std::function<Ref<Object>()> make;
    // Type and path of what the second step will load; Finished starts these before it calls make.
    std::vector<std::pair<const void*, std::string>> needs;
};

/// What an asset needs is loaded inside it, and counts once.
class LoadTimer {
public:
    // Only the scope at depth 0 measures; a load inside another just raises the depth, so its time
    // is not added twice.
    LoadTimer() {
        if (depth++ == 0) outermost_.reset(new auto(ZoRuntimeTiming::Measure(FrameMarker::AssetLoad)));
    }
    ~LoadTimer() { --depth; }

private:
    static inline int depth = 0;
    std::unique_ptr<ZoRuntimeTiming::Scope> outermost_;
};

struct AssetStore::Loading {
    const void* type;
    std::string path;
    BackgroundTask<DecodedFile> decoding;
    // Stays empty while the load runs, and for good when it fails.
    Ref<Object> result;
    Maker make{};  ///< between the two steps
    std::vector<std::shared_ptr<Loading>> needed{};

    /// Those that nobody has asked for yet, by type and path.
    static inline std::map<std::pair<const void*, std::string>, std::shared_ptr<Loading>> ahead;
};

namespace {

using Reader = std::function<std::function<Ref<Object>()>(const AssetFile&)>;
/// The readers of a type by ending, those registered first at the front.
using Readers = std::vector<std::pair<std::string, Reader>>;
using AssetKey = std::pair<const void*, std::string>;

// Assets may need other rooms for their end, which a process that exits has torn down already.
std::map<AssetKey, Ref<Object>>& loaded = *new std::map<AssetKey, Ref<Object>>;

// A type not seen before gets an empty list. The table is built on first use, so that readers can
// be registered while other statics are still being set up.
Readers& ReadersOf(const void* type) {
    static std::unordered_map<const void*, Readers> readers;
    return readers[type];
}

/// The library holds the mounted folders; it refuses paths that leave them.
void NeedLibrary() {
    // Tried once per process; after a failure each later call throws again.
    static const bool ready = PHYSFS_init(nullptr) != 0;
    if (!ready) throw std::runtime_error("the asset folders cannot be used");
}

const char* LastError() { return PHYSFS_getErrorByCode(PHYSFS_getLastErrorCode()); }

// Lets Unmount pass over what was not mounted here, and Reset undo all that was.
std::set<std::string> mounted;
AssetStore::Resolver resolver = nullptr;
// Atomic because ReadFile sets it from background threads too.
std::atomic<bool> damaged{false};
std::size_t misses = 0;

/// After the library gave no file: there may be one all the same.
void NoticeDamage() {
    // To be called straight after the failed call, since the library keeps just its latest error.
    // A file that is simply absent is no damage.
    const PHYSFS_ErrorCode reason = PHYSFS_getLastErrorCode();
    if (reason == PHYSFS_ERR_CORRUPT || reason == PHYSFS_ERR_PAST_EOF || reason == PHYSFS_ERR_IO)
        damaged = true;
}

std::optional<std::string> OtherPlace(std::string_view path, std::size_t n) {
    return resolver ? resolver(path, n) : std::nullopt;
}

void MountAt(const std::filesystem::path& folderOrArchive, const std::string& at, bool behind) {
    NeedLibrary();
    if (!PHYSFS_mount(folderOrArchive.c_str(), at.c_str(), behind))
        throw std::runtime_error("cannot mount " + folderOrArchive.string() + ": " + LastError());
    mounted.insert(folderOrArchive.string());
}

}  // namespace

void AssetStore::Mount(const std::filesystem::path& folderOrArchive, const std::string& at) {
    MountAt(folderOrArchive, at, false);
}

void AssetStore::MountBehind(const std::filesystem::path& folderOrArchive, const std::string& at) {
    MountAt(folderOrArchive, at, true);
}

void AssetStore::ResolveWith(Resolver other) { resolver = other; }
// Reads and clears in one step, so damage noticed meanwhile on another thread is not lost.
bool AssetStore::FoundDamage() { return damaged.exchange(false); }
std::size_t AssetStore::Misses() { return misses; }

void AssetStore::Unmount(const std::filesystem::path& folderOrArchive) {
    NeedLibrary();
    if (mounted.erase(folderOrArchive.string())) PHYSFS_unmount(folderOrArchive.c_str());
}

void AssetStore::RegisterReader(const void* type, std::vector<std::string> endings, Reader reader) {
    Readers& readers = ReadersOf(type);
    for (std::string& ending : endings) {
        // An ending registered again loses its old reader and moves to the back: .a, .b, then .a
        // anew leaves .b, .a.
        std::erase_if(readers, [&](const auto& known) { return known.first == ending; });
        readers.emplace_back(std::move(ending), reader);
    }
}

std::optional<Bytes> AssetStore::ReadFile(const std::string& path) {
    NeedLibrary();
    std::unique_ptr<PHYSFS_File, int (*)(PHYSFS_File*)> file(PHYSFS_openRead(path.c_str()), PHYSFS_close);
    if (!file) {
        NoticeDamage();
        return std::nullopt;
    }
    PHYSFS_sint64 length = PHYSFS_fileLength(file.get());
    // The library gives a negative length when it cannot tell the size.
    if (length < 0 || length > LargestFile) return std::nullopt;
    Bytes bytes(static_cast<std::size_t>(length));
    if (PHYSFS_readBytes(file.get(), bytes.data(), bytes.size()) != length) {
        damaged = true;
        return std::nullopt;
    }
    return bytes;
}

// Gives the full file name, or an empty string. With the endings .png and .jpg, "ui/a" is tried as
// "ui/a.png", then "ui/a.jpg"; only after both fail is the path itself taken as a file name, and
// only if it has a known ending. Folders do not count.
std::string AssetStore::FindFile(const void* type, std::string_view path) {
    NeedLibrary();
    if (path.empty()) return {};
    auto isFile = [](const std::string& name) {
        PHYSFS_Stat stat;
        if (PHYSFS_stat(name.c_str(), &stat)) return stat.filetype == PHYSFS_FILETYPE_REGULAR;
        NoticeDamage();
        return false;
    };
    const Readers& readers = ReadersOf(type);
    for (const auto& [ending, reader] : readers)
        if (std::string name = std::string(path) + ending; isFile(name)) return name;
    // Catalogs may name what is in a bundle by its whole file name.
    for (const auto& [ending, reader] : readers)
        if (path.ends_with(ending) && isFile(std::string(path))) return std::string(path);
    return {};
}

// Returns a copy, so that a background task can keep the reader without touching the table.
static Reader ReaderFor(const void* type, std::string_view name) {
    for (const auto& [ending, reader] : ReadersOf(type))
        if (name.ends_with(ending)) return reader;
    throw DataError("nobody reads this kind of asset");
}

static DecodedFile Decoded(const Reader& reader, const std::string& name, bool awaited) {
    auto bytes = AssetStore::ReadFile(name);
    if (!bytes) throw DataError("it cannot be read");
    AssetFile file{.path = name, .bytes = std::move(*bytes), .awaited = awaited};
    // The braces matter: they are evaluated from left to right, so the reader has filled needs
    // before the list is moved out.
    return {reader(file), std::move(file.needs)};
}

template <class Work>
static Ref<Object> Guarded(const std::string& path, Work work) {
    // Turns an exception from a reader or from the second step into a logged, empty result, which
    // callers treat like a missing asset.
    try {
        return work();
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_ASSETS: {}: {}", path, error.what());
        return {};
    }
}

/// Where Load would find it first; empty for nowhere.
std::string AssetStore::PlaceOf(const void* type, std::string_view path) {
    if (!FindFile(type, path).empty()) return std::string(path);
    for (std::size_t n = 0; auto place = OtherPlace(path, n); ++n)
        if (!FindFile(type, *place).empty()) return *place;
    return {};
}

// Looks for a file only; one that exists but cannot be decoded still counts as present.
bool AssetStore::HasObject(const void* type, std::string_view path) { return !PlaceOf(type, path).empty(); }

// The first other place is taken unseen, whether or not a file lies there.
std::string AssetStore::DeliveredPlace(std::string_view path) {
    return OtherPlace(path, 0).value_or(std::string(path));
}

// A place whose file is broken is passed over like an empty one. However many places were tried, a
// failed load counts as one miss.
Ref<Object> AssetStore::LoadObject(const void* type, std::string_view path) {
    if (auto asset = LoadAt(type, path)) return asset;
    for (std::size_t n = 0; auto place = OtherPlace(path, n); ++n)
        if (auto asset = LoadAt(type, *place)) return asset;
    ++misses;
    return {};
}

Ref<Object> AssetStore::LoadAt(const void* type, std::string_view path) {
    AssetKey key{type, path};
    // An entry can be empty, since Finished leaves one when the second step fails; such an asset
    // is tried again.
    if (auto known = loaded.find(key); known != loaded.end() && known->second) return known->second;
    const LoadTimer timer;
    // Taking the entry out hands the prepared load to this call, which must see it through. The
    // key matches because PrepareObject files it under the place where the asset was found.
    if (auto prepared = Loading::ahead.extract(key)) {
        Loading& loading = *prepared.mapped();
        loading.decoding.Wait();
        while (!Finished(loading)) std::this_thread::yield();  // for what it needs
        return loading.result;
    }
    std::string name = FindFile(type, path);
    if (name.empty()) return {};
    Ref<Object> asset = Guarded(name, [&] { return Decoded(ReaderFor(type, name), name, true).make(); });
    // Failures are not kept, so a file that turns up later can still be loaded.
    if (asset) loaded[key] = asset;
    return asset;
}

// The result does not enter the loaded map: decoding the same file twice gives two objects. The
// path serves only to choose the reader by its ending and to name the file in the log.
Ref<Object> AssetStore::DecodeObject(const void* type, const AssetFile& file) {
    return Guarded(file.path, [&] { return ReaderFor(type, file.path)(file)(); });
}

void AssetStore::PrepareObject(const void* type, std::string_view path) {
    auto loading = StartLoad(type, PlaceOf(type, path));
    // Without a running task the asset is loaded already or has no file, and there is nothing to
    // keep for later.
    if (loading->decoding.Running()) Loading::ahead[{type, loading->path}] = std::move(loading);
}

// Ends in one of three states: with the known object, with a decoding task, or with neither when
// there is no file. Finished reports the first and last as done at once.
std::shared_ptr<AssetStore::Loading> AssetStore::StartLoad(const void* type, std::string_view path) {
    auto loading = std::make_shared<Loading>(Loading{type, std::string(path), {}, {}});
    if (auto known = loaded.find({type, loading->path}); known != loaded.end() && known->second)
        loading->result = known->second;
    else if (std::string name = FindFile(type, path); !name.empty())
        loading->decoding =
            InBackground([reader = ReaderFor(type, name), name] { return Decoded(reader, name, false); });
    return loading;
}

// Moves a load on as far as it can go without waiting, and tells whether it has ended. Failure
// counts as an end, with an empty result.
bool AssetStore::Finished(Loading& loading) {
    if (loading.decoding.Running()) {
        if (!loading.decoding.Done()) return false;
        const LoadTimer timer;
        // Moved out first, so that the task is taken once even if Take throws; make then stays
        // empty and the load ends below.
        BackgroundTask<DecodedFile> decoding = std::move(loading.decoding);
        Guarded(loading.path, [&] {
            DecodedFile file = decoding.Take();
            loading.make = std::move(file.make);
            // Started here and not by the background task, because StartLoad reads the maps of the
            // main thread.
            for (const auto& [type, path] : file.needs)
                loading.needed.push_back(StartLoad(type, PlaceOf(type, path)));
            return nullptr;
        });
    }
    if (!loading.make) return true;
    // A need that failed is finished too and does not hold this load up.
    for (const auto& needed : loading.needed)
        if (!Finished(*needed)) return false;
    // Emptied before the call, so that later calls return at once and the object is made once.
    const Maker make = std::exchange(loading.make, nullptr);
    // Somebody else may have been quicker.
    Ref<Object>& known = loaded[{loading.type, loading.path}];
    // The reference stays valid while make loads other assets into the same map, as std::map does
    // not move its entries.
    if (!known) known = Guarded(loading.path, make);
    // Until now these held their results, so that ReleaseUnused could not drop them before make
    // had used them.
    loading.needed.clear();
    loading.result = known;
    return true;
}

Ref<Object> AssetStore::ResultOf(const Loading& loading) { return loading.result; }

// Walks the folder and all below it, cutting the endings off: "ui/a.png" becomes "ui/a". The set
// sorts the paths and merges files that differ only in their ending.
static void Collect(const std::string& folder, const Readers& readers, std::set<std::string>& paths) {
    std::unique_ptr<char*, void (*)(void*)> names(PHYSFS_enumerateFiles(folder.c_str()), PHYSFS_freeList);
    for (char** name = names.get(); name && *name; ++name) {
        std::string path = folder.empty() ? *name : folder + "/" + *name;
        PHYSFS_Stat stat;
        if (!PHYSFS_stat(path.c_str(), &stat)) continue;
        if (stat.filetype == PHYSFS_FILETYPE_DIRECTORY) Collect(path, readers, paths);
        if (stat.filetype != PHYSFS_FILETYPE_REGULAR) continue;
        for (const auto& [ending, reader] : readers)
            if (path.ends_with(ending)) paths.insert(path.substr(0, path.size() - ending.size()));
    }
}

std::vector<std::string> AssetStore::PathsBelow(const void* type, std::string_view folder) {
    NeedLibrary();
    while (folder.ends_with('/')) folder.remove_suffix(1);
    std::set<std::string> paths;
    // The folder's own path may name an asset too, which Collect would not see.
    if (!FindFile(type, folder).empty()) paths.insert(std::string(folder));
    Collect(std::string(folder), ReadersOf(type), paths);
    return {paths.begin(), paths.end()};
}

// A material that alone holds a texture must go before the texture is free, hence passes until one
// removes nothing.
void AssetStore::ReleaseUnused() {
    // What goes may have held others alone.
    while (std::erase_if(loaded, [](const auto& entry) { return !entry.second || entry.second.Alone(); }) >
           0) {
    }
}

// Only the store's hold ends; others that have the asset keep it, and the next load makes a second
// object.
void AssetStore::Forget(const Object* asset) {
    if (asset) std::erase_if(loaded, [asset](const auto& entry) { return entry.second == asset; });
}

void AssetStore::Reset() {
    // Prepared loads go as well, or a later Load would be served from folders no longer mounted.
    // The resolver and the miss count stay.
    Loading::ahead.clear();
    loaded.clear();
    for (const std::string& folder : std::exchange(mounted, {})) PHYSFS_unmount(folder.c_str());
}

// ---- Plain files

static const bool readsPlainFiles = [] {
    AssetStore::Register<DataAsset>({".bytes", ".txt", ".json", ".csv", ".xml"}, [](const AssetFile& file) {
        // Copied from the constant file, then moved into the asset, so this second step is good
        // for one call.
        return [bytes = file.bytes]() mutable { return MakeAsset<DataAsset>(std::move(bytes)); };
    });
    return true;
}();

// A view into the asset's bytes, valid only as long as the asset lives.
std::string_view DataAsset::Text() const {
    std::string_view text = AsText(bytes_);
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return text;
}

}  // namespace Engine
}  // namespace ZoMobile
