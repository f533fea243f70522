#pragma once

#include "base/vectors.h"
#include "session/session_link.h"

namespace ZoMobile {

/// What the server learns of the own character's way.
class MovementFamily {
public:
    explicit MovementFamily(SessionLink& link) : link_(link) {}

    /// A step since the last report; both places equal say that the character stands.
    void SendMovement(Vec3 current, Vec3 previous, float elapsedSeconds);
    /// Facing in degrees.
    void SendRotation(float yaw);
    /// The next moving report is a start again.
    void Reset() { movementActive_ = false; }

private:
    bool MayReport() const { return link_.MayPlay(Allow::Suspended); }

    SessionLink& link_;
    bool movementActive_ = false;
};

}  // namespace ZoMobile
