#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/session_follower.h"

namespace ZoMobile {

class PartyBar;
class PartyVoiceControls;
struct PartyMemberInfo;

/// The own party on the HUD, for as long as there is one. A tap selects a member, a long press opens the
/// member menu.
class ZoPartyWindow final : public SessionFollower {
public:
    /// The current client's bar is hidden, or comes back.
    static void TogglePanel();
    void ShowStatus(const std::string& text);
    /// Null for an empty row.
    const PartyMemberInfo* Member(int row) const;

    ZoPartyWindow();
    ~ZoPartyWindow() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Refresh(); }
    void Build();
    void Refresh();
    void UpdateSelection();
    bool IsSelf(const PartyMemberInfo& member) const;
    bool Leads() const;

    void OnRowTap(int row);
    void OnRowLongPress(int row);
    void CloseMenu();
    /// Closes the menu, and tells whom it was about.
    const PartyMemberInfo* MenuTarget();
    void OnMenuChief();
    void OnMenuOut();
    void ConfirmLeave();
    void ToggleHpText();
    struct Question;
    void Ask(Question question);

    std::unique_ptr<PartyBar> bar_;
    Ref<PartyVoiceControls> voice_;
    bool tried_ = false, userHidden_ = false, selfSelected_ = false, showHpText_ = false;
    std::optional<std::uint16_t> menuMember_, shownSelection_;
    std::optional<float> statusUntil_;
};

}  // namespace ZoMobile
