#include "windows/social/social_window.h"

#include "core/client_context.h"
#include "session/party/party.h"
#include "ui/ui_canvas.h"
#include "windows/social/overlay/dialogs.h"

namespace ZoMobile {

struct ZoSocialWindow::Parts {
    Parts(ZoSocialWindow& window, Canvas& canvas) : window(window), dialogs(canvas) {}

    ZoSocialWindow& window;
    OverlayDialogs dialogs;
};

ZoSocialWindow::ZoSocialWindow() = default;
ZoSocialWindow::~ZoSocialWindow() = default;

ZoSocialWindow::Parts* ZoSocialWindow::Current() {
    auto* window = ZoClientContext::Find<ZoSocialWindow>();
    return window ? window->parts_.get() : nullptr;
}

void ZoSocialWindow::OnCreated() {
    if (Canvas* canvas = ZoUiCanvas::Find()) parts_ = std::make_unique<Parts>(*this, *canvas);
}

void ZoSocialWindow::OnDestroyed() { parts_ = nullptr; }

void ZoSocialWindow::Bind(TarrowOnlineSession&) {}

void ZoSocialWindow::OnFrame() {
    if (parts_) parts_->dialogs.Tick();
}

void ZoSocialWindow::Notify(std::string text) {
    if (Parts* parts = Current()) parts->dialogs.Notify(std::move(text));
}

void ZoSocialWindow::Confirm(std::string heading, std::string message, std::function<void()> confirm,
                             std::function<void()> cancel) {
    if (Parts* parts = Current())
        parts->dialogs.Ask({std::move(heading), std::move(message), std::move(confirm), std::move(cancel)});
}

void ZoSocialWindow::ConfirmLeaveParty() {
    Confirm("Partiden ayrıl", "Partiden ayrılmak istiyor musun?", [] {
        Parts* parts = Current();
        const bool sent = parts && parts->window.Session() && parts->window.Session()->Party().LeaveParty();
        Notify(sent ? "Ayrılma isteği gönderildi." : "Partiden ayrılamadı.");
    });
}

}  // namespace ZoMobile
