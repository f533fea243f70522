/*
 * Keeps the game-wide volume and pause, and joins sounds to the asset store and the scene files.
 * The volume goes to OpenAL's listener at once, while the pause is only stored here for the
 * sources to ask about.
 */
#include "engine/sound/sound.h"

#include <AL/al.h>

#include <algorithm>

#include "engine/assets/asset_store.h"
#include "engine/scene/component_types.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/sound_data.h"
#include "engine/sound/sound_source.h"

namespace ZoMobile {
inline namespace Engine {

static float volume = 1;
static bool paused = false;

static void TellListener() {
    // Called for its effect: it makes a mixer if there is none, and thereby the context that the
    // next line needs.
    Mixer::Current();
    alListenerf(AL_GAIN, volume);
}

void Sound::Register() {
    AssetStore::Register<SoundClip>({".ogg"}, [](const AssetFile& file) {
        auto data = SoundReader::Measured(file.bytes);
        return [data, name = file.path] { return MakeAsset<SoundClip>(name, data); };
    });
    ComponentTypes::Register<SoundSource>("SoundSource");
}

void Sound::OpenSpeakers() {
    Mixer::OpenSpeakers();
    // A new context's listener starts at full gain, so a volume set earlier must be told again.
    TellListener();
}
std::vector<float> Sound::Render(float seconds) { return Mixer::Current()->Render(seconds); }

float Sound::Volume() { return volume; }
void Sound::SetVolume(float value) {
    volume = std::max(value, 0.0f);
    TellListener();
}
bool Sound::Paused() { return paused; }
void Sound::SetPaused(bool value) { paused = value; }

}  // namespace Engine
}  // namespace ZoMobile
