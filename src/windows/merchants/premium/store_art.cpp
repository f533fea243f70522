/*
 * Supplies the pictures, texts and buttons of a store window, and the names of its items. The
 * constructor reads the font and two layouts; a layout that cannot be read stays empty, and the
 * methods then use plain colours or leave the picture out. ArtSprite finds pictures by name and
 * SiteSprite by JSON node, and both keep the sprites they make for later calls.
 */
#include "windows/merchants/premium/store_art.h"

#include <algorithm>
#include <filesystem>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_upgrades.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/text/font.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

namespace {

JsonValue ReadJson(const char* resource) {
    try {
        if (const auto file = ZoContentResources::Load<DataAsset>(resource)) return ParseJson(file->Text());
    } catch (const std::runtime_error& error) {
        Log::Warn("ZOMOBILE_PUS_UIF: {}", error.what());
    }
    // An absent or broken file ends as an empty value, which ListOf and TextOf turn into an empty
    // list or text, so their callers need no check.
    return {};
}

std::span<const JsonValue> ListOf(const JsonValue& value) {
    return value.IsArray() ? value.Items() : std::span<const JsonValue>();
}
std::string TextOf(const JsonValue& value) { return value.IsText() ? value.AsString() : ""; }

/// Left, top, right and bottom.
std::optional<Vec4> EdgesOf(const JsonValue& value) {
    const auto edges = ListOf(value);
    if (edges.size() < 4 || !std::ranges::all_of(edges, &JsonValue::IsNumber)) return std::nullopt;
    return Vec4(edges[0].AsNumber(), edges[1].AsNumber(), edges[2].AsNumber(), edges[3].AsNumber());
}

std::map<std::int64_t, std::string> ReadNames() {
    const JsonValue file = ReadJson("UI/ZO/pus_item_names");
    std::map<std::int64_t, std::string> names;
    // Entries with id 0 or a blank name are dropped, and the last of several with the same id
    // wins.
    for (const JsonValue& item : ListOf(file["items"]))
        if (item["id"].IsInteger() && item["id"].AsInteger() != 0 && !IsBlank(TextOf(item["name"])))
            names[item["id"].AsInteger()] = TextOf(item["name"]);
    return names;
}

}  // namespace

StoreArt::StoreArt()
    : font_(ZoContentResources::Load<Font>("UI/FarholtZO/Fonts/Inter-SemiBold")),
      site_(ReadJson("UI/ZO/farholt_pus_layout_flat")) {
    try {
        layout_ = ZoUif::Open("UI/ZO/re_powerupstore");
    } catch (const std::runtime_error& error) {
        Log::Warn("ZOMOBILE_PUS_UIF: {}", error.what());
    }
}

std::string StoreArt::ItemName(std::uint32_t itemId) {
    static LazyTable<std::map<std::int64_t, std::string>> names{ReadNames};
    // A name from the store's own file goes first, with the item's plus added. Blank catalogue
    // names and those starting with '#' count as missing and give the placeholder text.
    if (const auto own = names->find(itemId); own != names->end())
        return ZoItemUpgradeCatalog::AddPlus(own->second, itemId);
    const std::string name = EquipmentNameCatalog::NameOf(itemId);
    return IsBlank(name) || name.starts_with('#') ? "Ürün adı eksik" : name;
}

Ref<Sprite> StoreArt::ArtSprite(std::string name) {
    constexpr float PixelsPerUnit = 170;
    // A reference to the map's slot, so the assignment at the end fills the cache. A picture that
    // is not found leaves the slot empty, and the next call searches again.
    Ref<Sprite>& sprite = artSprites_[name];
    if (sprite) return sprite;
    auto texture = ZoContentResources::Load<Texture>("UI/ZO/pus2/" + name);
    // A missing pus_cat_off5 is drawn with pus_cat_off1 and cached under its own name;
    // pus_cat_off0 gets no such substitute.
    if (!texture && name.starts_with("pus_cat_off") && name != "pus_cat_off0")
        texture = ZoContentResources::Load<Texture>("UI/ZO/pus2/pus_cat_off1");
    if (!texture) return Log::Warn("ZOMOBILE_PUS_ART: eksik {}", name), nullptr;
    const Vec4 border = name == "pus_pill"  ? Vec4(24, 20, 24, 20)
                        : name == "pus_row" ? Vec4(24, 10, 24, 10)
                                            : Vec4(0);
    return sprite =
               Sprite::Make(texture, {0, 0, texture->Size().x, texture->Size().y}, border, PixelsPerUnit);
}

ImageStyle StoreArt::Look(const std::string& name) {
    const Ref<Sprite> sprite = ArtSprite(name);
    return {.sprite = sprite, .color = sprite ? Color(1) : Color(0.08f, 0.07f, 0.06f, 0.95f)};
}

