#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "base/bytes.h"

namespace ZoMobile {

/// Speech travels in frames of 20 ms.
inline constexpr int SpeechRate = 16000, SpeechFrameSamples = SpeechRate / 50;
using SpeechFrame = std::array<std::int16_t, SpeechFrameSamples>;

/// Root of the mean square, 0 to 1.
float Loudness(const SpeechFrame& frame);

struct SpeechProcessing {
    bool noiseSuppression = true, echoCancellation = true, autoGain = true;
    float gain = 1;
    friend bool operator==(const SpeechProcessing&, const SpeechProcessing&) = default;
};

/// From the microphone to the wire.
class SpeechEncoder {
public:
    SpeechEncoder();
    ~SpeechEncoder();

    void Set(const SpeechProcessing& processing);
    /// `played` went to the speakers at about the same time. Empty while nobody speaks; valid until the next
    /// call.
    ByteSpan Encode(const SpeechFrame& recorded, const SpeechFrame& played);
    /// Of the last frame; 0 when that was not sent.
    float Energy() const;

private:
    struct Inner;
    std::unique_ptr<Inner> inner_;
};

/// From the wire to the speakers, for one who speaks: frames come when they like, and go at an even pace.
class SpeechDecoder {
public:
    SpeechDecoder();
    ~SpeechDecoder();

    /// Frames are numbered in a row, silent ones too. Anything may be in them.
    void Put(std::uint16_t number, ByteSpan packet);
    /// False while there is nothing to hear.
    bool Next(SpeechFrame& frame);

private:
    struct Inner;
    std::unique_ptr<Inner> inner_;
};

}  // namespace ZoMobile
