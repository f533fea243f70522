#pragma once

#include <functional>
#include <vector>

#include "base/bytes.h"
#include "base/vectors.h"

namespace ZoMobile::Tools {

float DistanceToLine(Vec2 point, Vec2 from, Vec2 to);

/// How far a point lies outside a shape, in pixels; negative inside. Shapes combine: the nearer of two is
/// both together, the farther one what they share.
using Shape = std::function<float(Vec2)>;
Shape Disc(Vec2 center, float radius);
Shape Box(const Rect& area, float corner = 0);
Shape Line(Vec2 from, Vec2 to, float width);
Shape Polygon(std::vector<Vec2> corners);
Shape Ring(Shape shape, float width);
Shape Both(Shape a, Shape b);
Shape Shared(Shape a, Shape b);
Shape Without(Shape a, Shape b);

/// A picture that a program paints; y up, from the lower left.
class Painting {
public:
    Painting(int width, int height, Color color = Color(0));

    int Width() const { return width_; }
    int Height() const { return height_; }
    Color& At(int x, int y) { return pixels_[static_cast<std::size_t>(y * width_ + x)]; }
    /// Lays a shape with soft edges over what is there.
    void Paint(const Shape& shape, Color color);
    void Paint(const Shape& shape, const std::function<Color(Vec2)>& color);
    /// Lays another picture over what is there, with its lower left corner at that place.
    void Lay(const Painting& picture, int left, int bottom);
    Bytes Png() const;

private:
    int width_, height_;
    std::vector<Color> pixels_;
};

/// From one colour to another.
Vec3 Mixed(Vec3 from, Vec3 to, float share);

/// Smooth noise from 0 to 1 that repeats after `period` whole steps in both directions.
float Noise(Vec2 point, int period, std::uint32_t seed = 0);
/// The same, with finer and fainter layers on top.
float Clouds(Vec2 point, int period, int layers, std::uint32_t seed = 0);

}  // namespace ZoMobile::Tools
