/*
 * Keeps the list of enabled renderers, in which each knows its own index, and tells whether one
 * was seen lately.
 */
#include "engine/draw/renderer.h"

#include "base/clock.h"

namespace ZoMobile {
inline namespace Engine {

static std::vector<Renderer*> running;

std::span<Renderer* const> Renderer::All() { return running; }

void Renderer::OnEnabled() {
    place_ = running.size();
    running.push_back(this);
}

// The last renderer fills the gap, so leaving needs no search but changes the order: A, B, C
// without A is C, B.
void Renderer::OnDisabled() {
    running[place_] = running.back();
    running[place_]->place_ = place_;
    running.pop_back();
}

bool Renderer::SeenLastFrame() const { return seen_ >= Clock::FrameNumber() - 1; }

}  // namespace Engine
}  // namespace ZoMobile
