#pragma once

#include <functional>
#include <string>

#include "engine/canvas/elements.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

/// Writes on the skill window. Its layout gives places and skins, and nothing else; all places are in its
/// units, y down.
class SkillSheet {
public:
    SkillSheet(const ZoUif::Node& layout, UiRect& sheet) : layout_(layout), sheet_(sheet) {}

    /// That of the node, or the fallback where there is none or it has no size.
    struct Spot {
        std::string id;
        Rect fallback;
    };
    Place PlaceOf(const Spot& spot) const;

    /// Of the letters; the node may ask for larger ones.
    float SizeOf(std::string_view id, float least) const;
    Label& Write(std::string text, const Spot& spot, float size, Color color = Color(1)) const;
    /// In the skin of the node `skin`, or of its own. Without a click it cannot be used.
    Button& AddKey(std::string title, const Spot& spot, std::function<void()> click,
                   std::string_view skin = {}) const;
    void Cover(const char* name, Rect area) const;
    UiRect& Root() const { return sheet_; }

private:
    Ref<Sprite> SkinOf(std::string_view id) const;

    const ZoUif::Node& layout_;
    UiRect& sheet_;
};

}  // namespace ZoMobile
