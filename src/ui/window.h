#pragma once

#include "core/session_follower.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// A window of the game, one for each client (see hud_parts.h). It is made when it is first opened:
///
///   class ZoNameChangeWindow final : public ZoWindow {
///   public:
///       ZoNameChangeWindow() : ZoWindow({.resource = "UI/ZO/re_idchange", .order = 4}) {}
///
///   private:
///       void Bind(TarrowOnlineSession& session) override {
///           Listen(session.Names().OnNameChangeDialog, [this] { Open(); });
///       }
///       void Build(LayoutView& view) override {
///           view.Click("btn_ok", [this] { Ask(); });
///       }
///   };
///
/// Further dialogs of the same window are frames of their own:
///
///   WindowFrame check_{{.resource = "UI/ZO/re_id_check", .order = 5},
///                      [this](LayoutView& view) { view.Click("btn_ok", [this] { Answer(true); }); }};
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
