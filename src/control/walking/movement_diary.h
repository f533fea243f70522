#pragma once

#include "base/vectors.h"

namespace ZoMobile {

/// Tells the log when the own character does not get where it was sent: one line for a second of walking.
class MovementDiary {
public:
    struct Step {
        Vec3 from, to;
        float requested;  ///< metres
        Vec2 input;
        float speed, buff;
        bool backwards, joystick, camera;
        unsigned contacts;
    };
    void NoteMode(bool backwards, std::uint32_t speedSkill);
    void Note(const Step& step);
    /// The next step begins a new second.
    void Reset() { until_ = 0; }

private:
    float until_ = 0, requested_ = 0, applied_ = 0;
    Vec3 start_{0};
    bool logged_ = false, runs_ = false;
};

}  // namespace ZoMobile
