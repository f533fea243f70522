/*
 * Places labels, keys and covers on the sheet of the skill window, with positions, letter sizes
 * and skins looked up in a parsed layout by node id. Write and AddKey both go through PlaceOf and
 * SizeOf, which use the caller's values where the layout has nothing usable. The layout and the
 * sheet are held by reference and must outlive the object.
 */
#include "windows/character/skill_sheet.h"

#include "engine/draw/renderers/sprite.h"
#include "ui/layout/layout_style.h"

namespace ZoMobile {

static const ZoUif::Node* NodeOf(const ZoUif::Node& layout, std::string_view id) {
    return id.empty() ? nullptr : layout.Find(id);
}

Place SkillSheet::PlaceOf(const Spot& spot) const {
    const ZoUif::Node* node = NodeOf(layout_, spot.id);
    // A node without width or height counts as missing, so its element still gets a visible place.
    if (!node || node->rect.width <= 0 || node->rect.height <= 0)
        return Place::TopLeft(spot.fallback.x, spot.fallback.y, spot.fallback.width, spot.fallback.height);
    // Relative to the layout's own corner: with the layout at x 100, a node at x 137 lands at 37.
    return Place::TopLeft(Vec2(node->rect.x - layout_.rect.x, node->rect.y - layout_.rect.y),
                          Vec2(node->rect.width, node->rect.height));
}

float SkillSheet::SizeOf(std::string_view id, float least) const {
    const ZoUif::Node* node = NodeOf(layout_, id);
    return node ? std::max(least, static_cast<float>(node->fontHeight)) : least;
}

Label& SkillSheet::Write(std::string text, const Spot& spot, float size, Color color) const {
    size = SizeOf(spot.id, size);
    return AddLabel(sheet_, "Label", PlaceOf(spot), std::move(text),
                    {.size = size, .color = color, .align = Corner::Center});
}

Ref<Sprite> SkillSheet::SkinOf(std::string_view id) const {
    const ZoUif::Node* node = NodeOf(layout_, id);
    if (!node) return nullptr;
    const ZoUif::Node* picture = node->type == ZoUif::NodeType::Image ? node : nullptr;
    // A node that is an image is its own skin. Otherwise the first image child that is not
    // reserved wins, and a reserved one serves only if there is no other.
    for (const ZoUif::Node& child : node->children)
        if (picture != node && child.type == ZoUif::NodeType::Image &&
            (!picture || (!child.reserved && picture->reserved)))
            picture = &child;
    return picture ? CutSprite(*picture, {.mayLackPictures = true}) : nullptr;
}

Button& SkillSheet::AddKey(std::string title, const Spot& spot, std::function<void()> click,
                           std::string_view skin) const {
    // Read before `click` is moved into the button, since colours and SetUsable depend on it.
    const bool usable = bool(click);
    if (skin.empty()) skin = spot.id;
    const Ref<Sprite> sprite = SkinOf(skin);
    const Color color = sprite
                            ? (usable ? Color(1) : Color(0.4f, 0.4f, 0.4f, 0.8f))
                            : (usable ? Color(0.21f, 0.17f, 0.12f, 0.87f) : Color(0.12f, 0.12f, 0.12f, 0.8f));
    // The size comes from the node that gives the skin, which may differ from the one that gives
    // the place.
    const float size = SizeOf(skin, title.starts_with('+') ? 17 : 12);
    Button& button = AddButton(sheet_, spot.id.empty() ? title : spot.id, PlaceOf(spot),
                               {.sprite = sprite, .color = color}, title,
                               {.size = size,
                                .color = usable ? Color(1) : Color(0.5f, 0.5f, 0.5f, 1),
                                .align = Corner::Center,
                                .wrap = false},
                               std::move(click));
    button.SetUsable(usable);
    return button;
}

void SkillSheet::Cover(const char* name, Rect area) const {
    AddImage(sheet_, name, PlaceOf({"", area}), {.color = {0.04f, 0.04f, 0.06f, 0.96f}, .touch = true});
}

}  // namespace ZoMobile
