#pragma once

#include "base/event.h"
#include "base/vectors.h"

namespace ZoMobile {

/// How the player wants the kill feed, in all clients. What is set is kept within its limits, and reaches the
/// disk with Save.
class ZoKillFeedSettings {
public:
    static bool Enabled();
    static void SetEnabled(bool on);
    static bool GlowEnabled();
    static void SetGlowEnabled(bool on);
    static float Scale();
    static void SetScale(float scale);
    /// Of a row, in seconds.
    static float Duration();
    static void SetDuration(float seconds);
    /// From its place beside the frame rate.
    static Vec2 Offset();
    static void SetOffset(Vec2 offset);

    /// It is being dragged into place; not stored.
    static bool Editing() { return editing; }
    static void SetEditing(bool on);

    static void Reset();
    static void Save();
    static inline Event<> Changed;

private:
    static inline bool editing = false;
};

}  // namespace ZoMobile
