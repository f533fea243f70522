#pragma once

#include <functional>
#include <string>

#include "engine/draw/mesh.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

struct SheetPoint {
    Vec3 place;
    Vec2 uv;
};

/// Adds a grid of so many points to a mesh; its normals are left to the caller.
inline void AddSheet(MeshData& mesh, int columns, int rows,
                     const std::function<SheetPoint(int column, int row)>& at) {
    const auto first = std::uint32_t(mesh.vertices.size()), across = std::uint32_t(columns);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const SheetPoint point = at(column, row);
            mesh.vertices.push_back(point.place);
            mesh.uvs.push_back(point.uv);
            const std::uint32_t own = first + std::uint32_t(row * columns + column);
            if (row > 0 && column > 0)
                mesh.indices.insert(mesh.indices.end(),
                                    {own - across - 1, own - 1, own, own - across - 1, own, own - across});
        }
}

/// Turns an outline of radii and heights, from the top down, around y. It shows that part of the picture.
inline void AddTurned(MeshData& mesh, const std::vector<Vec2>& outline, int sides, const Rect& picture) {
    AddSheet(mesh, sides + 1, int(outline.size()), [&](int side, int step) {
        const Vec2 share(float(side) / float(sides), 1 - float(step) / float(outline.size() - 1));
        const float angle = glm::radians(360 * share.x);
        const Vec2 at = outline[std::size_t(step)];
        return SheetPoint{{-at.x * std::sin(angle), at.y, -at.x * std::cos(angle)},
                          picture.Min() + share * picture.Size()};
    });
}

inline void AddText(Pack& pack, const std::string& path, const std::string& text) {
    pack.Add(path, {text.begin(), text.end()});
}

}  // namespace ZoMobile::Tools
