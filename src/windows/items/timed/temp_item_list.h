#pragma once

#include "core/session_follower.h"
#include "ui/items/item_tooltip.h"

namespace ZoMobile {

class TempItemPanel;
struct TempItem;

/// Reminds of the items that will expire: once when the character has come, and when the player wants to
/// leave.
class ZoTempItemListWindow final : public SessionFollower {
public:
    /// The current client's list with the ways out of the game; false when it cannot be shown.
    static bool OpenExit();
    /// The same, or else a plain menu with those ways.
    static void OpenExitMenu();
    /// Every character is reminded again; a new run of the client starts so.
    static void ResetStatics();

    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { pending_ = false; }
    void ShowLogin();
    TempItemPanel& Build(const char* name, const char* art);
    void BuildExit();
    void Open(TempItemPanel& panel);
    void Close(const Ref<TempItemPanel>& panel);
    void Select(const TempItem& item, UiRect& frame);
    std::string SkipKey() const;
    void ToggleSkip();
    void ToCharacterSelect();

    Ref<TempItemPanel> loginPanel_, exitPanel_;
    Ref<SceneObject> check_;
    ZoItemTooltipWindow tooltip_;
    std::string character_;  ///< who was reminded last
    bool pending_ = false;   ///< a list waits to be shown
};

}  // namespace ZoMobile
