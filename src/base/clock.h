#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile {

/// The process's clocks. Those of the frame stand still within a frame; the live ones do not.
namespace Clock {

// Latched at the start of the frame, in seconds.
float Time();               ///< game time: scaled, stands still while the game is paused
float FrameTime();          ///< game time that the last frame took
float UnscaledTime();       ///< since start, at the frame's start
float UnscaledFrameTime();  ///< real time that the last frame took
float SmoothFrameTime();    ///< the same, averaged over the last frames
/// Real time without the app's rests, for patience with what it does itself.
double RunningSeconds();
std::int64_t FrameNumber();

// Live.
double RealSeconds();         ///< since start
std::int64_t Milliseconds();  ///< monotonic, since start
double ThreadSeconds();       ///< that the calling thread has worked
std::int64_t UtcTicks();      ///< 100 ns ticks since the start of year 1, UTC
/// The wall clock of the device, with the place holders of strftime; %f stands for milliseconds.
std::string LocalTime(const char* format);

void SetTimeScale(float scale);
/// The app rested and got no frames. What ends at a moment of game time (cooldowns, buffs) ends all the same:
/// the next frame finds game time where it would be, though it is as short as any for what moves.
void EndRest();
/// Called once by the frame loop; frames longer than a third of a second count as that long in game time.
void BeginFrame();

/// Takes all clocks into the hands of a test: they stand still until told to go on.
class Manual {
public:
    explicit Manual(double realSeconds = 100.0);
    ~Manual();
    Manual(const Manual&) = delete;
    /// Lets time pass without a frame.
    void Pass(double seconds);
    /// Lets time pass and starts the next frame.
    void Frame(double seconds = 1.0 / 60);
    void SetUtcTicks(std::int64_t ticks);
};

}  // namespace Clock
}  // namespace ZoMobile
