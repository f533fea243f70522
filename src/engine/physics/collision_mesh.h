#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/object.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

/// Triangles that rays and characters hit, from both sides. Colliders share them.
class CollisionMesh final : public Object {
public:
    /// The triangles sorted for searching. Preparing them takes about a second for a million, so large ones
    /// are prepared on a background thread. Throws DataError for an index beyond the vertices.
    class Triangles;
    static std::shared_ptr<const Triangles> Prepare(std::vector<Vec3> vertices,
                                                    std::vector<std::uint32_t> indices);

    explicit CollisionMesh(std::shared_ptr<const Triangles> triangles) : triangles_(std::move(triangles)) {}
    static Ref<CollisionMesh> Make(std::vector<Vec3> vertices, std::vector<std::uint32_t> indices) {
        return MakeAsset<CollisionMesh>(Prepare(std::move(vertices), std::move(indices)));
    }

    const std::shared_ptr<const Triangles>& Data() const { return triangles_; }
    Bounds LocalBounds() const;
    const std::vector<Vec3>& Vertices() const;

private:
    std::shared_ptr<const Triangles> triangles_;
};

}  // namespace Engine
}  // namespace ZoMobile
