#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/component.h"

namespace ZoMobile {

/// A thing of the world that a tap uses, such as a gate.
class WorldObjectEvent final : public Component {
public:
    std::string DisplayName;
    std::uint16_t EventId = 0, NpcId = 0;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("displayName", DisplayName);
        field("eventId", EventId);
        field("npcId", NpcId);
    }
};

}  // namespace ZoMobile
