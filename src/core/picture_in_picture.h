#pragma once

#include "base/event.h"
#include "engine/scene/component.h"

namespace ZoMobile {

/// On phones the game can go on in a small window while the player uses another app. The device decides when
/// that opens; this tells it whether the player wants it and is in the world, and saves frames and sound
/// while it is open.
class ZoAndroidPictureInPicture final : public Component {
public:
    static void Bootstrap();

    static bool IsSupported() { return supported_; }
    static bool PermissionAllowed() { return allowed_; }
    static bool IsActive() { return active_; }

    /// The player's choice.
    static bool Enabled();
    static void SetEnabled(bool enabled);
    /// What the settings say about it.
    static const char* SettingLabel();

    /// For whoever caps the frame rate: few frames will do in the small window.
    static int LimitFrameRate(int requested);
    /// The small window opened or closed: time to cap the frame rate again.
    static Event<> OnActiveChanged;

    void OnCreated() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;
    void OnDestroyed() override;

private:
    void Synchronize();
    void SetActive(bool active);

    static inline bool supported_ = false, allowed_ = false, active_ = false;

    double nextPoll_ = 0;
    bool configured_ = false, lastEnabled_ = false, lastReady_ = false, failed_ = false;
    bool pausedBefore_ = false;
    int capBefore_ = 0;
};

}  // namespace ZoMobile
