#include "world/entities/players/remote_genie_effect.h"

#include "base/clock.h"
#include "effects/skills/skill_fx.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

void ZoRemoteGenieEffect::SetActive(bool on) {
    if (!on && anchor_) anchor_->Destroy();
    SetEnabled(on);
}

void ZoRemoteGenieEffect::OnFrame() {
    // The effect lasts a minute, so the next one begins a little before it ends.
    constexpr int Effect = 30745;
    constexpr float Renewal = 58, Overlap = 1.5f;
    if (effect_ && Clock::Time() < nextRefresh_) return;
    if (effect_) effect_->DestroyAfter(Overlap);
    if (!anchor_) anchor_ = &SceneObject::Make("ZO_Genie_FootAnchor", &Owner());
    effect_ = &ZoSkillFxRenderer::PlayPersistentEffect(Effect, *anchor_);
    nextRefresh_ = Clock::Time() + Renewal;
    // It must not give away somebody who is hidden.
    if (auto* visual = Owner().Get<ZoPerformanceVisual>()) visual->Refresh();
}

}  // namespace ZoMobile
