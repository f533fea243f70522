#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/object.h"

namespace ZoMobile {
inline namespace Engine {

struct SoundData;

/// Something to be heard: a file (Ogg Vorbis, decoded while it plays) or samples made by code.
class SoundClip final : public Object {
public:
    SoundClip(std::string name, std::shared_ptr<const SoundData> data);
    /// Samples from -1 to 1, channels side by side.
    static Ref<SoundClip> FromSamples(std::string name, const std::vector<float>& samples, int rate = 44100,
                                      int channels = 1);
    /// Throws DataError when the file is none that can be played.
    static Ref<SoundClip> FromFile(std::string name, Bytes file);

    const std::string& Name() const { return name_; }
    float Seconds() const;
    const std::shared_ptr<const SoundData>& Data() const { return data_; }

private:
    std::string name_;
    std::shared_ptr<const SoundData> data_;
};

}  // namespace Engine
}  // namespace ZoMobile
