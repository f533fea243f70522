/*
 * Keeps the one set of options of the process, and moves it between the stored JSON record and its
 * users. The first call of Current loads the record, brings it up to the present versions,
 * validates it and writes it back. Later changes go through Set, which validates, replaces, stores
 * and then raises Changed, so that a listener that asks Current finds the new values. ApplyPreset
 * and RestoreDefaults only put a set together and leave the rest to Set.
 */
#include "quality/performance_settings.h"

#include <algorithm>
#include <optional>

#include "base/numbers.h"
#include "base/settings.h"
#include "engine/platform/device.h"
#include "quality/display_refresh.h"
#include "quality/performance_policy.h"

namespace ZoMobile {

namespace {

constexpr std::string_view Key = "ZO.Performance.v1";
// The last step of UpgradeMap writes MapQuality itself. When the number is raised, that step has
// to write 6 and a new one has to follow it, or old records would jump over the new step.
constexpr int RenderPolicy = 3, MapQuality = 6;

// Empty until the first Current or Set, and again after ResetStatics.
std::optional<ZoPerformanceOptions> current;

bool OnPhone() { return Device::Current().phone; }

void Store(const ZoPerformanceOptions& options) { Settings::SetText(Key, WriteJson(options)); }

/// What has nothing to do with speed survives when an old record is replaced.
ZoPerformanceOptions FreshStart(const ZoPerformanceOptions& old) {
    // These defaults already carry the present version numbers, so an upgrade step that calls this
    // must set its own number afterwards if later steps are still to run.
    ZoPerformanceOptions options = ZoPerformanceSettings::StartDefaults();
    options.nickFontSize = old.nickFontSize;
    options.clanFontSize = old.clanFontSize;
    options.hideSkillFx = old.hideSkillFx;
    options.hideItemGlow = old.hideItemGlow;
    options.hideMobFx = old.hideMobFx;
    return options;
}

void UpgradeRendering(ZoPerformanceOptions& options) {
    if (options.renderPolicyVersion >= RenderPolicy) return;
    options.dynamicResolution = false;
    options.preserveVisualQuality = true;
    // The values no longer match what a preset would give, so the record counts as the player's
    // own mix.
    options.preset = ZoPerformancePreset::Custom;
    options.renderHeight = 1080;
    options.renderPolicyVersion = RenderPolicy;
}

/// Each version is brought to the next one.
void UpgradeMap(ZoPerformanceOptions& options) {
    // Each step writes the number that the next one asks for, so one call takes a record at 2
    // through 3, 4 and 5 to 6. A record that is already at 6 or above matches no step and stays as
    // it is.
    if (options.mapQualityVersion <= 0) {
        options.mapReflections = true;
        options.mapWater = options.mapDecor = ZoDetail::High;
        options.mapQualityVersion = 1;
    }
    if (options.mapQualityVersion == 1) {
        options.mapShowProps = options.mapShowTrees = options.mapShowBuildings = true;
        // Objects had no detail of their own before and take over that of the decor; decor at Low
        // becomes hidden decor.
        options.mapObjectHd = options.mapDecor;
        options.mapShowDecor = options.mapDecor != ZoDetail::Low;
        options.mapQualityVersion = 2;
    }
    if (options.mapQualityVersion == 2) {
        options.mapGroundHd = OnPhone() ? 0 : 2;
        options.mapGrass = OnPhone() ? 0 : 3;
        options.mapQualityVersion = 3;
    }
    if (options.mapQualityVersion == 3) {
        if (OnPhone() && options.preset == ZoPerformancePreset::FullHd) options = FreshStart(options);
        // FreshStart has just set the number to 6. Putting it back to 4 keeps the two steps below
        // in play.
        options.mapQualityVersion = 4;
    }
    if (options.mapQualityVersion == 4) {
        // Only this exact combination is changed; a record that differs in one of the four values
        // keeps its choice.
        if (OnPhone() && !options.mapShowTrees && !options.mapShowDecor &&
            options.mapWater == ZoDetail::Low && options.mapGroundHd == 1) {
            options.mapShowTrees = options.mapShowDecor = true;
            options.mapWater = ZoDetail::High;
        }
        options.mapQualityVersion = 5;
    }
    if (options.mapQualityVersion == 5) {
        // On a phone the frame rate and what FreshStart carries over survive, and the rest begins
        // anew. Elsewhere only the number moves on.
        if (OnPhone()) {
            const int fps = options.fps;
            options = FreshStart(options);
            options.fps = fps;
        }
        options.mapQualityVersion = MapQuality;
    }
}

ZoPerformanceOptions Load() {
    ZoPerformanceOptions options;
    try {
        options = ReadJson<ZoPerformanceOptions>(Settings::GetText(Key));
    } catch (const JsonError&) {
        // A record that cannot be parsed is replaced by the start values, which carry the present
        // versions and so pass both upgrades untouched.
        options = ZoPerformanceSettings::StartDefaults();
    }
    // This goes before the map: it turns the preset of an old record into Custom, so the step in
    // UpgradeMap that asks for FullHd no longer applies to it.
    UpgradeRendering(options);
    UpgradeMap(options);
    ZoPerformanceSettings::Validate(options);
    Store(options);
    return options;
}

}  // namespace

// Set assigns into the same object, so a reference that is held shows later changes. It must not
// be used after ResetStatics.
const ZoPerformanceOptions& ZoPerformanceSettings::Current() {
    if (!current) current = Load();
    return *current;
}

// The caller's options stay untouched, since only the copy is corrected. Changed comes last, when
// both the copy in memory and the record are new.
void ZoPerformanceSettings::Set(const ZoPerformanceOptions& options, bool custom) {
    ZoPerformanceOptions valid = options;
    Validate(valid);
    if (custom) valid.preset = ZoPerformancePreset::Custom;
    current = valid;
    Store(valid);
    Changed.Raise();
}

void ZoPerformanceSettings::ApplyPreset(ZoPerformancePreset preset) {
    if (preset != ZoPerformancePreset::FullHd) return Set(PresetValues(preset), false);
    // Full HD is laid over the present choice, while the other presets replace the whole set.
    // Validate then lifts the details as well, because preserveVisualQuality is on.
    ZoPerformanceOptions options = Current();
    options.preset = preset;
    options.renderHeight = 1080;
    options.dynamicResolution = false;
    options.preserveVisualQuality = options.enabled = options.animationLod = options.effectPooling = true;
    options.mapObjectHd = ZoDetail::High;
    Set(options, false);
}

void ZoPerformanceSettings::RestoreDefaults() {
    Set(StartDefaults(), false);
    Settings::Save();
}

ZoPerformanceOptions ZoPerformanceSettings::Defaults() {
    ZoPerformanceOptions options;
    options.renderPolicyVersion = RenderPolicy;
    options.mapQualityVersion = MapQuality;
    options.mapGroundHd = OnPhone() ? 0 : 2;
    options.mapGrass = OnPhone() ? 0 : 3;
    options.renderHeight = 1080;
    options.environment = 2;
    options.distantEffects = ZoDetail::High;
    // Phones start without shadows and reflections.
    options.shadows = options.mapReflections = !OnPhone();
    return options;
}

ZoPerformanceOptions ZoPerformanceSettings::StartDefaults() {
    if (!OnPhone()) return Defaults();
    ZoPerformanceOptions options = PresetValues(ZoPerformancePreset::Performance);
    options.mapGroundHd = 1;
    options.mapObjectHd = options.mapWater = ZoDetail::High;
    // Ground, objects and water differ from the Performance preset, so its name would no longer be
    // true.
    options.preset = ZoPerformancePreset::Custom;
    return options;
}

ZoPerformanceOptions ZoPerformanceSettings::PresetValues(ZoPerformancePreset preset) {
    ZoPerformanceOptions options = Defaults();
    options.preset = preset;
    // These two have no table of their own and give the defaults under their name.
    if (preset == ZoPerformancePreset::Custom || preset == ZoPerformancePreset::FullHd) return options;

    const bool fast = preset == ZoPerformancePreset::Performance,
               rich = preset == ZoPerformancePreset::Quality;
    const ZoDetail detail = fast ? ZoDetail::Low : rich ? ZoDetail::High : ZoDetail::Medium;
    options.preserveVisualQuality = rich;
    options.viewDistance = fast ? 100 : rich ? 300 : 150;
    options.characterDetail = options.distantEffects = options.particles = detail;
    options.mapDecor = options.mapObjectHd = detail;
    options.environment = static_cast<int>(detail);
    // Quality has shadows everywhere, Balanced only off phones, Performance nowhere.
    options.shadows = rich || (!fast && !OnPhone());
    options.mapReflections = rich;
    options.mapWater = rich ? ZoDetail::High : ZoDetail::Medium;
    options.renderHeight = fast && OnPhone() ? 720 : 0;
    options.maxCharacters = fast ? 15 : rich ? 0 : 25;
    if (fast) {
        options.mapGroundHd = options.mapGrass = 0;
        // This lasts only because preserveVisualQuality is off for this preset; otherwise Validate
        // would clear it.
        options.dynamicResolution = true;
        options.fps = LowestFps();
        options.screenBloom = options.zoneAtmosphere = false;
    }
    return options;
}

void ZoPerformanceSettings::Validate(ZoPerformanceOptions& o) {
    // The quality promise is applied before the ranges, so what it sets passes through the clamps
    // too. A render height of 720 becomes 1080, while 0 stays the screen's own.
    if (o.preserveVisualQuality) {
        o.dynamicResolution = o.smoothMode = false;
        if (o.renderHeight >= 1) o.renderHeight = std::max(o.renderHeight, 1080);
        o.environment = 2;
        o.characterDetail = o.distantEffects = o.particles = ZoDetail::High;
    }
    // Zero and below mean off and are not pulled up to the lower limit: for characters, -1 gives
    // 0, 3 gives 5 and 200 gives 100.
    auto orOff = [](int value, int low, int high) { return value <= 0 ? 0 : Clamp(value, low, high); };
    o.renderHeight = orOff(o.renderHeight, 540, 1440);
    o.maxCharacters = orOff(o.maxCharacters, 5, 100);
    // A size of 0 counts as not set and gives 16, whereas 8 is only raised to 10.
    for (int* size : {&o.nickFontSize, &o.clanFontSize}) *size = *size == 0 ? 16 : Clamp(*size, 10, 28);
    o.viewDistance = ZoPerformancePolicy::Distance(o.viewDistance);
    for (ZoDetail* detail :
         {&o.characterDetail, &o.distantEffects, &o.particles, &o.mapObjectHd, &o.mapDecor, &o.mapWater})
        *detail = Clamp(*detail, ZoDetail::Low, ZoDetail::High);
    o.environment = Clamp(o.environment, 0, 2);
    o.mapGroundHd = Clamp(o.mapGroundHd, 0, 2);
    o.mapGrass = Clamp(o.mapGrass, 0, 3);
    o.preset = Clamp(o.preset, ZoPerformancePreset::Performance, ZoPerformancePreset::FullHd);
    o.hdFpsFloor = orOff(o.hdFpsFloor, 15, 60);
    o.renderPolicyVersion = RenderPolicy;
    o.mapQualityVersion = std::max(o.mapQualityVersion, 3);
    // Whether a rate is supported depends on the display, so a stored rate can be refused on
    // another one.
    if (!FpsSupported(o.fps)) o.fps = LowestFps();
}

int ZoPerformanceSettings::LowestFps() {
    for (int fps : {60, 90, 120})
        if (FpsSupported(fps)) return fps;
    // The answer is 60 even when none of the three is supported, so Validate always gets a rate.
    return 60;
}

bool ZoPerformanceSettings::FpsSupported(int fps) { return ZoDisplayRefresh::Supports(fps, OnPhone()); }

int ZoPerformanceSettings::FrameCap(int fps) {
    return ZoPerformancePolicy::FrameCap(fps, OnPhone(), ZoDisplayRefresh::Current());
}

std::string ZoPerformanceSettings::FpsLabel(int fps) { return fps == -1 ? "Sınırsız" : std::to_string(fps); }

// The stored record stays; the next Current loads it again. Listeners are dropped and have to sign
// up anew.
void ZoPerformanceSettings::ResetStatics() {
    current.reset();
    Changed.Clear();
}

}  // namespace ZoMobile
