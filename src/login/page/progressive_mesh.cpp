#include "login/page/progressive_mesh.h"

#include <glm/geometric.hpp>

#include "content/content_resources.h"

namespace ZoMobile {

static MeshData ReadMesh(ByteSpan data) {
    constexpr std::uint32_t LongestName = 512;
    constexpr std::int32_t MostVertices = 200000, MostIndices = 600000;
    constexpr std::size_t VertexSize = 32;

    ByteReader in(data);
    const std::uint32_t name = in.U32();
    if (name > LongestName) throw DataError("name too long");
    in.Skip(name + 8);
    const std::int32_t vertices = in.I32(), indices = in.I32();
    in.Skip(8);
    if (vertices < 1 || vertices > MostVertices || indices < 1 || indices > MostIndices || indices % 3 != 0)
        throw DataError("bad counts");
    in.Count(std::uint64_t(vertices), VertexSize);

    MeshData mesh;
    mesh.vertices.reserve(std::size_t(vertices));
    mesh.normals.reserve(std::size_t(vertices));
    mesh.uvs.reserve(std::size_t(vertices));
    auto vector = [&in] {
        const float x = in.F32(), y = in.F32();
        return Vec3(x, y, in.F32());
    };
    for (std::int32_t i = 0; i < vertices; ++i) {
        mesh.vertices.push_back(vector());
        const Vec3 normal = vector();
        mesh.normals.push_back(glm::dot(normal, normal) > 1e-6f ? glm::normalize(normal) : Vec3(0, 1, 0));
        const float u = in.F32();
        mesh.uvs.emplace_back(u, in.F32());
    }
    in.Count(std::uint64_t(indices), sizeof(std::uint16_t));
    mesh.indices.reserve(std::size_t(indices));
    for (std::int32_t i = 0; i < indices; ++i) mesh.indices.push_back(in.U16());
    return mesh;
}

Ref<Mesh> ZoQ5PMesh::Load(ByteSpan data, std::string name) {
    try {
        auto mesh = Mesh::Make(ReadMesh(data));  // refuses corners beyond the vertices
        mesh->name = std::move(name);
        return mesh;
    } catch (const std::runtime_error&) {
        return nullptr;
    }
}

Ref<Mesh> ZoQ5PMesh::LoadResource(const std::string& path) {
    auto data = ZoContentResources::Load<DataAsset>(path);
    return data ? Load(data->Data(), path.substr(path.rfind('/') + 1)) : nullptr;
}

}  // namespace ZoMobile
