#pragma once

#include <array>
#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class ParticleSystem;
}
class ZoWingModel;

/// Fire along the bones of a wing: smoke, tongues, bright cores and embers. It thins out with the distance.
class ZoWingFlameFx final : public Component {
public:
    enum LayerKind { Smoke, Tongues, Cores, Embers, LayerCount };

    /// `density` counts from 0.2 to 3.
    static ZoWingFlameFx& Attach(ZoWingModel& wing, float density);

    ParticleSystem& Layer(LayerKind kind) const { return *layers_[kind]; }
    /// A quarter of the wing's span, as last measured.
    float Size() const { return size_; }

    void OnAfterAnimation() override;

private:
    struct Segment {
        Ref<SceneObject> from, to;
        float cumulative = 0;  ///< its length and that of all before it
    };

    void Build(ZoWingModel& wing);
    void Measure();
    bool Visible() const;
    float DistanceScale() const;
    void Tint(bool on);
    void Emit(LayerKind kind, float count);
    /// Anywhere along the bones.
    Vec3 Sample() const;

    Ref<ZoWingModel> wing_;
    std::vector<Segment> segments_;
    std::array<Ref<ParticleSystem>, LayerCount> layers_;
    std::array<float, LayerCount> due_{};
    float density_ = 1, size_ = 1, nextSizeCheck_ = 0;
    bool tinted_ = false;
};

}  // namespace ZoMobile
