/*
 * Finds the loose PNG files of NPC models and loads them as textures. A stem leads to a folder,
 * Listing gives what that folder holds, and Load reads a file from it; LoadDisk and LoadDiskRoot
 * look for one name, the folder functions give all. Each step keeps its result in the shared table
 * `known`, so a file added after the first look at its folder is not noticed.
 */
#include "world/entities/npcs/npc_costumes.h"

#include <algorithm>
#include <map>

#include "base/files.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/draw/pictures.h"
#include "engine/platform/device.h"

namespace ZoMobile {

namespace {

using Path = std::filesystem::path;
using Textures = std::vector<Ref<Texture>>;

constexpr std::string_view FolderEnding = "_tex";

/// What is missing is remembered too.
struct Known {
    std::map<Path, std::vector<Path>> listings;
    std::map<Path, Ref<Texture>> files;
    std::map<std::string, Path> stemFolders;
    // The spans given out point into these lists. A std::map leaves its entries in place when
    // others are added, so they stay valid while the table stands.
    std::map<Path, Textures> folders;
};
LazyTable<Known> known;

const std::vector<Path>& Listing(const Path& folder) {
    const auto [place, first] = known->listings.try_emplace(folder);
    if (!first) return place->second;
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing))
        place->second.push_back(entry.path());
    // The order within a directory is unspecified; sorting keeps first matches and choices by
    // position the same on every run.
    std::ranges::sort(place->second);
    return place->second;
}

bool IsFolder(const Path& path) {
    std::error_code missing;
    return std::filesystem::is_directory(path, missing);
}

Ref<Texture> Load(const Path& file) {
    // The entry is made before reading, so a file that cannot be read or decoded stays null and is
    // not tried again.
    const auto [place, first] = known->files.try_emplace(file);
    const auto bytes = first ? Files::Read(file) : std::nullopt;
    if (!bytes) return place->second;
    try {
        const Ref<Texture> texture = place->second = ReadPicture(*bytes);
        texture->name = file.stem().string();
        texture->wrap = TextureWrap::Repeat;
        texture->mipmaps = true;
        // The lambda holds its own copy of the packed bytes, since `bytes` ends with this call and
        // the pixels may have to be decoded again.
        texture->ReleasePixels([packed = *bytes] { return DecodePicture(packed).pixels; });
    } catch (const DataError&) {
        // Counts as missing.
    }
    return place->second;
}

/// Among what the folder holds, so that no name leads out of it.
Ref<Texture> FindPng(const Path& folder, const std::string& file) {
    const std::string wanted = file + ".png";
    const Path* found = nullptr;
    // An exact name wins over one that differs in case, wherever it stands; among the latter the
    // first counts.
    for (const Path& path : Listing(folder))
        if (const std::string name = path.filename().string();
            name == wanted || (!found && SameIgnoringCase(name, wanted)))
            found = &path;
    return found ? Load(*found) : nullptr;
}

const Textures& AllIn(const Path& folder) {
    const auto [place, first] = known->folders.try_emplace(folder);
    if (!first) return place->second;
    for (const Path& file : Listing(folder))
        if (auto texture = SameIgnoringCase(file.extension().string(), ".png") ? Load(file) : nullptr)
            place->second.push_back(texture);
    return place->second;
}

}  // namespace

Path ZoNpcCostumePaths::ProjectRoot() { return Device::Current().AssetFolder() / "MobCostumes"; }
Path ZoNpcCostumePaths::StreamedRoot() { return ZoContentResources::StreamingRoot() / "ZoNpcCostumes"; }

Path ZoNpcCostumePaths::ResolveStemFolder(const std::string& stem) {
    const std::string name = LowerInvariant(Trimmed(stem)) + std::string(FolderEnding);
    // The length 3 is needed for the zero character to be among those searched for, as a plain
    // literal would end there. A stem like ../wolf gives an empty path.
    if (name.find_first_of(std::string_view("/\\\0", 3)) != std::string::npos) return {};
    const auto [place, first] = known->stemFolders.try_emplace(name);
    if (first) {
        const Path project = ProjectRoot() / name, streamed = StreamedRoot() / name;
        place->second = !IsFolder(project) && IsFolder(streamed) ? streamed : project;
    }
    return place->second;
}

Ref<Texture> NpcCostumes::LoadDisk(const std::string& stem, const std::string& file) {
    return FindPng(ZoNpcCostumePaths::ResolveStemFolder(stem), file);
}

Ref<Texture> NpcCostumes::LoadDiskRoot(const std::string& file) {
    const Ref<Texture> own = FindPng(ZoNpcCostumePaths::ProjectRoot(), file);
    return own ? own : FindPng(ZoNpcCostumePaths::StreamedRoot(), file);
}

std::span<const Ref<Texture>> NpcCostumes::FolderTextures(const std::string& stem) {
    return AllIn(ZoNpcCostumePaths::ResolveStemFolder(stem));
}

std::span<const Ref<Texture>> NpcCostumes::FolderTexturesFuzzy(const std::string& stem) {
    const Path* best = nullptr;
    std::size_t longest = 0;
    for (const Path& folder : Listing(ZoNpcCostumePaths::ProjectRoot())) {
        std::string name = LowerInvariant(folder.filename().string());
        if (name.ends_with(FolderEnding)) name.resize(name.size() - FolderEnding.size());
        const bool akin = name.find(stem) != std::string::npos || stem.find(name) != std::string::npos;
        if (!akin || !IsFolder(folder)) continue;
        if (name == stem) return AllIn(folder);
        // The longest kin wins, and the first by name among equals: for wolf_big, the folder
        // wolf_big_red_tex beats wolf_tex.
        if (name.size() > longest) best = &folder, longest = name.size();
    }
    if (!best) return {};
    return AllIn(*best);
}

}  // namespace ZoMobile
