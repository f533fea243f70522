#pragma once

#include "character/legacy/weapons/plug_set.h"

/// Whether the older rig can hold what the two hands have, and why not.
namespace ZoMobile::EquipmentSlotResolver {

struct Resolved {
    std::uint32_t ItemId = 0;
    bool LeftSlot = false;
    ZoTesselPlugSet::PlugHand Hand = ZoTesselPlugSet::Right;
    int LooksJoint = 0;
    ZoGripFamily Family = ZoGripFamily::Any;
    std::string Error;

    bool Ok() const { return Error.empty() && ItemId != 0; }
};
/// An empty hand has no error.
Resolved Resolve(Appearance equipment, bool leftSlot, std::uint8_t race, std::uint16_t classId);

struct LoadoutReport {
    Resolved Right, Left;
    bool DualDagger = false, TwoHand = false;
    std::string Idle, Error, Warning;

    bool Ok() const { return Error.empty(); }
};
LoadoutReport ValidateLoadout(Appearance equipment, std::uint8_t race, std::uint16_t classId);
void LogConflicts(Appearance equipment, std::uint8_t race, std::uint16_t classId);

/// For lists in a line.
inline std::string Append(const std::string& a, const std::string& b) { return a.empty() ? b : a + "; " + b; }

}  // namespace ZoMobile::EquipmentSlotResolver
