/*
 * Builds the counters of stalls from one JSON file of named parts. Load fetches the text, Read
 * turns each usable part into a mesh with a material, and Create looks a kind up in that table and
 * makes an object in the owner's world. Place sets it before the owner, and has to be called again
 * when the owner moves.
 */
#include "windows/merchants/stalls/stall_counters.h"

#include <algorithm>

#include "base/json.h"
#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/texture.h"
#include "engine/scene/world.h"

namespace ZoMobile {

namespace {

const std::string Folder = "UI/FarholtZO/Merchant/Counter/";

std::optional<MeshData> ReadMesh(const JsonValue& part) {
    constexpr std::size_t Stride = 5;
    if (!part["v"].IsArray() || !part["i"].IsArray() || part["v"].Items().size() < 3 * Stride)
        return std::nullopt;
    const auto& numbers = part["v"].Items();
    MeshData mesh;
    // Five numbers make a vertex: three of position, two of texture. An unfinished one at the end
    // is dropped, so 17 numbers give 3 vertices.
    for (std::size_t at = 0; at + Stride <= numbers.size(); at += Stride) {
        auto number = [&](std::size_t i) { return float(numbers[at + i].AsNumber()); };
        mesh.vertices.emplace_back(number(0), number(1), number(2));
        mesh.uvs.emplace_back(number(3), 1 - number(4));
    }
    for (const JsonValue& index : part["i"].Items()) {
        // One index outside the vertices refuses the whole part.
        if (!index.IsInteger() || index.AsInteger() < 0 || index.AsInteger() >= std::ssize(mesh.vertices))
            return std::nullopt;
        mesh.indices.push_back(std::uint32_t(index.AsInteger()));
    }
    // Only whole triangles stay: 8 indices are cut to 6. The normals come last, as they need the
    // final lists.
    mesh.indices.resize(mesh.indices.size() / 3 * 3);
    mesh.ComputeNormals();
    return mesh;
}

ZoMerchantCounters::Models Load() {
    if (const auto file = ZoContentResources::Load<DataAsset>(Folder + "merchant_counter"))
        return ZoMerchantCounters::Read(file->Text());
    Log::Warn("ZOMOBILE_MERCHANT_COUNTER: model yok");
    return {};
}

}  // namespace

ZoMerchantCounters::Models ZoMerchantCounters::Read(std::string_view json) {
    const JsonValue file = ParseJson(json);
    Models models;
    if (!file["parts"].IsArray()) return models;
    for (const JsonValue& part : file["parts"].Items()) {
        auto mesh = ReadMesh(part);
        if (!mesh || !part["name"].IsText()) continue;
        const std::string name = part["name"].AsString(),
                          texture = part["tex"].IsText() ? part["tex"].AsString() : "";
        // Of two parts with the same name the later one replaces the earlier.
        Model& model = models[name] = {Mesh::Make(std::move(*mesh)), Material::Make("Lit")};
        model.mesh->name = "ZoMerchantCounter_" + name;
        model.material->name = "ZoMerchantCounter_" + texture;
        // Without its picture a part is still kept, with no base map set.
        if (auto picture = ZoContentResources::Load<Texture>(Folder + texture))
            model.material->Set("_BaseMap", picture);
        model.material->Set("_Cull", 0.0f);
        model.material->Set("_Smoothness", 0.1f);
    }
    return models;
}

SceneObject* ZoMerchantCounters::Create(std::string_view kind, const SceneObject& owner) {
    static LazyTable<Models> models{Load};
    const auto model = models->find(kind);
    if (model == models->end()) return nullptr;
    World::Scope scope(owner.InWorld());
    SceneObject& counter = SceneObject::Make(model->second.mesh->name);
    auto& renderer = counter.Add<MeshRenderer>();
    renderer.mesh = model->second.mesh;
    renderer.SetMaterial(model->second.material);
    Place(counter, owner);
    return &counter;
}

void ZoMerchantCounters::Place(SceneObject& counter, const SceneObject& owner) {
    constexpr float Ahead = 1.1f;
    Vec3 heading = owner.Forward() * Vec3(1, 0, 1);
    // An owner facing straight up or down has almost no level direction to normalize, so +Z is
    // taken. Otherwise a forward of (0.6, 0.8, 0) becomes (1, 0, 0), and the counter stands 1.1
    // along x at the owner's height.
    heading = glm::dot(heading, heading) < 0.0001f ? Vec3(0, 0, 1) : Normalized(heading);
    counter.SetPosition(owner.Position() + heading * Ahead);
    counter.SetRotation(LookRotation(heading));
}

}  // namespace ZoMobile
