#pragma once

#include "realm/world/feature.h"

namespace ZoMobile::Realm {

/// The prototype of the NPC that a WizNpcEvent addresses; 0 for anybody else.
inline int Addressed(GameWorld& world, ZoByteBuffer& in) {
    in.Skip(1);
    const auto* npc = dynamic_cast<const Creature*>(world.Find(in.ReadUInt16()));
    return npc ? npc->prototype : 0;
}

}  // namespace ZoMobile::Realm
