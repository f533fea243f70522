#pragma once

#include "effects/fx_drawing.h"
#include "effects/on_slope.h"
#include "effects/skills/fx_part.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
}

/// A board that plays numbered pictures: it faces the camera, stands as its row says, or lies on the ground.
class FxSequence final : public FxPart {
public:
    static constexpr int MostFrames = 100;

    /// `travel` is the time of the whole flight, for a board that ends on the way; else 0.
    static FxSequence& Spawn(const PartLaunch& launch, float travel);
    /// Ends with its last picture, unless they go round.
    void EndWithTexture();

    static std::string FramePath(const std::string& prefix, int index);
    /// Up to the first that is missing.
    static const Frames& FramesOf(const std::string& prefix, int count);

    void OnAfterAnimation() override;

private:
    void Init(const PartLaunch& launch, float travel);
    Quat RotationAt(float age, const Quat& turn) const;

    Ref<BoardRenderer> board_;
    Frames frames_;
    Vec2 size_{1};
    float fps_ = 1, travel_ = 0;
    bool ground_ = false;
    bool lies_ = false;  ///< as all on the ground do, and others whose row says so
    OnSlope slope_;
};

}  // namespace ZoMobile
