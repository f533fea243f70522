/*
 * Describes solids as functions that give a point's signed distance: plain shapes first, then
 * functions that wrap other bodies and change or merge their answers. Each body keeps copies of
 * what it was made from, so bodies can be nested freely. A shape is known only by asking it point
 * by point, as Outwards does.
 */
#include "tools/figures/field.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/numbers.h"

namespace ZoMobile::Tools {

Body Ball(Vec3 center, float radius) {
    return [=](Vec3 p) { return glm::length(p - center) - radius; };
}

/// A fair distance also far from round.
static float EggDistance(Vec3 p, Vec3 radii) {
    // Divides by how fast `near` grows there. For a ball of radius 0.1 and a point 0.2 from its
    // centre, near is 2 and slope 20, so 2 * 1 / 20 gives the true 0.1. At the centre slope is 0,
    // hence the other branch.
    const float near = glm::length(p / radii), slope = glm::length(p / (radii * radii));
    return slope < 1e-6f ? -std::min({radii.x, radii.y, radii.z}) : near * (near - 1) / slope;
}

Body Egg(Vec3 center, Vec3 radii, const Quat& turn) {
    const Quat back = glm::conjugate(turn);
    return [=](Vec3 p) { return EggDistance(back * (p - center), radii); };
}

Body Block(Vec3 center, Vec3 halfSize, float corner, const Quat& turn) {
    const Quat back = glm::conjugate(turn);
    return [=](Vec3 p) {
        // The corner shrinks the box here and the last step grows it again, so the flat faces stay
        // at halfSize.
        const Vec3 beyond = glm::abs(back * (p - center)) - halfSize + corner;
        return glm::length(glm::max(beyond, Vec3(0))) +
               std::min(std::max({beyond.x, beyond.y, beyond.z}), 0.0f) - corner;
    };
}

Body Strand(std::vector<Bead> beads) {
    // Far from the whole strand it does not matter which bead is nearest.
    constexpr float far = 0.06f;
    Vec3 middle(0);
    for (const Bead& bead : beads) middle += bead.place / float(beads.size());
    float reach = 0;
    for (const Bead& bead : beads) reach = std::max(reach, glm::distance(bead.place, middle) + bead.radius);
    return [beads = std::move(beads), middle, reach](Vec3 p) {
        // The ball around all beads is never farther away than the strand, so this shortcut cannot
        // hide the surface.
        if (const float away = glm::distance(p, middle) - reach; away > far) return away;
        float nearest = 1e9f;
        for (std::size_t i = 0; i + 1 < beads.size(); ++i) {
            const Bead &a = beads[i], &b = beads[i + 1];
            const Vec3 way = b.place - a.place;
            const float share = Clamp01(glm::dot(p - a.place, way) / std::max(glm::dot(way, way), 1e-8f));
            nearest = std::min(
                nearest, glm::length(p - a.place - way * share) - (a.radius + (b.radius - a.radius) * share));
        }
        return nearest;
    };
}

Cut CutAt(const std::vector<Cut>& cuts, float height) {
    // The cuts must not be empty and must rise in height; this keeps the search below within the
    // list.
    if (height <= cuts.front().height) return cuts.front();
    if (height >= cuts.back().height) return cuts.back();
    std::size_t i = 1;
    while (cuts[i].height < height) ++i;
    // An end cut stands in for its missing neighbour, so its slope is that of the straight line to
    // the next cut.
    const Cut& before = cuts[i > 1 ? i - 2 : 0];
    const Cut &a = cuts[i - 1], &b = cuts[i];
    const Cut& after = cuts[std::min(i + 1, cuts.size() - 1)];
    const float span = b.height - a.height, t = (height - a.height) / span;
    // A curve through the cuts whose slope at each is that between its neighbours.
    auto curve = [&](float Cut::*part) {
        const float slopeA = (b.*part - before.*part) / (b.height - before.height) * span;
        const float slopeB = (after.*part - a.*part) / (after.height - a.height) * span;
        const float t2 = t * t, t3 = t2 * t;
        return (2 * t3 - 3 * t2 + 1) * a.*part + (t3 - 2 * t2 + t) * slopeA + (3 * t2 - 2 * t3) * b.*part +
               (t3 - t2) * slopeB;
    };
    return {height, curve(&Cut::width), curve(&Cut::depth), curve(&Cut::forward)};
}

Body Column(std::vector<Cut> cuts) {
    return [cuts = std::move(cuts)](Vec3 p) {
        const Cut cut = CutAt(cuts, p.y);
        const Vec2 flat(p.x, p.z - cut.forward), radii(cut.width, cut.depth);
        const float near = glm::length(flat / radii), slope = glm::length(flat / (radii * radii));
        const float side = slope < 1e-6f ? -std::min(radii.x, radii.y) : near * (near - 1) / slope;
        const float end = std::max(cuts.front().height - p.y, p.y - cuts.back().height);
        // Past a flat end, the ways sideways and up form a right angle; straight above the oval
        // only the latter counts.
        return end <= 0 ? std::max(side, end) : std::hypot(std::max(side, 0.0f), end);
    };
}

static float Melted(float a, float b, float softness) {
    if (softness <= 0) return std::min(a, b);
    // 1 where both are equal, 0 once they differ by softness. With softness 0.02 and both at 0.01
    // the result is 0.01 - 0.005 = 0.005.
    const float near = std::max(softness - std::abs(a - b), 0.0f) / softness;
    return std::min(a, b) - near * near * softness / 4;
}

Body Joined(Body a, Body b, float softness) {
    return [=](Vec3 p) { return Melted(a(p), b(p), softness); };
}
Body Joined(const std::vector<Body>& bodies, float softness) {
    return [=](Vec3 p) {
        float all = 1e9f;
        for (const Body& body : bodies) all = Melted(all, body(p), softness);
        return all;
    };
}
Body Without(Body a, Body b, float softness) {
    // The turned signs make the smaller value the larger: inside a, but outside b.
    return [=](Vec3 p) { return -Melted(-a(p), b(p), softness); };
}
Body Common(Body a, Body b, float softness) {
    return [=](Vec3 p) { return -Melted(-a(p), -b(p), softness); };
}
Body Grown(Body body, float by) {
    return [=](Vec3 p) { return body(p) - by; };
}
Body OnBothSides(Body right) {
    return [=](Vec3 p) { return right(Vec3(std::abs(p.x), p.y, p.z)); };
}
Body Above(float height) {
    return [=](Vec3 p) { return height - p.y; };
}
Body Below(float height) {
    return [=](Vec3 p) { return p.y - height; };
}
Body Beyond(Vec3 place, Vec3 direction) {
    const Vec3 unit = glm::normalize(direction);
    return [=](Vec3 p) { return -glm::dot(p - place, unit); };
}

Vec3 Outwards(const Body& body, Vec3 place, float step) {
    // Four corners of a tetrahedron.
    Vec3 slope(0);
    // The corners add up to 0, so what the four distances have in common cancels and only their
    // change across the step remains.
    for (Vec3 corner : {Vec3(1, -1, -1), Vec3(-1, -1, 1), Vec3(-1, 1, -1), Vec3(1, 1, 1)})
        slope += corner * body(place + corner * step);
    return Normalized(slope);
}

}  // namespace ZoMobile::Tools
