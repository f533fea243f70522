#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace ZoMobile {
inline namespace Engine {

class Mixer;

/// One channel that is made while it plays, such as speech from the net. It is heard also while the game's
/// sounds are off or paused. Made on the main thread; then for one thread at a time.
class LiveSound {
public:
    explicit LiveSound(int rate);
    ~LiveSound();
    LiveSound(const LiveSound&) = delete;

    /// How many samples the mixer has yet to take.
    int Waiting();
    void Append(std::span<const std::int16_t> samples);

private:
    struct Context;

    std::shared_ptr<Mixer> mixer_;
    int rate_, queued_ = 0;
    unsigned source_ = 0;
    std::vector<unsigned> buffers_, free_;
};

}  // namespace Engine
}  // namespace ZoMobile
