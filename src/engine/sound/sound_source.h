#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/voice.h"

namespace ZoMobile {
inline namespace Engine {

/// Plays a clip, and others once beside it, the same from everywhere. The fields count from the next frame.
class SoundSource final : public Component {
public:
    Ref<SoundClip> clip;
    bool loop = false;
    float volume = 1;
    bool mute = false;
    bool ignoresPause = false;
    bool playsByItself = false;  ///< as soon as it is enabled

    /// The clip from its start; nothing without one, or while the source is not running.
    void Play();
    void Stop();
    bool Playing() const { return playing_ && playing_->Playing(); }
    /// Mixed with what plays already.
    void PlayOnce(const Ref<SoundClip>& other, float volume = 1);
    /// Moves the volume there in so much real time.
    void FadeTo(float volume, float seconds);

    void OnEnabled() override;
    void OnFrame() override;
    /// The mixer's thread would play on while the app has no frames, and into a call.
    void OnPause(bool paused) override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("clip", clip);
        field("loop", loop);
        field("volume", volume);
        field("mute", mute);
        field("ignoresPause", ignoresPause);
        field("playsByItself", playsByItself);
    }

private:
    float Loudness() const;
    void Apply(Voice& voice, float volume) const;
    void ApplyAll();

    struct Once {
        Voice voice;
        float volume;
    };
    std::optional<Voice> playing_;
    std::vector<Once> once_;
    float fadeTarget_ = 0, fadeSeconds_ = 0;
    bool rests_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
