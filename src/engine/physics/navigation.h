#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/bytes.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

struct Way {
    std::vector<Vec3> corners;  ///< with both ends
    bool complete = false;      ///< else it ends where one can get nearest
};

/// Where one can walk, as polygons in square tiles. Its file ends in ".ways"; ways_file.h tells its form.
class NavigationMesh final : public Object {
public:
    struct Tiles;
    /// From any thread. Throws DataError or ShortRead.
    static std::shared_ptr<Tiles> Read(ByteSpan file);
    explicit NavigationMesh(std::shared_ptr<Tiles> tiles) : tiles_(std::move(tiles)) {}

    std::optional<Vec3> NearestPoint(Vec3 point, float within) const;
    /// Between points that NearestPoint gave.
    std::optional<Way> FindWay(Vec3 from, Vec3 to) const;

private:
    std::shared_ptr<Tiles> tiles_;
};

/// Gives its world the ways over the ground. A scene need not have any.
class Navigation final : public Component {
public:
    /// Null where nobody knows them.
    static const NavigationMesh* Of(const World& world) {
        const auto* navigation = world.Find<Navigation>();
        return navigation ? navigation->mesh.Get() : nullptr;
    }

    Ref<NavigationMesh> mesh;

    template <class V>
    void Fields(V& field) {
        field("mesh", mesh);
    }
};

/// Part of RegisterPhysics.
void RegisterNavigation();

}  // namespace Engine
}  // namespace ZoMobile
