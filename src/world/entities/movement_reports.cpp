#include "world/entities/movement_reports.h"

#include "base/clock.h"
#include "engine/scene/space.h"
#include "session/self/movement.h"
#include "session/session.h"

namespace ZoMobile {

void MovementReports::StartAt(Vec3 position) {
    last_ = position;
    time_ = Clock::Time();
    wasMoving_ = false;
}

static bool Moves(Vec3 from, Vec3 to) { return PlanarDistance(from, to) > 0.02f; }

bool MovementReports::HasMore(Vec3 position) const { return wasMoving_ || Moves(last_, position); }

void MovementReports::Follow(TarrowOnlineSession& session, Vec3 position) {
    const float elapsed = Clock::Time() - time_;
    if (elapsed < 0.1f) return;
    const bool moves = Moves(last_, position);
    if (moves || wasMoving_) {
        session.Movement().SendMovement(position, moves ? last_ : position, elapsed);
        last_ = position;
    }
    wasMoving_ = moves;
    time_ = Clock::Time();
}

void MovementReports::Stop(TarrowOnlineSession& session, Vec3 position) {
    session.Movement().SendMovement(position, position, 0.1f);
    StartAt(position);
}

}  // namespace ZoMobile
