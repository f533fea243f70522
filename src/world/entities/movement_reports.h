#pragma once

#include "base/vectors.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// Tells the server of the own character's way: ten times a second at most while it moves, and once when it
/// has stopped.
class MovementReports {
public:
    /// Each frame.
    void Follow(TarrowOnlineSession& session, Vec3 position);
    /// It was put there; that is no way to report.
    void JumpTo(Vec3 position) { last_ = position; }
    /// It stands there, and the server knows.
    void StartAt(Vec3 position);
    /// Whether the server does not know yet that it stands there.
    bool HasMore(Vec3 position) const;
    /// It stands from this moment on.
    void Stop(TarrowOnlineSession& session, Vec3 position);

private:
    Vec3 last_{0};
    float time_ = 0;
    bool wasMoving_ = false;
};

}  // namespace ZoMobile
