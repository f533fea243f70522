#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/scene/space.h"

namespace ZoMobile {

/// How the wearer of a cape gets on.
enum class CapeMovement : int { Still, Walking, Running, Backwards };

/// The points of a cape, with springs between them, in wind. All is in the space of the cape's pin: y up, z
/// away from the wearer's back. Rows go from the top, columns with x.
class ClothGrid {
public:
    static constexpr int Width = 5, Height = 9, Count = Width * Height;
    static constexpr int Fixed = 3 * Width;  ///< these stay with the pin
    static constexpr float FrameStep = 1.0f / 60;
    using Points = std::array<Vec3, Count>;

    explicit ClothGrid(const Points& rest);

    /// The body, which the cloth stays out of: record all its vertices, then finish.
    void RecordBodyVertices(std::span<const Vec3> vertices, const Mat4& toPin);
    void FinishBodyProfile();
    /// The least z at that height; minus infinity where there is no body.
    float BodyBack(float y) const;

    void SnapToRest();
    /// The pin leans with the wearer's neck, but weight and wind keep to the wearer's own up, and so does
    /// what hangs. The turn leads from there into the pin's space.
    void LeanTo(const Quat& upright);
    /// From where the pin is and was in the world, had it not leaned, and the seconds between.
    void UpdateInertia(const Mat4& pin, const Mat4& previous, const Mat4& older, float frameTime,
                       float previousFrameTime);
    void SpringTick(CapeMovement movement, float now);

    const Points& Rest() const { return rest_; }
    const Points& Positions() const { return position_; }

private:
    struct Spring {
        std::uint8_t from, to;
        float length;
    };
    void BuildSprings();
    /// -1 outside the profile.
    int BandOf(float y) const;
    void ChangeWind(CapeMovement movement, float now);
    std::array<Vec3, Height> BuildRowForces(CapeMovement movement, float now) const;
    void PullSprings();
    void Move(CapeMovement movement, float scale);
    void LimitStretch();

    Points rest_, position_, velocity_, inertia_;
    std::vector<Spring> springs_;  ///< each pair once
    std::array<float, Count> hangLength_{}, firstSpring_{};
    std::vector<float> bodyBack_;
    float profileTop_ = 0, halfWidth_ = 0;

    Quat upright_{1, 0, 0, 0};
    Vec3 wind_{0};
    float nextWind_ = 0, windAngle_ = 0, gustOffset_ = 0;
    CapeMovement movement_ = CapeMovement::Still;
    bool inertiaStarted_ = false;
};

}  // namespace ZoMobile
