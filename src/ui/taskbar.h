#pragma once

#include <string>

#include "core/client_instance.h"
#include "core/session_follower.h"

namespace ZoMobile {

inline namespace Engine {
class UiRect;
}

/// The bar along the bottom of the screen, as everybody else knows it; `hud` draws it. Each call means that
/// of the current client, and does nothing without one.
class ZoTaskbar : public SessionFollower {
public:
    /// A line that stays for a moment. A new one takes its place at once.
    static void Notify(const std::string& message) {
        if (ZoTaskbar* bar = ZoClientInstance<ZoTaskbar>::Current()) bar->ShowNotice(message);
    }
    /// How high it stands, in units of the HUD's canvas. What docks at the bottom stays above that.
    static float ReservedHeight() {
        ZoTaskbar* bar = ZoClientInstance<ZoTaskbar>::Current();
        return bar ? bar->reservedHeight_ : 0;
    }
    /// The box in its middle, for marks that stand beside it; null without one.
    static UiRect* InfoBox() {
        ZoTaskbar* bar = ZoClientInstance<ZoTaskbar>::Current();
        return bar ? bar->infoBox_.Get() : nullptr;
    }

protected:
    virtual void ShowNotice(const std::string& message) = 0;

    float reservedHeight_ = 0;
    Ref<UiRect> infoBox_;
};

}  // namespace ZoMobile
