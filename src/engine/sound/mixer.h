#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

// OpenAL's device and context.
struct ALCdevice_struct;
struct ALCcontext_struct;

namespace ZoMobile {
inline namespace Engine {

/// The sound device with everything that plays on it. Voices are fed piece by piece: aloud by a thread of its
/// own, so that music goes on while the game loads, otherwise by Render.
class Mixer {
public:
    /// Something that wants its next pieces now and then.
    struct Fed {
        virtual ~Fed() = default;
        virtual void Feed() = 0;
    };

    static const std::shared_ptr<Mixer>& Current();
    static void OpenSpeakers();
    explicit Mixer(bool aloud);
    ~Mixer();

    std::vector<float> Render(float seconds);
    void Add(Fed& voice);
    void Remove(Fed& voice);
    /// For what is heard beside the game's sounds, whatever their listener does.
    ALCcontext_struct* LiveContext() const { return liveContext_; }
    /// Without a sound card the system's library complains at length, past every log.
    static ALCdevice_struct* OpenQuietly(const std::function<ALCdevice_struct*()>& open);

private:
    void FeedAll();
    void FindLostDevice();
    void Run(const std::stop_token& stop);

    ALCdevice_struct* device_ = nullptr;
    ALCcontext_struct* context_ = nullptr;
    ALCcontext_struct* liveContext_ = nullptr;
    bool onDemand_ = false;  ///< the device mixes only when it is asked to
    std::mutex guard_;
    std::vector<Fed*> voices_;
    std::jthread feeder_;
};

}  // namespace Engine
}  // namespace ZoMobile
