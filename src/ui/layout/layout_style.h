#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/object.h"
#include "base/vectors.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

inline namespace Engine {
class Font;
class SceneObject;
class Sprite;
class Texture;
}  // namespace Engine

enum class SpriteCut {
    WholePixels,
    Exact,
    Inset  ///< half a pixel smaller on each side that does not lie on the texture's edge
};

/// How a screen turns its layout into canvas elements. Most windows take the plain style; a screen that
/// places, cuts, colours or rounds differently has a named one:
///
///   static const LayoutStyle LoginStyle{.fontScale = 1.3f, .smallestFont = 9, .typedLimit = 28};
struct LayoutStyle {
    std::string textures = "UI/ZO/";  ///< where pictures are looked for first; ends in a slash
    /// As large as the layout says, with texts as it aligns them; else it is a page of 1024 by 768 with all
    /// texts in the middle of their places, at size 10 at least.
    bool ownBounds = true;
    Vec2 scale{1};  ///< of places and sizes; texts are not stretched

    SpriteCut cut = SpriteCut::WholePixels;
    bool smooth = false;           ///< pictures with a colour key are blended when scaled
    bool mayLackPictures = false;  ///< a missing one is logged; else the layout cannot be built
    /// What is seen of buttons and images without a picture; a button then makes do with any that it has.
    struct Bare {
        Color button, image;
    };
    std::optional<Bare> bare{};

    bool staysPressed = true;  ///< a button looks so until something else is touched

    float fontScale = 1;
    int smallestFont = 1;
    Ref<Font> font{};                   ///< none for the built-in one
    std::optional<Color> textShadow{};  ///< one unit below and to the right
    int typedLimit = 20;                ///< characters of a text field
    /// Text fields get a text of their own, so far from their sides and from top and bottom; else they need
    /// one of the layout's.
    std::optional<Vec2> typedMargins{};
    bool maskPasswords = false;  ///< as the layout marks them; else the window does it

    /// Gives the texture of a name in place of the common look-up and its colour key.
    std::function<Ref<Texture>(const std::string& name)> picture{};
    /// Nodes for which it says so are left out, with all below them.
    std::function<bool(const ZoUif::Node&)> skip{};
    /// Called for each element once all below it is there.
    std::function<void(const ZoUif::Node&, SceneObject&)> finish{};
};

/// The picture of a node; none when it names no texture, or an empty part of it. A missing texture throws
/// DataError unless the style allows it.
Ref<Sprite> CutSprite(const ZoUif::Node& node, const LayoutStyle& style = {});
/// The size of a node's text.
float FontSize(const ZoUif::Node& node, const LayoutStyle& style = {});

}  // namespace ZoMobile
