#pragma once

#include "windows/social/hub/screen/panel.h"
#include "windows/social/hub/screen/player_look.h"

namespace ZoMobile {

/// Two cards over the panel: what can be done about a player, and who that is.
class HubSheets {
public:
    HubSheets(HubPanel& panel, UiRect& parent);

    /// Not for the own character.
    void OpenActions(std::string name);
    void OpenProfile(std::string name) { Show(std::move(name), true); }
    void Close();
    void Refresh();

private:
    UiRect& AddCard(std::string name, const Place& place);
    void BuildActions();
    void BuildProfile();
    void Show(std::string name, bool profile);
    void RefreshProfile(const SocialHubPlayer* known, bool found);
    void Message();
    void ToggleMute();
    void ToggleBlock();

    HubPanel& panel_;
    std::string player_;  ///< empty while it is closed
    Ref<UiRect> root_, actionCard_, profileCard_;
    Ref<Label> actionName_, actionInfo_, muteLabel_, blockLabel_;
    Ref<Label> profileName_, profileNation_, profileState_, profileFacts_;
    Ref<Button> profileBlock_;
    HubClassDisc disc_;
};

}  // namespace ZoMobile
