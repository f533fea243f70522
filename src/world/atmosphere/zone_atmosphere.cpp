/*
 * Blends a world's light, fog and picture settings towards the profile of the zone its client is
 * in. OnFrame asks zone_ for a zone that is due, Begin sets the start and goal of a blend, and
 * Blend writes the mixture through the rig until the goal is reached. The rig must have captured
 * the scene before a look is applied, which applied_ records, and End gives the scene its own look
 * back. Forgetting the zone is how other steps ask for a new Begin.
 */
#include "world/atmosphere/zone_atmosphere.h"

#include "base/clock.h"
#include "core/client_context.h"
#include "quality/performance_settings.h"
#include "world/atmosphere/screen_bloom.h"

namespace ZoMobile {

bool ZoneAtmosphereManager::Supported() { return ZoScreenBloom::Supported(); }

// A profile without fog gets density and height strength 0 rather than a switch, so that fog can
// fade in and out during a blend.
AtmosphereState ZoneAtmosphereManager::FromProfile(const ZoneLook& profile, const Quat& sceneRotation) {
    return {
        .sunColor = profile.sunColor,
        .sunIntensity = profile.sunIntensity,
        .sunRotation = profile.overrideSunRotation ? FromEuler(Vec3(profile.sunAngles, 0)) : sceneRotation,
        .shadowStrength = profile.shadowStrength,
        .sky = profile.ambientSky,
        .equator = profile.ambientEquator,
        .ground = profile.ambientGround,
        .fogColor = profile.fogColor,
        .fogDensity = profile.fog ? profile.fogDensity : 0,
        .heightBase = profile.heightFogBase,
        .heightFalloff = profile.heightFogFalloff,
        .heightStrength = profile.fog ? profile.heightFogStrength : 0,
        .exposure = profile.postExposure,
        .contrast = profile.contrast,
        .saturation = profile.saturation,
        .filter = profile.colorFilter,
        .bloomThreshold = profile.bloomThreshold,
        .bloomIntensity = profile.bloomIntensity,
        .bloomScatter = profile.bloomScatter,
        .bloomTint = profile.bloomTint,
        .vignette = profile.vignetteIntensity,
        .vignetteSmooth = profile.vignetteSmoothness,
        .vignetteColor = profile.vignetteColor};
}

AtmosphereState ZoneAtmosphereManager::Lerp(const State& a, const State& b, float share) {
    State mixed{.sunRotation = Between(a.sunRotation, b.sunRotation, share)};
    // Every field but the rotation, which needs its own kind of blend, is mixed by the same
    // formula. A field added to the state must be listed here, or it keeps its default during
    // blends.
    auto mix = [&](auto... values) { ((mixed.*values = a.*values + (b.*values - a.*values) * share), ...); };
    mix(&State::sunColor, &State::sunIntensity, &State::shadowStrength, &State::sky, &State::equator,
        &State::ground, &State::fogColor, &State::fogDensity, &State::heightBase, &State::heightFalloff,
        &State::heightStrength, &State::exposure, &State::contrast, &State::saturation, &State::filter,
        &State::bloomThreshold, &State::bloomIntensity, &State::bloomScatter, &State::bloomTint,
        &State::vignette, &State::vignetteSmooth, &State::vignetteColor);
    return mixed;
}

std::unique_ptr<AtmosphereRig> ZoneAtmosphereManager::EditorPreview(Scene& scene, int zone, Camera* camera) {
    World::Scope scope(scene.InWorld());
    const Ref<ZoneVisualProfile> profile = ZoneVisualProfile::Resolve(zone);
    auto rig = std::make_unique<Rig>();
    // The profile is tested first, so a zone without one leaves the scene uncaptured.
    if (!profile || !rig->Capture(scene.InWorld())) return nullptr;
    rig->EnsureVolume(nullptr);
    rig->AttachCamera(camera);
    rig->AssertPost();
    rig->Apply(FromProfile(*profile, rig->SceneState().sunRotation), profile->overrideSunRotation,
               profile->tonemap);
    return rig;
}

void ZoneAtmosphereManager::OnStarted() {
    Listen(ZoPerformanceSettings::Changed, [this] { Apply(); });
    Apply();
}

void ZoneAtmosphereManager::Apply() {
    const bool wanted = ZoPerformanceSettings::Current().zoneAtmosphere && Supported();
    // When the look is already on, a change of options only schedules a rewrite: settle_ goes from
    // 2 to 1 to 0, and the second frame without a blend applies it.
    if (wanted && active_) settle_ = 2;
    if (std::exchange(active_, wanted) == wanted) return;
    zone_.Forget();
    retryAt_ = 0;
    if (!wanted) End();
}

void ZoneAtmosphereManager::OnFrame() {
    if (!active_) return;
    rig_.AttachCamera(ZoClientContext::Camera());
    // The rig has lost what it captured, so the zone is made due again and Begin can capture anew.
    if (applied_ && !rig_.Valid()) zone_.Forget();
    if (const auto zone = zone_.Due(); zone && Clock::UnscaledTime() >= retryAt_) {
        if (Begin(*zone)) {
            zone_.Done(*zone);
        } else {
            // A failed capture is tried again after half a second, not in every frame.
            zone_.Forget();
            retryAt_ = Clock::UnscaledTime() + 0.5f;
        }
    }
    if (blending_)
        Blend();
    else if (settle_ > 0 && --settle_ == 0 && applied_)
        rig_.Apply(shown_, rotate_, tonemap_);
    if (applied_) rig_.AssertPost();
}

bool ZoneAtmosphereManager::Begin(int zone) {
    const Ref<ZoneVisualProfile> profile = ZoneVisualProfile::Resolve(zone);
    // Also clears applied_, so that an invalid rig leads into the capture below.
    if (!profile || !rig_.Valid()) End();
    // A zone without a profile counts as done, or it would be tried again and again.
    if (!profile) return true;
    if (!applied_) {
        if (!rig_.Capture(InWorld())) return false;
        shown_ = rig_.SceneState();
        // The tonemap switches at once while exposure is blended, so the start is set to where the
        // ACES curve hardly changes the brightness.
        if (profile->tonemap == ZoneTonemap::Aces) shown_.exposure = AcesNeutralExposure;
    }
    // Starting from what is shown lets a zone change in the middle of a blend go on without a
    // jump.
    origin_ = shown_;
    // Without an override the goal takes the start's rotation, so the sun does not turn.
    goal_ = FromProfile(*profile, origin_.sunRotation);
    rotate_ = profile->overrideSunRotation;
    tonemap_ = profile->tonemap;
    blend_ = 0;
    applied_ = blending_ = true;
    // The lower limit keeps Blend from dividing by 0.
    duration_ = std::max(0.05f, profile->blendSeconds);
    rig_.EnsureVolume(&Owner());
    return true;
}

void ZoneAtmosphereManager::Blend() {
    blend_ += Clock::UnscaledFrameTime() / duration_;
    blending_ = blend_ < 1;
    // Eases in and out: a blend_ of 0.25 gives a share of about 0.16. The last frame uses exactly
    // 1, since blend_ may have passed it.
    shown_ = Lerp(origin_, goal_, blending_ ? blend_ * blend_ * (3 - 2 * blend_) : 1);
    rig_.Apply(shown_, rotate_, tonemap_);
}

void ZoneAtmosphereManager::End() {
    rig_.Restore();
    applied_ = blending_ = false;
}

}  // namespace ZoMobile
