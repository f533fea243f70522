/*
 * Makes the card of one buff, tells the gestures on it apart, and supplies the ornament beside the
 * cards. AddBuffCard fills the buff's references and returns the input part, whose three callbacks
 * the caller must set before the first gesture, since calling an empty std::function throws.
 */
#include "hud/buffs/buff_card.h"

#include <glm/geometric.hpp>

#include "engine/draw/painted_texture.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

void ZoActiveBuffIconInput::OnPointerClick(PointerEvent& event) {
    constexpr double DoubleTap = 0.35;
    const double now = Clock::RealSeconds();
    // The release that ends a drag can also arrive as a click, so clicks are ignored during a drag
    // and for 0.2 seconds after it.
    if (event.button != PointerButton::Left || dragged_ || now < suppressClickUntil_) return;
    const bool second = now - lastTap_ <= DoubleTap;
    // A second tap clears the memory, so a third starts afresh: taps at 1.0, 1.3 and 1.5 report 1,
    // 2 and 1.
    lastTap_ = second ? Never : now;
    Click(second ? 2 : 1);
}

void ZoActiveBuffIconInput::OnDragBegin(PointerEvent&) {
    dragged_ = true;
    // A tap before the drag must not pair up with one after it.
    lastTap_ = Never;
}

void ZoActiveBuffIconInput::OnDragEnd(PointerEvent&) {
    EndDrag();
    dragged_ = false;
    suppressClickUntil_ = Clock::RealSeconds() + 0.2;
}

ZoActiveBuffIconInput& AddBuffCard(Parent panel, Buff& buff) {
    Image& card = AddImage(panel, "Buff_" + std::to_string(buff.skillId), Place::TopLeft(0, 0, 45, 61),
                           {.color = {0.07f, 0.08f, 0.12f, 0.84f}, .touch = true});
    Outlined(card, {0.48f, 0.4f, 0.26f, 0.8f});
    buff.card = &card.Owner().Add<UiGroup>();
    buff.icon = &AddImage(card, "Icon", Place::TopLeft(2, 2, 41, 41), {.keepAspect = true});
    buff.time = &AddLabel(card, "Time", Place::TopLeft(0, 44, 45, 17), "",
                          {.size = 12, .bold = true, .smallestSize = 9});
    return card.Owner().Add<ZoActiveBuffIconInput>();
}

// Computes one pixel from its place alone, in layers: the body, its two-pixel border, the inner
// field, and last the round bulb on top.
static Color TubePixel(Vec2 at) {
    auto mix = [](Vec3 from, Vec3 to, float share) { return from + (to - from) * Clamp01(share); };
    Vec3 color = mix({0.8f, 0.85f, 0.93f}, {0.93f, 0.96f, 1}, std::abs(at.x - 19.5f) / 18);
    if (at.x < 2 || at.x > 37 || at.y < 2 || at.y > 79) color = {0.5f, 0.56f, 0.68f};
    if (at.x >= 5 && at.x <= 34 && at.y >= 4 && at.y <= 77)
        color = mix({0.47f, 0.52f, 0.62f}, {0.7f, 0.75f, 0.85f}, (at.y - 4) / 73);
    constexpr float Bulb = 17.9f, Rim = 16.4f;
    const float out = glm::distance(at, Vec2(20, 47.56f));
    const float light = 0.3f * (1 - out / Bulb) + Clamp01(1 - glm::distance(at, Vec2(15.9f, 52.48f)) / 12);
    const Vec3 bulb =
        out >= Rim ? Vec3(0.95f, 0.97f, 1) : mix({0.36f, 0.45f, 0.72f}, {0.8f, 0.86f, 1}, light);
    // Blends the bulb into the tube over one pixel of distance: 16.9 from the centre is all bulb,
    // 17.4 half, and 17.9 or more all tube.
    return {mix(bulb, color, out - Bulb + 1), 1};
}

Ref<Sprite> BuffTube() {
    // A picture from the content goes first. Otherwise the painted one is made once and kept for
    // later calls.
    if (auto picture = WholePicture("UI/ZO/buff_tube")) return picture;
    static Ref<Sprite> painted;
    if (!painted) painted = Sprite::Whole(PaintTexture(40, 82, TubePixel));
    return painted;
}

}  // namespace ZoMobile
