#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/record.h"

namespace ZoMobile {

/// Models of people by nation, race, line of classes and family of armour. Whatever is found comes in the
/// catalog's order.
class CharacterModelCatalog {
public:
    static constexpr const char* ResourcePath = "CharacterModelCatalog";

    struct Entry {
        bool dorvak = false;    ///< of the first nation
        std::uint8_t race = 0;  ///< 0 for all of the nation
        int classGroup = 0;
        std::string setName;
        std::string prefab;  ///< the model's path; an entry without one is never found
        bool isDefault = false;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("dorvak", dorvak);
            field("race", race);
            field("classGroup", classGroup);
            field("setName", setName);
            field("prefab", prefab);
            field("isDefault", isDefault);
        }
    };
    std::vector<Entry> entries;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("entries", entries);
    }

    /// That of the content; empty when it has none.
    static const CharacterModelCatalog& Current();
    static void Reset();

    /// 1 warriors, 2 rogues, 3 mages, 4 priests.
    static int ClassGroupOf(int classId);
    std::vector<const Entry*> ForNation(bool dorvak, int classGroup) const {
        return For(dorvak, 0, classGroup);
    }
    std::vector<const Entry*> ForRace(std::uint8_t race, int classGroup) const {
        return For(race < 10, race, classGroup);
    }
    /// By the upper armour of an appearance; without one, the plain model. Null only without models.
    static const Entry* SelectForEquipment(std::span<const Entry* const> models,
                                           std::span<const std::uint32_t> equipment = {});

private:
    std::vector<const Entry*> For(bool dorvak, std::uint8_t race, int classGroup) const;
};

}  // namespace ZoMobile
