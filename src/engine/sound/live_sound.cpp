/*
 * Streams mono samples through an OpenAL source in the mixer's second context. Append fills a
 * buffer and queues it; Waiting takes the played ones back for reuse. Both keep queued_, the
 * number of samples in the source's queue.
 */
#include "engine/sound/live_sound.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>

#include "engine/sound/mixer.h"

namespace ZoMobile {
inline namespace Engine {

/// The calling thread speaks to the mixer's second listener meanwhile.
struct LiveSound::Context {
    // A thread's own context goes before the process-wide one, so other threads still reach the
    // game's sounds; null ends that.
    explicit Context(const Mixer& mixer) { alcSetThreadContext(mixer.LiveContext()); }
    ~Context() { alcSetThreadContext(nullptr); }
};

LiveSound::LiveSound(int rate) : mixer_(Mixer::Current()), rate_(rate) {
    Context context(*mixer_);
    alGenSources(1, &source_);
    // The last is the best; the usual one makes low rates sound of tin.
    alSourcei(source_, AL_SOURCE_RESAMPLER_SOFT, alGetInteger(AL_NUM_RESAMPLERS_SOFT) - 1);
}

LiveSound::~LiveSound() {
    Context context(*mixer_);
    alSourceStop(source_);
    // A buffer cannot be deleted while a source holds it.
    alSourcei(source_, AL_BUFFER, 0);
    alDeleteSources(1, &source_);
    alDeleteBuffers(static_cast<ALsizei>(buffers_.size()), buffers_.data());
}

int LiveSound::Waiting() {
    Context context(*mixer_);
    ALint played = 0, offset = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played) {
        ALint bytes = 0;
        alSourceUnqueueBuffers(source_, 1, &free_.emplace_back());
        alGetBufferi(free_.back(), AL_SIZE, &bytes);
        queued_ -= bytes / static_cast<int>(sizeof(std::int16_t));
    }
    // The offset counts from the head of what is still queued: of three pieces of 960, one played,
    // 1920 remain; at offset 200 the answer is 1720.
    alGetSourcei(source_, AL_SAMPLE_OFFSET, &offset);
    return queued_ - offset;
}

void LiveSound::Append(std::span<const std::int16_t> samples) {
    Context context(*mixer_);
    if (free_.empty()) {
        alGenBuffers(1, &buffers_.emplace_back());
        free_.push_back(buffers_.back());
    }
    alBufferData(free_.back(), AL_FORMAT_MONO16, samples.data(), static_cast<ALsizei>(samples.size_bytes()),
                 rate_);
    alSourceQueueBuffers(source_, 1, &free_.back());
    free_.pop_back();
    queued_ += static_cast<int>(samples.size());
    ALint state = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    // A source that ran dry has stopped. Play starts at the head of the queue, so Waiting must
    // have taken off the played buffers before.
    if (state != AL_PLAYING) alSourcePlay(source_);
}

}  // namespace Engine
}  // namespace ZoMobile
