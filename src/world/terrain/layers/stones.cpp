/*
 * Makes patches of small stones from seeded dice and hands them to a ZoTerrainScatter, which draws
 * them on cells around the viewer. Create comes first and fills the material; Configure builds a
 * near and a far patch and has to run before Draw, which does nothing while the outer range is
 * zero. A patch is one mesh: each stone is a copy of a dented sphere around the origin, and all
 * its vertices carry its place, size and other numbers.
 */
#include "world/terrain/layers/stones.h"

#include <glm/gtc/constants.hpp>
#include <map>

namespace ZoMobile {

namespace {

constexpr int StoneCount = 28, ShapeCount = 6;

struct Stone {
    float x, z, size, angle, threshold, tint, sink;
    int variant;
};

// Takes nine rolls in a fixed order, so a roll added, dropped or moved here changes this stone and
// all that follow it.
Stone RollStone(PatchDice& roll, float cellSize) {
    const float kind = roll(), f = roll(), g = roll();
    Stone stone{};
    stone.x = roll() * cellSize;
    stone.z = roll() * cellSize;
    stone.angle = roll() * glm::two_pi<float>();
    stone.tint = roll();
    stone.variant = roll.Below(ShapeCount);
    stone.sink = 0.12f + 0.2f * roll();
    // Half are pebbles of 0.03 to 0.065, 36 in 100 reach up to 0.14 and the other 14 up to 0.25. A
    // kind of 0.7 with f at 0.4 gives 0.065 + 0.03 = 0.095.
    stone.size = kind < 0.5f ? 0.03f + 0.035f * f : kind < 0.86f ? 0.065f + 0.075f * f : 0.14f + 0.11f * f;
    stone.threshold = kind < 0.5f ? 0.06f + 0.59f * g : kind < 0.86f ? 0.12f + 0.68f * g : 0.3f + 0.62f * g;
    return stone;
}

MeshData Octahedron() {
    return {.vertices = {{0, 1, 0}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}},
            .indices = {0, 4, 3, 0, 3, 5, 0, 5, 2, 0, 2, 4, 1, 3, 4, 1, 5, 3, 1, 2, 5, 1, 4, 2}};
}

MeshData Icosahedron() {
    constexpr float p = 1.618034f;
    // clang-format off
    return {.vertices = {{-1, p, 0}, {1, p, 0}, {-1, -p, 0}, {1, -p, 0}, {0, -1, p}, {0, 1, p},
                         {0, -1, -p}, {0, 1, -p}, {p, 0, -1}, {p, 0, 1}, {-p, 0, -1}, {-p, 0, 1}},
            .indices = {0, 11, 5,  0, 5, 1,   0, 1, 7,    0, 7, 10,  0, 10, 11,
                        1, 5, 9,   5, 11, 4,  11, 10, 2,  10, 7, 6,  7, 1, 8,
                        3, 9, 4,   3, 4, 2,   3, 2, 6,    3, 6, 8,   3, 8, 9,
                        4, 9, 5,   2, 4, 11,  6, 2, 10,   8, 6, 7,   9, 8, 1}};
    // clang-format on
}

// Splits each face of the coarse solid into four, once: 18 vertices and 32 faces below detail 1,
// 42 and 80 from there on, however high detail is.
MeshData Sphere(int detail) {
    MeshData sphere = detail < 1 ? Octahedron() : Icosahedron();
    std::vector<Vec3>& at = sphere.vertices;
    for (Vec3& vertex : at) vertex = Normalized(vertex);
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
    auto middle = [&](std::uint32_t a, std::uint32_t b) {
        // The index is taken before the vertex is appended, so it is that of the new one. Ordering
        // the pair lets both faces at an edge find the same middle.
        const auto [known, fresh] = middles.try_emplace(std::minmax(a, b), std::uint32_t(at.size()));
        if (fresh) at.push_back(Normalized((at[a] + at[b]) / 2.0f));
        return known->second;
    };
    auto face = [&](std::uint32_t p, std::uint32_t q, std::uint32_t r) {
        // The sum of the corners points away from the centre; a face whose normal runs against it
        // has two corners swapped, so callers may name them in either direction.
        if (glm::dot(at[p] + at[q] + at[r], glm::cross(at[q] - at[p], at[r] - at[p])) < 0) std::swap(q, r);
        sphere.indices.insert(sphere.indices.end(), {p, q, r});
    };
    const std::vector<std::uint32_t> coarse = std::exchange(sphere.indices, {});
    for (std::size_t i = 0; i < coarse.size(); i += 3) {
        const std::uint32_t a = coarse[i], b = coarse[i + 1], c = coarse[i + 2];
        const std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
        face(a, ab, ca);
        face(b, bc, ab);
        face(c, ca, bc);
        face(ab, bc, ca);
    }
    return sphere;
}

/// A sphere with dents and a flat bottom.
MeshData Shape(PatchDice roll, MeshData sphere) {
    struct Wave {
        Vec3 direction;
        float phase, height;
    };
    std::array<Wave, 4> waves;
    for (int k = 0; k < 4; ++k) {
        // Braces fix the order of the three rolls; as arguments in parentheses they could run in
        // another order with another compiler.
        const Vec3 direction = Normalized(Vec3{roll(), roll(), roll()} - 0.5f);
        // Two broad waves and two finer ones, together at most 0.58, so swell stays between 0.42
        // and 1.58 and no vertex passes through the centre.
        waves[k] = {direction * (k < 2 ? 1.6f : 3.7f), roll() * 6.2832f, k < 2 ? 0.2f : 0.09f};
    }
    const float height = 0.55f + 0.25f * roll(), length = 0.8f + 0.5f * roll();
    for (Vec3& vertex : sphere.vertices) {
        float swell = 1;
        for (const Wave& wave : waves)
            swell += wave.height * std::sin(glm::dot(wave.direction, vertex) + wave.phase);
        // With height 0.7 and swell 1 the lowest vertex would lie at -0.7; max lifts it to -0.3,
        // like all others below that.
        vertex = {length * vertex.x * swell, std::max(height * vertex.y * swell, -0.3f), vertex.z * swell};
    }
    sphere.ComputeNormals();
    return sphere;
}

}  // namespace

