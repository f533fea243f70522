/*
 * Describes a part of a texture, cut to the texture's edges once when it is made; its shares of
 * the texture are worked out from that on demand.
 */
#include "engine/draw/renderers/sprite.h"

#include <algorithm>

#include "base/errors.h"

namespace ZoMobile {
inline namespace Engine {

Sprite::Sprite(Ref<Texture> texture, Rect pixels, Vec4 border, float pixelsPerUnit)
    : texture_(std::move(texture)), border_(border), pixelsPerUnit_(pixelsPerUnit) {
    if (!texture_) throw ArgumentError("a sprite without a texture");
    // Written as a negation so that NaN is refused too.
    if (!(pixelsPerUnit > 0)) throw ArgumentError("a sprite without pixels per unit");
    const Vec2 size = texture_->Size();
    const Vec2 low(std::clamp(pixels.x, 0.0f, size.x), std::clamp(pixels.y, 0.0f, size.y));
    // The upper corner cannot fall below the lower one, so a negative size becomes an empty one.
    // On a texture 100 wide, x = -10 with a width of 30 ends up as 0 to 20.
    const Vec2 high(std::clamp(pixels.x + pixels.width, low.x, size.x),
                    std::clamp(pixels.y + pixels.height, low.y, size.y));
    pixels_ = {low.x, low.y, high.x - low.x, high.y - low.y};
    name = texture_->name;
}

Ref<Sprite> Sprite::Make(Ref<Texture> texture, Rect pixels, Vec4 border, float pixelsPerUnit) {
    return MakeAsset<Sprite>(std::move(texture), pixels, border, pixelsPerUnit);
}

Ref<Sprite> Sprite::Whole(Ref<Texture> texture) {
    // Checked here too, because Size() is called before the constructor gets to see the texture.
    if (!texture) throw ArgumentError("a sprite without a texture");
    const Vec2 size = texture->Size();
    return Make(std::move(texture), {0, 0, size.x, size.y});
}

Rect Sprite::Uv() const {
    const Vec2 size = texture_->Size();
    return {pixels_.x / size.x, pixels_.y / size.y, pixels_.width / size.x, pixels_.height / size.y};
}

}  // namespace Engine
}  // namespace ZoMobile
