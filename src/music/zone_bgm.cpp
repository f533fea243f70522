/*
 * Parses a text table into two maps, from zone to four track numbers and from track number to file
 * name, and picks the track for a zone, nation and fight. Current hands out one shared table;
 * without its asset that table is empty, and lookups give 0 or an empty name.
 */
#include "music/zone_bgm.h"

#include "base/log.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "content/content_resources.h"

namespace ZoMobile {

static ZoneBgmTable LoadTable() {
    if (const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/zone_bgm"))
        return ZoneBgmTable::Parse(file->Text());
    Log::Warn("ZOMOBILE_BGM: zone_bgm.txt yok");
    return {};
}

const ZoneBgmTable& ZoneBgmTable::Current() {
    static LazyTable<ZoneBgmTable> table{LoadTable};
    return *table;
}

ZoneBgmTable ZoneBgmTable::Parse(std::string_view text) {
    ZoneBgmTable table;
    // The try encloses the whole loop, so an error ends the reading but the rows before it stay.
    try {
        for (std::string_view line : Split(text, '\n')) table.ReadLine(Trimmed(line));
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_BGM: zone_bgm.txt: {}", error.what());
    }
    return table;
}

void ZoneBgmTable::ReadLine(std::string_view line) {
    const auto tokens = Split(line, ' ');
    auto number = [&](std::size_t token) { return TableRow(tokens[token]).Number<int>(0); };
    if (tokens.size() >= 6 && tokens[0] == "Z") {
        const ZoneBgm row{number(2), number(3), number(4), number(5)};
        zones_[number(1)] = row;
    } else if (tokens.size() >= 3 && tokens[0] == "S") {
        // Takes everything after the second space, so names may hold spaces: "S 12 My Song.mp3"
        // gives "my song.mp3". A repeated number replaces the earlier file.
        files_[number(1)] = LowerInvariant(Trimmed(line.substr(line.find(' ', 2) + 1)));
    }
}

int ZoneBgmTable::Track(int zone, int nation, bool fighting) const {
    constexpr int Dorvak = 1;
    const auto row = zones_.find(zone);
    if (row == zones_.end()) return 0;
    const ZoneBgm& ids = row->second;
    const int battle = nation == Dorvak ? ids.DorvakBattle : ids.AurenthBattle;
    const int normal = nation == Dorvak ? ids.DorvakNormal : ids.AurenthNormal;
    // Each track stands in for a missing other: battle 9 with normal 0 gives 9 even in peace,
    // battle 0 with normal 7 gives 7 even in a fight.
    return normal == 0 || (fighting && battle != 0) ? battle : normal;
}

std::string ZoneBgmTable::File(int track) const {
    const auto found = files_.find(track);
    return track != 0 && found != files_.end() ? found->second : "";
}

}  // namespace ZoMobile
