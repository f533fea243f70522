/*
 * Turns zone numbers into titles by searching a table of inclusive number ranges, each with a full
 * and a short name. Both lookups share one search, and a number without a title gets a generic
 * name made from the number.
 */
#include "hud/zone_names.h"

namespace ZoMobile {

namespace {

struct ZoneTitle {
    std::uint16_t first, last;
    const char* name;
    const char* shortName;  ///< the minimap has none for some
};

constexpr ZoneTitle titles[] = {
    {1, 1, "Brackwold Castle", "Brackwold"},
    {5, 6, "Brackwold Castle", "Brackwold"},
    {2, 2, "Aurenth Castle", "Aurenth"},
    {7, 8, "Aurenth Castle", "Aurenth"},
    {11, 11, "Dorvak Ulvenor", "Dorvak Ulvenor"},
    {12, 12, "Aurenth Ulvenor", "Aurenth Ulvenor"},
    {21, 25, "Havelmere", "Havelmere"},
    {30, 30, "Cairnhold", "Cairnhold"},
    {32, 32, "Desperation Abyss", "Desperation Abyss"},
    {33, 33, "Hell Abyss", "Hell Abyss"},
    {34, 34, "Dragon Cave", "Dragon Cave"},
    {35, 35, "Cairnhold Castellan", "Cairnhold Castellan"},
    {48, 48, "Arena", "Arena"},
    {62, 62, "Rennic Prairie", "Rennic Prairie"},
    {71, 71, "Grestan Land", "Grestan Land"},
    {72, 72, "Selvora", "Selvora"},
    {73, 73, "Grestan Land Base", "Grestan Base"},
    {81, 81, "Monster Stone I", nullptr},
    {82, 82, "Monster Stone II", nullptr},
    {83, 83, "Monster Stone III", nullptr},
    {84, 84, "Border Defence War", "Border Defence"},
    {92, 92, "Prison", "Prison"},
};

// The member pointer picks which of the two names to return. The first range that holds the zone
// ends the search, and a null short name then counts as no name: 81 is "Monster Stone I" in full
// but "Bölge 81" when short.
const char* Find(std::uint16_t zone, const char* ZoneTitle::*name) {
    for (const ZoneTitle& title : titles)
        if (zone >= title.first && zone <= title.last) return title.*name;
    return nullptr;
}

}  // namespace

std::string ZoneName(std::uint16_t zone) {
    const char* name = Find(zone, &ZoneTitle::name);
    return name ? name : "Zone " + std::to_string(zone);
}

std::string ShortZoneName(std::uint16_t zone) {
    const char* name = Find(zone, &ZoneTitle::shortName);
    return name ? name : "Bölge " + std::to_string(zone);
}

}  // namespace ZoMobile
