/*
 * Answers which parts an effect has and how fast a projectile flies. The first request splits the
 * table files into raw lines by effect id; a line is parsed only when PartsOf is first asked for
 * its effect, and the result is kept. Files read later replace what earlier ones say about the
 * same id. The last method is separate: it picks random points on an animated mesh for particles
 * to start from.
 */
#include "effects/skills/fx_tables.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "base/log.h"
#include "base/random.h"
#include "base/record.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "content/async_cache.h"

namespace ZoMobile {

namespace {

using Part = SkillFxTables::Part;

// The order counts: among the six files of rows, a later one overrides an earlier one. The speeds
// come last and have a different form, and the two indices below must follow any change here.
constexpr const char* FileNames[] = {"ZoEffects/fx_visuals_2383",          "ZoEffects/fx_hit_overrides_2383",
                                     "ZoEffects/fx_source_overrides_2383", "ZoEffects/fx_genie_2383",
                                     "ZoEffects/fx_region_2383",           "ZoEffects/fx_upgrade_2383",
                                     "ZoEffects/fx_projectile_speed_2383"};
constexpr std::size_t SourceOverrides = 2, Speeds = 6;

struct Tables {
    // The views in sourceRows point into these texts, so the files must be held for as long as
    // unparsed rows remain.
    std::vector<Ref<DataAsset>> files;  ///< the rows lie in them
    std::unordered_map<int, std::vector<std::string_view>>
        sourceRows;  ///< parsed when they are first asked for
    std::unordered_map<int, std::vector<Part>> bundles;
    std::unordered_map<int, float> projectileSpeeds;
};

/// Each id that a file names has that file's rows alone.
void LoadRows(Tables& tables, std::string_view text) {
    // Starts empty for each file. If one file gives an id three rows and a later file gives it
    // one, the first meeting in the later file clears the three and only the one is left.
    std::set<int> met;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        // After "\r\n" the "\n" is left over and read as an empty line, which has no tab and is
        // skipped. The limit covers a last line without an end.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::size_t tab = line.find('\t');
        const auto id = tab == line.npos ? std::nullopt : ParseInteger(line.substr(0, tab));
        // Skips headings and ids that do not fit an int, which would otherwise be cut to some
        // other id.
        if (!id || *id != int(*id)) continue;
        auto& rows = tables.sourceRows[int(*id)];
        if (met.insert(int(*id)).second) rows.clear();
        rows.push_back(line);
    }
}

Tables Load() {
    Tables tables;
    // A missing file keeps its place as null, so that the fixed indices still fit.
    for (const char* name : FileNames) tables.files.push_back(ZoAsyncResourceCache::Load<DataAsset>(name));
    for (std::size_t i = 0; i < Speeds; ++i)
        if (tables.files[i]) LoadRows(tables, tables.files[i]->Text());
    if (!tables.files[Speeds]) return tables;
    for (std::string_view line : Split(tables.files[Speeds]->Text(), '\n')) {
        const TableRow row(Trimmed(line), '\t');
        const auto id = row.Size() == 2 ? row.TryNumber<int>(0) : std::nullopt;
        // Only speeds above 0 are kept, so SpawnEffect can divide by what SpeedOf returns.
        if (const float speed = id ? DecimalOf(row.Text(1)).value_or(0) : 0; speed > 0)
            tables.projectileSpeeds[*id] = speed;
    }
    return tables;
}
LazyTable<Tables> tables{Load};

std::optional<Part> ParseRow(std::string_view line) {
    const TableRow row(line, '\t');
    if (row.Size() != 14) return {};
    const auto kind = row.TryNumber<int>(1), count = row.TryNumber<int>(3);
    const auto fps = DecimalOf(row.Text(4)), start = DecimalOf(row.Text(5)), life = DecimalOf(row.Text(6));
    // Without these five numbers the row is dropped. Offsets and sizes that cannot be read become
    // 0 instead.
    if (!kind || !count || !fps || !start || !life) return {};
    auto number = [&](std::size_t field) { return DecimalOf(row.Text(field)).value_or(0); };
    // Values are given by position, so their order must match the fields of Part.
    Part part{*kind,
              std::string(row.Text(2)),
              *count,
              *fps,
              *start,
              *life,
              {number(7), number(8), number(9)},
              {number(10), number(11)},
              std::string(row.Text(12)),
              nullptr};
    if (!row.Text(13).empty())
        part.Extra = std::make_shared<ZoSkillFxPartExtra>(ReadJson<ZoSkillFxPartExtra>(row.Text(13)));
    return part;
}

}  // namespace

