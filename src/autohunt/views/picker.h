#pragma once

#include "autohunt/views/parts.h"

namespace ZoMobile {

/// The list at the finger that offers what fits into a slot: skills of the own class, scrolls or potions.
class GeniePicker {
public:
    GeniePicker(ZoGenieWindow& genie, Canvas& canvas) : genie_(genie), canvas_(&canvas) {}
    GeniePicker(const GeniePicker&) = delete;

    void Open(int slot);
    void Close();

private:
    struct PickEntry {
        std::uint32_t Id = 0;
        std::string Name;
        Ref<Sprite> Icon;
    };

    std::vector<PickEntry> Skills() const;
    std::vector<PickEntry> Potions() const;
    void ShowDropdown(const std::vector<PickEntry>& entries, const char* emptyText);
    /// 0 clears the slot.
    void Choose(std::uint32_t id);

    ZoGenieWindow& genie_;
    Ref<Canvas> canvas_;
    Ref<SceneObject> layer_;
    int slot_ = -1;
};

}  // namespace ZoMobile
