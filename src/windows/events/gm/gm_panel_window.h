#pragma once

#include "core/session_follower.h"
#include "session/owed_answers.h"
#include "ui/window_frame.h"
#include "windows/events/gm/gm_row.h"

namespace ZoMobile {

class GmShotViewer;

/// The server's screens for game masters. Whom the server does not offer them sees nothing of this.
class ZoGmPanelWindow final : public SessionFollower {
public:
    ZoGmPanelWindow();
    bool Visible() const { return frame_.Visible(); }
    void Toggle();
    void OnFrame() override;
    void OnDestroyed() override;

private:
    static constexpr int PerPage = 3, Categories = 10, BackTab = 5;
    static constexpr std::uint8_t EventsScreen = 1;
    struct Nav {
        std::uint8_t Screen = 0;
        std::string Key{}, Search{};
        std::uint16_t Page = 0;
    };
    /// All of a row's action as it was pressed; the server's question is about this, wherever the panel is by
    /// then.
    struct RowAction {
        std::uint8_t screen, action;
        std::string key, rowKey, input;
        bool operator==(const RowAction&) const = default;
    };

    // Making and showing it (gm_panel_window.cpp).
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view);
    void Decorate(LayoutView& view);
    void Hide();
    Routine PrepareContent();
    void ShowStatus(const std::string& text);
    void ScreenshotReady(const std::string& player, const std::string& address);
    GmPanelFamily& Panel() const { return Session()->GmPanel(); }

    // Its screens (gm_panel_screens.cpp).
    bool EventsMode() const { return at_.Screen == EventsScreen; }
    void MenuChanged();
    void SelectTab(int tab);
    void Query(Nav to);
    void Search();
    void SetSearch(const std::string& text);
    void Turn(int step);
    void TabPressed(int tab);
    void PageArrived(const GmPanelPage& page);
    void RenderNavigation(const std::string& title, int page, int pages);
    void RenderGeneric(const std::string& heading);
    void Refresh();
    void RowButton(int index);
    void Send(const RowAction& action, std::uint32_t token);
    void ActionResult(std::uint8_t status, std::uint32_t token, const std::string& message);
    void ToggleEvent(const GmRow& row);

    WindowFrame frame_;
    std::array<std::unique_ptr<GmRow>, PerPage> rows_;
    Ref<UiRect> button_;
    Ref<Label> title_, status_;
    Ref<InputField> search_;
    Ref<GmShotViewer> shot_;
    float statusUntil_ = 0;
    bool requested_ = false, gmContentReady_ = false, gmContentLoading_ = false;

    int category_ = 0, tabIndex_ = 0;
    int tab_ = 0, page_ = 0;  ///< of the events screen
    Nav at_;
    int curPages_ = 1;
    std::optional<GmPanelPage> current_;
    std::vector<Nav> nav_;
    OwedAnswers<RowAction> sent_;
};

}  // namespace ZoMobile
