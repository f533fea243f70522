#pragma once

#include <memory>
#include <optional>

#include "autohunt/hunter.h"
#include "autohunt/settings.h"
#include "core/session_follower.h"

namespace ZoMobile {

inline namespace Engine {
class UiRect;
}

/// The automatic hunt of a client, on its HUD: it keeps the character's settings, asks the server to start
/// and stop, lets the hunter play, also in the background, and answers the buttons of the views.
class ZoGenieWindow final : public SessionFollower {
public:
    ZoGenieWindow();
    ~ZoGenieWindow() override;

    GenieSettings& Options() { return settings_; }
    GenieHunter& Hunter() { return hunter_; }

    // ---- For bars that keep clear of the quick bar

    /// Null when there is none.
    UiRect* QuickWindow() const;
    /// In units of its parent; it stays on the screen, and there from now on.
    void ShiftQuick(Vec2 delta);

    // ---- For the views

    /// Every button goes through here, by its id; one that is not known is a switch.
    void Click(const std::string& id);
    void SaveSettings();
    /// Tells the server by which code others get into the party.
    void SyncAutoParty();
    void DrawSmall();
    void DrawMain();
    void ClosePicker();
    void OpenPicker(int slot);

    const std::string& Status() const { return status_; }
    void SetStatus(std::string status);

    bool GenieActive() const;
    int GenieHours() const;
    std::string GenieTimeLeft() const { return "Time Left : " + std::to_string(GenieHours()) + " Hour(s)"; }
    /// The buttons for start and stop can be used.
    bool MayRequest() const;
    bool ComboActive() const { return hunter_.ComboActive(Session().Get()); }
    /// The page of a layout that is shown.
    const std::string& Tab() const { return tab_; }

    // ---- For the ring on the ground

    /// It is shown for a while, though nobody hunts.
    void PreviewArea();
    float AreaPreviewUntil() const { return areaPreviewUntil_; }
    /// The client is on its way into another zone.
    bool Suspended() const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Views;

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    /// True when the session plays another character than the settings were for.
    bool FollowCharacter(TarrowOnlineSession& session);
    void Watch(TarrowOnlineSession& session);
    void GenieChanged();

    void RequestStart();
    void RequestStop();
    void Await(bool active, const char* status);
    /// Tells it as a notice, too: the quick bar has no room for words, and the main window may be closed.
    void Refuse(const char* why);
    void Switch(const std::string& id);

    GenieSettings settings_;
    GenieHunter hunter_{settings_};
    std::unique_ptr<Views> views_;  ///< none without a canvas or the layouts
    std::string status_ = "Genie ayarları yükleniyor", tab_ = "attack";
    bool wasInWorld_ = false;
    std::optional<bool> awaited_;                 ///< whether the server shall let it hunt
    float requestAt_ = 0, areaPreviewUntil_ = 0;  ///< unscaled
};

}  // namespace ZoMobile
