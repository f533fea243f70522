/*
 * Turns the pull of one finger into the vector by which PlayerController walks. A touch takes the
 * finger, Follow reads its moves, and letting go either centres the stick or, if the pull had
 * armed it, locks it straight ahead. The flags held_, armed_ and locked_ are set before Show,
 * which moves the knob and redraws the lock mark from them.
 */
#include "control/walking/virtual_joystick.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/log.h"
#include "content/content_resources.h"
#include "control/walking/joystick_layout.h"
#include "engine/scene/world.h"
#include "ui/hud_place.h"

namespace ZoMobile {

namespace {

constexpr float Size = 260, Radius = Size / 2, KnobTravel = Radius * 0.55f;
// With a radius of 130 that is 201.5 units above the centre.
constexpr float LockDistance = 1.55f;                 ///< in radii
constexpr float IdleAlpha = 0.8f, KnobAlpha = 0.15f;  ///< the knob's is more than the base's

}  // namespace

VirtualJoystick& VirtualJoystick::Add(Parent parent) {
    Image& base = AddImage(parent, "Joystick", Place::At(Corner::Center, {0, 0}, Vec2(Size)),
                           {.sprite = ZoContentResources::Load<Sprite>("UI/Joystick/joystick_base"),
                            .touch = true,
                            .keepAspect = true});
    base.SetAlpha(IdleAlpha);
    auto& stick = base.Owner().Add<VirtualJoystick>();
    stick.base_ = &base;
    stick.knob_ = &AddImage(
        base, "Knob", Place::At(Corner::Center, {0, 0}, Vec2(Size * 0.42f)),
        {.sprite = ZoContentResources::Load<Sprite>("UI/Joystick/joystick_knob"), .keepAspect = true});
    stick.knob_->SetAlpha(IdleAlpha + KnobAlpha);
    if (!base.GetSprite() || !stick.knob_->GetSprite())
        Log::Warn("ZOMOBILE_JOYSTICK: Resources/UI/Joystick gorselleri bulunamadi");
    base.Owner().Add<ZoJoystickLayout>();
    StandOnHud(base.Rectangle(), HudPlace::Stick);
    return stick;
}

bool VirtualJoystick::MayRun() {
    const LocalPlayer* player = LocalPlayer::Find();
    return !player || !player->MovementLocked;
}

void VirtualJoystick::OnPointerDown(PointerEvent& event) {
    // A touch on a locked stick frees it first and then goes on as an ordinary pull.
    Unlock();
    // A second finger is ignored while the first one holds on.
    if (held_) return;
    held_ = true;
    pointer_ = event.pointer;
    Follow(event);
}

void VirtualJoystick::Follow(const PointerEvent& event) {
    if (!held_ || event.pointer != pointer_) return;
    Vec2 pull = base_->Rectangle().FromScreen(event.position) / Radius;
    // Measured before the pull is cut to length 1, or the distance could never be reached. (0.7,
    // 1.6) arms it, as 0.7 is under 0.8; (0.9, 1.6) is too far aside.
    armed_ = pull.y >= LockDistance && std::abs(pull.x) < 0.5f * pull.y;
    if (glm::length(pull) > 1) pull = glm::normalize(pull);
    Show(pull);
}

void VirtualJoystick::OnPointerUp(PointerEvent& event) {
    if (!held_ || event.pointer != pointer_) return;
    if (!armed_ || !MayRun()) return Reset();
    held_ = armed_ = false;
    locked_ = true;
    // Whatever the finger's last direction was, a locked stick points straight forward.
    Show({0, 1});
}

void VirtualJoystick::Show(Vec2 value) {
    value_ = value;
    if (knob_) knob_->Rectangle().SetPosition(value * KnobTravel);
    ShowLock();
}

void VirtualJoystick::ShowLock() {
    // The mark is made when the stick is first held, and later only shown and hidden.
    if (!lockMark_) {
        if (!IsHeld()) return;
        lockMark_ =
            &AddImage(*base_, "RunLock",
                      Place::At(Corner::Center, {0, Radius * 1.75f}, {Radius * 0.9f, Radius * 0.42f}));
        lockText_ = &AddLabel(*lockMark_, "Text", Place::Fill(), "", {.size = Radius * 0.2f, .bold = true});
    }
    lockMark_->Owner().SetActive(IsHeld());
    const bool bright = locked_ || armed_;
    lockMark_->SetColor(bright ? Color(0.95f, 0.75f, 0.25f, 0.9f) : Color(0, 0, 0, 0.45f));
    lockText_->SetColor(bright ? Color(0.15f, 0.08f, 0, 1) : Color(1, 1, 1, 0.8f));
    lockText_->SetText(locked_ ? "KİLİTLİ" : "▲ KİLİT");
}

void VirtualJoystick::Reset() {
    held_ = locked_ = armed_ = false;
    Show(Vec2(0));
}

void VirtualJoystick::OnFocus(bool focused) {
    // The finger may be lifted while another window has the focus, and then no pointer-up might
    // arrive.
    if (!focused) Reset();
}

void VirtualJoystick::OnFrame() {
    // Nobody runs on unseen, or sets off by itself when its client comes back.
    if (IsHeld() && !InWorld().Shown()) Reset();
    // Unlock asks locked_ itself and not Locked(), which is already false here. So the lock is
    // really dropped and does not come back when movement is free again.
    if (!MayRun()) Unlock();
    const float alpha = base_->GetColor().a, wanted = IsHeld() ? 1 : IdleAlpha;
    if (alpha == wanted) return;
    // At 4 a second the way from 0.8 to 1 takes 0.05 seconds.
    const float next = MoveTowards(alpha, wanted, 4 * Clock::FrameTime());
    base_->SetAlpha(next);
    knob_->SetAlpha(std::min(1.0f, next + KnobAlpha));
}

}  // namespace ZoMobile
