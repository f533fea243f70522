#pragma once

#include <functional>
#include <span>
#include <vector>

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {
inline namespace Engine {

struct Particle {
    Vec3 position{0}, velocity{0};  ///< in the world
    float age = 0, life = 1;
    float size = 1, rotation = 0;  ///< at its birth
};

/// Where particles are born, in the space of their system, and where they head.
struct EmitterShape {
    enum class Kind { Point, Box, Cone, Sphere };  ///< all but the sphere emit along z
    Kind kind = Kind::Point;
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    Vec3 size{0};               ///< of a box
    float radius = 0;           ///< of a sphere, and of a cone's foot
    float angle = 0;            ///< between a cone's axis and its side, in degrees
    float randomDirection = 0;  ///< 1 is any direction
};

/// Times are in seconds and turns in radians; a pair is the range of a value left to chance.
struct ParticleSettings {
    bool looping = false;
    float duration = 1, startDelay = 0;
    float perSecond = 0, perMetre = 0;
    int most = 100;  ///< alive at once; memory is taken only as they are born
    EmitterShape shape;
    bool scalesWithParents = false;

    Vec2 life{1}, size{1}, rotation{0};
    float speed = 0;
    Color color{1};

    float gravity = 0;  ///< downwards, in metres a second squared
    Vec3 force{0};      ///< the same, in the system's own axes
    float spin = 0;
    Vec2 sizeAtEnd{1};  ///< of width and height, as factors
    struct ColorKey {
        float at;  ///< share of the life
        Color color;
    };
    std::vector<ColorKey> colors;  ///< blended, in the order of time
    std::vector<Color> palette;    ///< stepped through in a life, in place of `color`

    enum class Facing {
        Camera,
        Stretched,  ///< along its way: so many sizes long, and the way of so many seconds more
        Upwards,
        Upright  ///< turned to the camera around the vertical only
    };
    Facing facing = Facing::Camera;
    float lengthScale = 1, velocityScale = 0;
    Vec3 drift{0};  ///< moves all, in the world's axes
    Vec2 sizeAtBirth{1};
    std::vector<Vec2> sizes;  ///< a share of the life, and a further factor then; soft between them

    /// Eddies that carry them along: metres a second, eddies a metre, and how fast those change.
    struct Noise {
        float strength = 0, frequency = 1, scroll = 0;
    };
    Noise noise;

    /// The picture is a row of so many frames. They go round `cycles` times in a life, or at a rate if there
    /// is one.
    int frames = 1;
    float cycles = 1, framesPerSecond = 0;
};

/// Emits particles into the world and draws them facing the camera, in batches. In a world that nobody sees
/// it only keeps its time.
class ParticleSystem : public Renderer {
public:
    /// After whatever carries it has moved.
    static constexpr int AfterAnimationOrder = DefaultOrder + 50;

    ParticleSettings settings;
    Ref<Texture> picture;  ///< none is the material's own
    /// A share of the planned rates and limit.
    float density = 1;
    /// May change each new one.
    std::function<void(Particle&)> onBorn;

    /// From the start, without the particles that were there.
    void Play();
    void StopAndClear();
    void Clear() { particles_.clear(); }
    /// One more, at that place in the world, unless the limit is reached.
    void EmitAt(Vec3 place);
    bool IsPlaying() const { return emitting_ || !particles_.empty(); }
    /// Seconds since its delay has passed.
    float Age() const { return time_ - settings.startDelay; }
    std::span<Particle> Particles() { return particles_; }

    void OnEnabled() override;
    void OnAfterAnimation() override;
    Bounds Box() const override;
    void Collect(DrawList& list) const override;

private:
    void Emit(float seconds);
    Particle Born(Vec3 at, const Quat& turn) const;
    Color ColorAt(float share) const;

    std::vector<Particle> particles_;
    bool emitting_ = false;
    float time_ = 0, due_ = 0;
    std::optional<Vec3> lastPlace_;
    Vec3 scale_{1};
    Bounds box_;
};

}  // namespace Engine
}  // namespace ZoMobile
