/*
 * Turns what a layout node says of its picture and its text into a sprite and a font size, under
 * the rules of a LayoutStyle. The file name of a picture is stripped to its bare name, looked up
 * in several folders, and the node's part of the texture is then cut out in pixels. Nothing is
 * kept here between calls. The builder of layout_view.cpp asks for both while it makes elements.
 */
#include "ui/layout/layout_style.h"

#include <array>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/canvas/text/font.h"
#include "engine/draw/renderers/sprite.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

/// Without folders and ending.
static std::string BareName(const std::string& file) {
    std::size_t start = file.find_last_of("\\/");
    std::string name = start == std::string::npos ? file : file.substr(start + 1);
    return name.substr(0, name.rfind('.'));
}

/// Layouts name their pictures as they lay on their author's disk; content has them in a few folders.
static Ref<Texture> FindPicture(const std::string& name, const LayoutStyle& style) {
    // The style's own look-up replaces the search below, so null from it means a missing picture.
    if (style.picture) return style.picture(name);
    constexpr std::string_view shared = "UI/ZO/", american = "_us", other = "ak_", skill = "skillicon_";
    auto load = [&](std::string_view folder, std::string_view file) {
        return ZoUifAtlas::Load(std::string(folder) + std::string(file), style.smooth);
    };
    if (auto found = load(style.textures, name)) return found;
    // For "ak_door_us" the names tried are the full one, "ak_door", then "door_us" and
    // "ak_door_us" in the shared folder.
    std::string_view file = name;
    if (file.size() > american.size() &&
        SameIgnoringCase(file.substr(file.size() - american.size()), american))
        if (auto found = load(style.textures, file.substr(0, file.size() - american.size()))) return found;
    if (StartsIgnoringCase(file, other))
        if (auto found = load(shared, file.substr(other.size()))) return found;
    if (!SameIgnoringCase(style.textures, shared))
        if (auto found = load(shared, file)) return found;
    if (StartsIgnoringCase(file, skill))
        if (auto found = load("ZoSkillIcons/", file)) return found;
    return nullptr;
}

Ref<Sprite> CutSprite(const ZoUif::Node& node, const LayoutStyle& style) {
    if (node.texture.empty()) return nullptr;
    auto texture = FindPicture(BareName(node.texture), style);
    if (!texture) {
        if (!style.mayLackPictures) throw DataError("UI texture missing: " + node.texture);
        Log::Warn("ZOMOBILE_UIF_TEXTURE_MISSING: {}", node.texture);
        return nullptr;
    }

    // The layout measures from the top of the texture.
    Vec2 size = texture->Size(), low{node.uv.x, 1 - (node.uv.y + node.uv.height)},
         high{node.uv.x + node.uv.width, 1 - node.uv.y};
    // From fractions to pixels, y now up: the top quarter of a texture 256 high runs from 192 to
    // 256.
    low *= size;
    high *= size;
    for (int axis = 0; axis < 2; ++axis) {
        // The edges are rounded, not the size, so parts that share an edge still meet.
        if (style.cut != SpriteCut::Exact) {
            low[axis] = RoundEven(low[axis]);
            high[axis] = RoundEven(high[axis]);
        }
        low[axis] = Clamp(low[axis], 0.0f, size[axis]);
        high[axis] = Clamp(high[axis], 0.0f, size[axis]);
        // Also catches a part whose edges are reversed or that lies outside the texture.
        if (high[axis] - low[axis] < 1) return nullptr;
    }
    // Edges at 10 and 20 become 10.5 and 19.5; parts of two pixels or less stay whole.
    if (style.cut == SpriteCut::Inset && high.x - low.x > 2 && high.y - low.y > 2)
        for (int axis = 0; axis < 2; ++axis) {
            if (low[axis] > 0) low[axis] += 0.5f;
            if (high[axis] < size[axis]) high[axis] -= 0.5f;
        }
    return Sprite::Make(texture, {low.x, low.y, high.x - low.x, high.y - low.y});
}

float FontSize(const ZoUif::Node& node, const LayoutStyle& style) {
    // With a height of 8, a smallest of 9 and a scale of 1.3 this is 11.7, rounded to 12.
    int smallest = style.ownBounds ? style.smallestFont : std::max(style.smallestFont, 10);
    return RoundEven(static_cast<float>(std::max(node.fontHeight, smallest)) * style.fontScale);
}

}  // namespace ZoMobile
