/*
 * Plays a clip by keeping three buffers of an OpenAL source filled. The mixer calls Feed, often on
 * its own thread, which takes back played buffers, refills them from the reader and starts or
 * pauses the source. The owner's side sets the volume directly, but talks to Feed about pause and
 * end through two atomic flags.
 */
#include "engine/sound/voice.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <array>
#include <atomic>
#include <utility>

#include "base/log.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound_data.h"

namespace ZoMobile {
inline namespace Engine {

/// An OpenAL source with a few short pieces of the sound waiting in line.
struct VoiceStream final : Mixer::Fed {
    VoiceStream(std::shared_ptr<const SoundData> data, bool loops, float volume)
        : mixer(Mixer::Current()),
          rate(data->rate),
          reader(data),
          loop(loops),
          piece(static_cast<std::size_t>(data->rate / 5 * 2)) {
        // OpenAL keeps the first error until it is asked, so an old one would look like a failure
        // here.
        alGetError();
        alGenSources(1, &source);
        if (alGetError() != AL_NO_ERROR) {
            Log::Warn("ZOMOBILE_SOUND: too many sounds at once");
            // The source stays 0 and `ended` true: the voice counts as over, and the mixer never
            // hears of it.
            return;
        }
        alGenBuffers(static_cast<ALsizei>(buffers.size()), buffers.data());
        free.assign(buffers.begin(), buffers.end());
        alSourcei(source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
        alSourcef(source, AL_GAIN, volume);
        // Before Add, whose first Feed sets this back to true if the clip is empty.
        ended = false;
        mixer->Add(*this);
    }
    ~VoiceStream() override {
        if (!source) return;
        // First, so that the mixer's thread cannot feed a source that is being taken apart.
        mixer->Remove(*this);
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, 0);
        alDeleteSources(1, &source);
        alDeleteBuffers(static_cast<ALsizei>(buffers.size()), buffers.data());
    }

    void Feed() override {
        ALint played = 0;
        alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
        for (; played > 0; --played) alSourceUnqueueBuffers(source, 1, &free.emplace_back());
        while (!free.empty() && FillPiece()) {
            alBufferData(free.back(), AL_FORMAT_STEREO16, piece.data(),
                         static_cast<ALsizei>(filled * sizeof(piece[0])), rate);
            alSourceQueueBuffers(source, 1, &free.back());
            free.pop_back();
        }
        // Nothing is queued and nothing more came from the reader. A paused voice still has
        // buffers in line, so it has not ended.
        ended = free.size() == buffers.size();
        ALint state = 0;
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        if (paused && state == AL_PLAYING) alSourcePause(source);
        // Covers the first start, the end of a pause, and a source that stopped because feeding
        // came too late.
        if (!paused && !ended && state != AL_PLAYING) alSourcePlay(source);
    }

    bool FillPiece() {
        filled = reader.Read(piece);
        // A loop shorter than a piece is repeated until the piece is full, which leaves no gap at
        // the seam.
        while (loop && filled < piece.size()) {
            reader.Rewind();
            std::size_t more = reader.Read(std::span(piece).subspan(filled));
            // An empty clip gives nothing even after rewinding and would keep this loop going for
            // ever.
            if (!more) break;
            filled += more;
        }
        return filled > 0;
    }

    std::shared_ptr<Mixer> mixer;
    int rate;
    SoundReader reader;
    bool loop;
    std::vector<std::int16_t> piece;
    std::size_t filled = 0;
    ALuint source = 0;
    std::array<ALuint, 3> buffers{};
    std::vector<ALuint> free;
    std::atomic<bool> ended = true, paused = false;
};

Voice::Voice(std::shared_ptr<const SoundData> data, bool loop, float volume)
    : stream_(std::make_unique<VoiceStream>(std::move(data), loop, volume)) {}
Voice::~Voice() = default;
Voice::Voice(Voice&&) noexcept = default;
Voice& Voice::operator=(Voice&&) noexcept = default;

bool Voice::Playing() const { return !stream_->ended; }

void Voice::SetVolume(float volume) { alSourcef(stream_->source, AL_GAIN, volume); }

// Takes effect at the next Feed.
void Voice::SetPaused(bool paused) { stream_->paused = paused; }

}  // namespace Engine
}  // namespace ZoMobile
