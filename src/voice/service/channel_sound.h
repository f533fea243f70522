#pragma once

#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <vector>

#include "engine/sound/live_sound.h"
#include "engine/sound/microphone.h"
#include "voice/service/speech.h"

namespace ZoMobile {

using MicrophoneOpener = std::function<std::unique_ptr<Microphone>(int rate)>;

/// The sound of a channel: what the microphone hears goes out, and those in their seats are mixed for the
/// speakers. All work is done in Work, by one thread; other threads only leave and fetch notes.
class ChannelSound {
public:
    struct Wishes {
        /// The gain of each other seat; without any the speakers rest.
        std::map<std::uint16_t, float> seats;
        bool inChannel = false, inputMuted = true, outputMuted = false;
        float outputGain = 1;
        SpeechProcessing processing;
        std::function<void(std::uint16_t number, ByteSpan packet)> send;
    };

    /// On the main thread.
    explicit ChannelSound(MicrophoneOpener opener) : opener_(std::move(opener)) {}

    void Wish(Wishes wishes);
    void Hear(std::uint16_t seat, std::uint16_t number, ByteSpan packet);
    /// How loud one speaks, above 0 for as long as one does.
    float EnergyOf(std::uint16_t seat);
    float OwnEnergy();

    /// Does what the microphone and the speakers are ready for; every few milliseconds.
    void Work();

private:
    struct Heard {
        std::uint16_t seat, number;
        Bytes packet;
    };
    struct Seat {
        SpeechDecoder decoder;
        float energy = 0;
    };

    void Follow();
    void Record();
    void Play();

    std::mutex guard_;
    std::optional<Wishes> newWishes_;
    std::deque<Heard> inbox_;
    std::map<std::uint16_t, float> energies_;
    float ownEnergy_ = 0;

    // Those of Work.
    MicrophoneOpener opener_;
    Wishes wishes_;
    std::unique_ptr<Microphone> microphone_;
    std::optional<SpeechEncoder> encoder_;  ///< while the microphone is wanted
    std::uint16_t number_ = 0;
    std::map<std::uint16_t, Seat> seats_;
    std::deque<SpeechFrame> played_;  ///< for taking the echo out
    LiveSound speakers_{SpeechRate};
};

}  // namespace ZoMobile
