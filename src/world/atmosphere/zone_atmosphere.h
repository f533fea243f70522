#pragma once

#include "world/atmosphere/atmosphere_rig.h"
#include "world/atmosphere/followed_zone.h"

namespace ZoMobile {

inline namespace Engine {
class Scene;
}

/// While its option is on, gives a world the look of the zone that its client is in, blended in from whatever
/// is on the screen. Zones without a profile keep the look of their scene.
class ZoneAtmosphereManager final : public Component {
public:
    using State = AtmosphereState;
    using Rig = AtmosphereRig;
    /// With this exposure the ACES curve leaves a picture about as bright as it is.
    static constexpr float AcesNeutralExposure = 0.75f;

    static bool Supported();
    static State FromProfile(const ZoneLook& profile, const Quat& sceneRotation);
    static State Lerp(const State& a, const State& b, float share);
    /// For tools: a zone's look at once, until the rig is disposed. Null without a profile or a sun.
    static std::unique_ptr<Rig> EditorPreview(Scene& scene, int zone, Camera* camera);

    bool Blending() const { return blending_; }

    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override { rig_.Dispose(); }

private:
    void Apply();
    bool Begin(int zone);
    void End();
    void Blend();

    Rig rig_;
    FollowedZone zone_;
    bool active_ = false, applied_ = false, blending_ = false, rotate_ = false;
    ZoneTonemap tonemap_ = ZoneTonemap::None;
    State origin_, goal_, shown_;
    float blend_ = 0, duration_ = 1, retryAt_ = 0;
    int settle_ = 0;  ///< frames until the look is written again, after others heard of changed options
};

}  // namespace ZoMobile
