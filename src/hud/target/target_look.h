#pragma once

#include <string>

#include "base/vectors.h"

namespace ZoMobile {

class NetworkTarget;

/// How the target bar shows somebody: by kind, rank and what the player has to expect. Null is anybody whom
/// the server does not know.
struct TargetLook {
    /// 0 to 3 monsters and NPCs, from 4 on players by rank, 11 kings.
    static int Frame(const NetworkTarget* target);
    static bool IsMonster(const NetworkTarget* target);
    static Color NameColor(const NetworkTarget* target);
    /// With the level of monsters.
    static std::string Name(const NetworkTarget& target);
    static bool HasDrops(const NetworkTarget* target);
};

}  // namespace ZoMobile
