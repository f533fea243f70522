#pragma once

#include <string>
#include <vector>

#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

/// "C9A227".
Color HexColor(const std::string& hex);
/// Towards white above 0, towards black below it.
Color Toned(const Color& color, float tone);

// Shapes that icons are made of.
Shape Turned(Shape shape, Vec2 about, float degrees);
/// A line that grows thinner or thicker on its way.
Shape Taper(Vec2 from, Vec2 to, float width, float endWidth);
/// A bent line through these points.
Shape Curve(const std::vector<Vec2>& points, float width, float endWidth);
/// A moon: a disc without another one beside it.
Shape Crescent(Vec2 center, float radius, Vec2 bite, float biteRadius);
Shape Star(Vec2 center, int points, float outer, float inner, float turned = 0);

/// Paints icons on a sheet of 32 × 32 units, whatever its size in pixels: things with a dark line around them
/// and rounded edges that catch light from the upper left.
class IconBrush {
public:
    static constexpr float Units = 32;
    explicit IconBrush(int pixels) : picture_(pixels, pixels), unit_(float(pixels) / Units) {}

    /// A solid thing; `round` says how far from its edge the surface is bent.
    void Solid(const Shape& shape, const Color& color, float round = 2);
    /// Several things of one material with one line around all of them.
    void Outline(const Shape& shape, float width = 1.1f);
    void Flat(const Shape& shape, const Color& color);
    /// Light around a shape, as far as it reaches.
    void Glow(const Shape& shape, const Color& color, float reach);
    void Fill(const Shape& shape, const std::function<Color(Vec2)>& color);

    const Painting& Picture() const { return picture_; }
    Painting& Picture() { return picture_; }

private:
    Painting picture_;
    float unit_;
};

}  // namespace ZoMobile::Tools
