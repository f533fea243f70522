/*
 * Reads pictures out of UIF layouts and turns them into sprites, answering with an empty node, a
 * null pointer or a null sprite where something is missing, so callers can pass results on
 * unchecked and fall back to plain colours.
 */
#include "windows/social/overlay/whisper_art.h"

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "ui/layout/layout_style.h"

namespace ZoMobile::WhisperArt {

using Node = ZoUif::Node;

Node Open(const std::string& resource) {
    try {
        return ZoUif::OpenInCorner(resource);
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_SOCIAL_UIF {}: {}", resource, error.what());
        return {};
    }
}

Ref<Sprite> SpriteOf(const Node* node) {
    static const LayoutStyle style{.cut = SpriteCut::Exact, .mayLackPictures = true};
    if (!node) return nullptr;
    // The node's own texture wins; otherwise the first image child with reserved 0 stands in.
    if (!node->texture.empty()) return CutSprite(*node, style);
    for (const Node& child : node->children)
        if (child.type == ZoUif::NodeType::Image && child.reserved == 0) return CutSprite(child, style);
    return nullptr;
}

const Node* Child(const Node* node, std::size_t index) {
    return node && index < node->children.size() ? &node->children[index] : nullptr;
}

Frames HeaderFrames(const Node* node) {
    constexpr std::string_view prefix = "img_";
    Frames frames;
    if (!node) return frames;
    for (const Node& child : node->children) {
        if (!StartsIgnoringCase(child.id, prefix)) continue;
        // The digits after the prefix choose the slot: "img_3" fills frames[3], while "img_7" or
        // "img_x" is passed over, since the array ends at 6.
        const auto slot = ParseInteger(child.id.substr(prefix.size()));
        if (slot && *slot >= 0 && *slot < std::ssize(frames)) frames[*slot] = SpriteOf(&child);
    }
    return frames;
}

Ref<Sprite> Sliced(std::string_view path, float border) {
    const auto texture = ZoContentResources::Load<Texture>(path);
    // One border width serves all four sides.
    return texture ? Sprite::Make(texture, {0, 0, texture->Size().x, texture->Size().y}, Vec4(border))
                   : nullptr;
}

}  // namespace ZoMobile::WhisperArt
