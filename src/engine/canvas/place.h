#pragma once

#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

/// Points of a rectangle as shares of its width and height: where a child is anchored, and how a text lies.
namespace Corner {
inline constexpr Vec2 TopLeft{0, 1}, Top{0.5f, 1}, TopRight{1, 1};
inline constexpr Vec2 Left{0, 0.5f}, Center{0.5f, 0.5f}, Right{1, 0.5f};
inline constexpr Vec2 BottomLeft{0, 0}, Bottom{0.5f, 0}, BottomRight{1, 0};
}  // namespace Corner

/// Where a rectangle lies in its parent, in canvas units, y up. The anchors are shares of the parent; where
/// they lie apart the rectangle stretches with it.
struct Place {
    Vec2 anchorMin{0.5f}, anchorMax{0.5f};
    Vec2 pivot{0.5f};
    Vec2 position{0};  ///< of the pivot, from the same share between the anchors
    Vec2 size{100};    ///< more than the distance between the anchors
    float aspect = 0;  ///< width by height; when set, the rectangle keeps it and covers its parent

    /// Its own corner lies beside the same corner of the parent: At(Corner::TopRight, {-8, -8}, {32, 32}).
    static constexpr Place At(Vec2 corner, Vec2 position, Vec2 size) {
        return {
            .anchorMin = corner, .anchorMax = corner, .pivot = corner, .position = position, .size = size};
    }
    /// From the parent's upper left corner, y down, as layouts count.
    static constexpr Place TopLeft(float x, float y, float width, float height) {
        return At(Corner::TopLeft, {x, -y}, {width, height});
    }
    static constexpr Place TopLeft(Vec2 position, Vec2 size) {
        return TopLeft(position.x, position.y, size.x, size.y);
    }
    /// The whole parent but for the margins at its left, bottom, right and top.
    static constexpr Place Fill(float left, float bottom, float right, float top) {
        return Between({0, 0}, {1, 1}, {left, bottom}, {-right, -top});
    }
    static constexpr Place Fill(float margin = 0) { return Fill(margin, margin, margin, margin); }
    /// A part of the parent by shares, and how far the lower left and upper right corners lie from there.
    static constexpr Place Between(Vec2 anchorMin, Vec2 anchorMax, Vec2 offsetMin = Vec2(0),
                                   Vec2 offsetMax = Vec2(0)) {
        return {.anchorMin = anchorMin,
                .anchorMax = anchorMax,
                .position = (offsetMin + offsetMax) * 0.5f,
                .size = offsetMax - offsetMin};
    }
    /// The whole width at the parent's upper edge, so far below it.
    static constexpr Place Row(float top, float height, float margin = 0) {
        return {.anchorMin = {0, 1},
                .anchorMax = {1, 1},
                .pivot = Corner::Top,
                .position = {0, -top},
                .size = {-2 * margin, height}};
    }
    /// The smallest that covers the parent in a picture's proportions.
    static constexpr Place Cover(float aspect) {
        Place place = Fill();
        place.aspect = aspect;
        return place;
    }
    friend bool operator==(const Place&, const Place&) = default;
};

/// A place, turn and scale in the plane: takes points of a rectangle to pixels of the screen.
struct Flat {
    Vec2 x{1, 0}, y{0, 1}, origin{0};

    Vec2 operator*(Vec2 p) const { return origin + x * p.x + y * p.y; }
    Flat operator*(const Flat& inner) const {
        return {x * inner.x.x + y * inner.x.y, x * inner.y.x + y * inner.y.y, *this * inner.origin};
    }
    /// All zero when nothing can be seen of it.
    Flat Inverse() const {
        float area = x.x * y.y - x.y * y.x;
        if (area == 0) return {Vec2(0), Vec2(0), Vec2(0)};
        Flat inverse{Vec2(y.y, -x.y) / area, Vec2(-y.x, x.x) / area, Vec2(0)};
        inverse.origin = -(inverse * origin);
        return inverse;
    }
    friend bool operator==(const Flat&, const Flat&) = default;
};

}  // namespace Engine
}  // namespace ZoMobile
