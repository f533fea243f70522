#pragma once

#include <array>
#include <vector>

#include "engine/draw/models/clip.h"
#include "engine/scene/component.h"
#include "engine/scene/skeleton.h"

namespace ZoMobile {
inline namespace Engine {

/// The clips that a model came with; on the root of its figure.
class ModelClips final : public Component {
public:
    std::vector<Ref<AnimationClip>> clips;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("clips", clips);
    }
};

/// Plays clips on its object, up to five at a time, each with its weight in the common pose. Their times go
/// on in the frame's animation phase; what nobody can see is not posed.
class ClipPlayer final : public Component {
public:
    struct Input {
        Ref<AnimationClip> clip;
        float weight = 0;
        float time = 0;
        float speed = 1;  ///< 0 holds it
        bool loops = false;
    };
    static constexpr int Most = 5;
    std::array<Input, Most> inputs;
    /// Goes on while the game's time stands still.
    bool unscaled = false;

    ClipPlayer() { inputs[0].weight = 1; }
    template <class Visitor>
    void Fields(Visitor& field) {
        field("clip", inputs[0].clip);
        field("speed", inputs[0].speed);
        field("loops", inputs[0].loops);
        field("unscaled", unscaled);
    }

    /// Only this one, from its start.
    void Play(Ref<AnimationClip> clip, bool loops = true);
    /// Lets so many seconds pass for all clips.
    void Advance(float seconds);
    /// Poses the objects at once.
    void Sample();

    void OnEnabled() override;
    void OnDisabled() override;
    /// All that run; called once a frame.
    static void AdvanceAll();

private:
    struct Binding {
        struct Track {
            int joint = -1;  ///< of the skeleton; -1 for a missing object
            std::uint32_t hint = 0;
        };
        std::uint64_t clip = 0;
        std::vector<Track> tracks;
    };
    bool Weighs(int input) const { return inputs[input].weight > 0 && inputs[input].clip; }
    /// Finds the objects of all its clips.
    void Bind();
    void SampleAlone(int input);

    Ref<Skeleton> skeleton_;  ///< has every object that a clip moves
    std::array<Binding, Most> bindings_;
};

}  // namespace Engine
}  // namespace ZoMobile
