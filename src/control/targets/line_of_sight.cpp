/*
 * Answers two separate questions about the straight line between two points, and keeps no state.
 * Blocked casts one ray at chest height and looks for wall meshes among its hits. GroundHit
 * samples the terrain along the line and compares it with the height of the shot there. Both leave
 * out a stretch at each end.
 */
#include "control/targets/line_of_sight.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

/// Only these meshes of a map are walls to the eye.
static bool IsWall(const RayHit& hit) {
    const std::string& name = hit.Object().Name();
    return (name.starts_with("Collision_") || name.starts_with("FarholtCollision_")) &&
           kinds::IsA<MeshCollider>(*hit.collider);
}

bool ZoLineOfSight::Blocked(Vec3 from, Vec3 to) {
    constexpr float ChestHeight = 1, EndMargin = 0.3f;
    const Vec3 chest(0, ChestHeight, 0);
    // For points 10 m apart the ray starts 0.3 m along and runs 9.4 m. Points within 0.6 m are
    // never blocked, so no direction is needed for two equal points.
    const float length = glm::distance(from, to) - 2 * EndMargin;
    if (length <= 0) return false;
    const Vec3 direction = Normalized(to - from);
    std::array<RayHit, 64> hits;
    const std::size_t count =
        Physics::Here().RaycastAll({from + chest + direction * EndMargin, direction}, length, hits);
    return std::any_of(hits.begin(), hits.begin() + std::ptrdiff_t(count), IsWall);
}

std::optional<Vec3> ZoLineOfSight::GroundHit(Vec3 from, Vec3 to, float targetHeight) {
    constexpr float ShooterHeight = 1.2f, EndSkip = 1.5f, Slack = 0.25f, Step = 1.5f;
    constexpr int MostSteps = 32;
    const Vec2 way(to.x - from.x, to.z - from.z);
    const float across = glm::length(way), span = across - 2 * EndSkip;
    if (span <= 0) return {};

    const float eye = from.y + ShooterHeight, aim = to.y + targetHeight;
    float ground = 0;
    // An end without known ground, or one that lies below it, gives no answer instead of a false
    // hit.
    if (!WorldGround::TryGetHeight(from.x, from.z, ground) || eye < ground) return {};
    if (!WorldGround::TryGetHeight(to.x, to.z, ground) || aim < ground) return {};

    // At 12 m the span is 9 m, which makes 6 steps, with shares from 0.125 to 0.875 of the way.
    // Beyond a span of 48 m the count stays at 32 and the steps grow longer. A positive span gives
    // at least one step, so the division below holds.
    const int steps = std::min(int(std::ceil(span / Step)), MostSteps);
    for (int i = 0; i <= steps; ++i) {
        const float share = std::clamp((span * float(i) / float(steps) + EndSkip) / across, 0.0f, 1.0f);
        const Vec2 at = Vec2(from.x, from.z) + way * share;
        if (WorldGround::TryGetHeight(at.x, at.y, ground) && eye + (aim - eye) * share < ground - Slack)
            return Vec3(at.x, ground + 0.1f, at.y);
    }
    return {};
}

}  // namespace ZoMobile
