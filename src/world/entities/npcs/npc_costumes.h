#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>

#include "engine/draw/texture.h"

namespace ZoMobile {

/// Where the pictures of NPC models lie that came without any: loose files, a folder for each model.
struct ZoNpcCostumePaths {
    /// Exists only where content is prepared, and counts first.
    static std::filesystem::path ProjectRoot();
    static std::filesystem::path StreamedRoot();
    /// Empty for a stem that would leave the roots.
    static std::filesystem::path ResolveStemFolder(const std::string& stem);
};

/// Each file and folder is looked for once. Stems are in lower case; names of files match in any.
namespace NpcCostumes {

Ref<Texture> LoadDisk(const std::string& stem, const std::string& file);
Ref<Texture> LoadDiskRoot(const std::string& file);
/// By name.
std::span<const Ref<Texture>> FolderTextures(const std::string& stem);
/// Of the project's folder whose name is nearest to the stem.
std::span<const Ref<Texture>> FolderTexturesFuzzy(const std::string& stem);

}  // namespace NpcCostumes
}  // namespace ZoMobile
