/*
 * Reads which materials have finer pictures and which pictures are foliage, then gathers the
 * renderers that show such materials. Apply swaps them all in one call, while roots that arrive
 * later go through Collect, which notes where the new entries begin, and Tick, which works through
 * them a little at a time. Renderers with the same original share one copy. Copies are made for
 * the current tier, so a change of tier puts the originals back and starts anew.
 */
#include "world/terrain/layers/floors.h"

#include "base/text.h"
#include "engine/draw/pictures.h"
#include "world/terrain/terrain_assets.h"

namespace ZoMobile {

/// The engine's own, and that of buildings, which adds their baked sun to it.
static bool IsLit(const Material& material) {
    return material.Look().name == "Lit" || material.Look().name == "World/Built";
}

std::unique_ptr<ZoTerrainFloors> ZoTerrainFloors::Create(const std::string& map, const MeshRenderer& ground,
                                                         Names skip) {
    const auto list = TerrainAssets::File(map + "_floors");
    if (!list) return nullptr;
    auto floors = std::make_unique<ZoTerrainFloors>();
    floors->skip_ = std::move(skip);
    floors->shader_ = TerrainAssets::Look("ZoTerrainHD/ZoFloorHD", "ZoMobile/FloorHD");
    floors->leafShader_ = TerrainAssets::Look("ZoTerrainHD/ZoLeafHD", "ZoMobile/LeafHD");
    // A line holds a material's name and the key of its pictures. Lines starting with # and those
    // with - as key are left out; of two lines for one material the last counts.
    for (const auto& words : TerrainAssets::LinesOf(list.Get()))
        if (words.size() >= 2 && words[0][0] != '#' && words[1] != "-")
            floors->keys_[std::string(words[0])] = words[1];
    const auto foliage = TerrainAssets::File("foliage");
    for (const auto& words : TerrainAssets::LinesOf(foliage.Get())) {
        Vec4 sway;
        // Takes a pattern followed by four numbers, which are read straight into the vector's
        // components; other lines are skipped.
        if (words.size() < 5 || words[0][0] == '#' ||
            !TerrainAssets::ReadNumbers(std::span(words).subspan(1, 4), {&sway.x, 4}))
            continue;
        // This word is no pattern: its numbers replace the default wind of all leaves.
        if (words[0] == "wind")
            floors->leafWind_ = sway;
        else
            floors->foliage_.emplace_back(words[0], sway);
    }
    // Must come after both tables are read, since Scan picks materials by them.
    for (const SceneObject* root : MapRoots(ground)) floors->Scan(*root);
    // Without a match the object is still kept on a streamed map, where Collect may find some
    // later.
    if (floors->swaps_.entries.empty() && !IsStreamed(ground)) return nullptr;
    return floors;
}

void ZoTerrainFloors::Scan(const SceneObject& root) {
    swaps_.Scan(root, [this](const Material& material) {
        return !skip_.contains(material.name) && (keys_.contains(material.name) || Leaf(material));
    });
}

std::optional<Vec4> ZoTerrainFloors::Leaf(const Material& material) const {
    // Only lit, cut-out materials can be leaves. Patterns are tried in the order of the file and
    // the first match gives the sway.
    if (!leafShader_ || !IsLit(material) || !material.Keyword("_ALPHATEST_ON")) return std::nullopt;
    const auto picture = material.MainPicture();
    if (!picture) return std::nullopt;
    for (const auto& [pattern, sway] : foliage_)
        if (Matches(pattern, PlainName(*picture))) return sway;
    return std::nullopt;
}

bool ZoTerrainFloors::Matches(std::string_view pattern, std::string_view name) {
    const std::size_t star = pattern.find('*');
    if (star == pattern.npos) return SameIgnoringCase(pattern, name);
    const std::string_view start = pattern.substr(0, star), end = pattern.substr(star + 1);
    // The length check keeps start and end from overlapping, and the subtraction below from
    // wrapping: "ab*ba" needs four characters, so "aba" doesn't match. A second star is compared
    // as a plain character.
    return name.size() >= pattern.size() - 1 && StartsIgnoringCase(name, start) &&
           SameIgnoringCase(name.substr(name.size() - end.size()), end);
}

void ZoTerrainFloors::Apply(int tier) {
    if (tier == tier_) return;
    // Before the new tier is set, since this resets it to 0.
    Restore();
    tier_ = tier;
    if (tier != 0) Swap(0, 1 << 30);
}

void ZoTerrainFloors::Restore() {
    // Before the copies are cleared: they are what tells which renderers were swapped.
    swaps_.ShowOriginals();
    swaps_.copies.clear();
    tier_ = 0;
    pending_.reset();
}

void ZoTerrainFloors::Collect(const SceneObject& root) {
    // pending_ is an index into the entries, and dropping some would shift it, so this waits until
    // the work is done.
    if (!pending_) swaps_.DropDestroyed();
    const std::size_t known = swaps_.entries.size();
    Scan(root);
    // If work is already pending, its earlier start covers the new entries too, since Swap runs on
    // to the end.
    if (tier_ != 0 && swaps_.entries.size() > known && !pending_) pending_ = known;
}

void ZoTerrainFloors::Tick() {
    if (pending_) pending_ = Swap(*pending_, 2);
}

std::optional<std::size_t> ZoTerrainFloors::Swap(std::size_t first, int budget) {
    for (std::size_t i = first; i < swaps_.entries.size(); ++i) {
        const MaterialSwaps::Entry& entry = swaps_.entries[i];
        // Passes over renderers that are gone, already swapped or dressed by something else.
        if (!entry.Shows(entry.original)) continue;
        auto copy = swaps_.copies.find(entry.original);
        if (copy == swaps_.copies.end()) {
            // Only a new copy costs budget; reusing one is free. Five new originals at two a call
            // take three calls: 2, 2 and 1.
            if (budget-- < 1) return i;
            // An empty result is stored as well, so an original without a finer picture isn't
            // tried again.
            copy = swaps_.copies.emplace(entry.original, Finer(*entry.original)).first;
        }
        if (copy->second) entry.renderer->SetMaterial(copy->second);
    }
    return std::nullopt;
}

Ref<Material> ZoTerrainFloors::Finer(const Material& source) const {
    const auto key = keys_.find(source.name);
    auto picture = [&](const char* kind) -> Ref<Texture> {
        return key == keys_.end()
                   ? nullptr
                   : TerrainAssets::Picture("floor_" + key->second + kind, TextureWrap::Repeat);
    };
    const auto albedo = picture("_a");
    // A leaf needs no picture of its own in the list: without one, the derived material keeps the
    // original's.
    if (const auto sway = tier_ == 2 ? Leaf(source) : std::nullopt) {
        auto leaf = DerivedMaterial(source, *leafShader_, source.name + " (Leaf HD)",
                                    {"_BaseMap", "_BaseColor", "_Cull", "_Cutoff"});
        if (albedo) leaf->Set("_BaseMap", albedo);
        leaf->Set("_LeafShape", *sway);
        leaf->Set("_LeafWind", leafWind_);
        return leaf;
    }
    if (!albedo) return nullptr;
    // Relief is only for opaque, lit surfaces. The rest get a plain copy, which keeps their own
    // shader and changes just the colours.
    const bool plainLit = source.Order() < CutOutOrder && !source.Keyword("_ALPHATEST_ON") && IsLit(source);
    const auto normal = plainLit && tier_ == 2 && shader_ ? picture("_n") : nullptr;
    auto floor =
        normal ? DerivedMaterial(source, *shader_, "", {"_BaseMap", "_BaseColor", "_Cull"}) : source.Copy();
    floor->name = source.name + " (Floor HD)";
    if (floor->Has("_BaseMap")) floor->Set("_BaseMap", albedo);
    if (normal) floor->Set("_BumpMap", normal);
    return floor;
}

}  // namespace ZoMobile
