#pragma once

#include <map>

#include "base/json.h"
#include "engine/canvas/elements.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

/// The parts of which the premium store is made. Whatever the content lacks of them is shown plain.
class StoreArt {
public:
    static constexpr Color NameColor = Rgb(0xF5E496), PriceColor = Rgb(0xFAE88C), LightText = Rgb(0xEEECE6),
                           CategoryOnColor = Rgb(0xFFF4CD), Sum = Rgb(0xF5EEC8), Glyph = Rgb(0xE8BE5C),
                           TooDear = Rgb(0xF75050);

    /// Reads the store's layouts.
    StoreArt();

    /// What the store calls an item.
    static std::string ItemName(std::uint32_t itemId);

    Ref<Sprite> ArtSprite(std::string name);
    ImageStyle Look(const std::string& name);
    Image& Art(Parent parent, const std::string& name, const Place& place) {
        return AddImage(parent, "PUS_" + name, place, Look(name));
    }
    /// A touch area over art that shows its button.
    static Button& Hit(Parent parent, const char* name, const Place& place, std::function<void()> action);
    Label& Text(Parent parent, const char* name, const Place& place, std::string value,
                TextStyle style) const;
    const Ref<Font>& Letters() const { return font_; }

    /// The pictures of that list of the site layout.
    void DrawSiteImages(Parent parent, const char* list);
    Button& DialogButton(Parent parent, const char* label, const Place& place, const char* id,
                         const char* siteId, float size, std::function<void()> action);
    static void Passive(Button& button, bool usable);

private:
    Ref<Sprite> SiteSprite(const JsonValue& node);

    Ref<Font> font_;
    ZoUif::Node layout_;
    JsonValue site_;
    std::map<std::string, Ref<Sprite>> artSprites_;
    std::map<const JsonValue*, Ref<Sprite>> siteSprites_;
};

}  // namespace ZoMobile
