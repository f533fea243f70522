/*
 * Gathers the faces of buildings into one mesh per chunk of land, with a separate triangle list
 * for each surface. Stand sets the place, turn and chunk that later calls use, so it must come
 * first. Block, Column and Beam all draw through Face, while Wall just records a solid box. PartOf
 * then cuts the vertices of one triangle list out of a shared mesh.
 */
#include "tools/zones/masonry.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

namespace ZoMobile::Tools {

/// Large faces are divided, so that light and shadow can change on them.
static constexpr float MostAcross = 2.7f;
/// Metres that one repetition of the picture covers.
static constexpr std::array<float, std::size_t(Surface::Count)> PictureSize = {4, 4.6f, 3, 2.5f, 2, 4};

void Masonry::Stand(Vec3 place, float turn) {
    place_ = place;
    turn_ = turn;
    turned_ = FromEuler({0, turn, 0});
    // Rounding down instead of towards zero keeps places just below 0 out of chunk 0. A thing goes
    // wholly into the chunk of its place, even where it reaches beyond.
    chunk_ = &chunks_[{int(std::floor(place.x / ChunkSize)), int(std::floor(place.z / ChunkSize))}];
}

void Masonry::Face(Surface surface, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 color) {
    // The longer of two opposite edges counts, so tapering faces are divided finely enough.
    const float across = std::max(glm::distance(a, d), glm::distance(b, c));
    const float up = std::max(glm::distance(a, b), glm::distance(d, c));
    // A length of 8 gives 2.96, so 3 parts; a length of 0 still gives one.
    auto steps = [](float length) { return std::clamp(int(std::ceil(length / MostAcross)), 1, 24); };
    const int columns = steps(across), rows = steps(up);
    Vec3 normal = glm::cross(b - a, c - a);
    // When a and b or b and c coincide, as at the tip of a gable, the first product vanishes and
    // the other triangle gives the normal.
    if (glm::length(normal) < 1e-6f) normal = glm::cross(c - a, d - a);
    normal = turned_ * glm::normalize(normal);

    MeshData& mesh = chunk_->mesh;
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    // Pictures go on around corners and never begin at the same place on two houses.
    const Vec2 start(a.x + a.z + place_.x * 0.37f, a.y);
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const float u = float(column) / float(columns), v = float(row) / float(rows);
            const Vec3 point = glm::mix(glm::mix(a, d, u), glm::mix(b, c, u), v);
            mesh.vertices.push_back(place_ + turned_ * point);
            mesh.normals.push_back(normal);
            mesh.uvs.push_back((start + Vec2(u * across, v * up)) / PictureSize[std::size_t(surface)]);
            mesh.tints.push_back(Color(color, 1));
        }
    auto& triangles = chunk_->triangles[std::size_t(surface)];
    // Rows have one vertex more than columns. With 2 columns and first = 0, the cell at row 1,
    // column 0 uses corners 3, 6, 7 and 3, 7, 4.
    const auto line = std::uint32_t(columns + 1);
    for (std::uint32_t row = 0; row < std::uint32_t(rows); ++row)
        for (std::uint32_t column = 0; column < std::uint32_t(columns); ++column) {
            const std::uint32_t at = first + row * line + column;
            for (std::uint32_t corner : {at, at + line, at + line + 1, at, at + line + 1, at + 1})
                triangles.push_back(corner);
        }
}

// Low must be the smaller corner on every axis, or faces turn inwards. The underside is left out.
void Masonry::Block(Surface surface, Vec3 low, Vec3 high, Vec3 color) {
    const Vec3 l = low, h = high;
    Face(surface, {l.x, l.y, l.z}, {l.x, h.y, l.z}, {h.x, h.y, l.z}, {h.x, l.y, l.z}, color);
    Face(surface, {h.x, l.y, h.z}, {h.x, h.y, h.z}, {l.x, h.y, h.z}, {l.x, l.y, h.z}, color);
    Face(surface, {l.x, l.y, h.z}, {l.x, h.y, h.z}, {l.x, h.y, l.z}, {l.x, l.y, l.z}, color);
    Face(surface, {h.x, l.y, l.z}, {h.x, h.y, l.z}, {h.x, h.y, h.z}, {h.x, l.y, h.z}, color);
    Face(surface, {l.x, h.y, l.z}, {l.x, h.y, h.z}, {h.x, h.y, h.z}, {h.x, h.y, l.z}, color);
}

void Masonry::Column(Surface surface, Vec3 foot, float height, float radius, float topRadius, int sides,
                     Vec3 color) {
    auto rim = [&](int side, float around, float y) {
        // The half step turns a column of four sides square to the axes, with its corners at 45
        // degrees.
        const float angle = glm::two_pi<float>() * (float(side) + 0.5f) / float(sides);
        return foot + Vec3(std::sin(angle) * around, y, std::cos(angle) * around);
    };
    const Vec3 top = foot + Vec3(0, height, 0);
    for (int side = 0; side < sides; ++side) {
        // Seen from outside, growing angles run to the left.
        Face(surface, rim(side + 1, radius, 0), rim(side + 1, topRadius, height),
             rim(side, topRadius, height), rim(side, radius, 0), color);
        // A top that is nearly a point needs no lid. Otherwise each side adds a triangle, as top
        // is given twice.
        if (topRadius > 0.02f)
            Face(surface, rim(side + 1, topRadius, height), top, top, rim(side, topRadius, height), color);
    }
}

void Masonry::Beam(Surface surface, Vec3 from, Vec3 to, float thickness, Vec3 color) {
    const Vec3 along = glm::normalize(to - from);
    // The ends must differ, as a zero length has no direction. Steep beams are crossed with z,
    // because the product with y would vanish for an upright post.
    const Vec3 side =
        glm::normalize(glm::cross(std::abs(along.y) > 0.9f ? Vec3(0, 0, 1) : Vec3(0, 1, 0), along)) *
        (thickness / 2);
    const Vec3 up = glm::cross(along, side);
    auto face = [&](Vec3 out, Vec3 across) {
        Face(surface, from + out - across, to + out - across, to + out + across, from + out + across, color);
    };
    // Each pair of signs keeps its face turned outwards; the two ends of the beam stay open.
    face(up, side);
    face(-up, -side);
    face(side, -up);
    face(-side, up);
}

// Numbers vertices by first use: triangles starting 7, 9, 7 become 0, 1, 0, and vertices 7 and 9
// are copied once each.
MeshData PartOf(const MeshData& whole, const std::vector<std::uint32_t>& triangles) {
    MeshData part;
    std::map<std::uint32_t, std::uint32_t> numbers;
    for (std::uint32_t index : triangles) {
        const auto [number, fresh] = numbers.try_emplace(index, std::uint32_t(numbers.size()));
        part.indices.push_back(number->second);
        if (!fresh) continue;
        part.vertices.push_back(whole.vertices[index]);
        part.normals.push_back(whole.normals[index]);
        part.uvs.push_back(whole.uvs[index]);
        part.tints.push_back(whole.tints[index]);
    }
    return part;
}

// The box is kept in the thing's own coordinates, beside the place and turn of the last Stand.
void Masonry::Wall(const std::string& name, Vec3 low, Vec3 high) {
    solids_.push_back({name, place_, turn_, (low + high) * 0.5f, high - low});
}

}  // namespace ZoMobile::Tools
