/*
 * Turns the character's position into movement messages, measured against the last place and time
 * reported. Enter sets that starting point, Follow reports from it at intervals, and Stop ends the
 * way at once. The facing is sent when a way ends, and on entering.
 */
#include "world/entities/movement_reports.h"

#include "base/clock.h"
#include "engine/scene/scene_object.h"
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

/// Steps tell of a way, and not where somebody looks who has gone it. Who comes later knows only this.
static void TellFacing(TarrowOnlineSession& session, const SceneObject& actor) {
    session.Movement().SendRotation(ToEuler(actor.Rotation()).y);
}

void MovementReports::Enter(TarrowOnlineSession& session, const SceneObject& actor) {
    StartAt(actor.Position());
    TellFacing(session, actor);
}

void MovementReports::Follow(TarrowOnlineSession& session, const SceneObject& actor) {
    const float elapsed = Clock::Time() - time_;
    // The time is left alone here, so short frames add up until 0.1 seconds are full.
    if (elapsed < 0.1f) return;
    const Vec3 position = actor.Position();
    const bool moves = Moves(last_, position);
    if (moves || wasMoving_) {
        session.Movement().SendMovement(position, moves ? last_ : position, elapsed);
        // Smaller shifts do not move last_, so slow creeping adds up until it exceeds 0.02.
        last_ = position;
    }
    if (wasMoving_ && !moves) TellFacing(session, actor);
    wasMoving_ = moves;
    time_ = Clock::Time();
}

void MovementReports::Stop(TarrowOnlineSession& session, const SceneObject& actor) {
    const Vec3 position = actor.Position();
    // Must be asked before StartAt, which forgets the way.
    const bool walked = HasMore(position);
    session.Movement().SendMovement(position, position, 0.1f);
    if (walked) TellFacing(session, actor);
    StartAt(position);
}

}  // namespace ZoMobile
