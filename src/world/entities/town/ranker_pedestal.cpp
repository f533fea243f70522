/*
 * Turns a JSON description of a throne into objects below a given root and tells how high its seat
 * is. The text is read and all meshes are made first, and only then is the root changed, so broken
 * data leaves nothing half built. Each part becomes a child with a renderer and a collider, and
 * parts with the same texture share a material. The turn and scale of the whole shape are set on
 * the root at the end.
 */
#include "world/entities/town/ranker_pedestal.h"

#include <map>

#include "base/record.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "engine/physics/collision_mesh.h"
#include "quality/layers.h"

namespace ZoMobile {

namespace {

const std::string Folder = "HavelmereStatues/";

// The lists are flat: three numbers to a vertex or normal, two to a texture coordinate. Triangles
// hold indices of vertices.
struct Part {
    std::array<float, 3> pivot{};
    std::vector<float> vertices, normals, uv;
    std::vector<std::uint32_t> triangles;
    std::string texture;

    // The names given here are the keys in the file; a renamed key would no longer match its
    // member.
    template <class Visitor>
    void Fields(Visitor& field) {
        field("pivot", pivot);
        field("vertices", vertices);
        field("normals", normals);
        field("uv", uv);
        field("triangles", triangles);
        field("texture", texture);
    }
};

struct Shape {
    std::string name;
    float seatHeight = 0;
    std::array<float, 4> rotation{0, 0, 0, 1};
    std::array<float, 3> scale{1, 1, 1};
    std::vector<Part> parts;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("name", name);
        field("seatHeight", seatHeight);
        field("rotation", rotation);
        field("scale", scale);
        field("parts", parts);
    }
};

Vec3 Three(const float* numbers) { return {numbers[0], numbers[1], numbers[2]}; }

/// Throws DataError when its lists do not fit together.
Ref<Mesh> MeshOf(const Part& part) {
    // Numbers left over after the last full three are ignored: 10 numbers make 3 vertices.
    const std::size_t count = part.vertices.size() / 3;
    // Checked before the loop, which would otherwise read past the end. Eight vertices need at
    // least 24 normal numbers and 16 texture numbers; longer lists are accepted.
    if (part.normals.size() < count * 3 || part.uv.size() < count * 2) throw DataError("a list is too short");
    MeshData data{.indices = part.triangles};
    for (std::size_t i = 0; i < count; ++i) {
        data.vertices.push_back(Three(&part.vertices[i * 3]));
        data.normals.push_back(Three(&part.normals[i * 3]));
        data.uvs.emplace_back(part.uv[i * 2], part.uv[i * 2 + 1]);
    }
    return Mesh::Make(std::move(data));
}

Ref<Material> MaterialOf(const std::string& texture) {
    const auto picture = ZoContentResources::Load<Texture>(Folder + texture);
    // A picture that was not found does not stop the throne; its material is made all the same.
    if (picture) picture->wrap = TextureWrap::Repeat, picture->mipmaps = true;
    const auto material = Material::Make("Lit");
    material->name = texture;
    material->Set("_BaseMap", picture);
    // Clipping needs the value, the keyword and the draw order together: texels with an alpha
    // below one half are left out.
    material->Set("_AlphaClip", 1.0f);
    material->Set("_Cutoff", 0.5f);
    material->Set("_Smoothness", 0.25f);
    material->SetKeyword("_ALPHATEST_ON", true);
    material->SetOrder(CutOutOrder);
    return material;
}

}  // namespace

std::optional<float> ZoRankerPedestal::TryBuild(SceneObject& root, std::uint8_t nation, std::uint8_t rank) {
    // Nation 1 with rank 2 loads havelranker_dorvak_a2; any other nation takes the aurenth shapes.
    const auto file = ZoContentResources::Load<DataAsset>(
        fmt::format("{}havelranker_{}_a{}", Folder, nation == 1 ? "dorvak" : "aurenth", rank));
    if (!file) return {};
    Shape shape;
    std::vector<Ref<Mesh>> meshes;
    try {
        shape = ReadJson<Shape>(file->Text());
        for (const Part& part : shape.parts) meshes.push_back(MeshOf(part));
    } catch (const DataError&) {
        return {};
    }

    // Marks the root as built here, so that FindThrone does not take it for a throne of the map.
    root.Add<ZoRankerPedestal>();
    std::map<std::string, Ref<Material>> materials;
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        const Part& part = shape.parts[i];
        // A reference into the map: the first part with a texture fills it, later ones find it
        // filled.
        Ref<Material>& material = materials[part.texture];
        if (!material) material = MaterialOf(part.texture);
        meshes[i]->name = shape.name;
        SceneObject& object = SceneObject::Make("RankerPedestalPart", &root);
        object.SetLayer(MapObjectLayer);
        object.SetLocalPosition(Three(part.pivot.data()));
        auto& renderer = object.Add<MeshRenderer>();
        renderer.mesh = meshes[i];
        renderer.SetMaterial(material);
        object.Add<MeshCollider>().SetMesh(CollisionMesh::Make(meshes[i]->Data().vertices, part.triangles));
    }
    // The file gives x, y, z, w, while the quaternion is made with w first.
    const auto& [x, y, z, w] = shape.rotation;
    root.SetRotation(glm::normalize(Quat(w, x, y, z)));
    root.SetLocalScale(Three(shape.scale.data()));
    return shape.seatHeight;
}

}  // namespace ZoMobile
