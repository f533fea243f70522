/*
 * Connects the bars and buttons a scene may have brought to the player's character. OnFrame looks
 * for the character until one is found, and Serve then subscribes once to its health, mana and
 * target events. Cooldowns and the target's health are read anew in each frame instead. Every
 * change of target goes through ShowTarget, which keeps target_ and the visible frame in step.
 */
#include "hud/hud.h"

#include <fmt/core.h>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "control/walking/camera_drag.h"
#include "control/walking/virtual_joystick.h"
#include "engine/canvas/elements.h"
#include "hud/share.h"

namespace ZoMobile {

void HUDController::OnCreated() {
    // From the back to the front.
    CameraDragArea::Add(*this).Owner().SetSiblingIndex(0);  // behind what the scene has brought
    VirtualJoystick::Add(*this);
    FreeLookEye::Add(*this);
}

void HUDController::OnFrame() {
    // The character may come after its HUD.
    if (LocalPlayer* player = serves_ ? nullptr : LocalPlayer::Find()) Serve(player->Owner());
    constexpr float AttackSeconds = 1.2f;
    // The fill shows the share of the wait that is left: 0.6 seconds of 1.2 give one half.
    if (combat_ && attackCooldownFill)
        attackCooldownFill->SetAmount(combat_->AttackCooldownRemaining() / AttackSeconds);
    if (combat_ && skillCooldownFill)
        skillCooldownFill->SetAmount(combat_->SkillCooldownRemaining() / CombatController::SkillCooldown);
    if (!target_ || !targetHpFill) return;
    targetHpFill->SetAmount(Share(target_->CurrentHP(), target_->MaxHP()));
    // Also clears target_, so the following frames stop at the check above.
    if (!target_->IsAlive() && targetFrameRoot) ShowTarget(nullptr);
}

// Must run only once, or each event would be handled twice; serves_ sees to that. A character may
// lack any of the components, and the part that needs it is then left out.
void HUDController::Serve(SceneObject& player) {
    serves_ = true;
    combat_ = player.Get<CombatController>();
    if (auto* stats = player.Get<CharacterStats>()) {
        ShowBar(hpFill.Get(), "HP", stats->OnHPChanged, stats->CurrentHP(), stats->MaxHP());
        ShowBar(mpFill.Get(), "MP", stats->OnMPChanged, stats->CurrentMP(), stats->MaxMP());
    }
    if (auto* selector = player.Get<TargetSelector>())
        Listen(selector->OnTargetChanged, [this](IDamageable* target) { ShowTarget(target); });
    if (attackButton) Listen(attackButton->OnClick, [this] { TryBasicAttack(); });
    if (skillButton) Listen(skillButton->OnClick, [] { HudActions::Run(HudAction::Skills); });
    // No target has been reported yet, so the frame starts hidden.
    ShowTarget(nullptr);
}

void HUDController::ShowBar(Image* fill, const char* caption, Event<int, int>& changed, int now, int most) {
    if (!fill) return;
    Label& label = AddLabel(*fill, std::string(caption) + "Value", Place::Fill(), "",
                            {.size = 15, .align = Corner::Center});
    label.Owner().Add<Outline>().Set({0, 0, 0, 1}, {1, -1});
    // The handler holds references that it tests on each call, as the bar may be gone by then. The
    // caption is kept as a bare pointer, so it has to be a literal or something else that lasts.
    auto show = [fill = Ref<Image>(fill), text = Ref<Label>(&label), caption](int current, int highest) {
        if (fill) fill->SetAmount(Share(current, highest));
        if (text) text->SetText(fmt::format("{} {}/{}", caption, current, highest));
    };
    // The event tells only of changes, so the first values are shown by hand, for example "HP
    // 80/100".
    show(now, most);
    Listen(changed, show);
}

void HUDController::ShowTarget(IDamageable* target) {
    // Kept even without a frame to show it in.
    target_ = target;
    if (!targetFrameRoot) return;
    targetFrameRoot->SetActive(target != nullptr);
    if (target && targetNameText) targetNameText->SetText(target->DisplayName());
    if (target && targetHpFill) targetHpFill->SetAmount(Share(target->CurrentHP(), target->MaxHP()));
}

void HUDController::TryBasicAttack() {
    // Covers a press that comes before Serve, or a character that had no controller at that time.
    if (!combat_) combat_ = CombatController::Current();
    if (combat_) combat_->TryBasicAttack();
}

void HUDController::SetMobileSkillWheelActive(bool active) {
    auto shown = [](const Ref<Button>& button) { return button && button->Owner().Active(); };
    // Noted at the first call only. Later the buttons may be hidden by the wheel itself, and
    // reading them again would lose how the scene had them. A missing button counts as hidden.
    if (!buttonsBefore_) buttonsBefore_ = {shown(attackButton), shown(skillButton)};
    // Closing the wheel brings back only what was visible before.
    if (attackButton) attackButton->Owner().SetActive(!active && buttonsBefore_->attack);
    if (skillButton) skillButton->Owner().SetActive(!active && buttonsBefore_->skill);
}

void HUDController::SetPlayerIdentity(const std::string& name, const std::string& clan,
                                      const std::string& className, bool online) {
    // The label comes with the scene; without it the identity is not shown.
    SceneObject* line = Owner().Child("PlayerNameLabel");
    auto* label = line ? line->Get<Label>() : nullptr;
    if (!label) return;
    // Gives, for example, "Name  Clan: X  Class  [ONLINE]"; the clan part drops out when it is
    // empty.
    label->SetText(name + (clan.empty() ? "" : "  Clan: " + clan) + "  " + className +
                   (online ? "  [ONLINE]" : "  [LOCAL]"));
    label->Rectangle().SetWidth(650);
}

}  // namespace ZoMobile
