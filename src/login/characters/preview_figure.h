#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

struct CharacterSlot;
inline namespace Engine {
class Camera;
}

/// A character as the login's screens show it: a figure on the ground of its object, that breathes and wears
/// what it has. Log lines begin with `tag`.
SceneObject* MakePreviewFigure(SceneObject& parent, std::string name, std::uint8_t race,
                               std::uint16_t classId, std::string_view tag);
/// What cannot be shown is left out.
void DressPreviewFigure(SceneObject& figure, const CharacterSlot& character, std::string_view tag);
/// Armour and weapons alone, in the order of CharacterSlot::EquippedItemIds.
void DressPreviewFigure(SceneObject& figure, std::span<const std::uint32_t> equipment, std::string_view tag);

/// What its models take up in the world, with or without its weapons; nothing when none can be seen.
std::optional<Bounds> FigureBox(const SceneObject& figure, bool withWeapons);
/// Films what stands on that layer, on a transparent ground; the picture has to be set.
Camera& AddFigureCamera(SceneObject& stage, int layer, float fieldOfView);

}  // namespace ZoMobile
