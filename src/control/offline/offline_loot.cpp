/*
 * Covers loot from the drop to the bag in scenes without a session. SpawnLoot places an object and
 * names its item, the pickup compares its bounds with those of the bag's owner in each frame, and
 * the first overlap hands the item over and removes the object.
 */
#include "control/offline/offline_loot.h"

#include <algorithm>
#include <glm/vector_relational.hpp>

#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"

namespace ZoMobile {

bool InventorySystem::AddItem(const std::string& name, int quantity) {
    // A known kind only grows in number and needs no slot, so it is accepted even by a full bag. A
    // refusal changes nothing and raises no event.
    if (const auto known = std::ranges::find(items_, name, &InventoryItem::itemName); known != items_.end())
        known->quantity += quantity;
    else if (std::ssize(items_) < maxSlots)
        items_.push_back({name, quantity});
    else
        return false;
    OnInventoryChanged();
    return true;
}

void InventorySystem::EquipWeapon(std::string name) {
    equippedWeaponName_ = std::move(name);
    OnInventoryChanged();
}

void LootPickup::OnFrame() {
    // Colliders tell nobody of a contact, so it looks for one.
    auto* bag = InWorld().Find<InventorySystem>(Among::Active);
    const auto* own = Owner().GetBelow<Collider>();
    // A pickup without a collider has no bounds to compare and stays where it is.
    if (!bag || !own) return;
    const Bounds here = own->WorldBounds();
    for (const Collider* body : bag->Owner().AllBelow<Collider>()) {
        const Bounds there = body->WorldBounds();
        // Boxes are apart once their centres differ on one axis by more than both half sizes: 1.0
        // against 0.15 + 0.5 is a gap.
        if (glm::any(glm::greaterThan(glm::abs(here.center - there.center), here.extents + there.extents)))
            continue;
        bag->AddItem(itemName_, 1);
        // Returning here matters, since a character with several colliders would otherwise get the
        // item once for each that overlaps.
        return Owner().Destroy();
    }
}

static SceneObject& MakeBall(Vec3 position) {
    constexpr float Size = 0.3f;
    SceneObject& ball = SceneObject::Make("Loot");
    ball.SetPosition(position + Vec3(0, Size, 0));
    ball.SetLocalScale(Vec3(Size));
    auto& look = ball.Add<MeshRenderer>();
    look.mesh = Shapes::Sphere();
    look.SetMaterial(Material::Make("Lit"));
    ball.Add<SphereCollider>().SetTrigger(true);
    return ball;
}

void LootDrop::SpawnLoot(Vec3 position) const {
    SceneObject& loot = lootPickupPrefab ? lootPickupPrefab->Copy() : MakeBall(position);
    // A ball has been placed and raised by MakeBall already. A copy still has the placement of its
    // template.
    if (lootPickupPrefab) {
        loot.SetPosition(position);
        loot.SetRotation(Quat(1, 0, 0, 0));
    }
    loot.GetOrAdd<LootPickup>().Initialize(lootItemName);
}

}  // namespace ZoMobile