Button& StoreArt::Hit(Parent parent, const char* name, const Place& place, std::function<void()> action) {
    Button& button = AddButton(parent, name, place, {.color = Color(0)}, std::move(action));
    button.SetLook(PlainLook{});
    return button;
}

Label& StoreArt::Text(Parent parent, const char* name, const Place& place, std::string value,
                      TextStyle style) const {
    style.font = font_;
    Label& label = AddLabel(parent, name, place, std::move(value), style);
    label.Owner().Add<Shadow>().Set({0, 0, 0, 0.9f}, {1, -1});
    return label;
}

Ref<Sprite> StoreArt::SiteSprite(const JsonValue& node) {
    const auto uv = EdgesOf(node["uv"]);
    if (!uv || TextOf(node["tex"]).empty()) return nullptr;
    // The key is the node's address, so site_ must not change or move once sprites have been made
    // from it.
    Ref<Sprite>& sprite = siteSprites_[&node];
    if (sprite) return sprite;
    // Backslashes are replaced first, because outside Windows a path does not split at them.
    // "ui\ak_bar.tga" ends as "bar".
    std::string name = std::filesystem::path(Replaced(TextOf(node["tex"]), "\\", "/")).stem().string();
    if (name.starts_with("ak_")) name.erase(0, 3);
    Ref<Texture> texture = ZoUifAtlas::Load("UI/ZO/" + name);
    if (!texture) texture = ZoContentResources::Load<Texture>("UI/ZO/" + name);
    if (!texture) return nullptr;
    // The uv edges count from the top, the sprite from the bottom. Edges 0, 0.25, 0.5, 0.75 on a
    // texture 256 by 128 give the corner (0, 32) and the size (128, 64).
    const Vec2 corner = Vec2(uv->x, 1 - uv->w) * texture->Size(),
               size = Vec2(uv->z - uv->x, uv->w - uv->y) * texture->Size();
    if (size.x < 1 || size.y < 1) return nullptr;
    return sprite = Sprite::Make(texture, {corner.x, corner.y, size.x, size.y});
}

void StoreArt::DrawSiteImages(Parent parent, const char* list) {
    // Nodes without a usable rectangle or picture are left out. Edges 10, 20, 110, 50 place a
    // picture of 100 by 30 at (10, 20).
    for (const JsonValue& node : ListOf(site_[list]))
        if (const auto at = EdgesOf(node["rect"]); at && SiteSprite(node))
            AddImage(parent, "PUS_UIF_" + TextOf(node["id"]),
                     Place::TopLeft(at->x, at->y, at->z - at->x, at->w - at->y),
                     {.sprite = SiteSprite(node)});
}

Button& StoreArt::DialogButton(Parent parent, const char* label, const Place& place, const char* id,
                               const char* siteId, float size, std::function<void()> action) {
    const Color plain =
        layout_.Find(id) ? Color(0.24f, 0.2f, 0.13f, 0.95f) : Color(0.18f, 0.18f, 0.21f, 0.95f);
    Button& button = AddButton(parent, id, place, {.color = plain}, std::move(action));
    const auto looks = ListOf(site_["buttons"]);
    auto named = [&](const char* name) {
        return std::ranges::find_if(looks, [&](const JsonValue& look) { return TextOf(look["id"]) == name; });
    };
    // The look under siteId goes before the one under id. If the chosen look has no normal
    // picture, the button keeps its plain colour, which depends on whether the layout knows the
    // id.
    const auto look = named(siteId) != looks.end() ? named(siteId) : named(id);
    if (const Ref<Sprite> normal = look != looks.end() ? SiteSprite((*look)["normal"]) : nullptr) {
        button.Owner().Get<Image>()->SetStyle({.sprite = normal, .touch = true});
        button.SetLook(ControlSprites{.highlighted = SiteSprite((*look)["hover"]),
                                      .pressed = SiteSprite((*look)["pressed"])});
    }
    Text(button, "Label", Place::Fill(), label, {.size = size});
    return button;
}

void StoreArt::Passive(Button& button, bool usable) {
    auto grey = [&](float level) { return usable ? Color(1) : Color(level, level, level, 1); };
    button.SetUsable(usable);
    // Without a picture the face keeps its plain colour, which the tint would otherwise replace.
    if (auto* face = button.Owner().Get<Image>(); face->GetSprite()) face->SetColor(grey(0.42f));
    // Needs a label below the button, such as the one DialogButton adds; a usable button's label
    // turns white.
    button.Owner().GetBelow<Label>(Among::All)->SetColor(grey(0.6f));
}

}  // namespace ZoMobile
