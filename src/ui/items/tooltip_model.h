#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/vectors.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

class ZoInventory;
struct SelfPlayerInfo;

/// All that a tooltip says about an item.
struct ItemTooltipModel {
    static constexpr Color White = Rgb(0xEEEBE1), Red = Rgb(0xF26969), Stat = Rgb(0xC8FF64),
                           Element = Rgb(0x7BE67D), Resist = Rgb(0x7FB2E6), Gold = Rgb(0xE6C46A);

    struct Line {
        std::string Text;
        ZoMobile::Color Color = White;
        bool Center = false;
    };
    using Section = std::vector<Line>;

    std::string Name, GradeLabel, TypeLabel;
    Color NameColor{1}, BarColor{1};
    bool HasBar = false, UnableToEquip = false;
    int Durability = -1;  ///< -1 for an item that has none
    int MaxDurability = 0;
    std::vector<Section> Sections;
    std::string GradeFooter;
    std::string Description;  ///< with the marks of labels

    /// Sets are counted in `inventory`, and what the item asks for is held against `self`; either may be
    /// null.
    static ItemTooltipModel Build(const ZoItemSlot& item, const ZoInventory* inventory, bool equipped,
                                  const SelfPlayerInfo* self);
};

/// A time of the server (seconds since 1970) by the device's clock; the format is that of strftime.
std::string LocalMoment(std::uint32_t seconds, const char* format = "%Y-%m-%d %H:%M");

}  // namespace ZoMobile
