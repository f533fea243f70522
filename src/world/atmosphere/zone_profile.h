/*
 * Describes how a group of zones looks as plain data with defaults, and wraps that data as an
 * asset. The profile inherits the settings, so whoever holds one reads them directly; its static
 * methods lead from a zone number to the shared profile. Fields gives a visitor each setting
 * together with its name, which keeps the list of names in one place.
 */
#pragma once

#include <string_view>

#include "engine/draw/passes/post_volume.h"

namespace ZoMobile {

using ZoneTonemap = Tonemap;

/// The light, fog and colours of a group of zones.
struct ZoneLook {
    // The range includes both ends; left alone, it covers zone 21 and no other.
    int zoneIdMin = 21;
    int zoneIdMax = 21;
    float blendSeconds = 2.5f;
    Color sunColor{1};
    float sunIntensity = 1;
    bool overrideSunRotation = false;
    Vec2 sunAngles{50, -30};
    float shadowStrength = 1;
    Color ambientSky{0.5f, 0.55f, 0.6f, 1};
    Color ambientEquator{0.35f, 0.38f, 0.42f, 1};
    Color ambientGround{0.2f, 0.2f, 0.18f, 1};
    bool fog = true;
    Color fogColor{0.55f, 0.62f, 0.68f, 1};
    float fogDensity = 0.0035f;
    float heightFogBase = 0;
    float heightFogFalloff = 0.08f;
    float heightFogStrength = 0;
    ZoneTonemap tonemap = ZoneTonemap::Aces;
    float postExposure = 0;
    float contrast = 0;
    float saturation = 0;
    Color colorFilter{1};
    float bloomThreshold = 0.9f;
    float bloomIntensity = 0.5f;
    float bloomScatter = 0.7f;
    Color bloomTint{1};
    float vignetteIntensity = 0.2f;
    float vignetteSmoothness = 0.45f;
    Color vignetteColor{0, 0, 0, 1};

    // A setting that is missing here stays unknown to visitors, so a new member needs its line
    // too. The strings are the names that a visitor gets, and changing one changes the name under
    // which the setting is known.
    template <class Visitor>
    void Fields(Visitor& field) {
        // Resolve chooses by the ranges of the built-in table. The range of a loaded profile
        // therefore does not change which zones get it, only what Covers answers.
        field("zoneIdMin", zoneIdMin);
        field("zoneIdMax", zoneIdMax);
        field("blendSeconds", blendSeconds);
        field("sunColor", sunColor);
        field("sunIntensity", sunIntensity);
        field("overrideSunRotation", overrideSunRotation);
        field("sunAngles", sunAngles);
        field("shadowStrength", shadowStrength);
        field("ambientSky", ambientSky);
        field("ambientEquator", ambientEquator);
        field("ambientGround", ambientGround);
        field("fog", fog);
        field("fogColor", fogColor);
        field("fogDensity", fogDensity);
        field("heightFogBase", heightFogBase);
        field("heightFogFalloff", heightFogFalloff);
        field("heightFogStrength", heightFogStrength);
        field("tonemap", tonemap);
        field("postExposure", postExposure);
        field("contrast", contrast);
        field("saturation", saturation);
        field("colorFilter", colorFilter);
        field("bloomThreshold", bloomThreshold);
        field("bloomIntensity", bloomIntensity);
        field("bloomScatter", bloomScatter);
        field("bloomTint", bloomTint);
        field("vignetteIntensity", vignetteIntensity);
        field("vignetteSmoothness", vignetteSmoothness);
        field("vignetteColor", vignetteColor);
    }
};

/// That as an asset: "ZoAtmosphere/NAME.atmosphere.json".
class ZoneVisualProfile final : public Object, public ZoneLook {
public:
    // Copies the settings, so a profile can be changed without touching the look it was made from.
    explicit ZoneVisualProfile(const ZoneLook& look) : ZoneLook(look) {}

    // CreateDefault fills this in; Resolve sets no name on a profile that came from the content.
    std::string name;
    bool Covers(int zone) const { return zone >= zoneIdMin && zone <= zoneIdMax; }

    /// Empty for a zone that keeps the look of its scene.
    static std::string_view AssetName(int zone);
    /// The built-in one, or none.
    static Ref<ZoneVisualProfile> CreateDefault(int zone);
    /// The content's, else the built-in one; read once for all clients.
    static Ref<ZoneVisualProfile> Resolve(int zone);

    static void RegisterReader();
    // Empties the cache, so that the next Resolve asks the content again.
    static void ResetStatics();
};

}  // namespace ZoMobile
