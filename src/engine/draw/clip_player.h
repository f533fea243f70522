#pragma once

#include <array>
#include <vector>

#include "engine/draw/clip.h"
#include "engine/scene/component.h"

namespace ZoMobile {
inline namespace Engine {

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
    /// Poses the objects at once.
    void Sample();

    void OnEnabled() override;
    void OnDisabled() override;
    /// All that run; called once a frame.
    static void AdvanceAll();

private:
    /// An object that some of the clips move.
    struct Joint {
        Ref<SceneObject> object;
        Vec3 position{0}, scale{0};
        Vec4 rotation{0};
        std::array<float, 3> weights{};  ///< by ClipTrack::Kind
    };
    struct Binding {
        std::uint64_t clip = 0;
        std::vector<int> joints;  ///< of each track; -1 for a missing object
        std::vector<std::size_t> hints;
    };
    void Bind(int input);
    void Advance();

    std::vector<Joint> joints_;
    std::array<Binding, Most> bindings_;
};

}  // namespace Engine
}  // namespace ZoMobile
