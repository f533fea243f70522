#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace ZoMobile {

/// A look that a transformation scroll can give.
struct Disguise {
    std::uint32_t Id = 0;
    std::uint32_t Item = 0;  ///< the scroll
    std::uint32_t Skill = 0;
    std::uint8_t Level = 0, Type = 0;
    std::string Name, Note;
};

/// Those of one scroll, in the order of the table "UI/ZO/disguise_ring".
std::vector<Disguise> DisguisesOf(std::uint32_t item);

}  // namespace ZoMobile
