/*
 * Records from the default capture device through OpenAL, which gathers samples in a buffer of its
 * own until Read fetches them.
 */
#include "engine/sound/microphone.h"

#include <AL/al.h>
#include <AL/alc.h>

#include "engine/sound/mixer.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

struct CaptureDevice final : Microphone {
    explicit CaptureDevice(ALCdevice* opened) : device(opened) { alcCaptureStart(device); }
    ~CaptureDevice() override {
        alcCaptureStop(device);
        alcCaptureCloseDevice(device);
    }

    bool Read(std::span<std::int16_t> samples) override {
        ALCint there = 0;
        alcGetIntegerv(device, ALC_CAPTURE_SAMPLES, 1, &there);
        // All or nothing: with 300 samples there and 320 wanted, the 300 stay for a later call.
        if (there < std::ssize(samples)) return false;
        alcCaptureSamples(device, samples.data(), static_cast<ALCsizei>(samples.size()));
        return true;
    }

    ALCdevice* device;
};

}  // namespace

std::unique_ptr<Microphone> Microphone::Open(int rate) {
    ALCdevice* device = Mixer::OpenQuietly(
        [rate] { return alcCaptureOpenDevice(nullptr, ALCuint(rate), AL_FORMAT_MONO16, rate / 5); });
    return device ? std::make_unique<CaptureDevice>(device) : nullptr;
}

}  // namespace Engine
}  // namespace ZoMobile
