/*
 * Builds simple figures from capsules and spheres for actors that have no model. The parts are
 * children of the actor or of a figure object below it, so they move along with it, and parts of
 * one colour share one material.
 */
#include "world/entities/placeholders.h"

#include <map>

#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "session/nearby/npc_records.h"
#include "world/entities/npcs/remote_npcs.h"

namespace ZoMobile {

namespace {

/// One for each colour.
Ref<Material> Paint(std::uint32_t rgb) {
    // Lives as long as the program. Whoever changes a material from here changes it for everything
    // painted in that colour.
    static std::map<std::uint32_t, Ref<Material>> paints;
    auto& paint = paints[rgb];
    if (!paint) {
        paint = Material::Make("Lit");
        paint->Set("_BaseColor", Vec4(Rgb(rgb)));
    }
    return paint;
}

SceneObject& AddPart(SceneObject& figure, const char* name, const Ref<Mesh>& shape, Vec3 position, Vec3 scale,
                     const Ref<Material>& paint) {
    // As a child of the figure, the part has its position and scale relative to it.
    SceneObject& part = SceneObject::Make(name, &figure);
    part.SetLocalPosition(position);
    part.SetLocalScale(scale);
    auto& renderer = part.Add<MeshRenderer>();
    renderer.mesh = shape;
    renderer.SetMaterial(paint);
    return part;
}

}  // namespace

Ref<Material> NpcMaterial(std::uint8_t nation) {
    // Any nation but 1 and 2 gets the last colour; the body for players relies on that by passing
    // 0.
    return Paint(nation == 1 ? 0xCC3333 : nation == 2 ? 0x3366CC : 0xA69980);
}

SceneObject& AddPlaceholderBody(SceneObject& actor) {
    return AddPart(actor, "ModelUnavailable", Shapes::Capsule(), {0, 1, 0}, Vec3(1), NpcMaterial(0));
}

void AddPlaceholderFigure(SceneObject& actor, const NpcSpawnInfo& info) {
    SceneObject& figure =
        SceneObject::Make(IsMonster(info) ? "UnmappedMonsterStub" : "UnmappedNpcStub", &actor);
    const Ref<Material> paint = IsMonster(info) ? Paint(0x731F1F) : NpcMaterial(info.Nation);
    AddPart(figure, "Torso", Shapes::Capsule(), {0, 1.05f, 0}, {0.85f, 0.55f, 0.55f}, paint);
    AddPart(figure, "Head", Shapes::Sphere(), {0, 1.75f, 0}, Vec3(0.42f), paint);
    // Mirrors the limbs about the middle: legs at -0.22 and 0.22, arms at -0.55 and 0.55.
    for (const float side : {-1.0f, 1.0f}) {
        AddPart(figure, side < 0 ? "LegL" : "LegR", Shapes::Capsule(), {0.22f * side, 0.4f, 0},
                {0.28f, 0.35f, 0.28f}, paint);
        AddPart(figure, side < 0 ? "ArmL" : "ArmR", Shapes::Capsule(), {0.55f * side, 1.15f, 0},
                {0.22f, 0.35f, 0.22f}, paint);
    }
}

}  // namespace ZoMobile
