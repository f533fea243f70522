#include "engine/sound/sound.h"

#include <AL/al.h>

#include <algorithm>

#include "engine/sound/mixer.h"

namespace ZoMobile {
inline namespace Engine {

static float volume = 1;
static bool listening = true;
static bool paused = false;

static void TellListener() {
    Mixer::Current();
    alListenerf(AL_GAIN, listening ? volume : 0);
}

void Sound::OpenSpeakers() {
    Mixer::OpenSpeakers();
    TellListener();
}
std::vector<float> Sound::Render(float seconds) { return Mixer::Current()->Render(seconds); }

float Sound::Volume() { return volume; }
void Sound::SetVolume(float value) {
    volume = std::max(value, 0.0f);
    TellListener();
}
bool Sound::Listening() { return listening; }
void Sound::SetListening(bool value) {
    listening = value;
    TellListener();
}
bool Sound::Paused() { return paused; }
void Sound::SetPaused(bool value) { paused = value; }

}  // namespace Engine
}  // namespace ZoMobile
