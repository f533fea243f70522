/*
 * Connects a window's frame to its opening and closing hooks.
 */
#include "ui/window.h"

namespace ZoMobile {

ZoWindow::ZoWindow(WindowLayout layout)
    : frame_(std::move(layout), [this](LayoutView& view) {
          view.Click("btn_close", [this] { Close(); });
          Build(view);
      }) {}

bool ZoWindow::Open() {
    // Taken before Show, so opening a visible window again does not repeat OnOpened.
    bool opened = !Visible();
    if (!frame_.Show()) return false;
    if (opened) OnOpened();
    return true;
}

void ZoWindow::Close() {
    if (!Visible()) return;
    frame_.Hide();
    OnClosed();
}

}  // namespace ZoMobile
