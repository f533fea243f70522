#pragma once

#include <optional>

#include "engine/scene/space.h"

namespace ZoMobile {

/// Whether and how the tilt of the phone turns the camera. Stored.
class ZoCameraMotionSettings {
public:
    struct Values {
        bool enabled = false, invertX = false, invertY = false;
        bool onlyFreeLook = true;
        float horizontal = 1, vertical = 1;  ///< 0.1 to 3
    };
    static const Values& Current();
    static void Set(Values values);
    /// The device has a sensor for it.
    static bool Supported();
    /// How it is held now counts as level.
    static void Calibrate() { ++calibration_; }
    static int Calibration() { return calibration_; }
    static void ResetStatics();

private:
    static inline int calibration_ = 0;
};

/// Follows the tilt of the phone away from how it was held at first.
class GyroLook {
public:
    /// Yaw and pitch to turn by in this frame, in degrees.
    Vec2 Follow(bool freeLook);
    /// The phone need not feel for its tilt any more.
    void Release();

private:
    void HoldSensor(bool hold);

    std::optional<Quat> level_;
    int calibration_ = 0, screenTurns_ = 0;
    Vec2 applied_{0};
};

}  // namespace ZoMobile
