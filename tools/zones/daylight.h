#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/physics/collision_mesh.h"

namespace ZoMobile::Tools {

/// How much light reaches a place between all that stands around it.
class Daylight {
public:
    /// `toSun` points to where the light comes from.
    Daylight(std::vector<Vec3> vertices, std::vector<std::uint32_t> indices, Vec3 toSun);

    /// 1 where nothing stands before the sun.
    float Sun(Vec3 place) const;
    /// 1 under the open sky.
    float Sky(Vec3 place, Vec3 normal) const;

private:
    bool Blocked(Vec3 from, Vec3 way, float length) const;

    std::shared_ptr<const CollisionMesh::Triangles> around_;
    Vec3 toSun_;
};

/// Does work with the numbers from 0 on, several at once.
void Spread(int count, const std::function<void(int)>& work);

}  // namespace ZoMobile::Tools
