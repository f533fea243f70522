/*
 * Puts one look at a time onto a world: the sun, the ambient colours, the fog and a
 * post-processing volume. Capture has to come first, since it picks the sun and records the
 * scene's values; Apply does nothing until it has succeeded, and Restore writes the record back.
 * Shadow strength and rotation go through SharedSun, because the ground may wish for them too,
 * while the light's colour and strength are written directly. The volume and the camera's HDR
 * claim are separate steps, and a look can be applied without either.
 */
#include "world/atmosphere/atmosphere_rig.h"

#include "engine/scene/world.h"
#include "world/atmosphere/shared_sun.h"

namespace ZoMobile {

namespace {

// The light named by the surroundings wins if it is directional, running and in this world;
// otherwise the first such light of the whole list is taken. The world check keeps a light of
// another world out.
Light* FindSun(World& world) {
    auto usable = [&](const Light* light) {
        return light && light->kind == LightKind::Directional && light->Running() &&
               &light->InWorld() == &world;
    };
    if (Light* named = world.Part<Surroundings>().sun.Get(); usable(named)) return named;
    for (Light* light : Light::All())
        if (usable(light)) return light;
    return nullptr;
}

/// What both a look and the scene's own values set.
void WriteLight(const AtmosphereState& state, Light* sun, Surroundings& around) {
    static const Property fogColor(AtmosphereRig::FogColorName), fogParams(AtmosphereRig::FogParamsName);
    if (sun) {
        sun->color = state.sunColor;
        sun->strength = state.sunIntensity;
    }
    around.ambientSky = state.sky;
    around.ambientSide = state.equator;
    around.ambientGround = state.ground;
    around.fogColor = state.fogColor;
    around.heightFog = {state.heightBase, state.heightFalloff, state.heightStrength};
    // Height fog alone is enough: density 0 with a height strength of 0.5 puts 1 into the fourth
    // component of the fog colour, and both at 0 put 0 there.
    const bool foggy = state.fogDensity > 0 || state.heightStrength > 0;
    around.shaderValues.Set(fogColor, Vec4(Vec3(state.fogColor), foggy ? 1 : 0));
    around.shaderValues.Set(fogParams, Vec4(state.fogDensity, around.heightFog));
}

}  // namespace

bool AtmosphereRig::Capture(World& world) {
    Restore();  // or a look that is still there would be taken for the scene's own
    sun_ = FindSun(world);
    // Restore has left world_ null, so after a failure here Apply changes nothing.
    if (!sun_) return false;
    world_ = &world;
    const Surroundings& around = world.Part<Surroundings>();
    sceneFog_ = around.fog;
    sceneFogDensity_ = around.fogDensity;
    // A look's density is applied as exponential squared fog, so the scene's density counts here
    // only for that kind. The real kind and density are kept apart in sceneFog_ and
    // sceneFogDensity_, from which Restore brings back any other kind unchanged.
    scene_ = {.sunColor = sun_->color,
              .sunIntensity = sun_->strength,
              .sunRotation = sun_->Owner().Rotation(),
              .shadowStrength = sun_->shadowStrength,
              .sky = around.ambientSky,
              .equator = around.ambientSide,
              .ground = around.ambientGround,
              .fogColor = around.fogColor,
              .fogDensity = around.fog == FogKind::ExponentialSquared ? around.fogDensity : 0};
    return true;
}

void AtmosphereRig::EnsureVolume(SceneObject* parent) {
    // One volume serves look after look, because Restore only switches it off.
    if (volume_) return;
    volume_ = &SceneObject::Make("ZoneAtmosphere Volume", parent).Add<PostVolume>();
    volume_->priority = 60;
}

void AtmosphereRig::AttachCamera(Camera* camera) {
    if (camera_ == camera) return;
    // The old camera gets its flags back here if no other claim is on it. The new one is not held
    // before the next AssertPost.
    claim_.Release();
    camera_ = camera;
}

void AtmosphereRig::Apply(const AtmosphereState& state, bool rotate, ZoneTonemap tonemap) {
    if (!world_) return;
    auto& around = world_->Part<Surroundings>();
    WriteLight(state, sun_.Get(), around);
    // Without rotate the wish has no rotation, and SharedSun then follows the ground's wish, or
    // gives back the sun's own rotation if it had been changed.
    if (sun_)
        SharedSun::Ask(*sun_, SharedSun::Atmosphere,
                       {.shadowStrength = state.shadowStrength,
                        .rotation = rotate ? std::optional(state.sunRotation) : std::nullopt});
    // Density alone decides the kind. A look with height fog and density 0 gets None here, and its
    // height values travel through WriteLight.
    around.fog = state.fogDensity > 0 ? FogKind::ExponentialSquared : FogKind::None;
    around.fogDensity = state.fogDensity;
    if (!volume_) return;
    // Assigning the base part replaces the whole set of optional values, so none from an earlier
    // look stays behind.
    static_cast<PostValues<std::optional>&>(*volume_) = {.tonemap = tonemap,
                                                         .bloomThreshold = state.bloomThreshold,
                                                         .bloomIntensity = state.bloomIntensity,
                                                         .bloomScatter = state.bloomScatter,
                                                         .bloomTint = state.bloomTint,
                                                         .exposure = state.exposure,
                                                         .contrast = state.contrast,
                                                         .saturation = state.saturation,
                                                         .filter = state.filter,
                                                         .vignette = state.vignette,
                                                         .vignetteSmoothness = state.vignetteSmooth,
                                                         .vignetteColor = state.vignetteColor};
    volume_->SetEnabled(true);
}

void AtmosphereRig::AssertPost() {
    // Can be called again and again: Hold saves the flags once for a camera and afterwards just
    // switches them on.
    if (volume_ && camera_) claim_.Hold(*camera_);
}

void AtmosphereRig::Restore() {
    // world_ is emptied at once, so a second Restore does not write the old record over what the
    // scene has set since.
    if (World* world = std::exchange(world_, nullptr)) {
        auto& around = world->Part<Surroundings>();
        WriteLight(scene_, sun_.Get(), around);
        if (sun_) SharedSun::Ask(*sun_, SharedSun::Atmosphere, {});
        around.fog = sceneFog_;
        around.fogDensity = sceneFogDensity_;
        // WriteLight has just filled both from the scene's fog. The zeros take that back, so the
        // fourth component of the colour reads 0 even where the scene has fog of its own.
        for (const char* name : {FogColorName, FogParamsName}) around.shaderValues.Set(name, Vec4(0));
    }
    // Outside the check of the world, so that the volume and the claim are also let go when
    // nothing is captured.
    if (volume_) volume_->SetEnabled(false);
    claim_.Release();
}

void AtmosphereRig::Dispose() {
    Restore();
    camera_ = nullptr;
    if (volume_) volume_->Owner().Destroy();
}

}  // namespace ZoMobile
