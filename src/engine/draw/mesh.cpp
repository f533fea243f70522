/*
 * Checks mesh data, derives normals, boxes and coarser levels from it, and takes it into a Mesh.
 * Set and Rewritten pass loose data through Check and then Adopt, which renews everything that
 * depends on it. Packed data is checked by its own constructor and kept packed. Optimize works on
 * loose data and adds levels that index the same vertices.
 */
#include "engine/draw/mesh.h"

#include <meshoptimizer.h>

#include <algorithm>

#include "base/errors.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

void Check(const MeshData& data) {
    const std::size_t count = data.vertices.size();
    // A list may be missing, but if present it has one entry for each vertex.
    auto fits = [&](const auto& list) { return list.empty() || list.size() == count; };
    if (!fits(data.normals) || !fits(data.uvs) || !fits(data.tints) || !fits(data.second) ||
        !fits(data.third) || !fits(data.skin))
        throw DataError("a mesh whose lists differ in length");
    if (data.indices.size() % 3 != 0) throw DataError("a mesh whose last triangle is not whole");
    for (std::uint32_t index : data.indices)
        if (index >= count)
            throw DataError("triangle index " + std::to_string(index) + " in a mesh of " +
                            std::to_string(count) + " vertices");
    // Subtracting avoids a sum that wraps: a start of 10 and a count of 4294967290 would add up to
    // 4 in 32 bits.
    for (const SubMesh& part : data.parts)
        if (part.firstIndex > data.indices.size() || part.indexCount > data.indices.size() - part.firstIndex)
            throw DataError("a part of a mesh reaches beyond its triangles");
    // A bone without weight may have any number.
    for (const SkinWeights& skin : data.skin)
        for (int i = 0; i < 4; ++i)
            if (skin.weights[i] > 0 && skin.bones[i] >= data.bindPoses.size())
                throw DataError("a vertex hangs on bone " + std::to_string(skin.bones[i]) + " of " +
                                std::to_string(data.bindPoses.size()));
}

Bounds BoxAround(const std::vector<Vec3>& vertices) {
    if (vertices.empty()) return {};
    Vec3 low = vertices[0], high = low;
    for (const Vec3& vertex : vertices) {
        low = glm::min(low, vertex);
        high = glm::max(high, vertex);
    }
    // Centre and half the size: corners (0, 0, 0) and (2, 4, 6) give (1, 2, 3) for both.
    return {(low + high) * 0.5f, (high - low) * 0.5f};
}

}  // namespace

void MeshData::ComputeNormals() {
    normals.assign(vertices.size(), Vec3(0));
    // Leaves out an unfinished last triangle.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const std::uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        if (std::max({a, b, c}) >= vertices.size()) continue;  // refused when a mesh is made of it
        // As long as twice the triangle's area, so that large ones count more.
        const Vec3 normal = glm::cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
        for (std::uint32_t corner : {a, b, c}) normals[corner] += normal;
    }
    for (Vec3& normal : normals) {
        const float length = glm::length(normal);
        // A vertex without triangles, or whose faces cancel out, points up; dividing by its length
        // of 0 would give NaN.
        normal = length > 0 ? normal / length : Vec3(0, 1, 0);
    }
}

