/*
 * Times how long the icons of four classes' skills take when fetched for the first time and again
 * from what ZoSkillIcons has kept. The stores are shared by the process, so they are reset before
 * and after.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>

#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "tests/folders.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

TEST(IconBench, APageOfSkillIconsIsPreparedWithinAFrame) {
    Drawing::Register();
    AssetStore::Mount(Tests::Assets());
    ZoSkillCatalog::Reset();
    ZoSkillIcons::Reset();
    const std::uint8_t points[9] = {};
    std::vector<ZoSkillCatalog::Skill> page;
    for (int classId : {101, 102, 103, 104})
        for (auto& skill : ZoSkillCatalog::For(classId, 60, points)) page.push_back(std::move(skill));

    auto milliseconds = [&] {
        auto start = std::chrono::steady_clock::now();
        for (const auto& skill : page) EXPECT_TRUE(ZoSkillIcons::Get(skill));
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    // Evaluated from left to right, so the first pass meets the empty store.
    double first = milliseconds(), again = milliseconds();
    std::printf("%zu skill icons: %.1f ms the first time, %.3f ms later\n", page.size(), first, again);
    // If the first pass takes 40 ms, the second must stay below 2.
    EXPECT_LT(again, first / 20);
    ZoSkillIcons::Reset();
    ZoSkillCatalog::Reset();
    AssetStore::Reset();
}

}  // namespace ZoMobile
