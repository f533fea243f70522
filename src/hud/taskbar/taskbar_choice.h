#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Gives its HUD the taskbar that suits the profile and the content.
class TaskbarChoice final : public Component {
public:
    void OnCreated() override;
};

}  // namespace ZoMobile
