/*
 * Lists the item ids that each of two traders has for sale, as one stock per shop group, built
 * afresh on each call.
 */
#pragma once

#include <cstdint>
#include <vector>

namespace ZoMobile::Tools {

/// What a trader of the practice realm sells, in the order of its shop.
struct ShopStock {
    std::int32_t group;
    std::vector<std::uint32_t> items;
};
inline constexpr std::int32_t GrocerGroup = 101'000, SmithGroup = 102'000;

inline std::vector<ShopStock> ShopStocks() {
    ShopStock smith{SmithGroup,
                    {149111000, 121101000, 111311000, 170101000, 189101000, 120510000, 179101000}};
    // Adds five pieces of each set, one thousand apart because the last three digits are left to
    // variants: 216001000 to 216005000 for the first.
    for (std::uint32_t set : {216'000'000, 256'000'000, 261'000'000, 281'000'000})
        for (std::uint32_t piece = 1; piece <= 5; ++piece) smith.items.push_back(set + piece * 1000);
    return {
        {GrocerGroup,
         {389010000, 389020000, 389030000, 389040000, 391010000, 379062000, 810166000, 310110000, 320110000,
          330110000, 340110000, 810178000, 810179000, 810180000, 810181000, 502573000, 514573000}},
        smith};
}

}  // namespace ZoMobile::Tools
