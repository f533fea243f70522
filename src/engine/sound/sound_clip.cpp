/*
 * Builds clips from samples or from a file's bytes. The filled half of SoundData, samples or file,
 * later tells SoundReader how to read it.
 */
#include "engine/sound/sound_clip.h"

#include <algorithm>
#include <cmath>

#include "engine/sound/sound_data.h"

namespace ZoMobile {
inline namespace Engine {

Ref<SoundClip> SoundClip::FromSamples(std::string name, const std::vector<float>& samples, int rate,
                                      int channels) {
    if (channels != 1 && channels != 2) throw ArgumentError("sound has one or two channels");
    auto data = std::make_shared<SoundData>();
    data->rate = rate;
    data->channels = channels;
    data->frames = static_cast<std::int64_t>(samples.size()) / channels;
    data->samples.reserve(samples.size());
    for (float sample : samples)
        data->samples.push_back(
            static_cast<std::int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)));
    // Drops an incomplete last frame, since readers count on whole ones: five samples in two
    // channels make two frames, and four samples stay.
    data->samples.resize(static_cast<std::size_t>(data->frames * channels));
    return MakeAsset<SoundClip>(std::move(name), std::move(data));
}

Ref<SoundClip> SoundClip::FromFile(std::string name, Bytes file) {
    return MakeAsset<SoundClip>(std::move(name), SoundReader::Measured(std::move(file)));
}

SoundClip::SoundClip(std::string name, std::shared_ptr<const SoundData> data)
    : name_(std::move(name)), data_(std::move(data)) {}

float SoundClip::Seconds() const {
    // Frames, not samples, so 88200 at 44100 Hz last two seconds in mono and stereo alike.
    return static_cast<float>(data_->frames) / static_cast<float>(data_->rate);
}

}  // namespace Engine
}  // namespace ZoMobile
