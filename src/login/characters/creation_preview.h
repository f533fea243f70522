#pragma once

#include <cstdint>

#include "engine/canvas/pointer.h"
#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
}

/// Shows the character that is being made, on the texture image of its object: in the armour of its class,
/// breathing, and turned by dragging.
class ZoCreateModelPreview final : public Component, public DragHandler {
public:
    void Show(std::uint8_t race, std::uint16_t classId);

    void OnDrag(PointerEvent& event) override;
    void OnFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Routine Load();
    void Build();
    void Film();
    void Frame();

    std::uint8_t race_ = 0;
    std::uint16_t classId_ = 0;
    RoutineRunner::Handle loading_;
    Ref<SceneObject> stage_, figure_;
    Ref<Camera> camera_;
    bool current_ = false;  ///< the figure is of that race and class
    float yaw_ = 0;
};

}  // namespace ZoMobile
