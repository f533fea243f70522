/*
 * Turns microphone frames into Opus packets, and packets back into frames for the speakers. On the
 * way out, a frame goes through echo cancellation and cleaning, is judged to be speech or not,
 * takes the user's gain and is encoded. On the way in, Put files packets in a jitter buffer by a
 * time stamp made from their numbers, and Next takes out one frame per turn and bridges short
 * gaps. Filters and codecs carry their state from frame to frame, so a decoder serves a single
 * speaker.
 */
#include "voice/service/speech.h"

#include <opus.h>
#include <speex/speex_echo.h>
#include <speex/speex_jitter.h>
#include <speex/speex_preprocess.h>

#include "base/numbers.h"
#include "voice/service/room_protocol.h"

namespace ZoMobile {

namespace {

/// Cleaning delays by the piece that it works on, so it takes half frames.
constexpr int Piece = SpeechFrameSamples / 2;
constexpr int EchoTail = SpeechRate / 4, BitsPerSecond = 24000, Effort = 5, MostAutoGainDecibels = 15;
/// What is quieter is no speech; sending goes on over the pauses between words.
constexpr float SpeechLoudness = 0.006f;
constexpr int HangoverFrames = 12;
/// A gap is bridged so long, and taken for the end after so long. More than the last is late beyond use.
constexpr int BridgedFrames = 3, EndFrames = 8, MostWaitingFrames = 15;

template <class T, void (*destroy)(T*)>
using Owned = std::unique_ptr<T, decltype([](T* state) { destroy(state); })>;

}  // namespace

// The sum is a float, as 320 squares of up to 2^30 would overflow an int. A frame full of -32768
// gives exactly 1.
float Loudness(const SpeechFrame& frame) {
    float sum = 0;
    for (float sample : frame) sum += sample * sample;
    return std::sqrt(sum / SpeechFrameSamples) / 32768;
}

// ---- Sending

struct SpeechEncoder::Inner {
    void Tell(int what, int value) { speex_preprocess_ctl(cleaner.get(), what, &value); }
    /// How much louder the cleaner makes it by itself.
    float AutoGain() {
        // The gain comes in whole decibels and leaves as a factor: 6 gives about 2, the most of 15
        // about 5.6. With auto gain off, 0 decibels give 1.
        int decibels = 0;
        if (processing.autoGain)
            speex_preprocess_ctl(cleaner.get(), SPEEX_PREPROCESS_GET_AGC_GAIN, &decibels);
        return std::pow(10.0f, static_cast<float>(decibels) / 20);
    }

