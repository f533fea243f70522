#pragma once

#include <vector>

namespace ZoMobile {
inline namespace Engine {

/// The one listener, and where it hears.
class Sound {
public:
    /// Lets the asset store read sounds, and scene files hold their sources.
    static void Register();
    /// Plays aloud from now on; without a sound device everything runs unheard. Called once, before the first
    /// sound. Never called, as in tests, sounds move on by Render only.
    static void OpenSpeakers();
    /// Mixes what is to be heard next: two channels at 44100 Hz, side by side.
    static std::vector<float> Render(float seconds);

    static float Volume();
    static void SetVolume(float volume);
    /// While paused, all sounds stand still, except those of sources that ignore it.
    static bool Paused();
    static void SetPaused(bool paused);
};

}  // namespace Engine
}  // namespace ZoMobile
