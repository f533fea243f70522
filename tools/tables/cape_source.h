/*
 * Builds the list of capes on sale by crossing each pattern with each cloth. Ids, prices and the
 * other values are computed from the positions in the two arrays, so the order of these is part of
 * the data.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace ZoMobile::Tools {

/// The capes that clans can buy: every pattern on every cloth.
struct CapeSource {
    struct Cloth {
        const char* name;
        std::uint32_t color;
    };
    // A new cloth belongs at the end; anywhere else it shifts the ids of those behind it.
    static constexpr Cloth Cloths[] = {{"Ak", 0xD9D4C7},     {"Al", 0x9C2227},  {"Gök", 0x274F96},
                                       {"Çimen", 0x2F7440},  {"Mor", 0x63308C}, {"Kara", 0x262A33},
                                       {"Turuncu", 0xC4671E}};
    /// Those of kings, which nobody can buy.
    struct RoyalCloth {
        int id;
        std::uint32_t color;
    };
    // Ids from All end in 00 to 06, so these two do not collide with them.
    static constexpr RoyalCloth RoyalCloths[] = {{97, 0x7E1730}, {98, 0x1C3A8C}};
    static constexpr const char* Patterns[] = {"Düz",   "Çizgili", "Çapraz", "Hilalli",
                                               "Kanat", "Baklava", "Halka"};

    std::uint16_t id;
    std::uint32_t price, points;
    std::uint8_t grade, length;
    std::string name;

    static std::vector<CapeSource> All() {
        std::vector<CapeSource> all;
        // Pattern 3 on cloth 2 gives id 302, price 11000, points 1500, grade 5 - 1 = 4, length 1 +
        // 1 = 2 and the name "Hilalli Gök".
        for (unsigned pattern = 0; pattern < std::size(Patterns); ++pattern)
            for (unsigned cloth = 0; cloth < std::size(Cloths); ++cloth)
                all.push_back({std::uint16_t(100 * pattern + cloth), 2'000 + 3'000 * pattern, 500 * pattern,
                               std::uint8_t(pattern < 2 ? 0 : 5 - pattern / 2), std::uint8_t(1 + pattern / 3),
                               std::string(Patterns[pattern]) + " " + Cloths[cloth].name});
        return all;
    }
};

}  // namespace ZoMobile::Tools
