/*
 * Carries a skill's picture along with the pointer: OnDragBegin makes it and tells the hotbar,
 * OnDrag moves it, and OnDisabled removes it, both after a release and when the handle is switched
 * off midway.
 */
#include "windows/hotbar/skill_drag.h"

#include "engine/canvas/canvas.h"
#include "windows/hotbar/hotbar.h"
#include "windows/hotbar/hotbar_art.h"

namespace ZoMobile {

void SkillDragHandle::Configure(Ref<ZoHotbar> hotbar, std::uint32_t skill, Ref<Sprite> icon) {
    hotbar_ = std::move(hotbar);
    skill_ = skill;
    icon_ = std::move(icon);
}

void SkillDragHandle::OnDragBegin(PointerEvent& event) {
    constexpr int overEverything = 100;
    // Without a hotbar the gesture goes on to others, and no ghost is made.
    if (!hotbar_) return event.HandDragOn();
    hotbar_->BeginSkillDrag(skill_);
    Canvas& canvas = UiRect::Of(Owner())->InCanvas()->Root();
    ghost_ = &AddImage(canvas, "DraggingSkill", Place::At(Corner::Center, {0, 0}, {72, 72}),
                       {.sprite = icon_ ? icon_ : HotbarArt::Ring(), .color = Color(1, 1, 1, 0.9f)})
                  .Rectangle();
    RaiseAbove(*ghost_, overEverything);
    OnDrag(event);
}

void SkillDragHandle::OnDrag(PointerEvent& event) {
    if (ghost_) ghost_->SetPosition(ghost_->InCanvas()->Root().Rectangle().FromScreen(event.position));
}

void SkillDragHandle::OnDragEnd(PointerEvent&) { OnDisabled(); }

void SkillDragHandle::OnDisabled() {
    // No ghost means no drag, so a handle switched off at rest reports no end to the hotbar.
    if (!ghost_) return;
    ghost_->Owner().Destroy();
    if (hotbar_) hotbar_->EndSkillDrag();
}

}  // namespace ZoMobile
