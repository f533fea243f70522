#pragma once

#include <functional>
#include <vector>

#include "engine/scene/space.h"

namespace ZoMobile::Tools {

/// A body in space: how far a point lies outside of it, in metres; negative inside. Bodies combine into new
/// ones, like the shapes of a painting.
using Body = std::function<float(Vec3)>;

Body Ball(Vec3 center, float radius);
Body Egg(Vec3 center, Vec3 radii, const Quat& turn = Quat(1, 0, 0, 0));
Body Block(Vec3 center, Vec3 halfSize, float corner, const Quat& turn = Quat(1, 0, 0, 0));

/// A round body along a line of points, each with its own thickness.
struct Bead {
    Vec3 place;
    float radius;
};
Body Strand(std::vector<Bead> beads);

/// A body of oval cuts, one above the other; smooth between them.
struct Cut {
    float height;
    float width, depth;  ///< half of each
    float forward = 0;   ///< its middle
};
Body Column(std::vector<Cut> cuts);
/// How wide, deep and far forward the column is there.
Cut CutAt(const std::vector<Cut>& cuts, float height);

/// Melt into each other where they are nearer than `softness`.
Body Joined(Body a, Body b, float softness = 0);
Body Joined(const std::vector<Body>& bodies, float softness);
Body Without(Body a, Body b, float softness = 0);
Body Common(Body a, Body b, float softness = 0);
Body Grown(Body body, float by);
/// The right half of the body, and its mirror image for the left.
Body OnBothSides(Body right);
/// Everything above the height, or below.
Body Above(float height);
Body Below(float height);
/// On the side to which the direction points.
Body Beyond(Vec3 place, Vec3 direction);

/// Points out of the body.
Vec3 Outwards(const Body& body, Vec3 place, float step = 0.002f);

}  // namespace ZoMobile::Tools
