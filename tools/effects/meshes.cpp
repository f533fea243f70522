/*
 * Builds small textured ribbon meshes and can turn one into the bytes of a file. AddRibbon makes
 * the vertices, uvs and indices; EffectMesh and BladeShell call it once or twice on the same data
 * and then compute normals over the whole. EffectMeshFile takes such a finished mesh and writes
 * header, vertices and indices in that order.
 */
#include "tools/effects/meshes.h"

#include <cmath>
#include <functional>
#include <numbers>

namespace ZoMobile::Tools {

/// `edge` gives both sides of each row from its share of the way; the picture's height runs along it, or
/// across.
static void AddRibbon(MeshData& data, int rows, bool across,
                      const std::function<Vec3(float share, float side)>& edge) {
    // Needs at least two rows, as the share divides by rows - 1.
    for (int row = 0; row < rows; ++row) {
        const float share = float(row) / float(rows - 1);
        // Counted before this row's two vertices go in, so at - 2 and at - 1 are the row before. A
        // second ribbon starts from the size reached, and its first row adds no triangles, so it
        // stays apart from the first.
        const auto at = std::uint32_t(data.vertices.size());
        for (float side : {0.0f, 1.0f}) {
            data.vertices.push_back(edge(share, side));
            data.uvs.push_back(across ? Vec2(share, side) : Vec2(side, share));
        }
        if (row > 0) data.indices.insert(data.indices.end(), {at - 2, at, at + 1, at - 2, at + 1, at - 1});
    }
}

MeshData EffectMesh(const std::string& name) {
    MeshData data;
    if (name == "tube") {
        // 25 rows make 24 sides: the last row lies on the first, but with u at 1 instead of 0.
        AddRibbon(data, 25, true, [](float share, float top) {
            const float angle = share * 2 * std::numbers::pi_v<float>, radius = 0.5f + 0.06f * top;
            return Vec3(std::cos(angle) * radius, top, std::sin(angle) * radius);
        });
    } else if (name == "dart") {
        AddRibbon(data, 2, false, [](float share, float side) { return Vec3(side - 0.5f, 0, share - 0.5f); });
        AddRibbon(data, 2, false, [](float share, float side) { return Vec3(0, side - 0.5f, share - 0.5f); });
    } else {
        throw DataError("there is no kind of part called " + name);
    }
    data.ComputeNormals();
    return data;
}

Bytes EffectMeshFile(const std::string& name) {
    const MeshData data = EffectMesh(name);
    ByteWriter out;
    out.Put(std::int32_t(4 + name.size())).Append(AsBytes(name)).Append(Bytes(12));
    out.Put(std::int32_t(data.vertices.size())).Put(std::int32_t(data.indices.size())).Append(Bytes(8));
    for (std::size_t i = 0; i < data.vertices.size(); ++i) {
        for (Vec3 vector : {data.vertices[i], data.normals[i]}) out.Put(vector.x).Put(vector.y).Put(vector.z);
        out.Put(data.uvs[i].x).Put(1 - data.uvs[i].y);
    }
    for (std::uint32_t index : data.indices) out.Put(std::uint16_t(index));
    return out.Release();
}

MeshData BladeShell(float from, float to, float width, float bend) {
    // Squaring -1 to 1 puts both ends at x = bend and the middle at 0; a quarter of the way up it
    // is bend / 4.
    auto middle = [=](float share) {
        return Vec3(bend * std::pow(share * 2 - 1, 2.0f), from + (to - from) * share, 0);
    };
    MeshData data;
    AddRibbon(data, 8, false,
              [&](float share, float side) { return middle(share) + Vec3((side - 0.5f) * width, 0, 0); });
    AddRibbon(data, 7, false,
              [&](float share, float side) { return middle(share) + Vec3(0, 0, (side - 0.5f) * width); });
    data.ComputeNormals();
    return data;
}

}  // namespace ZoMobile::Tools
