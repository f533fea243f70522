/*
 * Takes a map's loaded terrain from its classic look to a finer one and back, tier by tier. Create
 * checks the root and keeps its classic material; Apply then brings a tier into effect and can run
 * again with other options. Its order matters: ground material and grid come first, then grass and
 * stones, whose step loads the detail picture, then trees, floors, water and rocks, and last the
 * shading under the grass. Between those calls the tick and draw methods pass the frame on to the
 * layers that exist. The destructor withdraws the wish for the sun and puts the classic material
 * back.
 */
#include "world/terrain/terrain_state.h"

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/draw/pictures.h"
#include "engine/draw/surroundings.h"
#include "engine/scene/scene.h"
#include "world/atmosphere/shared_sun.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

namespace {

// The side of one ground cell: a material with 128 in "_Cells" makes a map of 512 m, and Apply
// divides by the same number to get 128 back for the grid.
constexpr float CellMetres = 4;
/// What one repetition of each layer's picture covers.
constexpr Vec4 LayerMeters{3, 3, 3.5f, 5};

std::optional<Quat> SunTurn(const std::string& map) {
    return map == "havelmere" ? std::optional(FromEuler({45, 203, 0})) : std::nullopt;
}

}  // namespace

// A line that fits no branch is passed over. The branches test the count of values too: "light"
// with three values falls through to the last one and matches no key there.
TerrainConfiguration TerrainConfiguration::Read(const DataAsset* file) {
    TerrainConfiguration read;
    for (const auto& words : TerrainAssets::LinesOf(file)) {
        const std::string_view key = words[0];
        const auto values = std::span(words).subspan(1);
        Vec3 color;
        if (key == "layers" && values.size() == 1) {
            read.layerSet = values[0];
        } else if (key == "lightmap" && values.size() == 1) {
            if (const auto number = TerrainAssets::Number(values[0])) read.lightMapHigh = Clamp01(*number);
        } else if (key == "light" && (values.size() == 4 || values.size() == 5)) {
            // The factors are taken one by one: "light 9 1 x 1" gives 4, 1, 1, 1, since 9 is
            // clamped and x is no number, and the absent fifth stays 1.
            for (std::size_t i = 0; i < values.size(); ++i)
                if (const auto number = TerrainAssets::Number(values[i]))
                    read.light[i] = Clamp(*number, 0.25f, 4.0f);
        } else if (TerrainAssets::ReadNumbers(values, {&color.x, 3})) {
            // "tint4" means the grass as well, so the digits for layerTints end at 3, its last
            // index.
            if (key == "grass" || key == "tint4")
                read.grassTint = Vec4(color, 0.8f);
            else if (key.size() == 5 && key.starts_with("tint") && key[4] >= '0' && key[4] <= '3')
                read.layerTints[key[4] - '0'] = Vec4(color, 1);
        }
    }
    return read;
}

// A root "Ground_Farholt_East" gives "east" by its own name. Other "Ground_" roots go by their
// scene: "World_Havelmere_02" gives "havelmere". The longer prefix has to be tested first, because
// it begins with "Ground_" too.
std::optional<std::string> ZoTerrainHdState::MapKey(const SceneObject& root) {
    if (!root.Get<WorldTerrainMarker>()) return std::nullopt;
    if (root.Name().starts_with(GroundPrefix)) return LowerInvariant(root.Name().substr(GroundPrefix.size()));
    constexpr std::string_view world = "World_";
    const std::string& scene = root.InScene().Name();
    if (!root.Name().starts_with("Ground_") || !scene.starts_with(world) || scene == world)
        return std::nullopt;
    const std::string rest = scene.substr(world.size());
    const std::size_t end = rest.find('_');
    // A rest that starts with an underscore is kept whole, as the cut would leave an empty name.
    return LowerInvariant(end == 0 ? rest : rest.substr(0, end));
}

