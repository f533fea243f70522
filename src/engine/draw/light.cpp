/*
 * Keeps unowned pointers to the running lights: OnEnabled adds one, OnDisabled takes it out again.
 */
#include "engine/draw/light.h"

#include <vector>

namespace ZoMobile {
inline namespace Engine {

static std::vector<Light*> running;

std::span<Light* const> Light::All() { return running; }
void Light::OnEnabled() { running.push_back(this); }
void Light::OnDisabled() { std::erase(running, this); }

}  // namespace Engine
}  // namespace ZoMobile
