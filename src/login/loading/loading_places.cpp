/*
 * Turns a scene name into what the loading screen shows for it: a zone number, a name, a region
 * and pictures. Of finds the number in the scene name and looks it up in a fixed table, with a
 * plain text for numbers it does not list. Art then uses that number to search for pictures, from
 * the most particular to the most general.
 */
#include "login/loading/loading_places.h"

#include <algorithm>

#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/draw/texture.h"

namespace ZoMobile {

/// The number in "World_…_Zone30"; -1 when there is none.
static int ZoneIn(const std::string& scene) {
    // This name decides before any digits are looked at.
    if (scene.find("Havelmere") != std::string::npos) return 21;
    constexpr std::string_view mark = "Zone";
    for (std::size_t at = 0; (at = scene.find(mark, at)) != std::string::npos;) {
        at += mark.size();
        std::size_t end = std::min(scene.find_first_not_of("0123456789", at), scene.size());
        // A mark without a digit behind it is passed over: "Zone_Zone30" gives 30.
        if (end == at) continue;
        auto number = ParseInteger(std::string_view(scene).substr(at, end - at));
        // A number too large for an int gives 0, which Of treats like a scene without a number.
        return number && *number <= INT32_MAX ? static_cast<int>(*number) : 0;
    }
    return -1;
}

LoadingPlace LoadingPlace::Of(const std::string& scene) {
    static const LoadingPlace known[] = {
        {1, "Brackwold", "Dorvak anavatanı"},
        {2, "Aurenth", "Aurenth anavatanı"},
        {11, "Ulvenor", "Dr Ulvenor"},
        {21, "Havelmere", "Tarafsız şehir"},
        {30, "Cairnhold", "Kale kuşatması"},
        {31, "Ostreval", "Ostreval"},
        {32, "Desperation Abyss", "Cairnhold zindanı"},
        {33, "Hell Abyss", "Cairnhold zindanı"},
        {34, "Dragon Cave", "Cairnhold zindanı"},
        {35, "Cairnhold Castellan", "Cairnhold zindanı"},
        {48, "Arena", "Dövüş arenası"},
        {62, "Rennic Prairie", "Lunar savaşı"},
        {71, "Grestan Land", "Savaş bölgesi · PvP"},
        {81, "Monster Stone I", "Taş zindanı"},
        {82, "Monster Stone II", "Taş zindanı"},
        {83, "Monster Stone III", "Taş zindanı"},
        {84, "Border War", "Sınır savunması"},
        {87, "Tolvenn", "Tolvenn Mountain"},
        {92, "Prison", "Hapis"},
        {95, "Vosker Tower", "Vosker"},
    };
    int zone = ZoneIn(scene);
    // Zones 12 to 16 are shown as 11, and as the number is kept in the result, they share its art
    // too.
    if (zone >= 12 && zone <= 16) zone = 11;
    for (const LoadingPlace& place : known)
        if (place.zone == zone) return place;
    // The scene name itself becomes the title; an empty scene gives an empty one.
    if (zone <= 0) return {0, scene, ""};
    return {zone, "Harita " + std::to_string(zone), ""};
}

std::vector<Ref<Texture>> LoadingPlace::Art() const {
    constexpr int mostFrames = 120;
    bool dorvak = zone == 1, frontier = zone == 30 || zone == 31 || zone == 71 || zone > 80;
    // Tried in this order: art of the zone, the common default, then one of three general pictures
    // chosen by the kind of zone.
    const std::string paths[] = {"UI/Loading/zone_" + std::to_string(zone), "UI/Loading/default",
                                 std::string("UI/Loading/Premium/") + (dorvak     ? "dorvak"
                                                                       : frontier ? "frontier"
                                                                                  : "haven")};
    for (const std::string& path : paths) {
        std::vector<Ref<Texture>> frames;
        // A still picture wins over numbered frames of the same path.
        if (auto still = ZoContentResources::Load<Texture>(path)) return {still};
        for (int i = 0; i < mostFrames; ++i) {
            auto frame = ZoContentResources::Load<Texture>(path + "_" + std::to_string(i));
            // Frames count from 0 without gaps: with _0, _1 and _3 present, only two are shown. At
            // 12 frames a second the limit of 120 makes ten seconds.
            if (!frame) break;
            frames.push_back(std::move(frame));
        }
        if (!frames.empty()) return frames;
    }
    return {};
}

}  // namespace ZoMobile
