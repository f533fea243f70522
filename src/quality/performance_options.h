/*
 * Holds the player's speed and looks settings as plain data, with one function that lists the
 * fields by name. The settings code builds such a set from defaults or a preset, corrects it with
 * Validate and turns it into JSON and back. The initial values here are a bare start: the two
 * version numbers begin at 0, and ZoPerformanceSettings::Defaults lays the present versions and
 * the differences between phones and other devices over them.
 */
#pragma once

#include <cstdint>

#include "base/record.h"

namespace ZoMobile {

// The order counts: Validate clamps between Low and High, and PresetValues turns the number
// straight into the environment level, so High becomes 2.
enum class ZoDetail : int { Low, Medium, High };
// Validate clamps from the first name to the last, so a new preset has to stand between them or
// the clamp has to change.
enum class ZoPerformancePreset : int { Performance, Balanced, Quality, Custom, FullHd };

/// What the player chose between speed and looks. The names and their order are those of the stored record.
struct ZoPerformanceOptions {
    bool enabled = true;  ///< off shows every actor and effect
    // Validate keeps this from 50 to 500, and turns a value that is not finite into 150.
    float viewDistance = 150;
    ZoDetail characterDetail = ZoDetail::High;
    bool animationLod = true;  ///< far and hidden figures are posed less often
    ZoDetail distantEffects = ZoDetail::Medium, particles = ZoDetail::High;
    bool shadows = true;
    int environment = 1;
    // While preserveVisualQuality is on, Validate switches dynamicResolution and smoothMode off
    // and lifts the figure and effect details to High.
    bool dynamicResolution = false, preserveVisualQuality = true, smoothMode = false, msaaOff = false;
    int renderHeight = 0;  ///< in pixels; 0 is the screen's own
    int renderPolicyVersion = 0;
    bool effectPooling = true, hideSkillFx = false, hideItemGlow = false, hideMobFx = false;
    bool screenBloom = true, zoneAtmosphere = false;
    int nickFontSize = 16, clanFontSize = 16;
    int maxCharacters = 25;  ///< players shown at once; 0 for all
    int fps = 60;            ///< -1 for as many as can be
    ZoPerformancePreset preset = ZoPerformancePreset::FullHd;
    ZoDetail mapWater = ZoDetail::High, mapDecor = ZoDetail::High;
    bool mapShowProps = true, mapShowTrees = true, mapShowBuildings = true, mapShowDecor = true;
    ZoDetail mapObjectHd = ZoDetail::High;
    bool mapReflections = true;
    int mapGroundHd = 0, mapGrass = 0;
    int hdFpsFloor = 0;  ///< below so many frames the ground gets simpler; 0 never
    bool groundFast = false;
    int mapQualityVersion = 0;

    friend bool operator==(const ZoPerformanceOptions&, const ZoPerformanceOptions&) = default;

    // Hands over each name with a reference to its member, so one list can serve a visitor that
    // reads and one that writes. A new member needs a line here as well: the comparison above
    // picks it up by itself, this list does not.
    template <class Visitor>
    void Fields(Visitor& field) {
        field("enabled", enabled);
        field("viewDistance", viewDistance);
        field("characterDetail", characterDetail);
        field("animationLod", animationLod);
        field("distantEffects", distantEffects);
        field("particles", particles);
        field("shadows", shadows);
        field("environment", environment);
        field("dynamicResolution", dynamicResolution);
        field("preserveVisualQuality", preserveVisualQuality);
        field("smoothMode", smoothMode);
        field("msaaOff", msaaOff);
        field("renderHeight", renderHeight);
        field("renderPolicyVersion", renderPolicyVersion);
        field("effectPooling", effectPooling);
        field("hideSkillFx", hideSkillFx);
        field("hideItemGlow", hideItemGlow);
        field("hideMobFx", hideMobFx);
        field("screenBloom", screenBloom);
        field("zoneAtmosphere", zoneAtmosphere);
        field("nickFontSize", nickFontSize);
        field("clanFontSize", clanFontSize);
        field("maxCharacters", maxCharacters);
        field("fps", fps);
        field("preset", preset);
        field("mapWater", mapWater);
        field("mapDecor", mapDecor);
        field("mapShowProps", mapShowProps);
        field("mapShowTrees", mapShowTrees);
        field("mapShowBuildings", mapShowBuildings);
        field("mapShowDecor", mapShowDecor);
        field("mapObjectHd", mapObjectHd);
        field("mapReflections", mapReflections);
        field("mapGroundHd", mapGroundHd);
        field("mapGrass", mapGrass);
        field("hdFpsFloor", hdFpsFloor);
        field("groundFast", groundFast);
        field("mapQualityVersion", mapQualityVersion);
    }
};

}  // namespace ZoMobile