void MeshData::Optimize() {
    constexpr std::size_t Worthwhile = 3 * 48, MostLevels = 3;
    Check(*this);
    // Below 144 indices, or 48 triangles, the mesh stays as it is. The comparison is also false
    // for NaN, so such vertices end it here too.
    if (indices.size() < Worthwhile ||
        !std::ranges::all_of(vertices, [](Vec3 at) { return glm::length(at) < 1e9f; }))
        return;
    std::vector<SubMesh> finer = parts;
    if (finer.empty()) finer.push_back({0, static_cast<std::uint32_t>(indices.size())});
    for (const SubMesh& part : finer) {
        // Only whole triangles can be reordered. Parts before this one keep their new order, which
        // draws the same triangles.
        if (part.indexCount % 3 != 0) return;
        std::uint32_t* own = indices.data() + part.firstIndex;
        // Triangles move only within their part, so its range still holds.
        meshopt_optimizeVertexCache(own, own, part.indexCount, vertices.size());
    }

    // A level sheet, such as water, has its vertices for their colours, whose loss no error would show.
    if (!tints.empty() && BoxAround(vertices).extents.y == 0) return;

    // What stands still may have its light in its vertices. A flat face loses that at no error, so it has to
    // be far away.
    if (skin.empty()) wholeBelow = 0.15f;

    const std::vector<SubMesh> whole = finer;
    // The simplifier gives errors as a share of the mesh's size; this factor turns them into its
    // units.
    const float size = meshopt_simplifyScale(&vertices[0].x, vertices.size(), sizeof(Vec3));
    std::size_t before = indices.size();
    std::vector<std::uint32_t> coarse;
    // Each level costs draw calls of its own, so it must save much.
    for (std::size_t share = 3; levels.size() < MostLevels && before >= Worthwhile && share <= 27;
         share *= 3) {
        // Each level starts from the full mesh, so errors do not pile up. A part of 9000 indices
        // aims at 3000, 1000 and 333, but locked borders or the error limit may leave more.
        const std::size_t start = levelIndices.size();
        MeshLevel level;
        for (const SubMesh& part : whole) {
            // The simplifier needs room for as many indices as it is given; the list is cut to the
            // result afterwards.
            coarse.resize(part.indexCount);
            float error = 0;
            // Borders stay, so that no gap opens towards the next piece.
            coarse.resize(meshopt_simplify(coarse.data(), indices.data() + part.firstIndex, part.indexCount,
                                           &vertices[0].x, vertices.size(), sizeof(Vec3),
                                           part.indexCount / share, 0.1f, meshopt_SimplifyLockBorder,
                                           &error));
            meshopt_optimizeVertexCache(coarse.data(), coarse.data(), coarse.size(), vertices.size());
            // The worst part speaks for the level.
            level.error = std::max(level.error, error * size);
            // Level indices count on from the end of `indices`, as if both were one list, so after
            // 9000 the first part starts at 9000. This has to come before the insertion below,
            // which moves the end.
            level.parts.push_back({static_cast<std::uint32_t>(indices.size() + levelIndices.size()),
                                   static_cast<std::uint32_t>(coarse.size())});
            levelIndices.insert(levelIndices.end(), coarse.begin(), coarse.end());
        }
        const std::size_t count = levelIndices.size() - start;
        // After 9000 indices, a level with more than 6000 is taken back, and no coarser one is
        // tried.
        if (count > before * 2 / 3) return levelIndices.resize(start);
        before = count;
        levels.push_back(std::move(level));
    }
}

Mesh::Mesh(MeshData data) { Set(std::move(data)); }

Mesh::Mesh(PackedMeshData packed) : parts_(packed.parts), box_(packed.box), version_(1) {
    // The stride is tested first, as a remainder by 0 is undefined.
    if (packed.stride == 0 || packed.vertices.size() % packed.stride != 0)
        throw DataError("a mesh whose last vertex is not whole");
    const std::size_t width = packed.shortIndices ? 2 : 4, indices = packed.indices.size() / width;
    const std::size_t count = packed.vertices.size() / packed.stride;
    for (std::size_t i = 0; i < indices; ++i) {
        // Starts at 0 because a short index fills only two of the four bytes; the value comes out
        // right where the low byte is first in memory. Copying also copes with unaligned bytes.
        std::uint32_t index = 0;
        std::memcpy(&index, &packed.indices[i * width], width);
        if (index >= count) throw DataError("a triangle index beyond the vertices of a mesh");
    }
    for (const SubMesh& part : parts_)
        if (part.firstIndex > indices || part.indexCount > indices - part.firstIndex)
            throw DataError("a part of a mesh reaches beyond its triangles");
    packed_ = std::make_unique<PackedMeshData>(std::move(packed));
}

void Mesh::Set(MeshData data) {
    // Before anything is replaced, so a refusal leaves the mesh as it was.
    Check(data);
    data_ = std::move(data);
    Adopt();
}

void Mesh::Rewritten() {
    try {
        Check(data_);
    } catch (const DataError&) {
        // The data was changed in place, so there is nothing to go back to. An empty mesh is
        // adopted before the error goes on, so that box and parts do not describe refused data.
        data_ = {};
        Adopt();
        throw;
    }
    Adopt();
}

void Mesh::Adopt() {
    // Makes Gpu::Bind see a new version.
    ++version_;
    packed_ = nullptr;
    box_ = BoxAround(data_.vertices);
    // Hashes the raw bytes, so meshes with identical bind poses get the same key and can share a
    // SkinPalette.
    bindPosesKey_ = std::hash<std::string_view>()(
        {reinterpret_cast<const char*>(data_.bindPoses.data()), data_.bindPoses.size() * sizeof(Mat4)});
    // Without parts, one covers all triangles, so parts_ has at least one entry.
    if (data_.parts.empty())
        parts_.assign(1, {0, static_cast<std::uint32_t>(data_.indices.size())});
    else
        parts_ = data_.parts;
}

}  // namespace Engine
}  // namespace ZoMobile
