#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/component.h"

namespace ZoMobile {

/// Somebody of a race and class, dressed and armed, for templates that want a person without a model of its
/// own.
class StandingFigure final : public Component {
public:
    std::uint8_t race = 12;
    std::uint16_t classId = 201;
    std::vector<std::uint32_t> equipment;  ///< as in CharacterSlot::EquippedItemIds

    template <class Visitor>
    void Fields(Visitor& field) {
        field("race", race);
        field("classId", classId);
        field("equipment", equipment);
    }
    void OnCreated() override;
};

}  // namespace ZoMobile
