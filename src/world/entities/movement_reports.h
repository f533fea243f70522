#pragma once

#include "base/vectors.h"

namespace ZoMobile {

inline namespace Engine {
class SceneObject;
}
class TarrowOnlineSession;

/// Tells the server of the own character's way: ten times a second at most while it moves, and once when it
/// has stopped, together with where it looks.
class MovementReports {
public:
    /// It stands in a world where the server has put it.
    void Enter(TarrowOnlineSession& session, const SceneObject& actor);
    /// Each frame.
    void Follow(TarrowOnlineSession& session, const SceneObject& actor);
    /// It was put there; that is no way to report.
    void JumpTo(Vec3 position) { last_ = position; }
    /// Whether the server does not know yet that it stands there.
    bool HasMore(Vec3 position) const;
    /// It stands from this moment on.
    void Stop(TarrowOnlineSession& session, const SceneObject& actor);

private:
    /// It stands there, and the server knows.
    void StartAt(Vec3 position);

    Vec3 last_{0};
    float time_ = 0;
    bool wasMoving_ = false;
};

}  // namespace ZoMobile
