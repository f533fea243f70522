/*
 * Hangs a separate axe mesh on one joint of a figure. Plug::Read takes the joint and placement
 * from a binary record, TurnOver converts the mesh to the engine's axes, and AttachLoginAxe joins
 * the two and borrows the look of the body. Without the record, the mesh or the joint, the figure
 * stays as it was.
 */
#include "login/page/login_axe.h"

#include <glm/geometric.hpp>

#include "content/content_resources.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "login/page/progressive_mesh.h"

namespace ZoMobile {

namespace {

/// How something hangs on a joint of a classic model; the file's z points the other way.
struct Plug {
    std::int32_t joint = 0;
    Vec3 offset{0}, up{0}, forward{0}, scale{1};

    static Plug Read(ByteSpan data) {
        ByteReader in(data);
        // The reads and skips follow the record's byte order, so leaving one out or moving it
        // shifts every value after it.
        in.Skip(in.U32());  // a name
        in.Skip(4);
        auto vector = [&in](bool mirrored = true) {
            // Read in separate declarators because these run from left to right; as arguments of
            // Vec3(...) their order would not be fixed.
            const float x = in.F32(), y = in.F32(), z = in.F32();
            return Vec3(x, y, mirrored ? -z : z);
        };
        Plug plug;
        plug.joint = in.I32();
        plug.offset = vector();
        in.Skip(16);
        plug.up = vector();
        in.Skip(4);
        // Mirrored and then negated, so x and y change sign while z keeps the file's: (1, 2, 3)
        // becomes (-1, -2, 3).
        plug.forward = -vector();
        in.Skip(20);
        // A scale has no direction, so its z is not mirrored.
        plug.scale = vector(false);
        return plug;
    }
};

void TurnOver(MeshData& mesh) {
    for (Vec3& vertex : mesh.vertices) vertex.z = -vertex.z;
    for (Vec3& normal : mesh.normals) normal.z = -normal.z;
    for (Vec2& uv : mesh.uvs) uv.y = 1 - uv.y;
    // Mirroring one axis reverses the winding of the triangles. Swapping two corners, 0 1 2 to 0 2
    // 1, turns their front sides outwards again.
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3)
        std::swap(mesh.indices[i + 1], mesh.indices[i + 2]);
}

}  // namespace

void AttachLoginAxe(SceneObject& figure) {
    auto record = ZoContentResources::Load<DataAsset>("UI/ZO/intro1098_axe_plug");
    auto mesh = ZoQ5PMesh::LoadResource("UI/ZO/intro1098_axe_mesh");
    if (!record || !mesh) return;
    const Plug plug = Plug::Read(record->Data());
    SceneObject* joint = figure.FindBelow("joint_" + std::to_string(plug.joint));
    if (!joint) return;
    mesh->Rewrite(TurnOver);

    SceneObject& axe = SceneObject::Make("Axe", joint);
    // An object's own scale does not affect its position, so the offset is scaled by hand: 3 at
    // scale 2 becomes 6.
    axe.SetLocalPosition(plug.offset * plug.scale);
    constexpr float Least = 1e-6f;
    // These are squared lengths, so vectors up to about 0.001 long count as zero. They give no
    // direction to look in, and the axe then keeps the joint's rotation.
    if (glm::dot(plug.up, plug.up) > Least && glm::dot(plug.forward, plug.forward) > Least)
        axe.SetLocalRotation(LookRotation(plug.forward, plug.up));
    axe.SetLocalScale(plug.scale);
    auto& renderer = axe.Add<MeshRenderer>();
    renderer.mesh = mesh;
    auto* body = figure.GetBelow<SkinnedRenderer>(Among::All);
    if (!body || body->Materials().empty() || !body->Materials()[0]) return;
    // A copy, because the name and texture set below would otherwise change the body too. Without
    // an axe texture the body's stays on it.
    auto material = body->Materials()[0]->Copy();
    material->name = "IntroAxe";
    if (auto texture = ZoContentResources::Load<Texture>("UI/ZO/intro1098_axe_tex"))
        material->Set("_BaseMap", texture);
    renderer.SetMaterial(material);
}

}  // namespace ZoMobile
