#pragma once

#include "character/legacy/common.h"

namespace ZoMobile {

/// Whether a weapon has a model and a row in the panel's table of plugs.
struct ItemPivotValidator {
    struct Report {
        std::string Stem;
        bool MeshFound = false, PlugFound = false;
        std::string Message;

        bool Ok() const { return MeshFound && PlugFound && Message.empty(); }
    };
    static Report ValidateStem(const std::string& stem);
    /// No item is all right.
    static Report ValidateItem(std::uint32_t itemId);
    /// One line for all that the hands lack.
    static void LogEquipment(Appearance equipment);
};

}  // namespace ZoMobile
