#pragma once

#include <string>

#include "base/event.h"
#include "engine/canvas/elements.h"
#include "ui/hud_parts.h"

namespace ZoMobile {

class CharacterStats;

/// What lies over every world: the stick, the eye, life and mana, and whom the user has selected. Windows and
/// bars stand on its object, and draw on its canvas.
class HUDController final : public HudHost {
public:
    void SetPlayerIdentity(const std::string& name, const std::string& clan, const std::string& className,
                           bool online);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// A fill that shows a share, and the numbers on it.
    struct Bar {
        Ref<Image> fill;
        Ref<Label> text;
        void Show(const char* what, int now, int most) const;
    };
    Bar AddBar(Parent parent, const char* name, const Place& place, const Color& color);
    void BindStats();
    void ShowTarget();
    void RefreshIdentity();

    Ref<CharacterStats> stats_;
    Bar hp_, mp_, targetHp_;
    Ref<Label> identity_, targetName_;
    Ref<SceneObject> targetFrame_;
};

}  // namespace ZoMobile
