#pragma once

#include <map>
#include <memory>

#include "ui/layout/layout_view.h"

namespace ZoMobile {

class ClanFamily;
class ZoClanWindow;
struct ClanMemberInfo;

/// What can be done on the clan's page, with its dialogs and its status line.
class ClanActions {
public:
    explicit ClanActions(ZoClanWindow& window) : window_(window) {}

    /// The dialogs lie in the page's layout, and are made only when they are asked for.
    void TakeDialogs(ZoUif::Node& layout);
    void StandOn(const LayoutView& page) { page_ = &page.Root(); }
    /// False for an id that is no action.
    bool BindClanAction(std::string_view id, Button& button);
    void ShowResult(std::uint8_t sub, std::uint8_t result);
    void CloseDialog();
    void Tick();

private:
    using Request = std::function<bool(ClanFamily&)>;
    struct Dialog {
        std::string group, text;
        int limit = 0;
        bool lines = false;
    };

    void AppointSelected();
    void TransferSelected();
    void PartySelected();
    void WhisperSelected();
    void InviteTarget();
    void RemoveSelected();
    void OpenMemoDialog();
    void OpenNoticeDialog();

    // Each says why not.
    const ClanMemberInfo* RequireSelection();
    bool RequireChief(const char* refusal = "Bunu yalnız klan lideri yapabilir.");
    bool RequireOther(const ClanMemberInfo& member);
    bool IsSelf(const ClanMemberInfo& member) const;

    void Ask(const std::string& question, Request request, std::string sentText);
    void Send(const Request& request, const std::string& sentText);
    void Sent(bool sent, const std::string& text);
    /// False when the layout has no such dialog. `confirm` gets the typed text, none without a field.
    bool OpenDialog(const Dialog& dialog, std::function<void(const std::string*)> confirm);
    void ShowStatus(const std::string& text);

    ZoClanWindow& window_;
    Ref<UiRect> page_;
    ZoUif::Area source_;
    std::map<std::string, ZoUif::Node> dialogNodes_;
    std::unique_ptr<LayoutView> dialog_;
    Ref<Label> status_;
    float statusUntil_ = 0;
};

}  // namespace ZoMobile
