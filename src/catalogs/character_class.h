#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile {

/// Classes by their ids: the last two digits are the job, those from 100 to 199 belong to the first nation.
class CharacterClassInfo {
public:
    static std::string Name(std::uint16_t classId);
};

}  // namespace ZoMobile
