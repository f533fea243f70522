/*
 * Owns the OpenAL device with its two contexts and keeps the registered voices supplied. With a
 * real device, a thread feeds them every 50 ms and OpenAL mixes by itself. With a loopback device
 * nothing moves until Render, which feeds and mixes in turn; if speakers were wanted but not
 * found, the thread calls it to keep time. The lock guard_ covers the voice list and each Feed.
 */
#include "engine/sound/mixer.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "base/log.h"

namespace ZoMobile {
inline namespace Engine {

constexpr int Rate = 44100;
constexpr std::chrono::milliseconds FeedPause{50};

static std::shared_ptr<Mixer> current;

const std::shared_ptr<Mixer>& Mixer::Current() {
    if (!current) current = std::make_shared<Mixer>(false);
    return current;
}

void Mixer::OpenSpeakers() { current = std::make_shared<Mixer>(true); }

ALCdevice* Mixer::OpenQuietly(const std::function<ALCdevice*()>& open) {
    // The error stream belongs to the whole process. Two openers at once could save the other's
    // /dev/null as the real one and put that back for good.
    static std::mutex oneAtATime;
    std::lock_guard lock(oneAtATime);
    const int errors = dup(STDERR_FILENO), nowhere = ::open("/dev/null", O_WRONLY);
    dup2(nowhere, STDERR_FILENO);
    ALCdevice* device = open();
    dup2(errors, STDERR_FILENO);
    close(errors);
    close(nowhere);
    return device;
}

Mixer::Mixer(bool aloud) {
    if (aloud) device_ = OpenQuietly([] { return alcOpenDevice(nullptr); });
    if (device_) {
        context_ = alcCreateContext(device_, nullptr);
        liveContext_ = alcCreateContext(device_, nullptr);
    } else {
        if (aloud) Log::Warn("ZOMOBILE_SOUND: no sound device, all runs unheard");
        onDemand_ = true;
        device_ = alcLoopbackOpenDeviceSOFT(nullptr);
        if (!device_) throw std::runtime_error("no sound mixer");
        const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY,
                                 Rate,
                                 0};
        context_ = alcCreateContext(device_, format);
        liveContext_ = alcCreateContext(device_, format);
    }
    // The thread below uses this process-wide context, so it starts last.
    alcMakeContextCurrent(context_);
    if (aloud) feeder_ = std::jthread([this](const std::stop_token& stop) { Run(stop); });
}

Mixer::~Mixer() {
    // Assigning an empty thread stops and joins the old one, which must be over before its
    // contexts and device go.
    feeder_ = {};
    // When OpenSpeakers replaces a mixer, the new one has already made its own context current,
    // and that must stay.
    if (alcGetCurrentContext() == context_) alcMakeContextCurrent(nullptr);
    alcDestroyContext(liveContext_);
    alcDestroyContext(context_);
    alcCloseDevice(device_);
}

void Mixer::Add(Fed& voice) {
    std::lock_guard lock(guard_);
    // Feeding at once spares the voice a wait for the next round. The lock is held, so a Feed must
    // not call Add or Remove.
    voice.Feed();
    voices_.push_back(&voice);
}

void Mixer::Remove(Fed& voice) {
    // Waits for a round in progress; afterwards the voice is not fed again and may be destroyed.
    std::lock_guard lock(guard_);
    std::erase(voices_, &voice);
}

void Mixer::FeedAll() {
    std::lock_guard lock(guard_);
    for (Fed* voice : voices_) voice->Feed();
}

/// Some systems drop the device when headphones come or go; reset, it goes on with those that there are.
void Mixer::FindLostDevice() {
    ALCint connected = ALC_TRUE;
    alcGetIntegerv(device_, ALC_CONNECTED, 1, &connected);
    if (!connected) alcResetDeviceSOFT(device_, nullptr);
}

void Mixer::Run(const std::stop_token& stop) {
    constexpr int PausesBetweenLooks = 20;
    auto heard = std::chrono::steady_clock::now();
    int pauses = 0;
    while (!stop.stop_requested()) {
        std::this_thread::sleep_for(FeedPause);
        auto now = std::chrono::steady_clock::now();
        // Looks about once a second: 20 pauses of 50 ms.
        if (!onDemand_ && ++pauses % PausesBetweenLooks == 0) FindLostDevice();
        if (onDemand_)
            Render(std::chrono::duration<float>(now - heard).count());
        else
            FeedAll();
        heard = now;
    }
}

// Works with the loopback device only. Voices queue little ahead, so they are fed before each
// piece of 2205 frames: 0.125 seconds are 5512 frames, mixed as 2205, 2205 and 1102. The last
// feeding lets voices that have just run out notice it.
std::vector<float> Mixer::Render(float seconds) {
    constexpr std::size_t Piece = Rate / 20;
    std::vector<float> mixed(static_cast<std::size_t>(seconds * Rate) * 2);
    for (std::size_t done = 0; done < mixed.size(); done += Piece * 2) {
        FeedAll();
        std::size_t frames = std::min(Piece, (mixed.size() - done) / 2);
        alcRenderSamplesSOFT(device_, mixed.data() + done, static_cast<ALCsizei>(frames));
    }
    FeedAll();
    return mixed;
}

}  // namespace Engine
}  // namespace ZoMobile
