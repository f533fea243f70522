#pragma once

/// Where things are worn, and by whom.
namespace ZoMobile::EquipmentSlotResolver {

/// Whether an item for that kind of place fits into that slot of the inventory.
bool IsInventorySlotCompatible(int itemSlot, int destination);
/// Whether a class may wear what that class code is required for.
bool MatchesRequiredClass(int requirement, int classId);

}  // namespace ZoMobile::EquipmentSlotResolver
