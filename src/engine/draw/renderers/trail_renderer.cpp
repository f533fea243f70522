/*
 * Records where its object has been once it has moved, forgets points that are too old, and turns
 * the rest into a ribbon mesh whenever it is collected for drawing.
 */
#include "engine/draw/renderers/trail_renderer.h"

#include "base/clock.h"
#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {
inline namespace Engine {

void TrailRenderer::OnAfterAnimation() {
    const float now = Clock::Time();
    std::erase_if(points_, [&](const Point& point) { return now - point.time > seconds; });
    const Vec3 place = Owner().Position();
    // A resting object adds nothing until its old points have run out; then a single one is put
    // back.
    if (points_.empty() || glm::distance(points_.back().place, place) >= leastStep)
        points_.push_back({place, now});
}

Bounds TrailRenderer::Box() const {
    Bounds box{Owner().Position()};
    for (const Point& point : points_) box.Include(point.place);
    box.extents += width;
    return box;
}

void TrailRenderer::Collect(DrawList& list) const {
    // A single point has no direction, and `last` would be 0 in the division below.
    if (points_.size() < 2) return;
    const Vec3 view = glm::cross(list.Right(), list.Up());
    mesh_->Rewrite([&](MeshData& data) {
        data.vertices.clear();
        data.indices.clear();
        const std::size_t last = points_.size() - 1;
        for (std::size_t i = 0; i <= last; ++i) {
            const Vec3 along = points_[std::min(i + 1, last)].place - points_[i ? i - 1 : 0].place;
            // Grows from nothing at the oldest point to half the width at the newest: three points
            // make the ribbon 0, width / 2 and width across.
            const Vec3 side = Normalized(glm::cross(along, view)) * (width / 2 * float(i) / float(last));
            data.vertices.insert(data.vertices.end(), {points_[i].place - side, points_[i].place + side});
            if (const auto at = std::uint32_t(i * 2); i > 0)
                data.indices.insert(data.indices.end(), {at - 2, at, at + 1, at - 2, at + 1, at - 1});
        }
        data.normals.assign(data.vertices.size(), -view);
    });
    // The points are in the world already, hence the identity matrix.
    list.Add(*this, *mesh_, Mat4(1));
}

}  // namespace Engine
}  // namespace ZoMobile
