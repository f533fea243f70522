#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Label;
}
class TarrowOnlineSession;

/// Two texts in the upper right corner, for whoever looks for a fault: how the connection stands, and which
/// real players are near.
class OnlineDiagnostics {
public:
    /// On the canvas of that world's HUD; nothing without one, or when they are there.
    void Create(World& world);
    /// Writes them twice a second. The own character may be missing.
    void Tick(TarrowOnlineSession& session, const SceneObject* self);

private:
    Ref<Label> connection_, players_;
    float nextUpdate_ = 0;
};

}  // namespace ZoMobile
