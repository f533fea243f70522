/*
 * Keeps a list of the enabled renderers for each world. Each renderer remembers its own place in
 * it, so that joining and leaving take no search.
 */
#include "engine/draw/renderers/renderer.h"

#include "base/clock.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

struct RunningRenderers {
    std::vector<Renderer*> list;
};

std::span<Renderer* const> Renderer::In(World& world) { return world.Part<RunningRenderers>().list; }

void Renderer::OnEnabled() {
    list_ = &InWorld().Part<RunningRenderers>().list;
    place_ = list_->size();
    list_->push_back(this);
}

// The last renderer fills the gap and learns its new place, so the order of the list is not kept.
void Renderer::OnDisabled() {
    (*list_)[place_] = list_->back();
    (*list_)[place_]->place_ = place_;
    list_->pop_back();
}

bool Renderer::SeenLastFrame() const { return seen_ >= Clock::FrameNumber() - 1; }

std::optional<Bounds> BoxBelow(const SceneObject& object, Among among) {
    std::optional<Bounds> box;
    for (const Renderer* renderer : object.AllBelow<Renderer>(among)) {
        if (box)
            box->Include(renderer->Box());
        else
            box = renderer->Box();
    }
    return box;
}

}  // namespace Engine
}  // namespace ZoMobile
