/*
 * Keeps the game in step with the device's small window and, while that is shown, lowers the frame
 * cap and pauses the sound. Creation, a poll four times a second, regained focus and a changed
 * setting all lead to Synchronize. It copies the device's answer into the static flags that
 * SettingLabel and LimitFrameRate read, lets SetActive switch the savings, and makes a new offer
 * to the device when the player's wish or the client's readiness has changed. An exception there
 * ends synchronizing for this component for good.
 */
#include "core/picture_in_picture.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/settings.h"
#include "core/game_session.h"
#include "engine/platform/device.h"
#include "engine/platform/frame_pace.h"
#include "engine/sound/sound.h"
#include "session/session.h"

namespace ZoMobile {

static constexpr std::string_view PreferenceKey = "ZO.Android.PictureInPicture.Enabled";
static constexpr double PollSeconds = 0.25;
static constexpr int SmallWindowFrames = 30;

Event<> ZoAndroidPictureInPicture::OnActiveChanged;
static Ref<ZoAndroidPictureInPicture> instance;

void ZoAndroidPictureInPicture::Bootstrap() {
    if (!instance)
        instance = &Scenes::MakePersistent("ZO Android Picture In Picture").Add<ZoAndroidPictureInPicture>();
}

bool ZoAndroidPictureInPicture::Enabled() { return Settings::GetInt(PreferenceKey, 1) != 0; }

void ZoAndroidPictureInPicture::SetEnabled(bool enabled) {
    Settings::SetInt(PreferenceKey, enabled);
    Settings::Save();
    if (instance) instance->Synchronize();
}

const char* ZoAndroidPictureInPicture::SettingLabel() {
    if (!supported_) return "Bu cihazda desteklenmiyor";
    if (!Enabled()) return "Kapalı";
    return allowed_ ? "Açık" : "Telefon izni kapalı";
}

// A request of zero or less is not taken for a low rate: while the window is open, 0, -1 and 60
// all become 30, and 20 stays 20.
int ZoAndroidPictureInPicture::LimitFrameRate(int requested) {
    bool fewEnough = requested > 0 && requested < SmallWindowFrames;
    return active_ && !fewEnough ? SmallWindowFrames : requested;
}

void ZoAndroidPictureInPicture::OnCreated() { Synchronize(); }

void ZoAndroidPictureInPicture::OnFrame() {
    if (Clock::RealSeconds() < nextPoll_) return;
    nextPoll_ = Clock::RealSeconds() + PollSeconds;
    Synchronize();
}

void ZoAndroidPictureInPicture::OnFocus(bool focused) {
    if (focused) Synchronize();
}

void ZoAndroidPictureInPicture::OnDestroyed() {
    SetActive(false);
    supported_ = allowed_ = false;
}

/// The client in front plays.
static bool ReadyForSmallWindow() {
    const GameSession& client = *GameSession::InFront();
    const auto& session = client.ActiveSession();
    return client.InWorld() && session && session->Stage() == SessionStage::InWorld &&
           session->GameConnectionActive();
}

void ZoAndroidPictureInPicture::Synchronize() {
    if (failed_) return;
    try {
        Device& device = Device::Current();
        auto window = device.GetSmallWindow();
        supported_ = window.supported;
        allowed_ = window.allowed;
        SetActive(window.shown);
        bool enabled = Enabled(), ready = ReadyForSmallWindow();
        // The initial values are both false, so configured_ is what lets a first offer through
        // when nothing is enabled or ready.
        if (configured_ && enabled == lastEnabled_ && ready == lastReady_) return;
        device.OfferSmallWindow(enabled, ready);
        configured_ = true;
        lastEnabled_ = enabled;
        lastReady_ = ready;
    } catch (const std::exception& error) {
        failed_ = true;
        supported_ = allowed_ = false;
        SetActive(false);
        Log::Warn("ZOMOBILE_PIP: Android küçük pencere kullanılamıyor. {}", error.what());
    }
}

void ZoAndroidPictureInPicture::SetActive(bool active) {
    // A repeated true would store the lowered cap and the paused sound as the state to return to.
    if (active == active_) return;
    // Has to precede the cap below, because LimitFrameRate reads it.
    active_ = active;
    if (active) {
        capBefore_ = FramePace::Cap();
        pausedBefore_ = Sound::Paused();
        FramePace::SetCap(LimitFrameRate(capBefore_));
        Sound::SetPaused(true);
    } else {
        FramePace::SetCap(capBefore_);
        Sound::SetPaused(pausedBefore_);
    }
    // Listeners find the flag, the cap and the sound already switched.
    OnActiveChanged();
}

}  // namespace ZoMobile