std::unique_ptr<ZoTerrainHdState> ZoTerrainHdState::Create(SceneObject& root) {
    const auto map = MapKey(root);
    const auto renderers = root.AllBelow<MeshRenderer>(Among::All);
    // The first renderer speaks for the whole ground. Those with another material are not
    // collected further down and keep what they show.
    const auto classic = map && !renderers.empty() ? SharedMaterial(*renderers[0]) : nullptr;
    if (!classic || !classic->Has("_TileIndex") || !classic->Has("_Cells")) return nullptr;
    auto state = std::make_unique<ZoTerrainHdState>();
    state->map_ = *map;
    state->root_ = &root;
    state->original_ = classic;
    if (const auto light = classic->Picture("_LightMap")) KeepOnCardOnly(*light);
    state->mapSize_ = classic->Number("_Cells") * CellMetres;
    state->ground_ = renderers[0];
    for (MeshRenderer* renderer : renderers)
        if (SharedMaterial(*renderer) == classic) state->grounds_.emplace_back(renderer);
    state->splat_ = TerrainAssets::Picture(*map + "_splat");
    // Without a splat picture the state lives for its floors alone, and shader_ stays null. Apply
    // has to test splat_ before it reaches BuildMaterial, which dereferences the shader.
    if (!state->splat_) return TerrainAssets::File(*map + "_floors") ? std::move(state) : nullptr;
    state->shader_ = TerrainAssets::Look("ZoTerrainHD/ZoTerrainHD", "ZoMobile/TerrainHD");
    if (!state->shader_) return nullptr;
    state->configuration_ = TerrainConfiguration::Read(TerrainAssets::File(*map + "_hd").Get());
    return state;
}

ZoTerrainHdState::~ZoTerrainHdState() {
    ApplySun(false);
    // The preview profile is static and so outlives this state; left set, it would rule the trees
    // of the next one.
    if (treePreview_ >= 0) ZoTerrainTrees::PreviewProfile = -1;
    if (material_) SetGround(original_);
}

// ---- Tiers

void ZoTerrainHdState::Apply(int hd, int grassLevel, bool shadows, bool lightGrass) {
    if (!ground_) return;
    tier_ = Clamp(hd, 0, 2);
    if (!splat_) {  // a map of floors only
        if (hd > 0) floors_.Try([&] { return ZoTerrainFloors::Create(map_, *ground_); });
        if (floors_) floors_->Apply(tier_);
        return;
    }
    // If pictures are missing, even a high wish ends as tier 0. The steps below therefore go by
    // tier_, not by hd.
    if (hd > 0 && BuildMaterial(hd != 1)) {
        SetGround(material_);
        // The flag is tested rather than the grid, so a build that gave nothing is not repeated at
        // each change of options.
        if (!std::exchange(gridTried_, true))
            grid_ = ZoTerrainGrid::Build(grounds_, RoundToInt(mapSize_ / CellMetres), mapSize_);
    } else {
        if (material_) SetGround(original_);
        tier_ = 0;
    }
    shadows = shadows && tier_ == 2;
    ApplySun(shadows);
    // The material survives a return to tier 0, hence the test for it instead of the tier. Baked
    // shadows count less while the sun casts its own, or the same shade would darken the ground
    // twice.
    if (material_) material_->Set("_LightMapStrength", shadows ? configuration_.lightMapHigh : 1.0f);
    ApplyScatter(grassLevel, shadows, lightGrass);
    ApplyDressing();
    if (material_) ShadeUnderGrass(std::min(grassLevel, 3), lightGrass);
}

// The pictures are gathered and checked before the material is touched, so a false result leaves
// it as it was.
bool ZoTerrainHdState::BuildMaterial(bool high) {
    const std::string kind = high ? "_a" : "_lit", &set = configuration_.layerSet;
    const Ref<Texture> layers = TerrainAssets::Slices(set + kind);
    std::string stem = map_ + "_tiles";
    Ref<Texture> tiles = TerrainAssets::Slices(stem + kind);
    if (!tiles) {
        // The stem changes along with the tiles, so that the normals below come from the same set.
        stem += "16";
        tiles = TerrainAssets::Slices(stem + kind);
    }
    const Ref<Texture> normals = high ? TerrainAssets::Slices(set + "_n") : nullptr;
    const Ref<Texture> tileNormals = high ? TerrainAssets::Slices(stem + "_n") : nullptr;
    const auto cells = TerrainAssets::Picture(map_ + "_tilecells");
    if (!layers || !tiles || !cells || (high && (!normals || !tileNormals))) {
        Log::Warn("ZO_TERRAIN_HD eksik doku ({}): katman={} karo={} hücre={}", high ? "yüksek" : "mobil",
                  TrueOrFalse(bool(layers)), TrueOrFalse(bool(tiles)), TrueOrFalse(bool(cells)));
        return false;
    }
    // Done once per state: "_HdAmbient" and "_HdSun" are multiplied by their own current values,
    // and a second pass would turn a factor of 1.2 into 1.44.
    if (!material_) {
        material_ = DerivedMaterial(*original_, *shader_, "ZO Terrain HD (runtime)", {"_LightMap", "_Cells"});
        for (const char* value : {"_Ambient", "_SunStrength"})
            if (original_->Has(value))
                material_->Set(value, original_->Number(value) * configuration_.light[4]);
        material_->Set("_Splat", splat_);
        macro_ = TerrainAssets::Picture(map_ + "_macro");
        if (macro_) material_->Set("_Macro", macro_);
        material_->Set("_MapSize", mapSize_);
        material_->Set("_HdAmbient", material_->Number("_HdAmbient") * configuration_.light[0]);
        material_->Set("_HdSun", material_->Number("_HdSun") * configuration_.light[1]);
    }
    material_->Set("_TileCells", cells);
    material_->Set("_Layers", layers);
    material_->Set("_TileHd", tiles);
    if (high) {
        material_->Set("_LayersN", normals);
        material_->Set("_TileHdN", tileNormals);
    }
    material_->Set("_TileLod", std::log2(float(tiles->Width())));
    material_->Set("_LayerScale", 1.0f / LayerMeters);
    // The logarithm of texels per metre, for each layer: a picture 1024 wide over 3 m gives
    // log2(341.3), about 8.4, and over 5 m about 7.7.
    material_->Set("_LayerLod", glm::log2(float(layers->Width()) / LayerMeters));
    for (std::size_t i = 0; i < configuration_.layerTints.size(); ++i)
        material_->Set("_LayerTint" + std::to_string(i), configuration_.layerTints[i]);
    // The normals stay set after a change to the lower tier; the keyword is what tells the two
    // kinds apart.
    material_->SetKeyword("_ZOHD_HIGH", high);
    layers_ = layers;
    return true;
}

