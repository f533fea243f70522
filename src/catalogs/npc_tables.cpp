/*
 * Reads the text tables about NPCs and monsters, which hold looks, names, model files, pictures
 * and joint effects, and answers look-ups in them by picture id or prototype id. Each table is a
 * lazy one of its own, so a look-up reads only what it needs. Paths are brought to one form and
 * reduced to a lower-case stem that names the model. The results are mostly pointers or views into
 * the tables, so they are valid only while the table keeps that value.
 */
#include "catalogs/npc_tables.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"

namespace ZoMobile {

namespace {

using Fields = std::vector<std::string_view>;

/// Calls this with the fields of each line, which tabs divide. False when there is no such table.
bool ForEachLine(std::string_view asset, const std::function<void(const Fields&)>& take) {
    return ForEachRow(asset, '\t', [&take](const TableRow& row) { take(Split(row.Line(), '\t')); });
}

// A number that does not survive the conversion to int counts as unreadable, so an id too large is
// dropped instead of being cut to another id.
std::optional<int> Number(std::string_view text) {
    const auto number = ParseInteger(text);
    return number && *number == int(*number) ? std::optional(int(*number)) : std::nullopt;
}

std::string Path(std::string_view text) { return Replaced(std::string(Trimmed(text)), "\\", "/"); }

std::map<int, NpcLooks> ReadLooks() {
    std::map<int, NpcLooks> rows;
    ForEachLine("ZoNpcLooks", [&rows](const Fields& fields) {
        const auto id = fields.size() < 5 ? std::nullopt : Number(fields[0]);
        if (!id) return;
        NpcLooks row{.PictureId = *id,
                     .Name = std::string(fields[1]),
                     .Joint = Path(fields[2]),
                     .Anim = Path(fields[3]),
                     .Chr = Path(fields[4])};
        // Up to ten skins, and the scale at the very end.
        const std::size_t last = fields.size() - 1;
        // The last field is kept for the scale. With eight fields, 5 and 6 are skins and 7 is the
        // scale; with more, the skins end at field 14.
        for (std::size_t i = 5; i < std::min<std::size_t>(last, 15); ++i)
            row.Parts.push_back(Path(fields[i]));
        // With 17 fields or more, field 15 cannot be the scale, which is last.
        if (fields.size() >= 17) row.FxPlug = std::string(Trimmed(fields[15]));
        // In a row of just five fields the last one is the figure's file, so no scale is read from
        // it. A value below 1 leaves the default of 100.
        const auto scale = last >= 5 ? Number(fields[last]) : std::nullopt;
        if (scale && *scale >= 1) row.ScaleHint = *scale;
        // The first path that is not empty names the model: the figure, then the skeleton, then
        // the motions.
        row.ModelStem = ZoNpcLooksCatalog::FileStem(!row.Chr.empty()     ? row.Chr
                                                    : !row.Joint.empty() ? row.Joint
                                                                         : row.Anim);
        rows[*id] = std::move(row);
    });
    return rows;
}

std::map<int, std::string> ReadNames(const char* asset) {
    std::map<int, std::string> names;
    const bool found = ForEachRow(asset, '\t', [&names](const TableRow& row) {
        // Without a tab the search below gives npos, and adding 1 makes that 0, so the whole line
        // would pass as the name. The missing id keeps such a line out.
        const auto id = row.Size() < 2 ? std::nullopt : row.TryNumber<int>(0);
        // A name is the rest of its line.
        const std::string name = row.Line().substr(row.Line().find('\t') + 1);
        if (id && !name.empty()) names[*id] = name;
    });
    if (found)
        Log::Info("ZOMOBILE_NPC: {} {} ad yuklendi", asset, names.size());
    else
        Log::Warn("ZOMOBILE_NPC: {}.txt bulunamadi", asset);
    return names;
}

std::map<int, std::string> ReadModels() {
    std::map<int, std::string> models;
    ForEachLine("ZoNpcVisuals", [&models](const Fields& fields) {
        if (const auto id = fields.size() < 2 ? std::nullopt : Number(fields[0]))
            models[*id] = ZoNpcLooksCatalog::FileStem(fields[1]);
    });
    return models;
}

std::map<int, int> ReadPictures() {
    std::map<int, int> pictures;
    ForEachLine("ZoMonsterSs", [&pictures](const Fields& fields) {
        // A value of 0 stands for unreadable here, so a pair is kept only if both numbers are
        // there and neither is 0.
        const int prototype = Number(fields[0]).value_or(0);
        const int picture = fields.size() < 2 ? 0 : Number(fields[1]).value_or(0);
        if (prototype && picture) pictures[prototype] = picture;
    });
    return pictures;
}

std::map<int, std::vector<NpcFxPlug>> ReadPlugs() {
    std::map<int, std::vector<NpcFxPlug>> plugs;
    ForEachLine("ZoNpcFxPlugs", [&plugs](const Fields& fields) {
        // The ten fields are picture, bundle, joint, three numbers each for offset and direction,
        // and the scale.
        if (fields.size() < 10) return;
        const auto picture = Number(fields[0]), joint = Number(fields[2]);
        float n[7];
        for (std::size_t i = 0; i < std::size(n); ++i) {
            const auto number = ParseNumber(fields[3 + i]);
            // One unreadable number drops the whole line, so no effect is placed by half its
            // values.
            if (!number) return;
            n[i] = float(*number);
        }
        if (picture && joint)
            plugs[*picture].push_back(
                {std::string(fields[1]), *joint, {n[0], n[1], n[2]}, {n[3], n[4], n[5]}, n[6]});
    });
    return plugs;
}

LazyTable<std::map<int, NpcLooks>> looks{ReadLooks};
// A lambda without captures converts to the plain function pointer that LazyTable takes, which
// lets one reader serve two files.
LazyTable<std::map<int, std::string>> npcNames{[] { return ReadNames("ZoNpcNames"); }};
LazyTable<std::map<int, std::string>> monsterNames{[] { return ReadNames("ZoMobNames"); }};
LazyTable<std::map<int, std::string>> models{ReadModels};
LazyTable<std::map<int, int>> monsterPictures{ReadPictures};
LazyTable<std::map<int, std::vector<NpcFxPlug>>> plugs{ReadPlugs};

// The pointer stays valid while its map lives, since entries of a std::map do not move.
template <class T>
const T* FindIn(const std::map<int, T>& rows, int id) {
    auto found = rows.find(id);
    return found == rows.end() ? nullptr : &found->second;
}

}  // namespace

// "Npc\Orc.Chr" becomes "orc". Without a slash, rfind gives npos and adding 1 makes it 0, so
// nothing is erased. A dot at the very start is not taken for an ending, so ".chr" stays whole.
std::string ZoNpcLooksCatalog::FileStem(std::string_view path) {
    std::string file = Path(path);
    file.erase(0, file.rfind('/') + 1);
    if (const auto dot = file.rfind('.'); dot != std::string::npos && dot > 0) file.resize(dot);
    return LowerInvariant(file);
}

const NpcLooks* ZoNpcLooksCatalog::Find(int pictureId) { return FindIn(*looks, pictureId); }

std::string ZoNpcLooksCatalog::ModelStemFor(int pictureId) {
    const NpcLooks* row = Find(pictureId);
    return row ? row->ModelStem : "";
}

const std::string* ZoNpcNameTable::Find(int prototypeId, bool monster) {
    // A monster without a name in its own table falls back to the NPC names under the same
    // prototype.
    const std::string* name = monster ? FindIn(*monsterNames, prototypeId) : nullptr;
    return name ? name : FindIn(*npcNames, prototypeId);
}

const std::map<int, std::string>& ZoNpcNameTable::Entries() { return *npcNames; }

// One UTF-16 unit from 0x1100 to 0xFFEE makes the name unreadable. Surrogates lie in that range,
// so characters that need two units are refused too. An empty name is unreadable as well.
bool ZoNpcNameTable::IsReadable(std::string_view name) {
    const std::u16string letters = ToUtf16(name);
    return !letters.empty() &&
           std::all_of(letters.begin(), letters.end(), [](char16_t c) { return c < 0x1100 || c >= 0xFFEF; });
}

const std::string* NpcModelStem(int prototypeId) { return FindIn(*models, prototypeId); }

std::span<const NpcFxPlug> NpcFxPlugsOf(int pictureId) {
    const auto* found = pictureId >= 1 ? FindIn(*plugs, pictureId) : nullptr;
    return found ? std::span(*found) : std::span<const NpcFxPlug>();
}

// A given picture is kept if it has a row of looks, or if the prototype has no picture of its own
// to offer. Without a given picture the prototype's entry is used, and failing that the prototype
// id itself: picture 0 and prototype 950 without an entry give 950.
int ZoMonsterSsCatalog::ResolvePictureId(int pictureId, int prototypeId) {
    const int* picture = prototypeId ? FindIn(*monsterPictures, prototypeId) : nullptr;
    if (pictureId >= 1)
        return picture && *picture > 0 && !ZoNpcLooksCatalog::Find(pictureId) ? *picture : pictureId;
    return picture && *picture > 0 ? *picture : prototypeId;
}

}  // namespace ZoMobile
