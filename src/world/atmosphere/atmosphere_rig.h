#pragma once

#include <optional>

#include "engine/draw/surroundings.h"
#include "world/atmosphere/hdr_claim.h"
#include "world/atmosphere/zone_profile.h"

namespace ZoMobile {

/// One complete look; without values, that of no post-processing at all.
struct AtmosphereState {
    Color sunColor{1};
    float sunIntensity = 1;
    Quat sunRotation{1, 0, 0, 0};
    float shadowStrength = 1;
    Color sky{0}, equator{0}, ground{0}, fogColor{0};
    float fogDensity = 0, heightBase = 0, heightFalloff = 0.08f, heightStrength = 0;
    float exposure = 0, contrast = 0, saturation = 0;
    Color filter{1};
    float bloomThreshold = 1, bloomIntensity = 0, bloomScatter = 0.7f;
    Color bloomTint{1};
    float vignette = 0, vignetteSmooth = 0.45f;
    Color vignetteColor{0, 0, 0, 1};
};

/// Writes looks to the sun, the ambient light, the fog and a volume of one world, and can put back what the
/// scene itself had.
class AtmosphereRig {
public:
    static constexpr const char *FogColorName = "_ZoAtmoFogColor", *FogParamsName = "_ZoAtmoFogParams";

    bool Valid() const { return world_ && sun_; }
    /// False when that world has no sun.
    bool Capture(World& world);
    const AtmosphereState& SceneState() const { return scene_; }

    void EnsureVolume(SceneObject* parent);
    void AttachCamera(Camera* camera);
    void Apply(const AtmosphereState& state, bool rotate, ZoneTonemap tonemap);
    /// Keeps HDR and post-processing on.
    void AssertPost();

    void Restore();
    /// Restores, and destroys the volume.
    void Dispose();

private:
    World* world_ = nullptr;  ///< while it is captured
    Ref<Light> sun_;
    AtmosphereState scene_;
    FogKind sceneFog_ = FogKind::None;
    float sceneFogDensity_ = 0;
    Ref<PostVolume> volume_;
    Ref<Camera> camera_;
    HdrClaim claim_;
};

}  // namespace ZoMobile
