#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "base/event.h"

namespace ZoMobile {

struct AchieveTitle {
    std::uint16_t Id = 0;
    std::string Name;
};

/// The titles that players can wear. Their messages are not read yet, so none is asked for.
class AchievementsFamily {
public:
    std::map<std::uint16_t, AchieveTitle> AchieveTitles;
    bool AchieveDefsReady = false, AchieveStateReady = false;
    std::uint16_t CoverTitleId = 0;  ///< the own character's

    bool RequestAchieveData() { return false; }

    Event<> OnAchieveChanged;
};

}  // namespace ZoMobile
