/*
 * Provides the two small rooms, one gathered from pieces that already lie below the root, the
 * other built from a table of meshes and textures. Both look for their room by name first, so a
 * second call returns the same object. Each room is a child of the root, which lets the caller
 * show or hide it as a whole.
 */
#include "login/characters/select_room.h"

#include "content/content_resources.h"
#include "engine/draw/light.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "login/page/progressive_mesh.h"

namespace ZoMobile {

static void AddKeyLight(SceneObject& room, std::string name, Vec3 angles, Color color) {
    auto& light = SceneObject::Make(std::move(name), &room).Add<Light>();
    light.Owner().SetLocalRotation(FromEuler(angles));
    light.strength = 1.15f;
    light.color = color;
}

SceneObject& FindAurenthRoom(SceneObject& root) {
    if (SceneObject* room = root.Child("AurenthRoom")) return *room;
    // Its pieces come with the login scene.
    SceneObject& room = SceneObject::Make("AurenthRoom", &root);
    // SetParent changes the root's list of children, so the loop runs over a copy. Only direct
    // children are gathered, and only when the room is first made.
    const std::vector<SceneObject*> children(root.Children().begin(), root.Children().end());
    for (SceneObject* child : children)
        if (const std::string& name = child->Name();
            name.starts_with("aurenth_chairs_") || name == "PreviewKeyLight" || name == "PreviewRimLight")
            child->SetParent(&room);
    // A light that came with the pieces is kept; a second one would make the room too bright.
    if (!room.GetBelow<Light>(Among::All)) AddKeyLight(room, "PreviewKeyLight", {40, 20, 0}, Color(1));
    return room;
}

SceneObject& BuildDorvakRoom(SceneObject& root) {
    if (SceneObject* room = root.Child("DorvakRoom")) return *room;
    struct Piece {
        const char *mesh, *texture;
        float tiling;
    };
    constexpr Piece Pieces[] = {
        {"dorvak_chairs_bottom", "rock16l_512x512", 2}, {"dorvak_chairs_wall", "rock21l_512x512", 2},
        {"dorvak_chairs_top", "rock22l_512x512", 2},    {"dorvak_chairs_mainpost", "wall25m_512x512", 1},
        {"dorvak_chairs_chair0", "wall25m_512x512", 1}, {"dorvak_chairs_chair1", "wall25m_512x512", 1},
        {"dorvak_chairs_chair2", "wall25m_512x512", 1}, {"dorvak_chairs_flag", "flag_512x512", 1},
        {"dorvak_chairs_horns0", "fur_256x256", 1},     {"dorvak_chairs_horns1", "fur_256x256", 1},
        {"dorvak_chairs_horns2", "fur_256x256", 1},     {"dorvak_chairs_horn_front", "fur_256x256", 1},
        {"dorvak_chairs_skulls", "sil_512x512", 1},
    };
    SceneObject& room = SceneObject::Make("DorvakRoom", &root);
    // The key light below inherits this half turn: its yaw of 200 becomes 380, which is 20 seen
    // from the root, like the yaw of the other room's light.
    room.SetLocalRotation(FromEuler({0, 180, 0}));
    for (const Piece& piece : Pieces) {
        auto mesh = ZoQ5PMesh::LoadResource(std::string("ZoChrSelect/Meshes/") + piece.mesh);
        // A missing mesh costs only its own piece, since its object is not made until the mesh is
        // there.
        if (!mesh) continue;
        auto& renderer = SceneObject::Make(piece.mesh, &room).Add<MeshRenderer>();
        renderer.mesh = mesh;
        auto material = Material::Make("Lit");
        material->name = std::string(piece.mesh) + "_Mat";
        if (auto texture =
                ZoContentResources::Load<Texture>(std::string("ZoChrSelect/Textures/") + piece.texture)) {
            // With a tiling of 2 the coordinates run past the picture's edge, so it has to repeat.
            // Without a texture the piece still gets its plain lit material.
            texture->wrap = TextureWrap::Repeat;
            material->Set("_BaseMap", texture);
            material->SetTiling("_BaseMap", Vec2(piece.tiling));
        }
        renderer.SetMaterial(material);
    }
    AddKeyLight(room, "DorvakKeyLight", {40, 200, 0}, {1, 0.85f, 0.7f, 1});
    return room;
}

}  // namespace ZoMobile
