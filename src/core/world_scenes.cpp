/*
 * Maps a zone number to a scene name through a table of ranges, with the town as the fallback in
 * WorldSceneOf.
 */
#include "core/world_scenes.h"

#include "core/war_zone.h"

namespace ZoMobile {

static constexpr const char* Town = "World_Havelmere_Mobile";

std::string FindWorldScene(int zone) {
    struct Row {
        int first, last;
        const char* scene;
    };
    static constexpr Row rows[] = {
        {1, 1, "World_Dorvak_Zone1"},          {2, 2, "World_Aurenth_Zone2"},
        {11, 16, "World_Ulvenor_Zone11"},      {21, 21, Town},
        {30, 30, "World_Cairnhold_Zone30"},    {31, 31, "World_Ostreval_Zone31"},
        {32, 32, "World_Dungeon_Zone32"},      {33, 33, "World_Dungeon_Zone33"},
        {34, 34, "World_Dungeon_Zone34"},      {35, 35, "World_Dungeon_Zone35"},
        {48, 48, "World_Arena_Zone48"},        {62, 62, "World_BattleZone_Zone62"},
        {81, 81, "World_MonsterStone_Zone81"}, {82, 82, "World_MonsterStone_Zone82"},
        {83, 83, "World_MonsterStone_Zone83"}, {84, 84, "World_Zone84"},
        {87, 87, "World_Tolvenn_Zone87"},      {92, 92, "World_Prison_Zone92"},
        {95, 95, "World_Vosker_Zone95"},
    };
    constexpr int WarZone = 71;
    // Kept out of the table because its scene depends on the device and the content at hand.
    if (zone == WarZone) return WarZoneScenes::ResolveSceneName();
    // Both ends of a range count: zone 13 lies within 11 to 16 and gets World_Ulvenor_Zone11,
    // while 17 fits no row and gives the empty string, which WorldSceneOf turns into the town.
    for (const Row& row : rows)
        if (zone >= row.first && zone <= row.last) return row.scene;
    return "";
}

std::string WorldSceneOf(int zone) {
    const std::string scene = FindWorldScene(zone);
    return scene.empty() ? Town : scene;
}

}  // namespace ZoMobile
