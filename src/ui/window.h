#pragma once

#include "core/session_follower.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// A window of the game, one for each client (see hud_parts.h). It is made when it is first opened:
///
///   class ZoFriendWindow final : public ZoWindow {
///   public:
///       ZoFriendWindow() : ZoWindow({.resource = "UI/ZO/Quorlen/re_friends", .maxScale = 1.4f}) {}
///
///   private:
///       void Bind(TarrowOnlineSession& session) override {
///           Listen(session.Friends().OnFriendsChanged, [this] { Redraw(); });
///       }
///       void Build(LayoutView& view) override {
///           view.Click("btn_add", [this] { AskForName(); });
///           rows_ = view.Rows("base_friend", 10);
///       }
///       void OnOpened() override { Redraw(); }
///   };
///
/// Further dialogs of the same window are frames of their own:
///
///   WindowFrame reading_{{.resource = "UI/ZO/Quorlen/re_letter", .order = 1},
///                        [this](LayoutView& view) { BuildReading(view); }};
class ZoWindow : public SessionFollower {
public:
    bool Visible() const { return frame_.Visible(); }
    /// False when the window cannot be made.
    bool Open();
    void Close();
    void Toggle() { Visible() ? Close() : void(Open()); }

protected:
    explicit ZoWindow(WindowLayout layout);

    /// Once, before it is first seen. "btn_close" closes it already.
    virtual void Build(LayoutView& view) = 0;
    virtual void OnOpened() {}
    virtual void OnClosed() {}

    WindowFrame& Frame() { return frame_; }
    /// Of a window that has been opened before.
    LayoutView& View() { return *frame_.View(); }

private:
    WindowFrame frame_;
};

}  // namespace ZoMobile
