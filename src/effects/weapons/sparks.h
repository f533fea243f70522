#pragma once

#include <vector>

#include "effects/fx_drawing.h"
#include "effects/fx_numbers.h"

namespace ZoMobile {

/// The sparks of weapons: they wind around the axis that they were thrown along, fall, and step through
/// colours. Its owner throws them, and moves them on once a frame.
class SparkRenderer final : public Renderer {
public:
    struct Spark {
        Vec3 origin{0}, offset{0}, speed{0}, axis = ForwardAxis;
        float life = 0, size = 0;
        float age = 0, fallSpeed = 0, fall = 0;
    };

    std::size_t capacity = 0;
    float winding = 0, spin = 0;  ///< radians a second: around the axis, and of each picture
    float gravity = 0;
    Vec2 growth{0};
    std::vector<Color> colors;      ///< one for each hundredth of a life; the last one stays
    float fadeIn = 0, fadeOut = 0;  ///< around the life, for those without colours
    struct Frame {
        Ref<Texture> picture;
        Rect uv{0, 0, 1, 1};
    };
    std::vector<Frame> frames;
    float framesPerSecond = 0;

    static SparkRenderer& Make(SceneObject& object, const FxLook& look, const ColorCodes& colors);
    /// The time that this frame counts for. Those thrown after the call are first drawn at their birth.
    float Step();
    /// Whether an emission is due, once in a frame.
    bool Due(float seconds, float every);
    void MakeDue(float every) { waited_ = every; }
    bool HasRoom() const { return sparks_.size() < capacity; }
    void Throw(const Spark& spark) { sparks_.push_back(spark); }
    std::span<const Spark> Sparks() const { return sparks_; }

    /// One of a hundred steps from the first number towards the second.
    static float Within(Vec2 range);
    /// Around (0, 0, -1), within an opening in degrees, of which `steps` whole ones are chosen from.
    static Vec3 InCone(float opening, int steps);

    Bounds Box() const override;
    void Collect(DrawList& list) const override;

private:
    Color ColorOf(const Spark& spark) const;

    std::vector<Spark> sparks_;
    float lastStep_ = 0, waited_ = 0;
};

}  // namespace ZoMobile
