#pragma once

#include "base/event.h"
#include "engine/scene/component.h"

namespace ZoMobile {

/// Keeps its object inactive while the player does without such effects.
class VisualSwitch : public Component {
public:
    void OnStarted() override;
    void Apply();
    /// Before each switching, for an effect whose glow lies on other objects.
    Event<> RefreshGlowVisibility;

protected:
    virtual bool Hides() const = 0;
};

/// On the effects of weapons.
class ZoItemGlowSwitch final : public VisualSwitch {
    bool Hides() const override;
};

/// On the effects that are plugged into NPCs.
class ZoMobFxSwitch final : public VisualSwitch {
    bool Hides() const override;
};

}  // namespace ZoMobile