void ZoTerrainHdState::SetGround(const Ref<Material>& material) {
    for (const auto& ground : grounds_) {
        const auto shown = ground ? SharedMaterial(*ground) : nullptr;
        // A renderer that meanwhile shows some third material is left alone. The test for null
        // comes first because material_ may be null too, and would then equal an empty slot.
        if (!shown || (shown != original_ && shown != material_)) continue;
        auto materials = ground->Materials();
        materials[0] = material;
        ground->SetMaterials(std::move(materials));
    }
}

void ZoTerrainHdState::ApplyScatter(int grassLevel, bool shadows, bool lightGrass) {
    // Grass goes when its level is 0, stones only with the tier. Unlike the layers held in Once,
    // both are asked for again at the next Apply if Create gave nothing.
    if (tier_ == 0 || grassLevel < 1) grass_ = nullptr;
    if (tier_ == 0) {
        stones_ = nullptr;
        return;
    }
    if (!detail_) detail_ = TerrainAssets::Picture(map_ + "_detail");
    if (!floorMap_) floorMap_ = TerrainAssets::Picture(map_ + "_floormap");
    auto fit = [this](ZoTerrainScatter& scatter) {
        // No root may vanish while somebody switches off all roots of a scene.
        scatter.HangBelow(*root_);
        scatter.SetFloor(floorMap_);
        scatter.SetLight(configuration_.light[2], configuration_.light[3]);
    };
    const int layer = ground_->Owner().Layer();
    if (grassLevel >= 1 && !grass_) grass_ = ZoTerrainGrass::Create(map_, grid_, layer, detail_, macro_);
    if (grass_) {
        grass_->Configure(std::min(grassLevel, 3), tier_ == 2, shadows, lightGrass);
        grass_->SetTint(configuration_.grassTint);
        fit(grass_->Scatter());
    }
    if (!stones_) stones_ = ZoTerrainStones::Create(map_, grid_, layer, detail_, macro_);
    if (stones_) {
        stones_->Configure(tier_ == 2, shadows, layers_);
        fit(stones_->Scatter());
    }
}

void ZoTerrainHdState::ApplyDressing() {
    // Trees do not depend on the tier, so they are tried even on classic ground. They must come
    // before the floors, which are given the names the trees own.
    if (treePreview_ != 0) trees_.Try([&] { return ZoTerrainTrees::Create(map_, *ground_); });
    if (trees_) trees_->Apply();
    if (tier_ > 0) {
        floors_.Try([&] {
            return ZoTerrainFloors::Create(map_, *ground_,
                                           trees_ ? trees_->Owned() : ZoTerrainFloors::Names());
        });
        water_.Try([&] {
            return ZoTerrainWater::Create(map_, *ground_, grid_.get(), mapSize_,
                                          TerrainAssets::File(map_ + "_hd").Get());
        });
    }
    // Floors and water hear of tier 0 as well, so that those made earlier can follow the change
    // back.
    if (floors_) floors_->Apply(tier_);
    if (water_) water_->Apply(tier_);
    // Rocks need the layer normals, which BuildMaterial sets for tier 2; on a lower tier those
    // already made are restored.
    if (tier_ == 2) rocks_.Try([&] { return ZoTerrainRocks::Create(map_, *ground_, grid_.get(), mapSize_); });
    if (rocks_ && tier_ == 2)
        rocks_->Apply(layers_, material_->Picture("_LayersN"), detail_, mapSize_);
    else if (rocks_)
        rocks_->Restore();
}

