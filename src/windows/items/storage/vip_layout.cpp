/*
 * Turns the JSON text of the premium warehouse into elements on a panel. Build parses the text and
 * walks the tree once, parents before children: labels, pictures and the close button are made as
 * they are met, while slot and key areas are merely collected for the caller to fill. Lock
 * pictures are both drawn and handed back, so that the caller can switch them. The textures loaded
 * on the way are remembered for the length of one Build.
 */
#include "windows/items/storage/vip_layout.h"

#include <map>
#include <optional>

#include "base/errors.h"
#include "base/json.h"
#include "base/numbers.h"
#include "engine/canvas/elements.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

namespace {

std::string TextOf(const JsonValue& value) { return value.IsText() ? value.AsString() : ""; }
int NumberOf(const JsonValue& value) { return value.IsNumber() ? RoundToInt(value.AsNumber()) : 0; }

/// From left, top, right and bottom.
std::optional<Rect> RectOf(const JsonValue& value) {
    // Corners beyond the fourth are ignored, and fewer than four count as no rect at all.
    if (!value.IsArray() || value.Items().size() < 4) return std::nullopt;
    auto at = [&](std::size_t i) { return float(value.Items()[i].AsNumber()); };
    // Corners become a size here: [10, 20, 110, 50] gives x 10, y 20, width 100, height 30.
    return Rect{at(0), at(1), at(2) - at(0), at(3) - at(1)};
}

struct Walk {
    SceneObject& panel;
    const std::function<void()>& close;
    VipLayout found{};
    std::map<std::string, Ref<Texture>> textures{};  ///< missing ones too

    Ref<Sprite> SpriteOf(const JsonValue& node) {
        std::string name = TextOf(node["tex"]);
        const auto uv = RectOf(node["uv"]);
        if (name.empty() || !uv) return nullptr;
        // Leaves the bare name: "a\b/c.dds" becomes "c". Without a separator npos + 1 is 0 and
        // nothing is erased; without a dot substr keeps the whole name.
        name.erase(0, name.find_last_of("\\/") + 1);
        name = name.substr(0, name.rfind('.'));
        // A failed load is stored as null, so the same name is not tried again.
        if (!textures.contains(name)) textures[name] = ZoUifAtlas::Load("UI/ZO/" + name);
        const Ref<Texture>& texture = textures[name];
        if (!texture || uv->width <= 0 || uv->height <= 0) return nullptr;
        // The layout counts v downwards and the sprite upwards, hence 1 minus the lower edge. In a
        // 256 by 256 texture, uv [0, 0, 0.5, 0.25] is 128 by 64 with its corner at (0, 192); the
        // rim makes it 127 by 63 at (0.5, 192.5). A side of two pixels or less keeps its full
        // length.
        const Vec2 whole(texture->Width(), texture->Height()), size = uv->Size() * whole;
        // Half a pixel less on each side, so that no neighbour shows.
        const Vec2 rim(size.x > 2, size.y > 2), corner = Vec2(uv->x, 1 - uv->Max().y) * whole + rim / 2.0f;
        return Sprite::Make(texture, {corner.x, corner.y, size.x - rim.x, size.y - rim.y});
    }

    // The picture of a button is its first image child whose "reserved" is 0; a value that is no
    // number counts as 0 too.
    Ref<Sprite> NormalSpriteOf(const JsonValue& button) {
        if (button["children"].IsArray())
            for (const JsonValue& child : button["children"].Items())
                if (TextOf(child["type"]) == "image" && NumberOf(child["reserved"]) == 0)
                    return SpriteOf(child);
        return nullptr;
    }

    void Visit(const JsonValue& node) {
        constexpr float RightPart = 335;
        const std::string type = TextOf(node["type"]), id = TextOf(node["id"]);
        const auto rect = RectOf(node["rect"]);
        if (type == "base" && id == "base_notice") return;
        // Whatever is not drawn itself is a mere container, even an image or string without a
        // rect, and its children are visited. Nodes handled below this point are not descended
        // into.
        if (type != "area" && type != "button" && !(rect && (type == "image" || type == "string"))) {
            if (node["children"].IsArray())
                for (const JsonValue& child : node["children"].Items()) Visit(child);
            return;
        }
        // The left edge alone decides: what starts at 334 is kept in full, what starts at 335 is
        // dropped.
        if (!rect || rect->x >= RightPart) return;
        const Place place = Place::TopLeft(rect->Min(), rect->Size());
        if (type == "area") {
            if (const int kind = NumberOf(node["areaType"]);
                kind == VipLayout::SlotArea || kind == VipLayout::KeyArea)
                found.areas.push_back({kind, id, *rect});
        } else if (type == "string") {
            AddLabel(panel, id, place, id == "str_page" ? "1" : TextOf(node["text"]),
                     {.size = 12, .align = Corner::Left});
        } else if (type == "button") {
            // Other buttons of the tree are left out.
            if (id != "btn_close") return;
            const Ref<Sprite> sprite = NormalSpriteOf(node);
            // Without a sprite the button is still made, with Color(0).
            AddButton(panel, id, place, {.sprite = sprite, .color = Color(sprite ? 1 : 0)}, close);
        } else if (const Ref<Sprite> sprite = SpriteOf(node)) {
            Image& image = AddImage(panel, id, place, {.sprite = sprite});
            if (id.starts_with("lock_")) found.locks.emplace_back(&image.Owner());
        }
    }
};

}  // namespace

VipLayout VipLayout::Build(std::string_view json, SceneObject& panel, const std::function<void()>& close) {
    const JsonValue root = ParseJson(json);
    if (!RectOf(root["rect"])) throw DataError("its root has no rect");
    Walk walk{panel, close};
    walk.Visit(root);
    // A member is not moved out by a plain return, so without std::move the vectors would be
    // copied.
    return std::move(walk.found);
}

}  // namespace ZoMobile
