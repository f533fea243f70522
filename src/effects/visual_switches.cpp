/*
 * Switches an object on or off as the settings say, once at the start and again whenever they
 * change, each time after raising RefreshGlowVisibility.
 */
#include "effects/visual_switches.h"

#include "engine/scene/scene_object.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

void VisualSwitch::OnStarted() {
    Listen(ZoPerformanceSettings::Changed, [this] { Apply(); });
    Apply();
}

void VisualSwitch::Apply() {
    RefreshGlowVisibility();
    Owner().SetActive(!Hides());
}

bool ZoItemGlowSwitch::Hides() const { return ZoPerformanceSettings::Current().hideItemGlow; }
bool ZoMobFxSwitch::Hides() const { return ZoPerformanceSettings::Current().hideMobFx; }

}  // namespace ZoMobile
