#pragma once

#include <optional>

#include "engine/canvas/control.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/hud_parts.h"

namespace ZoMobile {

class CombatController;
struct IDamageable;

/// What lies over every world. It has the stick and the eye; windows and bars stand on its object, and draw
/// on its canvas. A scene may bring bars and buttons of its own, which it keeps up to date.
class HUDController final : public HudHost {
public:
    // Each may be missing.
    Ref<Image> hpFill, mpFill, targetHpFill, attackCooldownFill, skillCooldownFill;
    Ref<SceneObject> targetFrameRoot;
    Ref<Label> targetNameText;
    Ref<Button> attackButton, skillButton;

    /// Begins or ends the automatic attack.
    void TryBasicAttack();
    void SetPlayerIdentity(const std::string& name, const std::string& clan, const std::string& className,
                           bool online) override;
    void SetMobileSkillWheelActive(bool active) override;

    void OnCreated() override;
    void OnFrame() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("hpFill", hpFill);
        field("mpFill", mpFill);
        field("targetFrameRoot", targetFrameRoot);
        field("targetNameText", targetNameText);
        field("targetHpFill", targetHpFill);
        field("attackButton", attackButton);
        field("skillButton", skillButton);
        field("attackCooldownFill", attackCooldownFill);
        field("skillCooldownFill", skillCooldownFill);
    }

private:
    void Serve(SceneObject& player);
    void ShowBar(Image* fill, const char* caption, Event<int, int>& changed, int now, int most);
    void ShowTarget(IDamageable* target);

    bool serves_ = false;
    Ref<CombatController> combat_;
    Ref<IDamageable> target_;
    struct Shown {
        bool attack, skill;
    };
    std::optional<Shown> buttonsBefore_;  ///< as the scene had them
};

}  // namespace ZoMobile
