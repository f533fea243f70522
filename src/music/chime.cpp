/*
 * Synthesises a two-tone sound in memory and plays it on request. The first audible Message
 * creates one persistent ZoChime, whose OnCreated builds source and clip, and later calls reuse
 * them. A call too soon after the last sound is dropped, not queued.
 */
#include "music/chime.h"

#include <numbers>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/sound/sound_source.h"
#include "music/bgm_player.h"

namespace ZoMobile {

namespace {

constexpr int Rate = 44100;
/// Less a millisecond, by which a frame's time may be rounded.
constexpr double LeastPause = 0.3 - 0.001;

// Adds onto what is there, so tones may overlap: the first lasts until 0.16 s, the second starts
// at 0.11 s and ends with the buffer at 0.42 s. The 4 ms rise avoids a click at the start, and
// samples past the end are cut.
void Add(std::vector<float>& samples, double frequency, double start, double length) {
    const auto first = std::size_t(RoundToInt(Rate * start)), count = std::size_t(RoundToInt(Rate * length));
    for (std::size_t i = 0; i < count && first + i < samples.size(); ++i) {
        const double t = double(i) / Rate, turn = 2 * std::numbers::pi * frequency * t;
        samples[first + i] += float(std::exp(-14 * t) * std::min(t / 0.004, 1.0) *
                                    (std::sin(turn) + 0.3 * std::sin(2 * turn)) * 0.45);
    }
}

Ref<SoundClip> Build() {
    std::vector<float> samples(std::size_t(RoundToInt(Rate * 0.42)));
    Add(samples, 987.77, 0, 0.16);
    Add(samples, 1318.51, 0.11, 0.31);
    return SoundClip::FromSamples("ZoChimeMessage", samples, Rate);
}

}  // namespace

void ZoChime::Message() {
    static Ref<ZoChime> chime;
    if (!ZoBgmPlayer::EffectsEnabled() || ZoBgmPlayer::EffectsVolume() <= 0) return;
    if (!chime) chime = &Scenes::MakePersistent("ZoChime").Add<ZoChime>();
    if (Clock::UnscaledTime() - chime->last_ < LeastPause) return;
    chime->last_ = Clock::UnscaledTime();
    chime->source_->PlayOnce(chime->source_->clip, ZoBgmPlayer::EffectsVolume());
}

void ZoChime::OnCreated() {
    source_ = &Owner().Add<SoundSource>();
    source_->ignoresPause = true;
    source_->clip = Build();
}

}  // namespace ZoMobile