void ZoTerrainHdState::ShadeUnderGrass(int grassLevel, bool lightGrass) {
    const bool high = tier_ == 2;
    float darken = 1;
    if (grass_ && (!high || lightGrass))
        darken = grassLevel == 3 ? 0.85f : 0.95f;
    else if (grass_)
        darken = std::array{0.9f, 0.8f, 0.7f}[std::size_t(grassLevel - 1)];
    if (detail_) material_->Set("_Detail", detail_);
    material_->Set("_GrassDarken", darken);
    // At level 3 of full grass, darken is 0.7 and the far value 1 + 0.3 * 0.65 = 1.195.
    material_->Set("_GrassFar", high ? 1 + (1 - darken) * 0.65f : 1.0f);
    if (!grass_) material_->Set("_GrassFade", Vec4(0, 0, 1000000, 0));
}

// ---- The sun

Light* ZoTerrainHdState::FindSun() const {
    const Scene& scene = ground_->Owner().InScene();
    Light* named = scene.InWorld().Part<Surroundings>().sun.Get();
    // The surroundings belong to the world and may name a light of another scene, which must not
    // be altered from here. The first enabled directional light of this scene is then taken
    // instead.
    if (named && named->kind == LightKind::Directional && &named->Owner().InScene() == &scene) return named;
    for (const SceneObject* root : scene.Roots())
        for (Light* light : root->AllBelow<Light>())
            if (light->Enabled() && light->kind == LightKind::Directional) return light;
    return nullptr;
}

void ZoTerrainHdState::ApplySun(bool shadows) {
    if (shadows && !sun_) sun_ = FindSun();
    // Turning shadows off matters only if this state turned them on before; otherwise no wish is
    // sent.
    if (!sun_ || (!shadows && !sunTouched_)) return;
    sunTouched_ = shadows;
    SharedSun::Ask(*sun_, SharedSun::Ground,
                   shadows ? SharedSun::Wish{true, 1.0f, SunTurn(map_)} : SharedSun::Wish{});
}

// ---- Each frame

void ZoTerrainHdState::MapRootLoaded(SceneObject& root) {
    // Layers made later do not miss this root: trees, for one, collect the map's roots when they
    // are created.
    if (trees_) trees_->Collect(root);
    if (floors_) floors_->Collect(root);
    if (rocks_) rocks_->Collect(root);
}

void ZoTerrainHdState::Tick() {
    if (floors_) floors_->Tick();
}

void ZoTerrainHdState::TickTrees(Vec3 eye, bool force) {
    if (trees_) trees_->Tick(eye, force);
}

void ZoTerrainHdState::Draw(Camera& camera, Vec3 origin, const SceneObject* actor) {
    static const Property grassFade("_GrassFade");
    if (stones_) stones_->Draw(camera, origin);
    if (!grass_) return;
    grass_->Draw(camera, origin, actor);
    const float range = grass_->Scatter().OuterRange();
    // Must follow each draw, as the centre moves with the origin. A range of 40 m gives 20 and
    // 1/18; the lower bound of 1 keeps a range of 0 from dividing by zero.
    material_->Set(grassFade, Vec4(origin.x, origin.z, range * 0.5f, 1 / std::max(range * 0.45f, 1.0f)));
}

// ---- For tools

void ZoTerrainHdState::Draw(Camera& camera) {
    // Forced, so that the picture has its trees at once instead of a few cells per tick.
    TickTrees(camera.Owner().Position(), true);
    Draw(camera, camera.Owner().Position(), nullptr);
}

std::string ZoTerrainHdState::TreeStats(const Camera& camera) const {
    return trees_ ? trees_->Stats(camera) : "";
}

void ZoTerrainHdState::PreviewTrees(int mode, float limit) {
    treePreview_ = mode;
    // Modes count from 1 and profiles from 0: mode 3 is profile 2, and mode 0 sets none. The trees
    // read this in their next Apply.
    ZoTerrainTrees::PreviewProfile = mode < 1 ? -1 : mode - 1;
    ZoTerrainTrees::PreviewLimit = limit;
}

}  // namespace ZoMobile
