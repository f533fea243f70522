/*
 * Builds the emblem of a nation as one Shape, scaled by size around a middle point: either a
 * ringed star with eight points or horns with a spear.
 */
#include "tools/drawing/crest.h"

#include <cmath>

namespace ZoMobile::Tools {

static Shape Star(Vec2 middle, float size, int points, float inner) {
    constexpr float Pi = 3.14159265f;
    std::vector<Vec2> corners;
    for (int i = 0; i < points * 2; ++i) {
        const float angle = float(i) / float(points) * Pi;
        corners.push_back(middle + Vec2(std::sin(angle), std::cos(angle)) * size * (i % 2 ? inner : 1.0f));
    }
    return Polygon(corners);
}

Shape Crest(const Nation& nation, Vec2 middle, float size) {
    auto at = [=](float x, float y) { return middle + Vec2(x, y) * size; };
    if (!nation.horned)
        return Both(Both(Star(middle, size, 8, 0.42f), Ring(Disc(middle, size * 0.82f), size * 0.07f)),
                    Ring(Disc(middle, size * 1.02f), size * 0.05f));
    // The second disc is smaller and sits 0.4 higher, so what remains is a crescent open at the
    // top, 0.48 thick below and running out to points at the sides.
    const Shape horns = Without(Disc(at(0, 0.1f), size), Disc(at(0, 0.5f), size * 0.92f));
    return Both(horns, Polygon({at(0, 0.75f), at(0.26f, 0), at(0, -1.25f), at(-0.26f, 0)}));
}

}  // namespace ZoMobile::Tools
