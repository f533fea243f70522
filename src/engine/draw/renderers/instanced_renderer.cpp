/*
 * Gathers copies of one mesh and hands them to the draw list. Begin must come before the frame's
 * first Add, as it empties the list and notes the camera and frame that Collect compares.
 */
#include "engine/draw/renderers/instanced_renderer.h"

#include "base/clock.h"
#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {
inline namespace Engine {

void InstancedRenderer::Begin(Camera& camera) {
    copies_.clear();
    camera_ = &camera;
    frame_ = Clock::FrameNumber();
}

void InstancedRenderer::Add(const Copy& copy) {
    // The first copy starts the box at its own place, so that neither the origin nor older copies
    // widen it.
    if (copies_.empty()) places_ = {copy.place, Vec3(0)};
    places_.Include(copy.place);
    copies_.push_back(copy);
}

Bounds InstancedRenderer::Box() const {
    const Bounds one = mesh ? mesh->Box() : Bounds{};
    // Places within 5 of their centre and a mesh reaching 1 from its own give a reach of 6.
    return {places_.center + one.center, places_.extents + one.extents};
}

void InstancedRenderer::Collect(DrawList& list) const {
    const Mesh* drawn = mesh.Get();
    if (!drawn || frame_ != Clock::FrameNumber() || camera_ != list.Viewer()) return;
    for (const Copy& copy : copies_)
        list.AddScattered(*this, *drawn, {Vec4(copy.place, 0), copy.first, copy.second, Vec4(0)});
}

}  // namespace Engine
}  // namespace ZoMobile
