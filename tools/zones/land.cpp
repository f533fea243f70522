/*
 * Answers what the ground is like at a point, computed afresh from the plan at each call. Height
 * comes from noise, hills and flats, and Normal and Wild build on it. CoverAt and Wild measure
 * distances to ways and squares with OutsideWay and OutsideBox, which are negative inside.
 */
#include "tools/zones/land.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "tools/drawing/painting.h"

namespace ZoMobile::Tools {

void FromJson(const JsonValue& json, Paint& paint) {
    const std::string& text = json.AsString();
    if (text.size() != 7 || text[0] != '#') throw JsonError("not a colour: " + text);
    paint.rgb = Vec3(Rgb(static_cast<std::uint32_t>(std::stoul(text.substr(1), nullptr, 16))));
}

// For a box of 4 by 2 around the origin, (5, 0) gives 3 and the middle gives -1, the way to the
// nearest edge.
static float OutsideBox(Vec2 at, Vec2 center, Vec2 size) {
    const Vec2 beyond = glm::abs(at - center) - size * 0.5f;
    return glm::length(glm::max(beyond, Vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.0f);
}

// Fewer than two points leave the huge start value, so such a way is far from everywhere.
static float OutsideWay(Vec2 at, const std::vector<Vec2>& points, float width) {
    float nearest = 1e9f;
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        nearest = std::min(nearest, DistanceToLine(at, points[i], points[i + 1]));
    return nearest - width / 2;
}

float Land::Height(Vec2 at) const {
    float height = plan_.height + plan_.rolling * (Clouds(at / 110.0f, 1024, 3, 5) - 0.5f) * 2;
    for (const auto& hill : plan_.hills) {
        const float away = glm::length((at - hill.at) / hill.radius);
        // Reversed edges give 1 at the top, 0.5 at half the radius and 0 from the radius on.
        const float slope = glm::smoothstep(1.0f, 0.0f, away);
        height += hill.height * slope * (0.8f + 0.4f * Clouds(at / 45.0f, 1024, 3, 9));
    }
    // Flats come after the hills to level them too; where two overlap, the later one wins.
    for (const auto& flat : plan_.flats)
        height = glm::mix(flat.height, height,
                          glm::smoothstep(0.0f, flat.edge, OutsideBox(at, flat.at, flat.size)));
    return height;
}

Vec3 Land::Normal(Vec2 at) const {
    constexpr float step = 1.5f;
    // Heights rising by 0.3 along x over these 3 metres give (-0.3, 3, 0), which leans downhill.
    return glm::normalize(Vec3(Height(at - Vec2(step, 0)) - Height(at + Vec2(step, 0)), 2 * step,
                               Height(at - Vec2(0, step)) - Height(at + Vec2(0, step))));
}

Land::Cover Land::CoverAt(Vec2 at) const {
    Cover cover;
    const float wander = (Clouds(at / 5.0f, 1024, 2, 3) - 0.5f) * 1.6f;
    // Later calls override earlier ones, so squares win over ways. Paving fades within half a
    // metre of the border; without wander, the earth beside it fades from 0 to 2 metres outside.
    auto add = [&](float outside, const std::string& ground) {
        const float inside = Clamp01(0.5f - outside);
        if (ground == "paving")
            cover.paving = std::max(cover.paving, inside);
        else
            cover.paving = std::min(cover.paving, 1 - inside);
        // Feet wear the grass beside every way.
        if (ground == "grass")
            cover.earth = std::min(cover.earth, 1 - inside);
        else
            cover.earth = std::max(
                cover.earth, Clamp01(0.5f - (outside + wander - (ground == "paving" ? 1.0f : 0.0f)) / 2));
    };
    for (const auto& way : plan_.ways) add(OutsideWay(at, way.points, way.width), way.ground);
    for (const auto& square : plan_.squares) add(OutsideBox(at, square.at, square.size), square.ground);
    return cover;
}

bool Land::Wild(Vec2 at, float around) const {
    if (Height(at) < plan_.water + 0.4f) return false;
    for (const auto& way : plan_.ways)
        if (OutsideWay(at, way.points, way.width) < around) return false;
    for (const auto& square : plan_.squares)
        if (OutsideBox(at, square.at, square.size) < around) return false;
    for (const auto& thing : plan_.things) {
        // A thing of 10 by 8 keeps 6 metres clear plus the margin; one with points counts as a way
        // as wide as its size.y.
        const float reach = std::max({thing.size.x, thing.size.y, 1.0f}) * 0.6f + around;
        if (thing.points.empty() ? glm::distance(at, thing.at) < reach
                                 : OutsideWay(at, thing.points, thing.size.y) < around)
            return false;
    }
    return true;
}

}  // namespace ZoMobile::Tools
