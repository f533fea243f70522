/*
 * Loads the terrain's files, pictures and shaders by name and reads tables of numbers from plain
 * text. LinesOf cuts a text into lines of words, and ReadNumbers turns such words into floats
 * through Number. Bad input is reported by an empty result or false, which callers have to check.
 */
#include "world/terrain/terrain_assets.h"

#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/draw/pictures.h"

namespace ZoMobile {

Ref<DataAsset> TerrainAssets::File(const std::string& name) {
    return ZoContentResources::Load<DataAsset>(std::string(Folder) + name);
}

Ref<Texture> TerrainAssets::Picture(const std::string& name, TextureWrap wrap) {
    auto picture = ZoContentResources::Load<Texture>(std::string(Folder) + name);
    if (picture) {
        picture->wrap = wrap;
        picture->mipmaps = true;
        KeepOnCardOnly(*picture);
    }
    return picture;
}

Ref<TextureArray> TerrainAssets::Slices(const std::string& name) {
    return ZoContentResources::Load<TextureArray>(std::string(Folder) + name);
}

const Shader* TerrainAssets::Look(std::string_view path, std::string_view builtIn) {
    const Shader* shader = Shader::Named(path);
    return shader ? shader : Shader::Named(builtIn);
}

// The words point into the file's text and are good only as long as that is.
std::vector<TerrainAssets::Words> TerrainAssets::LinesOf(const DataAsset* file) {
    std::vector<Words> lines;
    if (!file) return lines;
    const std::string_view text = file->Text();
    Words words;
    // The extra round at text.size() stores a last line that ends in a blank, such as "a ". In
    // "a\r\nb" the \n finds no words waiting and so adds no line.
    for (std::size_t at = 0; at <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(" \t\r\n", at), text.size());
        if (end > at) words.push_back(text.substr(at, end - at));
        const bool endsLine = end == text.size() || text[end] == '\r' || text[end] == '\n';
        if (endsLine && !words.empty()) lines.push_back(std::exchange(words, {}));
        at = end + 1;
    }
    return lines;
}

std::optional<float> TerrainAssets::Number(std::string_view word) {
    const auto number = ParseNumber(word);
    // Negated so that NaN fails too; the bound keeps the cast within the range of a float.
    if (!number || !(std::abs(*number) < 1e30)) return std::nullopt;
    return float(*number);
}

bool TerrainAssets::ReadNumbers(std::span<const std::string_view> words, std::span<float> numbers) {
    // All words are checked before the first write, at the price of parsing each twice, so a
    // failure leaves numbers untouched.
    if (words.size() != numbers.size() ||
        !std::ranges::all_of(words, [](auto word) { return Number(word).has_value(); }))
        return false;
    for (std::size_t i = 0; i < words.size(); ++i) numbers[i] = *Number(words[i]);
    return true;
}

Ref<Material> TerrainAssets::RuntimeMaterial(const Shader& shader, std::string name) {
    auto material = MakeAsset<Material>(shader);
    material->name = std::move(name);
    material->runtime = true;
    return material;
}

}  // namespace ZoMobile
