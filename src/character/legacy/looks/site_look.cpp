/*
 * Turns a stored JSON snapshot into the look of an actor. TryLoad reads the snapshot,
 * ToAppearanceEquipment reorders its inventory into eight appearance slots, and Apply hands these
 * to the client for its own character, or builds a new rig for another actor and mounts armour and
 * weapons on it. SpawnPanelPreview applies a snapshot to a fresh copy of a fixed template. Apart
 * from that, models are scaled here, with a player's capsule corrected to match.
 */
#include "character/legacy/looks/site_look.h"

#include "base/log.h"
#include "base/record.h"
#include "character/character_prefabs.h"
#include "character/legacy/legacy_rig.h"
#include "character/rig/character_rig.h"
#include "character/worn/weapon_mount.h"
#include "content/content_resources.h"
#include "engine/physics/character_controller.h"

namespace ZoMobile {

std::optional<ZoSiteCharacterLook::Snapshot> ZoSiteCharacterLook::TryLoad(std::string_view resourcePath) {
    constexpr std::size_t slots = 14;
    const auto file = ZoContentResources::Load<DataAsset>(resourcePath);
    if (!file) return std::nullopt;
    try {
        // Text that can't be parsed is logged below; a list with too few slots falls through to
        // the empty result without a message of its own.
        auto look = ReadJson<Snapshot>(file->Text());
        if (look.inventoryEquipment.size() >= slots) return look;
    } catch (const JsonError& error) {
        Log::Warn("ZO_SITE_LOOK: parse fail {} {}", resourcePath, error.what());
    }
    return std::nullopt;
}

std::array<std::uint32_t, 8> ZoSiteCharacterLook::ToAppearanceEquipment(
    std::span<const std::int64_t> inventory14) {
    // The position is the appearance slot, the number the inventory slot that fills it: the item
    // in inventory slot 10 lands in equipment[3]. A slot beyond the end of a shorter inventory
    // stays 0.
    constexpr std::size_t AppearanceFromInventory[] = {1, 4, 5, 10, 12, 13, 6, 8};
    std::array<std::uint32_t, 8> equipment{};
    for (std::size_t i = 0; i < equipment.size(); ++i)
        if (AppearanceFromInventory[i] < inventory14.size())
            equipment[i] = std::uint32_t(inventory14[AppearanceFromInventory[i]]);
    return equipment;
}

bool ZoSiteCharacterLook::Apply(SceneObject* actor, std::string_view resourcePath) {
    const auto look = actor ? TryLoad(resourcePath) : std::nullopt;
    if (!look) {
        Log::Warn("ZO_SITE_LOOK: missing actor or {}", resourcePath);
        return false;
    }
    const auto equipment = ToAppearanceEquipment(look->inventoryEquipment);
    const auto race = std::uint8_t(look->race);
    const auto classId = std::uint16_t(look->classId);
    std::string error;
    if (LegacyHost::Current().IsOwnPlayer(*actor)) {
        LegacyHost::Current().RedressOwnPlayer(*actor, race, classId, equipment);
    } else if (const auto* rig = ZoCleanCharacterPrefabs::TryInstantiate(actor, race, classId, error)) {
        // The older figure goes once the new rig exists, so a failed attempt doesn't reach this
        // step. Armour or weapons that can't be mounted are only logged, and the result is still
        // true.
        RemoveOlderFigure(*actor, *rig->ModelRoot()->Parent());
        if (!ZoCleanArmorMount::TryApply(actor, equipment, error)) Log::Warn("ZO_SITE_LOOK_ARMOR: {}", error);
        if (!ZoCleanWeaponMount::TryApply(actor, equipment, error))
            Log::Warn("ZO_SITE_LOOK_WEAPON: {}", error);
    } else {
        Log::Warn("ZO_SITE_LOOK: {}", error);
        return false;
    }
    Log::Info("ZO_SITE_LOOK: applied {} race={} class={} RH={} LH={} pose={} actor={}", look->character,
              look->race, look->classId, equipment[AppearanceHands::RightHand],
              equipment[AppearanceHands::LeftHand], look->avatarPose, actor->Name());
    return true;
}

SceneObject* ZoSiteCharacterLook::SpawnPanelPreview(std::string_view resourcePath, Vec3 worldPos) {
    const auto look = TryLoad(resourcePath);
    if (!look || look->panelModel.empty()) return nullptr;
    const auto prefab = ZoContentResources::Load<ObjectTemplate>("ZoSiteCharacters/Models/upc_dorvak_tu_rog");
    if (!prefab) {
        Log::Warn(
            "ZO_SITE_LOOK: panel model not in Resources. Import upc_dorvak_tu_rog and move it to "
            "ZoSiteCharacters/Models/");
        return nullptr;
    }
    SceneObject& preview = prefab->Copy();
    preview.SetPosition(worldPos);
    preview.SetRotation(Legacy::NoTurn);
    preview.SetName("PreviewCharacter_Site_" + look->character);
    Apply(&preview, resourcePath);
    return &preview;
}

void ZoCharacterProportions::ApplyToModel(SceneObject* model) {
    if (model) model->SetLocalScale(model->LocalScale() * BodyScale);
}

void ZoCharacterProportions::ApplyToLocalPlayer(SceneObject* player) {
    ApplyToModel(player);
    // Cancels the scale just multiplied in: a height of 1.88 is set to 2, and 2 * 0.94 comes out
    // as 1.88 again. The radius is one value for two axes and is divided by the larger of their
    // scales.
    if (auto* body = player ? player->Get<CharacterController>() : nullptr)
        body->Set(body->Center() / BodyScale, body->Radius() / std::max(BodyScale.x, BodyScale.z),
                  body->Height() / BodyScale.y);
}

}  // namespace ZoMobile
