/*
 * Shows a used skill's picture beside the caster and lets it rise and fade. A press always asks
 * for one, a step only after a pause; both go through Show, and each popup then moves and destroys
 * itself in OnAfterAnimation.
 */
#include "windows/hotbar/skill_name_popup.h"

#include <map>

#include "base/clock.h"
#include "base/settings.h"
#include "core/client_context.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/camera.h"
#include "ui/widgets/skill_icons.h"
#include "world/entities/plates/nameplate.h"

namespace ZoMobile {

namespace {

constexpr float Lasting = 1.6f, Rise = 150, Size = 30, Aside = 80;  // seconds, and pixels

/// When each skill was last shown in a world, with the canvas for its pictures.
struct Popups {
    std::map<std::uint32_t, float> shownAt;
    Ref<Canvas> canvas;

    // Times and canvas belong to the current world, so worlds do not share them.
    static Popups& Here() { return World::Current().Part<Popups>(); }
    Canvas& On() {
        constexpr int belowTheHud = -45;
        if (!canvas) canvas = &Canvas::Make("ZoSkillCasts", belowTheHud);
        return *canvas;
    }
};

}  // namespace

void ZoSkillNamePopup::OnPressed(SceneObject& caster, std::uint32_t skillId) {
    // Noted even if Show finds no picture.
    Popups::Here().shownAt[skillId] = Clock::Time();
    Show(caster, skillId);
}

void ZoSkillNamePopup::OnStep(SceneObject& caster, std::uint32_t skillId) {
    constexpr float again = 4;
    auto& shownAt = Popups::Here().shownAt;
    const auto last = shownAt.find(skillId);
    // After a press at 10 seconds, a step at 13 stays silent and one at 14 shows again.
    if (last == shownAt.end() || Clock::Time() - last->second >= again) OnPressed(caster, skillId);
}

void ZoSkillNamePopup::Show(SceneObject& caster, std::uint32_t skillId) {
    const auto* skill = ZoSkillCatalog::TryGet(skillId);
    const auto picture = skill && Settings::GetInt("ZO.SkillNames", 1) ? ZoSkillIcons::Get(*skill) : nullptr;
    if (!picture) return;
    auto& popup =
        AddTexture(Popups::Here().On(), "SkillCast",
                   {.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = Corner::Bottom, .size = Vec2(Size)},
                   picture)
            .Owner()
            .Add<ZoSkillNamePopup>();
    popup.caster_ = &caster;
    popup.height_ = ZoNameplate::HeadHeight(caster, 2.2f) * 0.55f;
    popup.born_ = Clock::Time();
    // Sets the first position at once instead of leaving the picture in the corner.
    popup.OnAfterAnimation();
}

void ZoSkillNamePopup::OnAfterAnimation() {
    constexpr float fadesFrom = 0.7f;
    const float share = (Clock::Time() - born_) / Lasting;
    const Camera* camera = ZoClientContext::Camera();
    if (!caster_ || !camera || share >= 1) return Owner().Destroy();
    const Vec3 at = camera->ToScreen(caster_->Position() + Vec3(0, height_, 0));
    auto& picture = *Owner().Get<TextureImage>();
    // Hidden while the head is behind the camera. Fading takes the last 0.3 of the time: a share
    // of 0.85 gives half the alpha.
    picture.SetAlpha(at.z <= 0 ? 0 : share < fadesFrom ? 1 : 1 - (share - fadesFrom) / (1 - fadesFrom));
    const float unit = picture.Rectangle().InCanvas()->Factor();
    // The division turns screen pixels into canvas units.
    picture.Rectangle().SetPosition(Vec2(at) / unit + Vec2(-Aside, Rise * share));
}

}  // namespace ZoMobile
