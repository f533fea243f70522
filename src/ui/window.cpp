#include "ui/window.h"

namespace ZoMobile {

bool ZoWindow::Open() {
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