    // Declared before the cleaner, which may point at it, so that it is destroyed after it.
    Owned<SpeexEchoState, speex_echo_state_destroy> echo{speex_echo_state_init(Piece, EchoTail)};
    Owned<SpeexPreprocessState, speex_preprocess_state_destroy> cleaner{
        speex_preprocess_state_init(Piece, SpeechRate)};
    Owned<OpusEncoder, opus_encoder_destroy> codec{
        opus_encoder_create(SpeechRate, 1, OPUS_APPLICATION_VOIP, nullptr)};
    SpeechProcessing processing;
    std::array<std::uint8_t, RoomProtocol::LongestSpeech> packet;
    int hangover = 0;
    float energy = 0;
};

SpeechEncoder::SpeechEncoder() : inner_(std::make_unique<Inner>()) {
    int rate = SpeechRate;
    speex_echo_ctl(inner_->echo.get(), SPEEX_ECHO_SET_SAMPLING_RATE, &rate);
    inner_->Tell(SPEEX_PREPROCESS_SET_AGC_MAX_GAIN, MostAutoGainDecibels);
    opus_encoder_ctl(inner_->codec.get(), OPUS_SET_BITRATE(BitsPerSecond));
    opus_encoder_ctl(inner_->codec.get(), OPUS_SET_COMPLEXITY(Effort));
    opus_encoder_ctl(inner_->codec.get(), OPUS_SET_SIGNAL(OPUS_SIGNAL_VOICE));
    Set({});
}

SpeechEncoder::~SpeechEncoder() = default;

void SpeechEncoder::Set(const SpeechProcessing& processing) {
    inner_->processing = processing;
    inner_->Tell(SPEEX_PREPROCESS_SET_DENOISE, processing.noiseSuppression);
    inner_->Tell(SPEEX_PREPROCESS_SET_AGC, processing.autoGain);
    // Without cancelling, the echo state is no longer fed, so the cleaner must not go on using its
    // old estimate.
    speex_preprocess_ctl(inner_->cleaner.get(), SPEEX_PREPROCESS_SET_ECHO_STATE,
                         processing.echoCancellation ? inner_->echo.get() : nullptr);
}

ByteSpan SpeechEncoder::Encode(const SpeechFrame& recorded, const SpeechFrame& played) {
    Inner& in = *inner_;
    SpeechFrame frame = recorded;
    for (int at = 0; at < SpeechFrameSamples; at += Piece) {
        if (in.processing.echoCancellation)
            speex_echo_cancellation(in.echo.get(), &recorded[at], &played[at], &frame[at]);
        // The cleaner comes after the echo canceller, as it takes its estimate of the remaining
        // echo from that one's state.
        speex_preprocess_run(in.cleaner.get(), &frame[at]);
    }
    // The automatic gain is divided out, so that background noise which it has raised does not
    // pass for speech: a loudness of 0.01 at 6 decibels counts as 0.005, below the limit.
    const bool speaks = Loudness(frame) / in.AutoGain() > SpeechLoudness;
    // A spoken frame sets 12 and a quiet one takes 1 off, so 11 quiet frames are still sent and
    // the twelfth is not.
    in.hangover = speaks ? HangoverFrames : std::max(0, in.hangover - 1);
    in.energy = 0;
    if (!in.hangover || in.processing.gain == 0) return {};
    for (std::int16_t& sample : frame)
        sample = static_cast<std::int16_t>(Clamp(sample * in.processing.gain, -32767.0f, 32767.0f));
    in.energy = Loudness(frame);
    const int size = opus_encode(in.codec.get(), frame.data(), SpeechFrameSamples, in.packet.data(),
                                 static_cast<int>(in.packet.size()));
    return ByteSpan(in.packet).first(static_cast<std::size_t>(std::max(0, size)));
}

float SpeechEncoder::Energy() const { return inner_->energy; }

// ---- Hearing

struct SpeechDecoder::Inner {
    Owned<JitterBuffer, jitter_buffer_destroy> line{jitter_buffer_init(SpeechFrameSamples)};
    Owned<OpusDecoder, opus_decoder_destroy> codec{opus_decoder_create(SpeechRate, 1, nullptr)};
    bool talking = false, begun = false;
    std::uint16_t lastNumber = 0;
    std::uint32_t lastStamp = 0;
    int missed = 0;
};

SpeechDecoder::SpeechDecoder() : inner_(std::make_unique<Inner>()) {}
SpeechDecoder::~SpeechDecoder() = default;

void SpeechDecoder::Put(std::uint16_t number, ByteSpan packet) {
    Inner& in = *inner_;
    if (packet.empty() || packet.size() > RoomProtocol::LongestSpeech) return;
    int waiting = 0;
    jitter_buffer_ctl(in.line.get(), JITTER_BUFFER_GET_AVAILABLE_COUNT, &waiting);
    // The difference wraps at 16 bits, so from 65535 to 0 is a step of 1.
    const std::uint16_t step = number - std::exchange(in.lastNumber, number);
    // A step of 3 moves the stamp by 960, which keeps the place of the two frames between. A
    // repeated number, one that goes back or a jump past 8 starts a new talk at stamp 0.
    if (in.talking && step >= 1 && step <= EndFrames && waiting < MostWaitingFrames) {
        in.lastStamp += step * SpeechFrameSamples;
    } else {
        jitter_buffer_reset(in.line.get());
        in.talking = true;
        in.begun = false;
        in.lastStamp = 0;
        in.missed = 0;
    }
    JitterBufferPacket put{.data = const_cast<char*>(AsText(packet).data()),
                           .len = static_cast<std::uint32_t>(packet.size()),
                           .timestamp = in.lastStamp,
                           .span = SpeechFrameSamples};
    jitter_buffer_put(in.line.get(), &put);
}

bool SpeechDecoder::Next(SpeechFrame& frame) {
    Inner& in = *inner_;
    // The first frame waits a turn, so that those after it may be late by as much.
    if (!in.talking || !std::exchange(in.begun, true)) return false;
    std::array<std::uint8_t, RoomProtocol::LongestSpeech> bytes;
    JitterBufferPacket got{.data = reinterpret_cast<char*>(bytes.data()), .len = bytes.size()};
    const bool there =
        jitter_buffer_get(in.line.get(), &got, SpeechFrameSamples, nullptr) == JITTER_BUFFER_OK;
    jitter_buffer_tick(in.line.get());
    in.missed = there ? 0 : in.missed + 1;
    // Misses 1 to 3 are filled in by Opus from what it decoded before, 4 to 7 are silent, and the
    // eighth ends the talk, so that the next packet resets the buffer.
    in.talking = in.missed < EndFrames;
    if (in.missed > BridgedFrames) return false;
    return opus_decode(in.codec.get(), there ? bytes.data() : nullptr, there ? static_cast<int>(got.len) : 0,
                       frame.data(), SpeechFrameSamples, 0) == SpeechFrameSamples;
}

}  // namespace ZoMobile
