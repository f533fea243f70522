#pragma once

#include <memory>

#include "core/session_follower.h"
#include "ui/window_frame.h"

namespace ZoMobile {

class StatePage;

/// The character window: a frame at the left edge that shows one page at a time. Its own page is the
/// character sheet; the others derive from ZoCharacterTabPage. Static calls mean the current client's.
class ZoCharacterStateWindow final : public SessionFollower {
public:
    /// With the character sheet.
    static void Show();
    static void Hide();
    static bool IsOpen();
    void Toggle();

    /// Where pages stand; null when the window cannot be made.
    UiRect* SharedPanel();
    /// Opens the window with that page, in its size.
    void ShowPage(UiRect& page);
    /// The tabs and the close button, which each page has in its own layout; its own tab looks pressed.
    static void WireTabs(const LayoutPart& page, std::string_view ownTab);

    /// The page that is seen from now on; null when the window closes.
    Event<const UiRect*> PageShown;

    ZoCharacterStateWindow();
    ~ZoCharacterStateWindow() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void FitWindowToCanvas(UiRect& panel, Vec2 room);

    WindowFrame frame_;
    std::unique_ptr<StatePage> state_;
    Ref<UiRect> activePage_;
    float top_ = 80;
    bool tried_ = false;
};

}  // namespace ZoMobile
