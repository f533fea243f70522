/*
 * Builds groups of textured meshes from two text tables and remembers them by key, failures
 * included. Of does all the work in one call on first use; Prepare first brings the same tables,
 * meshes and textures in over many steps, so that its closing call to Of finds them ready. Both
 * work on the one lazily read index.
 */
#include "effects/skills/fx_shapes.h"

#include <map>

#include "base/log.h"
#include "base/record.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "effects/skills/fx_steps.h"

namespace ZoMobile {

namespace {

constexpr const char *ShapeTable = "ZoEffects/shape_visuals", *MotionTable = "ZoEffects/shape_motion_2383";
const std::string MeshFolder = "ZoEffects/Meshes/", TextureFolder = "ZoEffects/ShapeTextures/";

// Numbers are parsed with the table, but mesh and textures stay keys until the shape is asked for.
struct ShapeRow {
    std::string MeshKey;
    std::vector<std::string> TextureKeys;
    FxShape::Part part;
};
// Null entries in meshes and shapes mean "tried and failed", and motion texts leave the index when
// they are parsed.
struct Index {
    std::map<std::string, std::vector<ShapeRow>> rows;
    std::map<std::string, std::string> motionSources;
    std::map<std::string, Ref<Mesh>> meshes;
    std::map<std::string, std::shared_ptr<const FxShape>> shapes;
};

// The views point into the file's text, so LoadIndex copies whatever it keeps. A carriage return
// left at the end would spoil the number in the last cell.
std::vector<std::string_view> Lines(const Ref<DataAsset>& file) {
    auto lines = Split(file ? file->Text() : "", '\n');
    for (std::string_view& line : lines)
        if (line.ends_with('\r')) line.remove_suffix(1);
    return lines;
}

Index LoadIndex() {
    Index index;
    const auto shapes = ZoAsyncResourceCache::Load<DataAsset>(ShapeTable);
    if (!shapes) return index;
    for (std::string_view line : Lines(shapes)) {
        const TableRow row(line, '\t');
        // Skips the heading and rows with a wrong number of cells.
        if (row.Size() != 10 || row.Text(0) == "Shape") continue;
        const auto fps = DecimalOf(row.Text(4));
        const auto source = row.TryNumber<int>(8), target = row.TryNumber<int>(9);
        // Picture rate and both blend codes are required, and a row without them is dropped; an
        // unreadable pivot number just becomes 0.
        if (!fps || !source || !target) continue;
        auto number = [&](std::size_t cell) { return DecimalOf(row.Text(cell)).value_or(0); };
        const auto textures = Split(row.Text(3), ',');
        // Rows with the same key add up, in file order, to the parts of one shape.
        index.rows[std::string(row.Text(0))].push_back(
            {std::string(row.Text(2)),
             {textures.begin(), textures.end()},
             {.Fps = *fps,
              .Pivot = {number(5), number(6), number(7)},
              .Look = {BlendOfCode(*source), BlendOfCode(*target)}}});
    }
    for (std::string_view line : Lines(ZoAsyncResourceCache::Load<DataAsset>(MotionTable)))
        if (const std::size_t tab = line.find('\t'); tab != line.npos && tab > 0 && tab + 1 < line.size())
            index.motionSources[std::string(line.substr(0, tab))] = line.substr(tab + 1);
    return index;
}
LazyTable<Index> known{LoadIndex};

Ref<Mesh> MeshOf(const std::string& key) {
    // The null entry goes in before reading, so a mesh that cannot be parsed is logged once and
    // stays null.
    auto [place, first] = known->meshes.try_emplace(key);
    if (!first || key.empty()) return place->second;
    try {
        const auto file = ZoAsyncResourceCache::Load<DataAsset>(MeshFolder + key);
        place->second = ReadEffectMesh(file ? ByteSpan(file->Data()) : ByteSpan(), true);
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_SKILL_MESH_PARSE_FAIL: {} {}", key, error.what());
    }
    return place->second;
}

std::shared_ptr<const FxShape> Resolve(const std::string& key) {
    const auto rows = known->rows.find(key);
    if (key.empty() || rows == known->rows.end()) {
        Log::Warn("ZOMOBILE_SKILL_SHAPE_MISSING: {}", key);
        return nullptr;
    }
    auto shape = std::make_shared<FxShape>();
    for (const ShapeRow& row : rows->second) {
        FxShape::Part part = row.part;
        part.Geometry = MeshOf(row.MeshKey);
        // A part without mesh or pictures is left out, and the shape is still drawn with the
        // others.
        if (!part.Geometry) continue;
        for (const std::string& texture : row.TextureKeys)
            if (auto frame = texture.empty() ? nullptr : LoadFxPicture(TextureFolder + texture))
                part.Frames.push_back(frame);
        RepeatFor(*part.Geometry, part.Frames);
        if (part.Frames.empty())
            Log::Warn("ZOMOBILE_SKILL_SHAPE_TEXTURE_MISSING: {} / {}", key, row.MeshKey);
        else
            shape->parts.push_back(std::move(part));
    }
    try {
        // Takes the text out of the index, as Of keeps the result and will not resolve this key
        // again. If the text cannot be parsed, the whole shape is given up, even with drawable
        // parts.
        if (const auto text = known->motionSources.extract(key))
            shape->motion = ReadJson<KeyedPlacement>(text.mapped());
    } catch (const JsonError& error) {
        Log::Warn("ZOMOBILE_SKILL_FX_PARSE_FAIL: {} {}", key, error.what());
        return nullptr;
    }
    return shape->parts.empty() ? nullptr : shape;
}

}  // namespace

std::shared_ptr<const FxShape> FxShape::Of(const std::string& key) {
    auto [place, first] = known->shapes.try_emplace(key);
    if (first) place->second = Resolve(key);
    return place->second;
}

// The key is taken by value because the routine goes on after the caller's string may be gone.
Routine FxShape::Prepare(std::string key) {
    if (!known.IsRead()) {
        // Both tables arrive in the background first; the index is then parsed in a step of its
        // own.
        for (const char* table : {ShapeTable, MotionTable}) co_await Arrival<DataAsset>(table);
        *known;
        co_await EndOfStep();
    }
    // An unknown key is left for Of to report, and a shape already resolved needs no work.
    if (!known->rows.contains(key) || known->shapes.contains(key)) co_return;
    // A copy, so that the loop does not depend on the index staying unchanged while it waits.
    const std::vector<ShapeRow> rows = known->rows.at(key);
    for (const ShapeRow& row : rows) {
        co_await Arrival<DataAsset>(MeshFolder + row.MeshKey);
        MeshOf(row.MeshKey);
        // Parsing a mesh and fetching its textures end in separate steps, so a shape of three rows
        // is spread over at least six.
        co_await EndOfStep();
        for (const std::string& texture : row.TextureKeys) co_await Arrival<Texture>(TextureFolder + texture);
        co_await EndOfStep();
    }
    Of(key);
}

}  // namespace ZoMobile
