#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "base/object.h"

namespace ZoMobile {
inline namespace Engine {

struct AssetFile {
    std::string path;  ///< with its ending
    Bytes bytes;

    /// For its reader, whose second step will load that other asset: a load in the background gets it first,
    /// so that the main thread need not decode it.
    template <class T>
    void Needs(std::string other) const {
        needs.emplace_back(TypeKey<T>(), std::move(other));
    }
    mutable std::vector<std::pair<const void*, std::string>> needs{};
    /// The main thread waits for it. A reader may leave it what is not needed at once to be done ahead.
    bool awaited = false;
};

/// Turns a file into an asset in two steps. The first decodes it, mostly on a background thread, and returns
/// the second, which makes the object on the main thread:
///
///   AssetStore::Register<Texture>({".png"}, [](const AssetFile& file) {
///       Picture picture = DecodePng(file.bytes);
///       return [picture] { return Texture::Make(picture.width, picture.height, picture.pixels); };
///   });
///
/// Either may throw: that is logged, and there is no such asset. Only the second may touch a Ref.
template <class T>
using AssetReader = std::function<std::function<Ref<T>()>(const AssetFile&)>;

/// A load in the background; ask each frame. Dropping it cancels it.
template <class T>
class AssetLoad;

/// The one way to an asset: mounted folders and archives, and what a resolver knows of beyond them. Assets
/// are named by path without ending; one path may hold several kinds, and loading an asset twice gives the
/// same object. Paths cannot leave the mounted folders, wherever they come from. Main thread only, except for
/// ReadFile.
class AssetStore {
public:
    /// What is mounted later is found first. `at` is the folder below which the content appears.
    static void Mount(const std::filesystem::path& folderOrArchive, const std::string& at = "");
    /// The same, but it is found last.
    static void MountBehind(const std::filesystem::path& folderOrArchive, const std::string& at = "");
    static void Unmount(const std::filesystem::path& folderOrArchive);

    /// Tells the n-th other place at which the asset of a path may lie; nothing after the last. Load tries
    /// them in turn for what is not at its own path. LoadAsync takes the first, and the own path where there
    /// is none.
    using Resolver = std::optional<std::string> (*)(std::string_view path, std::size_t n);
    static void ResolveWith(Resolver resolver);
    /// Whether an archive was found, since the last call, to hold what can no longer be read.
    static bool FoundDamage();
    /// Counts the Loads that found nothing.
    static std::size_t Misses();

    /// A type may have readers for several endings; the endings registered first are looked for first.
    template <class T>
    static void Register(std::vector<std::string> endings, AssetReader<T> reader) {
        RegisterReader(TypeKey<T>(), std::move(endings), [reader = std::move(reader)](const AssetFile& file) {
            return Maker([make = reader(file)] { return Ref<Object>(make()); });
        });
    }

    template <class T>
    static bool Has(std::string_view path) {
        return HasObject(TypeKey<T>(), path);
    }
    /// None when it is missing or broken.
    template <class T>
    static Ref<T> Load(std::string_view path) {
        return As<T>(LoadObject(TypeKey<T>(), path));
    }
    template <class T>
    static AssetLoad<T> LoadAsync(std::string_view path) {
        return AssetLoad<T>(StartLoad(TypeKey<T>(), DeliveredPlace(path)));
    }
    /// Begins to read it in the background, for a Load that will come soon.
    template <class T>
    static void Prepare(std::string_view path) {
        PrepareObject(TypeKey<T>(), path);
    }
    /// All at the path itself or below it, ordered by path.
    template <class T>
    static std::vector<Ref<T>> LoadAll(std::string_view folder) {
        std::vector<Ref<T>> all;
        for (const std::string& path : PathsBelow(TypeKey<T>(), folder))
            if (auto asset = Load<T>(path)) all.push_back(std::move(asset));
        return all;
    }
    /// Reads a file that comes from elsewhere, as the store would read its own.
    template <class T>
    static Ref<T> Decode(const AssetFile& file) {
        return As<T>(DecodeObject(TypeKey<T>(), file));
    }

    /// A file by its full name. From any thread.
    static std::optional<Bytes> ReadFile(const std::string& path);
    /// The store keeps what it loaded; this lets go of what nobody else holds.
    static void ReleaseUnused();
    /// Lets go of one asset now; it is read again when it is next asked for.
    static void Forget(const Object* asset);
    /// Unmounts everything and forgets what was loaded; readers stay.
    static void Reset();

private:
    template <class T>
    friend class AssetLoad;
    using Maker = std::function<Ref<Object>()>;
    using Reader = std::function<Maker(const AssetFile&)>;
    struct Loading;

    template <class T>
    static Ref<T> As(const Ref<Object>& object) {
        return Ref<T>(static_cast<T*>(object.Get()));
    }
    static void RegisterReader(const void* type, std::vector<std::string> endings, Reader reader);
    static std::string FindFile(const void* type, std::string_view path);
    static bool HasObject(const void* type, std::string_view path);
    static std::string PlaceOf(const void* type, std::string_view path);
    static std::string DeliveredPlace(std::string_view path);
    static Ref<Object> LoadAt(const void* type, std::string_view place);
    static Ref<Object> LoadObject(const void* type, std::string_view path);
    static Ref<Object> DecodeObject(const void* type, const AssetFile& file);
    static std::vector<std::string> PathsBelow(const void* type, std::string_view folder);
    static void PrepareObject(const void* type, std::string_view path);
    static std::shared_ptr<Loading> StartLoad(const void* type, std::string_view path);
    static bool Finished(Loading& loading);
    static Ref<Object> ResultOf(const Loading& loading);
};

template <class T>
class AssetLoad {
public:
    AssetLoad() = default;
    bool Done() const { return loading_ && AssetStore::Finished(*loading_); }
    /// None before the end, and when there is no such asset.
    Ref<T> Result() const { return Done() ? AssetStore::As<T>(AssetStore::ResultOf(*loading_)) : Ref<T>(); }

private:
    friend class AssetStore;
    explicit AssetLoad(std::shared_ptr<AssetStore::Loading> loading) : loading_(std::move(loading)) {}
    std::shared_ptr<AssetStore::Loading> loading_;
};

/// A file as it is: tables, layouts, scripts. Its endings are .bytes, .txt, .json, .csv and .xml.
class DataAsset final : public Object {
public:
    explicit DataAsset(Bytes bytes) : bytes_(std::move(bytes)) {}
    const Bytes& Data() const { return bytes_; }
    /// Without a byte order mark at the start.
    std::string_view Text() const;

private:
    Bytes bytes_;
};

}  // namespace Engine
}  // namespace ZoMobile
