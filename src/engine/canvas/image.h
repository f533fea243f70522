#pragma once

#include "engine/canvas/graphic.h"
#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {
inline namespace Engine {

/// Which part of a picture is shown as its amount grows from 0 to 1.
enum class Reveal : std::uint8_t {
    Whole,
    FromLeft,
    FromRight,
    FromBottom,
    FromTop,
    Clockwise,  ///< around the middle, from the top
    Counterclockwise
};

struct ImageStyle {
    Ref<Sprite> sprite{};  ///< none for plain colour; one with a border is drawn as a nine-slice
    Color color{1};
    bool touch = false;       ///< takes touches, whatever its opacity
    bool keepAspect = false;  ///< as large as fits in the sprite's proportions
    Reveal reveal = Reveal::Whole;
    float amount = 1;
    float touchAlpha = 0;  ///< touches pass where the sprite is more transparent than that
};

class Image final : public Graphic {
public:
    ImageStyle Style() const;
    void SetStyle(const ImageStyle& style);

    const Ref<Sprite>& GetSprite() const { return style_.sprite; }
    void SetSprite(Ref<Sprite> sprite);
    /// Shown in place of the own sprite while a control says so.
    void SetStateSprite(Ref<Sprite> sprite);
    float Amount() const { return style_.amount; }
    void SetAmount(float amount);
    /// The size at which a pixel of the sprite is a unit (at 100 pixels per unit).
    Vec2 SpriteSize() const;

    bool Touches(Vec2 point) const override;
    void Fill(Triangles& out) const override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Graphic::Fields(field);
        field("sprite", style_.sprite);
        field("keepAspect", style_.keepAspect);
        field("reveal", style_.reveal);
        field("amount", style_.amount);
        field("touchAlpha", style_.touchAlpha);
    }

private:
    const Ref<Sprite>& Shown() const { return stateSprite_ ? stateSprite_ : style_.sprite; }

    ImageStyle style_;
    Ref<Sprite> stateSprite_;
};

/// Shows a texture as it is, such as what a camera films.
class TextureImage final : public Graphic {
public:
    void SetTexture(Ref<Texture> texture);

    void Fill(Triangles& out) const override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Graphic::Fields(field);
        field("texture", texture_);
        field("uv", uv_);
    }

private:
    Ref<Texture> texture_;
    Rect uv_{0, 0, 1, 1};  ///< the part that is shown, as shares of the texture
};

}  // namespace Engine
}  // namespace ZoMobile
