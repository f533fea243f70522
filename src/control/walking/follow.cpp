/*
 * Works out, call by call, in which direction an actor should walk to reach its target and how far
 * is left. Next checks for arrival first, then for standing still, then renews the path now and
 * then and heads for its current corner. Without a usable path it goes straight ahead; an
 * incomplete path or a lack of progress sets blocked, which then ends each further call at once.
 */
#include "control/walking/follow.h"

#include <glm/geometric.hpp>

#include "base/clock.h"
#include "control/planar.h"
#include "engine/physics/navigation.h"

namespace ZoMobile {

Follow::Step Follow::Next(const SceneObject& actor) {
    if (!target || blocked) return {};
    const Vec3 at = actor.Position(), way = Planar(target->Position() - at);
    const float left = std::max(0.0f, glm::length(way) - stopDistance);
    if (left <= 0.02f) return {};
    blocked = Stalls(at) || !FindWay(actor);
    if (blocked) return {};
    if (corner_ >= corners_.size()) return {Normalized(way), left};
    Vec3 toCorner = Planar(corners_[corner_] - at);
    // The last corner is never skipped, so the index stays valid.
    if (glm::length(toCorner) < 0.4f && corner_ + 1 < corners_.size())
        toCorner = Planar(corners_[++corner_] - at);
    return {Normalized(toCorner), left};
}

bool Follow::Stalls(Vec3 position) {
    const float now = Clock::Time();
    // Progress means getting over 0.2 away from the last noted place; 1.5 seconds without that
    // count as stalled.
    if (stalledSince_ < 0 || glm::distance(position, progress_) > 0.2f) {
        progress_ = position;
        stalledSince_ = now;
    }
    return now - stalledSince_ > 1.5f;
}

bool Follow::FindWay(const SceneObject& actor) {
    // Between searches the corners found last stay in use.
    if (Clock::Time() < nextSearch_) return true;
    nextSearch_ = Clock::Time() + 0.4f;
    corners_.clear();
    // Corner 0 is passed over as the start of the way. With no corners, Next walks straight.
    corner_ = 1;
    const NavigationMesh* ways = Navigation::Of(actor.InWorld());
    if (!ways) return true;
    const auto from = ways->NearestPoint(actor.Position(), 1), to = ways->NearestPoint(target->Position(), 2);
    if (!from || !to) return true;
    const auto way = ways->FindWay(*from, *to);
    if (!way || !way->complete) return false;
    corners_ = way->corners;
    return true;
}

}  // namespace ZoMobile
