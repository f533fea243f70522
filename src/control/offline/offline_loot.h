#pragma once

#include <string>
#include <vector>

#include "engine/scene/templates.h"

namespace ZoMobile {

/// What the character has picked up in a scene without a session. Online nothing fills or reads it.
class InventorySystem final : public Component {
public:
    struct InventoryItem {
        std::string itemName;
        int quantity = 0;
    };
    int maxSlots = 20;

    /// False when there is no room for another kind of item.
    bool AddItem(const std::string& name, int quantity);
    void EquipWeapon(std::string name);
    const std::vector<InventoryItem>& Items() const { return items_; }
    const std::string& EquippedWeaponName() const { return equippedWeaponName_; }

    Event<> OnInventoryChanged;

private:
    std::vector<InventoryItem> items_;
    std::string equippedWeaponName_ = "Sword_1_0001 (prototype)";
};

/// Goes to the character who touches it, and is gone also when that has no room.
class LootPickup final : public Component {
public:
    void Initialize(std::string name) { itemName_ = std::move(name); }
    void OnFrame() override;

private:
    std::string itemName_;
};

/// What an NpcAI leaves behind.
class LootDrop final : public Component {
public:
    Ref<ObjectTemplate> lootPickupPrefab;  ///< none for a small ball
    std::string lootItemName = "Prototype Loot";

    void SpawnLoot(Vec3 position) const;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("lootPickupPrefab", lootPickupPrefab);
        field("lootItemName", lootItemName);
    }
};

}  // namespace ZoMobile
