#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset_store.h"
#include "engine/draw/material.h"
#include "engine/draw/texture_array.h"

namespace ZoMobile {

/// What the layers of a terrain load. Names count from the folder "ZoTerrainHD/"; what is missing is none.
namespace TerrainAssets {

constexpr std::string_view Folder = "ZoTerrainHD/";

Ref<DataAsset> File(const std::string& name);
/// One that lies over a whole map is clamped.
Ref<Texture> Picture(const std::string& name, TextureWrap wrap = TextureWrap::Clamp);
Ref<TextureArray> Slices(const std::string& name);
/// The content's shader, or else the built-in one.
const Shader* Look(std::string_view path, std::string_view builtIn);

using Words = std::vector<std::string_view>;
/// The lines of a text that have words, which stand between blanks and tabs. None for no file.
std::vector<Words> LinesOf(const DataAsset* file);
std::optional<float> Number(std::string_view word);
/// Writes all numbers, or nothing unless there are exactly so many and each is one.
bool ReadNumbers(std::span<const std::string_view> words, std::span<float> numbers);

Ref<Material> RuntimeMaterial(const Shader& shader, std::string name);

}  // namespace TerrainAssets

}  // namespace ZoMobile