std::unique_ptr<ZoTerrainStones> ZoTerrainStones::Create(const std::string& map, ZoTerrainScatter::Grid grid,
                                                         int layer, const Ref<Texture>& detail,
                                                         const Ref<Texture>& macro) {
    if (!detail) return nullptr;
    auto stones = std::make_unique<ZoTerrainStones>();
    stones->scatter_ =
        ZoTerrainScatter::Create(std::move(grid), layer, TerrainAssets::File(map + "_stones"),
                                 TerrainAssets::Look("ZoTerrainHD/ZoTerrainStones", "ZoMobile/TerrainStones"),
                                 "ZO Terrain Stones (runtime)", 20, 0.6f);
    if (!stones->scatter_) return nullptr;
    Material& material = stones->scatter_->Look();
    material.Set("_DetailMap", detail);
    if (macro) material.Set("_MacroMap", macro);
    material.Set("_Slice", float(RockSlice));
    return stones;
}

void ZoTerrainStones::Configure(bool high, bool shadows, const Ref<Texture>& layers) {
    // The tier starts at -1, so the first call builds; later ones rebuild only if high changes,
    // while the settings below are renewed each time.
    if (const int tier = high ? 2 : 1; tier != tier_) {
        tier_ = tier;
        const float size = scatter_->CellSize();
        scatter_->ClearLods();
        scatter_->SetLod(0, BuildPatch(high ? 28 : 14, high ? 1 : 0, size), high ? 26 : 18);
        // BuildPatch rolls the same set whatever the count, so these largest 12 or 6 stand exactly
        // where they stand in the near patch.
        scatter_->SetLod(1, BuildPatch(high ? 12 : 6, 0, size), high ? 60 : 38);
    }
    scatter_->Look().Set("_Layers", layers);
    scatter_->SetShadows(0, shadows && high);
    scatter_->Look().SetKeyword("_ZOHD_HIGH", shadows && high);
}

void ZoTerrainStones::Draw(Camera& camera, Vec3 origin) {
    static const Property stoneOrigin("_StoneOrigin");
    const float range = scatter_->OuterRange();
    if (range <= 0) return;
    // The last is one over a fifth of the range, which counts as at least 2: a range of 60 gives
    // 1/12.
    scatter_->Look().Set(stoneOrigin, Vec4(origin.x, origin.z, range, 1 / std::max(range * 0.2f, 2.0f)));
    scatter_->Draw(camera, origin);
}

Ref<Mesh> ZoTerrainStones::BuildPatch(int count, int detail, float cellSize) {
    PatchDice roll(90217);
    std::vector<Stone> stones;
    for (int i = 0; i < StoneCount; ++i) stones.push_back(RollStone(roll, cellSize));
    std::ranges::stable_sort(stones, std::greater(), &Stone::size);
    stones.resize(std::size_t(std::clamp(count, 0, StoneCount)));

    const MeshData sphere = Sphere(detail);
    std::vector<MeshData> shapes;
    for (std::uint32_t k = 0; k < ShapeCount; ++k) shapes.push_back(Shape(PatchDice(311 + 17 * k), sphere));

    MeshData mesh;
    for (const Stone& stone : stones) {
        const MeshData& shape = shapes[std::size_t(stone.variant)];
        // Has to come before the vertices go in, while their number is still the offset of this
        // stone.
        for (std::uint32_t index : shape.indices)
            mesh.indices.push_back(std::uint32_t(mesh.vertices.size()) + index);
        mesh.vertices.insert(mesh.vertices.end(), shape.vertices.begin(), shape.vertices.end());
        mesh.normals.insert(mesh.normals.end(), shape.normals.begin(), shape.normals.end());
        // Resizing fills only the new entries, so the stones before this one keep their numbers.
        mesh.second.resize(mesh.vertices.size(), {stone.x, stone.z, stone.size, stone.angle});
        mesh.third.resize(mesh.vertices.size(), {stone.threshold, stone.tint, stone.sink, 0});
    }
    return ZoTerrainScatter::Patch(std::move(mesh), "ZO Stone Patch " + std::to_string(stones.size()),
                                   cellSize);
}

}  // namespace ZoMobile
