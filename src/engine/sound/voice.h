#pragma once

#include <memory>

namespace ZoMobile {
inline namespace Engine {

struct SoundData;

/// One sound that runs, and ends with the object.
class Voice {
public:
    Voice(std::shared_ptr<const SoundData> data, bool loop, float volume);
    ~Voice();
    Voice(Voice&&) noexcept;
    Voice& operator=(Voice&&) noexcept;

    bool Playing() const;
    void SetVolume(float volume);
    void SetPaused(bool paused);

private:
    std::unique_ptr<struct VoiceStream> stream_;
};

}  // namespace Engine
}  // namespace ZoMobile
