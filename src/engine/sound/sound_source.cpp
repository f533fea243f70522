/*
 * Steers one main voice and any number of single ones from a component's fields. Play and PlayOnce
 * make voices; each frame moves the fade on, drops single voices that have ended and passes
 * loudness and pause to the rest.
 */
#include "engine/sound/sound_source.h"

#include <algorithm>

#include "base/clock.h"
#include "engine/scene/world.h"
#include "engine/sound/sound.h"

namespace ZoMobile {
inline namespace Engine {

void SoundSource::Play() {
    Stop();
    if (clip && Running()) playing_ = Voice(clip->Data(), loop, Loudness());
}

void SoundSource::Stop() { playing_.reset(); }

void SoundSource::PlayOnce(const Ref<SoundClip>& other, float volume) {
    if (other && Running()) once_.push_back({Voice(other->Data(), false, volume * Loudness()), volume});
}

void SoundSource::FadeTo(float target, float seconds) {
    fadeTarget_ = target;
    fadeSeconds_ = seconds;
    // No time left also means that OnFrame leaves the volume alone, so an earlier fade ends here.
    if (seconds <= 0) volume = target;
}

void SoundSource::OnEnabled() {
    if (playsByItself) Play();
}

void SoundSource::OnFrame() {
    if (fadeSeconds_ > 0) {
        float step = Clock::UnscaledFrameTime();
        // Dividing by the time still left makes the fade even: from 1 to 0 in a second, steps of
        // 0.25 give 0.75, 0.5, 0.25 and 0. The limit of 1 keeps a long frame from overshooting.
        volume += (fadeTarget_ - volume) * std::min(step / fadeSeconds_, 1.0f);
        fadeSeconds_ -= step;
    }
    std::erase_if(once_, [](const Once& once) { return !once.voice.Playing(); });
    ApplyAll();
}

void SoundSource::OnPause(bool paused) {
    rests_ = paused;
    // Applied now, as no frame may follow.
    ApplyAll();
}

void SoundSource::ApplyAll() {
    if (playing_) Apply(*playing_, 1);
    for (Once& once : once_) Apply(once.voice, once.volume);
}

void SoundSource::OnDisabled() {
    Stop();
    once_.clear();
}

// Silent voices still move on, so they are heard further along when the sound returns.
float SoundSource::Loudness() const { return mute || !InWorld().Heard() ? 0 : volume; }

void SoundSource::Apply(Voice& voice, float share) const {
    voice.SetVolume(share * Loudness());
    voice.SetPaused(rests_ || (Sound::Paused() && !ignoresPause));
}

}  // namespace Engine
}  // namespace ZoMobile
