/*
 * Checks which prefab a race and a class get from a small catalogue written inline.
 */
#include "catalogs/character_models.h"

#include <gtest/gtest.h>

namespace ZoMobile {

TEST(CharacterModels, AreFoundByNationRaceAndClassAndTheBasicOneComesFirst) {
    const auto catalog = ReadJson<CharacterModelCatalog>(R"({"entries": [
        {"dorvak": true, "race": 0, "classGroup": 1, "setName": "Shell", "prefab": "shell"},
        {"dorvak": true, "race": 2, "classGroup": 1, "setName": "Basic", "prefab": "basic"},
        {"dorvak": true, "race": 0, "classGroup": 1, "setName": "Basic", "prefab": ""},
        {"dorvak": false, "race": 0, "classGroup": 1, "setName": "Basic", "prefab": "other nation"},
        {"dorvak": true, "race": 0, "classGroup": 3, "setName": "Basic", "prefab": "mage"}]})");
    auto pick = [&](std::uint8_t race, int classId) -> std::string {
        const auto* entry = CharacterModelCatalog::SelectForEquipment(
            catalog.ForRace(race, CharacterModelCatalog::ClassGroupOf(classId)));
        return entry ? entry->prefab : "none";
    };
    EXPECT_EQ(pick(2, 106), "basic");
    // Race 1 has no entry of its own and falls back to those of race 0, where the Basic one is
    // passed over because its prefab is empty.
    EXPECT_EQ(pick(1, 101), "shell");
    EXPECT_EQ(pick(1, 110), "mage");
    // No entry has the group of class 107, so the selection is null and no other group's model
    // steps in.
    EXPECT_EQ(pick(1, 107), "none");
}

}  // namespace ZoMobile
