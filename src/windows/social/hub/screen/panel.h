#pragma once

#include <array>
#include <memory>

#include "engine/canvas/elements.h"
#include "windows/social/hub/manager.h"

namespace ZoMobile {

class HubComposer;
class HubGlobalTab;
class HubPlayersTab;
class HubPmTab;
class HubSheets;

enum class HubTab { Global, Players, Pm };

/// The panel that slides in from the left: a header, three tabs, a line to type in, and sheets over them.
class HubPanel {
public:
    HubPanel(SceneObject& owner, SocialHubManager& manager);
    ~HubPanel();

    void OpenThread(const std::string& name);
    void OpenInbox();
    void Close();
    /// Gone at once.
    void Collapse();
    /// Once a frame.
    void Tick();

    /// Draws everything anew in the next frame.
    void Refresh() { refresh_ = true; }
    void ShowNotice(const std::string& text);
    void OnSayRejected(const std::string& text);
    void OnPmRejected(const std::string& target, const std::string& text);

    // For its parts.
    SocialHubManager& Manager() const { return manager_; }
    HubTab Tab() const { return tab_; }
    void SelectTab(HubTab tab);
    /// After the tab or the open thread has changed.
    void ApplyTab();
    HubGlobalTab& Global() const { return *global_; }
    HubPmTab& Pm() const { return *pm_; }
    HubComposer& Composer() const { return *composer_; }
    HubSheets& Sheets() const { return *sheets_; }

private:
    struct TabParts {
        Ref<Label> label, badge;
        Ref<Image> icon, line;
        Ref<UiRect> page;
    };
    void BuildHeader();
    void BuildTabs();
    void BuildNotice();
    void Open();
    void ShowWhatIsRead();
    void ApplyLayout();
    void LayoutBody();
    void Animate(float step);
    void PlacePanel();
    void RefreshPanel();

    SocialHubManager& manager_;
    Ref<Canvas> canvas_;
    Ref<UiRect> safe_, panel_, body_, noticeBar_;
    Ref<UiGroup> group_;
    Ref<Label> onlineText_, noticeText_;
    Ref<Image> onlineDot_;
    std::array<TabParts, 3> tabs_;
    std::unique_ptr<HubGlobalTab> global_;
    std::unique_ptr<HubPlayersTab> players_;
    std::unique_ptr<HubPmTab> pm_;
    std::unique_ptr<HubComposer> composer_;
    std::unique_ptr<HubSheets> sheets_;

    HubTab tab_ = HubTab::Global;
    bool open_ = false, refresh_ = true;
    float openT_ = 0, panelWidth_ = 0, keyboardInset_ = 0;
    double noticeUntil_ = 0;
    Vec2 laidFor_{0};
    Rect laidSafe_;
};

}  // namespace ZoMobile
