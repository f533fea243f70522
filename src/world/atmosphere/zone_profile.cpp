/*
 * Chooses the light, fog and colour grading of a zone and hands it out as a shared asset. A table
 * of built-in looks gives each inclusive range of zones a name, and that name is also the path
 * under which the content may hold a look of its own. Resolve goes from zone to name, then through
 * the cache, the content and at last the table, and keeps what it found until ResetStatics. A zone
 * outside the ranges has no name and so gets no profile.
 */
#include "world/atmosphere/zone_profile.h"

#include <map>

#include "content/content_resources.h"
#include "engine/scene/fields.h"

namespace ZoMobile {

namespace {

// The range that decides which zones belong here lies inside the look. The name views a literal,
// so it stays valid for the whole run.
struct Group {
    std::string_view name;
    ZoneLook look;
};

// Settings not listed keep the defaults of ZoneLook, such as blendSeconds 2.5 and the Aces
// tonemap. The ranges do not overlap; if they did, the earlier entry would win.
const Group Groups[] = {
    {"Zone_Havelmere",
     {.zoneIdMin = 21,
      .zoneIdMax = 25,
      .sunColor = {1.0f, 0.84f, 0.60f, 1},
      .sunIntensity = 1.3f,
      .shadowStrength = 0.85f,
      .ambientSky = {0.62f, 0.60f, 0.58f, 1},
      .ambientEquator = {0.22f, 0.18f, 0.14f, 1},
      .ambientGround = {0.30f, 0.23f, 0.16f, 1},
      .fogColor = {0.88f, 0.74f, 0.54f, 1},
      .fogDensity = 0.002f,
      .heightFogBase = 0,
      .heightFogFalloff = 0.08f,
      .heightFogStrength = 0.15f,
      .postExposure = 0.75f,
      .contrast = 8,
      .saturation = 8,
      .colorFilter = {1.0f, 0.96f, 0.90f, 1},
      .bloomThreshold = 0.85f,
      .bloomIntensity = 0.55f,
      .bloomScatter = 0.70f,
      .bloomTint = {1.0f, 0.92f, 0.78f, 1},
      .vignetteIntensity = 0.18f}},
    {"Zone_Brackwold",
     {.zoneIdMin = 1,
      .zoneIdMax = 1,
      .sunColor = {0.72f, 0.78f, 1.0f, 1},
      .sunIntensity = 0.9f,
      .shadowStrength = 0.9f,
      .ambientSky = {0.36f, 0.40f, 0.56f, 1},
      .ambientEquator = {0.30f, 0.31f, 0.44f, 1},
      .ambientGround = {0.16f, 0.15f, 0.22f, 1},
      .fogColor = {0.26f, 0.27f, 0.42f, 1},
      .fogDensity = 0.0045f,
      .heightFogBase = 0,
      .heightFogFalloff = 0.05f,
      .heightFogStrength = 0.35f,
      .postExposure = 0.85f,
      .contrast = 10,
      .saturation = -12,
      .colorFilter = {0.90f, 0.92f, 1.0f, 1},
      .bloomThreshold = 0.8f,
      .bloomIntensity = 0.7f,
      .bloomScatter = 0.75f,
      .bloomTint = {0.80f, 0.78f, 1.0f, 1},
      .vignetteIntensity = 0.26f}},
    {"Zone_Aurenth",
     {.zoneIdMin = 2,
      .zoneIdMax = 2,
      .sunColor = {1.0f, 0.97f, 0.90f, 1},
      .sunIntensity = 1.1f,
      .shadowStrength = 1.0f,
      .ambientSky = {0.50f, 0.56f, 0.66f, 1},
      .ambientEquator = {0.38f, 0.42f, 0.47f, 1},
      .ambientGround = {0.24f, 0.23f, 0.20f, 1},
      .fogColor = {0.74f, 0.83f, 0.93f, 1},
      .fogDensity = 0.0024f,
      .heightFogBase = -16,
      .heightFogFalloff = 0.05f,
      .heightFogStrength = 0.12f,
      .postExposure = 0.75f,
      .contrast = 10,
      .saturation = 10,
      .colorFilter = {1, 1, 1, 1},
      .bloomThreshold = 0.9f,
      .bloomIntensity = 0.4f,
      .bloomScatter = 0.65f,
      .bloomTint = {1, 1, 1, 1},
      .vignetteIntensity = 0.14f}},
    {"Zone_Ulvenor",
     {.zoneIdMin = 11,
      .zoneIdMax = 16,
      .sunColor = {0.78f, 0.86f, 0.92f, 1},
      .sunIntensity = 0.8f,
      .shadowStrength = 1.0f,
      .ambientSky = {0.38f, 0.44f, 0.46f, 1},
      .ambientEquator = {0.29f, 0.34f, 0.35f, 1},
      .ambientGround = {0.14f, 0.16f, 0.15f, 1},
      .fogColor = {0.50f, 0.58f, 0.56f, 1},
      .fogDensity = 0.0058f,
      .heightFogBase = -4,
      .heightFogFalloff = 0.1f,
      .heightFogStrength = 0.55f,
      .postExposure = 0.68f,
      .contrast = 12,
      .saturation = -14,
      .colorFilter = {0.93f, 0.98f, 0.96f, 1},
      .bloomThreshold = 0.82f,
      .bloomIntensity = 0.5f,
      .bloomScatter = 0.72f,
      .bloomTint = {0.85f, 1.0f, 0.92f, 1},
      .vignetteIntensity = 0.28f}},
};

const Group* GroupOf(int zone) {
    // Both ends count: zone 16 still finds Zone_Ulvenor, while zone 17 finds nothing.
    for (const Group& group : Groups)
        if (zone >= group.look.zoneIdMin && zone <= group.look.zoneIdMax) return &group;
    return nullptr;
}

// The key is the name and not the zone, so zones 21 to 25 share one profile. Keys are views and
// must point to text that outlives the map, as the names in Groups do.
std::map<std::string_view, Ref<ZoneVisualProfile>> profiles;

}  // namespace

std::string_view ZoneVisualProfile::AssetName(int zone) {
    const Group* group = GroupOf(zone);
    return group ? group->name : "";
}

Ref<ZoneVisualProfile> ZoneVisualProfile::CreateDefault(int zone) {
    const Group* group = GroupOf(zone);
    if (!group) return nullptr;
    auto profile = MakeAsset<ZoneVisualProfile>(group->look);
    profile->name = std::string(group->name) + " (kod)";
    return profile;
}

Ref<ZoneVisualProfile> ZoneVisualProfile::Resolve(int zone) {
    const std::string_view asset = AssetName(zone);
    if (asset.empty()) return nullptr;
    // The reference points into the map, so the steps below fill the cache entry itself. A
    // built-in look that stood in for content is kept too, and the content is not asked again for
    // that name.
    Ref<ZoneVisualProfile>& profile = profiles[asset];
    if (!profile) profile = ZoContentResources::Load<ZoneVisualProfile>("ZoAtmosphere/" + std::string(asset));
    // A zone that got this far has a group, so CreateDefault finds one as well.
    if (!profile) profile = CreateDefault(zone);
    return profile;
}

void ZoneVisualProfile::RegisterReader() {
    AssetStore::Register<ZoneVisualProfile>({".atmosphere.json"}, [](const AssetFile& file) {
        // The text is parsed when the file is handed over. The inner function carries the finished
        // look by value and makes the asset only when it is called.
        return [look = ReadJson<ZoneLook>(AsText(file.bytes))] { return MakeAsset<ZoneVisualProfile>(look); };
    });
}

void ZoneVisualProfile::ResetStatics() { profiles.clear(); }

}  // namespace ZoMobile