std::span<const char* const> SkillFxTables::Files() { return FileNames; }
// Asks without starting the load, unlike the other lookups here.
bool SkillFxTables::Loaded() { return tables.IsRead(); }

std::span<const Part> SkillFxTables::PartsOf(int effect) {
    Tables& all = *tables;
    if (auto known = all.bundles.find(effect); known != all.bundles.end()) return known->second;
    // Takes the raw lines out, so each effect is parsed once. An id without lines gives an empty
    // span and leaves no entry behind.
    const auto rows = all.sourceRows.extract(effect);
    if (!rows) return {};
    std::vector<Part>& parts = all.bundles[effect];
    try {
        for (std::string_view row : rows.mapped())
            if (auto part = ParseRow(row)) parts.push_back(std::move(*part));
    } catch (const JsonError& error) {
        Log::Warn("ZOMOBILE_SKILL_FX_PARSE_FAIL: {} {}", effect, error.what());
        // One broken JSON cell costs the effect all its parts. The empty list stays in bundles, so
        // the warning is not repeated.
        parts.clear();
    }
    return parts;
}

bool SkillFxTables::ShouldSkipPart(int effect, const Part& part) {
    // The base table gives this effect parts that belong elsewhere.
    constexpr int Overloaded = 603;
    // The filter is needed only while the file of source overrides is missing; with it, the
    // effect's parts are taken as they come.
    if (effect != Overloaded || tables->files[SourceOverrides]) return false;
    auto has = [](const std::string& text, std::initializer_list<std::string_view> words) {
        return std::ranges::any_of(words,
                                   [&](std::string_view word) { return ContainsIgnoringCase(text, word); });
    };
    // Tall thin boards go too: 8 by 40 is five times as high as wide and is skipped, 10 by 40 is
    // only four times and stays.
    return (part.Kind == Part::Shape && has(part.ShapeKey, {"jojo_", "z_lv2009"})) ||
           (part.Kind == Part::Board && part.Size.y >= 40 &&
            part.Size.y / std::max(part.Size.x, 0.001f) >= 5) ||
           has(part.Prefix, {"quest_re_plus", "ja_toy", "z_curse_all"});
}

// No value means the table has no speed. ProjectileFlightSeconds then assumes 50, while
// SpawnEffect plays without a flight time.
std::optional<float> SkillFxTables::SpeedOf(int projectile) {
    const auto found = tables->projectileSpeeds.find(projectile);
    return found == tables->projectileSpeeds.end() ? std::nullopt : std::optional(found->second);
}

Vec3 ZoFxMeshEmitter::Point(float frames) const {
    if (vertices.size() < 3) return Vec3(0);
    // The longest of the three tracks sets the loop, so with 30 frames, frame 35 is read as 5. A
    // length of 1 or less means no movement, and frame 0 is used.
    const float length =
        std::max({posKey.Frames(posKey.n), rotKey.Frames(rotKey.n), scaleKey.Frames(scaleKey.n)});
    const float frame = length > 1 ? Wrapped(frames, length) : 0;
    // Three floats make a point: 12 floats give four to choose from, and the multiplication by 3
    // keeps the start on an x.
    const float* point = &vertices[std::size_t(Random::Below(int(vertices.size() / 3))) * 3];
    const Vec3 size = scaleKey.Complete(3) ? scaleKey.Vector(frame, {}) : RestScale();
    const Quat turn = rotKey.Complete(4) ? rotKey.Rotation(frame, NoTurn) : RotationOf(rot);
    // Scale first, then turn, then move. A track that is not complete is replaced by the mesh's
    // resting value.
    return (posKey.Complete(3) ? posKey.Vector(frame, {}) : VectorOf(pos)) +
           turn * (Vec3(point[0], point[1], point[2]) * size);
}

}  // namespace ZoMobile
