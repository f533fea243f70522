/*
 * Makes a triangle skin from a body, a function that is negative inside, and thins such a skin.
 * SkinOf samples the body on a grid, sets a point in each cell where the sign changes and joins
 * the points of neighbouring cells. Simplified sorts triangles into boxes, has Thinned pass each
 * patch to meshoptimizer, and repeats this with shifted boxes. Thinning picks from the points it
 * is given, so places and normals are copied unchanged at the end.
 */
#include "tools/figures/surface.h"

#include <meshoptimizer.h>

#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>
#include <unordered_map>

namespace ZoMobile::Tools {

// Each cell of a grid that the skin passes through gets one point on the skin, and each edge that it crosses
// one quad between the points of the four cells around it.
Surface SkinOf(const Body& body, Vec3 low, Vec3 high, float cell) {
    // Grid points along each axis, one more than cells: 1 m in cells of 0.25 m gives 5.
    const glm::ivec3 size = glm::ivec3(glm::ceil((high - low) / cell)) + 1;
    // How far apart neighbours along x, y and z lie in the flat arrays; x runs fastest.
    const glm::ivec3 step(1, size.x, size.x * size.y);
    auto number = [&](glm::ivec3 at) { return at.x * step.x + at.y * step.y + at.z * step.z; };
    auto placeOf = [&](glm::ivec3 at) { return low + Vec3(at) * cell; };
    std::vector<float> far(std::size_t(size.x * size.y * size.z));
    glm::ivec3 at;
    // Blocks of cells that lie well inside or outside need no closer look.
    constexpr int block = 4;
    // The middle is at most 1.5 cells per axis, or 2.6 cells in all, from a sample of its block,
    // and reach is 5.6 cells. If the body's value changes no faster than the distance, a skipped
    // block stays 3 cells clear of the skin, and its rough values never meet a change of sign.
    const float reach = cell * block * 1.4f;
    for (glm::ivec3 from(0); from.z < size.z; from.z += block)
        for (from.y = 0; from.y < size.y; from.y += block)
            for (from.x = 0; from.x < size.x; from.x += block) {
                const glm::ivec3 until = glm::min(from + block, size);
                const float middle = body(placeOf(from) + cell * 0.5f * (block - 1));
                for (at.z = from.z; at.z < until.z; ++at.z)
                    for (at.y = from.y; at.y < until.y; ++at.y)
                        for (at.x = from.x; at.x < until.x; ++at.x)
                            far[std::size_t(number(at))] =
                                std::abs(middle) > reach ? middle : body(placeOf(at));
            }

    Surface skin;
    // The skin point of each cell, stored under the number of its lowest corner; -1 where the skin
    // does not pass.
    std::vector<int> points(far.size(), -1);
    for (at.z = 0; at.z + 1 < size.z; ++at.z)
        for (at.y = 0; at.y + 1 < size.y; ++at.y)
            for (at.x = 0; at.x + 1 < size.x; ++at.x) {
                const int first = number(at);
                Vec3 sum(0);
                int crossings = 0;
                for (int corner = 0; corner < 8; ++corner)
                    for (int axis = 0; axis < 3; ++axis) {
                        // Takes each of the 12 edges once, from its lower end. Corner 5, at x = 1
                        // and z = 1, starts just the edge along y.
                        if (corner >> axis & 1) continue;
                        const glm::ivec3 from(corner & 1, corner >> 1 & 1, corner >> 2 & 1);
                        const int a = first + from.x * step.x + from.y * step.y + from.z * step.z;
                        const float fa = far[std::size_t(a)], fb = far[std::size_t(a + step[axis])];
                        // Zero counts as outside. Past this line the signs differ, so fa - fb
                        // cannot be zero.
                        if ((fa < 0) == (fb < 0)) continue;
                        Vec3 crossing(from);
                        // Linear between the ends: the values -1 and 3 cross at a quarter of the
                        // edge.
                        crossing[axis] += fa / (fa - fb);
                        sum += crossing;
                        ++crossings;
                    }
                if (!crossings) continue;
                Vec3 place = placeOf(at) + sum / float(crossings) * cell;
                // The mean of the crossings is only near the skin, so two steps by the body's own
                // value pull the point closer. If they lead more than a cell away, the mean is
                // used after all.
                const Vec3 start = place;
                for (int i = 0; i < 2; ++i) place -= Outwards(body, place) * body(place);
                if (glm::distance(place, start) > cell) place = start;
                points[std::size_t(first)] = int(skin.places.size());
                skin.places.push_back(place);
                skin.normals.push_back(Outwards(body, place, cell * 0.25f));
            }

    for (int axis = 0; axis < 3; ++axis) {
        const int u = (axis + 1) % 3, v = (axis + 2) % 3;
        for (at.z = 0; at.z + 1 < size.z; ++at.z)
            for (at.y = 0; at.y + 1 < size.y; ++at.y)
                for (at.x = 0; at.x + 1 < size.x; ++at.x) {
                    // An edge on a low side of the box lacks some of its four cells, and the
                    // numbers below would point to wrong ones. The loops stop short of the high
                    // sides as well, so the skin stays open where the box cuts it.
                    if (at[u] == 0 || at[v] == 0) continue;
                    const int a = number(at);
                    const bool inside = far[std::size_t(a)] < 0;
                    if (inside == (far[std::size_t(a + step[axis])] < 0)) continue;
                    // The four cells around the edge, in a ring. All of them contain the crossing,
                    // so none of their points is -1. The ring's cross product points along the
                    // axis, which is outwards if the edge starts inside; otherwise the swap
                    // reverses it.
                    std::array<int, 4> quad = {a - step[u] - step[v], a - step[v], a, a - step[u]};
                    for (int& corner : quad) corner = points[std::size_t(corner)];
                    if (!inside) std::swap(quad[1], quad[3]);
                    // Cut along the shorter way across.
                    auto length = [&](int i, int j) {
                        return glm::distance(skin.places[std::size_t(quad[std::size_t(i)])],
                                             skin.places[std::size_t(quad[std::size_t(j)])]);
                    };
                    // With turn 1 the ring starts a corner later, giving the triangles 1 2 3 and 1
                    // 3 0.
                    const int turn = length(0, 2) <= length(1, 3) ? 0 : 1;
                    auto corner = [&](int i) { return std::uint32_t(quad[std::size_t((i + turn) % 4)]); };
                    skin.triangles.push_back({corner(0), corner(1), corner(2)});
                    skin.triangles.push_back({corner(0), corner(2), corner(3)});
                }
    }
    return skin;
}

using Triangles = std::vector<std::array<std::uint32_t, 3>>;

/// One patch of a skin with fewer triangles; its rim stays as it is.
static Triangles Thinned(const Surface& surface, Triangles patch, float tolerance) {
    // The patch gets its own numbers from 0, and `points` leads back to those of the whole skin.
    std::vector<std::uint32_t> points, indices;
    std::vector<Vec3> places;
    std::unordered_map<std::uint32_t, std::uint32_t> numbers;
    for (const auto& triangle : patch)
        for (std::uint32_t point : triangle) {
            const auto [number, fresh] = numbers.try_emplace(point, std::uint32_t(points.size()));
            if (fresh) {
                points.push_back(point);
                places.push_back(surface.places[point]);
            }
            indices.push_back(number->second);
        }
    // meshoptimizer takes the error as a share of the mesh's size: 0.002 on a patch of size 0.5 is
    // 0.004. The target of 0 indices leaves it to the error limit to end the work. The patch must
    // not be empty because of places[0]; Simplified creates a patch only together with its first
    // triangle.
    const float size = meshopt_simplifyScale(&places[0].x, places.size(), sizeof(Vec3));
    indices.resize(meshopt_simplify(indices.data(), indices.data(), indices.size(), &places[0].x,
                                    places.size(), sizeof(Vec3), 0, tolerance / size,
                                    meshopt_SimplifyLockBorder, nullptr));
    patch.resize(indices.size() / 3);
    for (std::size_t i = 0; i < indices.size(); ++i) patch[i / 3][i % 3] = points[indices[i]];
    return patch;
}

Surface Simplified(const Surface& from, float tolerance, float longest) {
    // Limbs must keep points to bend at, so the skin is thinned box by box. The boxes of each round lie
    // across the rims of the rounds before.
    constexpr int Rounds = 4;
    Triangles triangles = from.triangles;
    for (int round = 0; round < Rounds; ++round) {
        // Ordered by box, so the triangles come out in the same order on each run.
        std::map<std::array<int, 3>, Triangles> patches;
        for (const auto& triangle : std::exchange(triangles, {})) {
            const Vec3 middle =
                (from.places[triangle[0]] + from.places[triangle[1]] + from.places[triangle[2]]) / 3.0f;
            // A triangle goes whole to the box of its middle. With longest 0.05 a box is 0.075
            // wide: a middle at 0.10 gives 1.33, then 1.70, then 2.07, so it changes from box 1 to
            // box 2 in the third round. Without floor, the boxes on both sides of zero would
            // become one.
            const glm::ivec3 box(glm::floor(middle / (longest * 1.5f) + float(round) * 0.37f));
            patches[{box.x, box.y, box.z}].push_back(triangle);
        }
        for (auto& [box, patch] : patches)
            std::ranges::copy(Thinned(from, std::move(patch), tolerance * 0.9f),
                              std::back_inserter(triangles));
    }
    Surface thinned;
    // UINT32_MAX marks a point not met yet. Points that no triangle uses any more drop out.
    std::vector<std::uint32_t> numbers(from.places.size(), UINT32_MAX);
    for (auto& triangle : triangles)
        for (std::uint32_t& point : triangle) {
            if (numbers[point] == UINT32_MAX) {
                numbers[point] = std::uint32_t(thinned.places.size());
                thinned.places.push_back(from.places[point]);
                thinned.normals.push_back(from.normals[point]);
            }
            point = numbers[point];
        }
    thinned.triangles = std::move(triangles);
    return thinned;
}

}  // namespace ZoMobile::Tools
