#pragma once

#include <cmath>
#include <deque>
#include <mutex>
#include <numbers>

#include "engine/sound/sound.h"
#include "voice/service/channel_sound.h"

namespace ZoMobile {

/// Syllables of a voice whose pitch wanders, four a second.
inline std::int16_t SpeechLike(int sample) {
    constexpr double Turn = 2 * std::numbers::pi;
    const double time = double(sample) / SpeechRate,
                 phase = Turn * 140 * time + 12 * std::sin(Turn * 1.7 * time);
    const double vowel = 4 + 2 * std::sin(Turn * 1.1 * time);
    double sum = 0;
    for (int overtone = 1; overtone <= 12; ++overtone)
        sum += std::sin(overtone * phase) / (1 + std::abs(overtone - vowel));
    return static_cast<std::int16_t>(2000 * sum * std::sqrt(std::abs(std::sin(Turn * 2 * time))));
}

/// Stands in for a microphone, and records what it is told.
class Mouth {
public:
    MicrophoneOpener Opener() const {
        return [shared = shared_](int) { return std::make_unique<Opened>(shared); };
    }
    bool MicrophoneOpen() const {
        std::lock_guard lock(shared_->guard);
        return shared_->open;
    }
    /// The next samples of a sound; they are lost while the microphone is closed.
    void Say(const std::function<std::int16_t(int)>& sound, int count) {
        std::lock_guard lock(shared_->guard);
        for (; count > 0; --count, ++at_)
            if (shared_->open) shared_->samples.push_back(sound(at_));
    }

private:
    struct Shared {
        std::mutex guard;
        std::deque<std::int16_t> samples;
        bool open = false;
    };
    struct Opened final : Microphone {
        explicit Opened(std::shared_ptr<Shared> with) : shared(std::move(with)) { Mark(true); }
        ~Opened() override { Mark(false); }
        void Mark(bool open) const {
            std::lock_guard lock(shared->guard);
            shared->open = open;
            shared->samples.clear();
        }
        bool Read(std::span<std::int16_t> into) override {
            std::lock_guard lock(shared->guard);
            if (shared->samples.size() < into.size()) return false;
            std::copy_n(shared->samples.begin(), into.size(), into.begin());
            shared->samples.erase(shared->samples.begin(), shared->samples.begin() + std::ssize(into));
            return true;
        }
        std::shared_ptr<Shared> shared;
    };

    std::shared_ptr<Shared> shared_ = std::make_shared<Shared>();
    int at_ = 0;
};

inline std::int16_t Silence(int) { return 0; }

/// Tests speak and listen in ticks of 10 ms.
inline constexpr int TickSamples = SpeechRate / 100;
inline constexpr float Audible = 0.005f;

/// How loud the mixer's next tick is.
inline float ListenATick() {
    const std::vector<float> mixed = Sound::Render(0.01001f);
    float sum = 0;
    for (float sample : mixed) sum += sample * sample;
    return std::sqrt(sum / static_cast<float>(mixed.size()));
}

}  // namespace ZoMobile
