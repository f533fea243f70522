/*
 * Replaces a map's classic trees by detailed ones, chunk by chunk, and picks how much of each cell
 * is drawn. Collect finds the classic renderers by material, derives a chunk's key from their
 * names and opens its file. Tick then builds a limited number of cells, hides the classic trees
 * once their chunk is complete, and sets levels by distance. Apply carries the options into the
 * two materials shared by all cells, and has to run before the levels mean anything. Releasing a
 * chunk shows its classic trees again.
 */
#include "world/terrain/trees/trees.h"

#include <fmt/format.h>
#include <climits>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "engine/draw/passes/pipeline.h"
#include "quality/performance_settings.h"
#include "world/terrain/layers/material_swaps.h"
#include "world/terrain/terrain_assets.h"
#include "world/terrain/trees/tree_file.h"

namespace ZoMobile {

namespace {

const std::string Folder = "ZoTrees/";
constexpr int ChunksAcross = 64, CellsATick = 12;

/// Of a name that ends in "_x_z".
std::optional<int> KeyOf(std::string_view name) {
    // The name is read from its end, so z comes first with weight 1 and x second with weight 64:
    // "_3_17" gives 17 + 3 * 64 = 209. PlaceIn undoes this, which holds only while both numbers
    // stay below 64.
    int key = 0;
    for (int weight : {1, ChunksAcross}) {
        const std::size_t cut = name.find_last_not_of("0123456789");
        if (cut == name.npos || name[cut] != '_') return std::nullopt;
        const auto number = ParseInteger(name.substr(cut + 1));
        if (!number || *number >= ChunksAcross) return std::nullopt;
        key += int(*number) * weight;
        name = name.substr(0, cut);
    }
    return key;
}

std::string PlaceIn(int key) { return fmt::format("_{}_{}", key / ChunksAcross, key % ChunksAcross); }

/// "Leaf (Instance)" is a "Leaf".
std::string_view PlainName(std::string_view name) {
    // A name that begins with the bracket is kept whole, since the cut would leave nothing.
    const std::size_t cut = name.find(" (");
    return cut == 0 ? name : name.substr(0, cut);
}

Ref<Material> TreeMaterial(const Shader& shader, const Ref<Texture>& atlas, bool leafy) {
    auto material =
        TerrainAssets::RuntimeMaterial(shader, leafy ? "ZO Tree Leaf (runtime)" : "ZO Tree Bark (runtime)");
    material->SetOrder(leafy ? CutOutOrder : OpaqueOrder);
    // Leaves are drawn from both sides, bark from its front only.
    material->Set("_Cull", float(leafy ? Cull::None : Cull::Back));
    material->Set("_Leafy", leafy ? 1.0f : 0.0f);
    material->Set("_TreeMap", atlas);
    return material;
}

}  // namespace

std::unique_ptr<ZoTerrainTrees> ZoTerrainTrees::Create(const std::string& map, const MeshRenderer& ground) {
    const auto configuration = ZoContentResources::Load<DataAsset>(Folder + map + "_trees");
    const auto lines = TerrainAssets::LinesOf(configuration.Get());
    std::string atlasName;
    bool enabled = true;
    // A first pass for these two words alone, so that a map with its trees switched off loads
    // neither shader nor atlas.
    for (const auto& words : lines) {
        if (words.size() == 2 && words[0] == "atlas") atlasName = words[1];
        if (words.size() == 2 && words[0] == "enabled") enabled = words[1] != "0";
    }
    if (!enabled || atlasName.empty()) return nullptr;
    const Shader* shader = TerrainAssets::Look("ZoTrees/ZoTreeHD", "ZoMobile/TreeHD");
    const Ref<Texture> atlas = ZoContentResources::Load<TextureArray>(Folder + atlasName);
    if (!shader || !atlas) {
        Log::Warn("ZO_TERRAIN_TREES eksik: shader={} doku={}", TrueOrFalse(shader), TrueOrFalse(bool(atlas)));
        return nullptr;
    }
    auto trees = std::make_unique<ZoTerrainTrees>();
    trees->map_ = map;
    trees->leaf_ = TreeMaterial(*shader, atlas, true);
    trees->bark_ = TreeMaterial(*shader, atlas, false);
    for (const auto& words : lines) trees->ReadLine(words);
    if (trees->owned_.empty()) return nullptr;
    // Has to come after the lines are read: Collect compares material names with owned_, which
    // they fill.
    for (SceneObject* root : MapRoots(ground)) trees->Collect(*root);
    return trees;
}

ZoTerrainTrees::~ZoTerrainTrees() {
    for (Chunk& chunk : chunks_) Release(chunk);
}

void ZoTerrainTrees::ReadLine(std::span<const std::string_view> words) {
    if (words.size() < 2) return;
    const auto values = words.subspan(1);
    if (words[0] == "materials")
        for (std::string_view name : values) owned_.emplace(name);
    constexpr std::string_view profileNames[] = {"low", "medium", "high"};
    for (std::size_t i = 0; i < profiles_.size(); ++i) {
        std::array<float, 8> numbers;
        if (words[0] == "profile" && words[1] == profileNames[i] &&
            TerrainAssets::ReadNumbers(values.subspan(1), numbers))
            profiles_[i] = std::bit_cast<Profile>(numbers);
    }
    const std::pair<std::string_view, std::span<float>> vectors[] = {
        {"size", {&size_.x, 4}}, {"wind", {&wind_.x, 4}},   {"sway", {&sway_.x, 4}},
        {"tint", {&tint_.x, 4}}, {"light", {&light_.x, 2}}, {"cut", {&cut_.x, 3}}};
    for (const auto& [name, vector] : vectors)
        if (words[0] == name) TerrainAssets::ReadNumbers(values, vector);
}

// ---- Chunks

void ZoTerrainTrees::Collect(SceneObject& root) {
    // Goes first, because a chunk whose root is gone would still be known by its key, and a root
    // loaded anew would get no trees.
    ReleaseOrphans();
    auto classic = root.AllBelow<MeshRenderer>(Among::All);
    std::erase_if(classic, [this](const MeshRenderer* renderer) {
        const auto material = SharedMaterial(*renderer);
        return !material || !owned_.contains(PlainName(material->name));
    });
    // Their files are large: they are read side by side.
    std::set<int> keys;
    // Asks for the files ahead of the loop below, which loads them one after another. The set
    // keeps many renderers of one chunk from asking repeatedly.
    for (const MeshRenderer* renderer : classic)
        if (const auto key = KeyOf(renderer->Owner().Name());
            key && !missing_.contains(*key) && !Known(*key) && keys.insert(*key).second)
            AssetStore::Prepare<DataAsset>(FileOf(*key));
    for (MeshRenderer* renderer : classic) {
        const SceneObject& object = renderer->Owner();
        const auto key = KeyOf(object.Name());
        Chunk* chunk = key ? Get(*key, object.Parent() ? *object.Parent() : root) : nullptr;
        if (!chunk) continue;
        chunk->hidden.emplace_back(renderer);
        // No file means the chunk is already built. Otherwise the classic tree stays visible until
        // Build has finished, so there is no gap.
        if (!chunk->file) renderer->SetEnabled(false);
    }
}

ZoTerrainTrees::Chunk* ZoTerrainTrees::Known(int key) {
    const auto known = std::ranges::find(chunks_, key, &Chunk::key);
    return known != chunks_.end() ? &*known : nullptr;
}

std::string ZoTerrainTrees::FileOf(int key) const { return Folder + map_ + "_trees" + PlaceIn(key); }

ZoTerrainTrees::Chunk* ZoTerrainTrees::Get(int key, SceneObject& root) {
    if (Chunk* known = Known(key)) return known;
    if (missing_.contains(key)) return nullptr;
    auto file = ZoContentResources::Load<DataAsset>(FileOf(key));
    AssetStore::Forget(file.Get());  // it is large, and goes once it is built
    const auto count = file ? TreeFile::Open(file->Data()) : std::nullopt;
    if (!count) {
        // Remembered, so that the other renderers with this key do not try the file again.
        missing_.insert(key);
        return nullptr;
    }
    SceneObject& container = SceneObject::Make("ZoTrees" + PlaceIn(key), &root);
    // Set after the parent is known, to undo the parent's place and turn: the origins of the cells
    // are map coordinates.
    container.SetPosition(Vec3(0));
    container.SetRotation(Quat(1, 0, 0, 0));
    container.SetActive(shown_);
    chunks_.push_back({.key = key, .root = &root, .container = &container, .file = file, .count = *count});
    return &chunks_.back();
}

// The budget is shared by all chunks in order. With 12 per tick, chunks of 8 and 10 cells take 8 +
// 4 in the first tick and 6 in the second.
void ZoTerrainTrees::Build(int budget) {
    for (Chunk& chunk : chunks_) {
        if (!chunk.file) continue;
        for (; chunk.built < chunk.count && budget > 0; ++chunk.built, --budget) AddCell(chunk);
        if (chunk.built < chunk.count) return;
        chunk.file = nullptr;
        for (const auto& renderer : chunk.hidden)
            if (renderer) renderer->SetEnabled(false);
        // Tick calls this just before it looks at next_, so the new cells get their levels in the
        // same tick in which the classic trees vanish.
        next_ = 0;
    }
}

void ZoTerrainTrees::AddCell(Chunk& chunk) {
    const auto cell = TreeFile::Read(chunk.file->Data(), chunk.built);
    // A damaged entry is skipped; Build counts it as built all the same, so it cannot hold up the
    // chunk.
    if (!cell) return;
    SceneObject& object = SceneObject::Make(cell->mesh->name, chunk.container.Get());
    object.SetLayer(chunk.root->Layer());
    object.SetLocalPosition(cell->origin);
    auto& renderer = object.Add<MeshRenderer>();
    renderer.mesh = cell->mesh;
    renderer.castsShadows = renderer.receivesShadows = false;
    renderer.SetMaterial(cell->bark ? bark_ : leaf_);
    // Stays off until Level turns it on, or the new trees would stand inside the classic ones
    // while the chunk is unfinished.
    renderer.SetEnabled(false);
    chunk.cells.push_back({&renderer, cell->pivots, cell->height, cell->bark});
}

void ZoTerrainTrees::Release(Chunk& chunk) {
    for (const auto& renderer : chunk.hidden)
        if (renderer) renderer->SetEnabled(true);
    if (chunk.container) chunk.container->Destroy();
}

void ZoTerrainTrees::ReleaseOrphans() {
    std::erase_if(chunks_, [](Chunk& chunk) {
        // Either object may have been destroyed along with its scene; what remains of the chunk is
        // then cleared away.
        if (chunk.root && chunk.container) return false;
        Release(chunk);
        return true;
    });
}

// ---- Levels

void ZoTerrainTrees::Tick(Vec3 eye, bool force) {
    ReleaseOrphans();
    Build(force ? INT_MAX : CellsATick);
    // Levels are chosen every quarter of a second, or sooner once the eye has moved 2 m. The
    // margins of 3 and 4 m in Level are wider than that step.
    if (!force && Clock::UnscaledTime() < next_ && glm::distance(eye, lastEye_) < 2) return;
    FollowSamples();  // they change with the frame rate too
    lastEye_ = eye;
    next_ = Clock::UnscaledTime() + 0.25f;
    for (Chunk& chunk : chunks_)
        if (!chunk.file)
            for (Cell& cell : chunk.cells) Level(cell, eye);
}

// The level is the number of mesh parts drawn, 0 being hidden. Distance is measured to the box
// around the pivots and is 0 inside it.
void ZoTerrainTrees::Level(Cell& cell, Vec3 eye) const {
    const float away =
        glm::length(glm::max(glm::abs(eye - cell.pivots.center) - cell.pivots.extents, Vec3(0)));
    int level = 0;
    if (shown_ && away <= lod_.w + 4) {
        // Tall trees keep their detail farther away.
        const float scale = Clamp(std::sqrt(cell.height / size_.x), 1.0f, size_.y);
        // With size_ of 4, 3 and 0.5, a tree 16 m tall has scale 2 and 8 m taken off: at 60 m it
        // seems 26 m away. If lod_.y is 20 and lod_.z 40, that is level 2, as 26 is not below 23
        // but is below 43.
        const float seems = std::max(away - cell.height * size_.z, 0.0f) / scale;
        level = seems < lod_.y + 3 ? 3 : seems < lod_.z + 3 ? 2 : 1;
    }
    if (level == cell.level || !cell.renderer) return;
    cell.level = level;
    cell.renderer->SetEnabled(level > 0);
    // One material per part to draw, so a shorter list leaves out the later parts.
    if (level > 0) cell.renderer->SetMaterials(std::vector(std::size_t(level), cell.bark ? bark_ : leaf_));
}

void ZoTerrainTrees::Apply() {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const bool preview = PreviewProfile >= 0, chosen = !preview && options.enabled;
    // A preview, or options that are switched off, shows the trees whatever the map's own switches
    // say.
    shown_ = !chosen || (options.mapShowProps && options.mapShowTrees);
    const int detail = Clamp(preview ? PreviewProfile : chosen ? int(options.mapObjectHd) : 2, 0, 2);
    const Profile& profile = profiles_[std::size_t(detail)];
    // The fourth number is the farthest distance; Level compares it with the true distance, not
    // with the one corrected for height.
    lod_ = {profile.finest, profile.near, profile.middle,
            preview  ? PreviewLimit
            : chosen ? options.viewDistance
                     : 300};
    for (const auto& material : {leaf_, bark_}) {
        material->Set("_TreeLod", lod_);
        material->Set("_TreeSize", size_);
        material->Set("_TreeLight", Vec4(light_, profile.glow, profile.shine));
        material->Set("_TreeCut", Vec4(cut_.x, profile.cut, cut_.y, cut_.z));
        material->Set("_TreeWind", Vec4(Vec3(wind_), wind_.w * profile.wind));
        material->Set("_TreeSway", Vec4(Vec3(sway_), profile.swayRange));
        material->Set("_TreeTint", tint_);
    }
    finest_ = detail == 2;
    FollowSamples();
    for (Chunk& chunk : chunks_) {
        if (chunk.container) chunk.container->SetActive(shown_);
        // No level equals -1, so the next Tick sets every cell again, even one whose level comes
        // out the same.
        for (Cell& cell : chunk.cells) cell.level = -1;
    }
    next_ = 0;
}

void ZoTerrainTrees::FollowSamples() {
    // Alpha to coverage needs several samples per pixel; with one, the leaves keep a plain cut.
    // Bark has no cut edges and is left out.
    const bool smooth =
        finest_ && std::min(RenderPipeline::Current().samples, RenderPipeline::MostSamples) > 1;
    leaf_->Set("_AlphaToMask", smooth ? 1.0f : 0.0f);
    leaf_->SetKeyword("_ZOTREE_A2C", smooth);
}

std::string ZoTerrainTrees::Stats(const Camera& camera) const {
    const Frustum frustum = camera.Planes();
    std::size_t cells = 0, draws = 0, triangles = 0;
    for (const Chunk& chunk : chunks_)
        for (const Cell& cell : chunk.cells) {
            if (!cell.renderer || !cell.renderer->Enabled() || !frustum.Sees(cell.renderer->Box())) continue;
            ++cells;
            // The level may still be -1 between Apply and the next Tick, and would wrap to a huge
            // count without the lower bound.
            for (const SubMesh& part :
                 cell.renderer->mesh->Parts().first(std::size_t(std::max(cell.level, 0)))) {
                draws += part.indexCount > 0;
                triangles += part.indexCount / 3;
            }
        }
    return fmt::format("ağaç: alt hücre {} çizim {} üçgen {}", cells, draws, triangles);
}

}  // namespace ZoMobile
