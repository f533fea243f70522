/*
 * Builds a character's figure below a given object, dresses it from a character slot or a bare
 * equipment list, measures it, and sets up a camera for it. Both ways of dressing fill a
 * FigureLook and end in DressFigure. Making comes first and may give null, while the other
 * functions take a reference and so need a figure that exists.
 */
#include "login/characters/preview_figure.h"

#include "base/log.h"
#include "character/character_prefabs.h"
#include "character/worn/figure_look.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "session/entry/entry.h"

namespace ZoMobile {

SceneObject* MakePreviewFigure(SceneObject& parent, std::string name, std::uint8_t race,
                               std::uint16_t classId, std::string_view tag) {
    SceneObject& figure = SceneObject::Make(std::move(name), &parent);
    std::string error;
    if (ZoCleanCharacterPrefabs::TryInstantiate(&figure, race, classId, error)) return &figure;
    Log::Error("{}: {}", tag, error);
    // The object was made before the model was tried, so a failure has to remove it, or the parent
    // would keep an empty child.
    figure.Destroy();
    return nullptr;
}

void DressPreviewFigure(SceneObject& figure, const CharacterSlot& character, std::string_view tag) {
    FigureLook look{
        .race = character.Race, .classId = character.Class, .equipment = character.EquippedItemIds};
    DressFigure(figure, look.Adorn(character), tag);
}

void DressPreviewFigure(SceneObject& figure, std::span<const std::uint32_t> equipment, std::string_view tag) {
    FigureLook look;
    // The smaller size wins: a short list leaves the remaining places at their defaults, and a
    // long one is cut off.
    std::copy_n(equipment.begin(), std::min(equipment.size(), look.equipment.size()), look.equipment.begin());
    DressFigure(figure, look, tag);
}

static bool IsWeapon(const SceneObject* object, const SceneObject& figure) {
    // Climbs from the renderer's object towards the figure, because a weapon's models may lie
    // several levels below the named object. The figure's own name is not tested.
    for (; object && object != &figure; object = object->Parent())
        if (object->Name().starts_with("CleanWeapon_")) return true;
    return false;
}

std::optional<Bounds> FigureBox(const SceneObject& figure, bool withWeapons) {
    std::optional<Bounds> box;
    for (const Renderer* renderer : figure.AllBelow<Renderer>()) {
        // Glows and sparks reach far, and have no box before they are drawn.
        if (!kinds::IsA<MeshRenderer>(*renderer) && !kinds::IsA<SkinnedRenderer>(*renderer)) continue;
        if (renderer->Hidden() || (!withWeapons && IsWeapon(&renderer->Owner(), figure))) continue;
        // The first box is taken as it is; growing a default one could pull in a point where no
        // model stands.
        if (box)
            box->Include(renderer->Box());
        else
            box = renderer->Box();
    }
    return box;
}

Camera& AddFigureCamera(SceneObject& stage, int layer, float fieldOfView) {
    auto& camera = SceneObject::Make("Camera", &stage).Add<Camera>();
    camera.fieldOfView = fieldOfView;
    camera.nearest = 0.05f;
    camera.farthest = 30;
    // Layers are a bit mask: layer 3 becomes 1 << 3 = 8, so the number has to lie between 0 and
    // 31.
    camera.layers = 1u << layer;
    camera.order = -50;  // before what shows its picture
    camera.clear = ClearTo::Color;
    camera.background = Color(0);
    return camera;
}

}  // namespace ZoMobile
