#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/draw/mesh.h"

namespace ZoMobile::Tools {

/// What things are made of; each is a material in assets/Zones/Materials.
enum class Surface { Plaster, Stone, Roof, Timber, Cloth, Rock, Count };
constexpr std::array<const char*, std::size_t(Surface::Count)> SurfaceNames = {"plaster", "stone", "roof",
                                                                               "timber",  "cloth", "rock"};

/// Builds whatever never moves, piece by piece. Pieces are given in metres around the place where the builder
/// stands: x to the right, y up, z to the back of a thing that looks at you.
class Masonry {
public:
    /// Pieces that are drawn together.
    struct Chunk {
        MeshData mesh;
        std::array<std::vector<std::uint32_t>, std::size_t(Surface::Count)> triangles;
    };
    /// A box that nobody walks through.
    struct Solid {
        std::string name;
        Vec3 place;
        float turn;
        Vec3 center, size;
    };
    static constexpr float ChunkSize = 64;

    /// From now on pieces stand there. What is built at one place is drawn with its chunk.
    void Stand(Vec3 place, float turn);

    /// Corners clockwise as seen from the front, from the lower left.
    void Face(Surface surface, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 color);
    /// Without its underside.
    void Block(Surface surface, Vec3 low, Vec3 high, Vec3 color);
    /// A round or many-sided column, closed at the top.
    void Column(Surface surface, Vec3 foot, float height, float radius, float topRadius, int sides,
                Vec3 color);
    /// A straight beam from one point to another.
    void Beam(Surface surface, Vec3 from, Vec3 to, float thickness, Vec3 color);
    /// Those whose name begins with "Collision_" also block the sight.
    void Wall(const std::string& name, Vec3 low, Vec3 high);

    std::map<std::pair<int, int>, Chunk>& Chunks() { return chunks_; }
    const std::vector<Solid>& Solids() const { return solids_; }

private:
    std::map<std::pair<int, int>, Chunk> chunks_;
    std::vector<Solid> solids_;
    Chunk* chunk_ = nullptr;
    Vec3 place_{0};
    Quat turned_{1, 0, 0, 0};
    float turn_ = 0;
};

/// Some triangles of a mesh as one of their own.
MeshData PartOf(const MeshData& whole, const std::vector<std::uint32_t>& triangles);

}  // namespace ZoMobile::Tools
