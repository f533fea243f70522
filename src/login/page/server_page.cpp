/*
 * Keeps the choice of a server and turns taps into a connection: Take resets the choice, Tap
 * chooses and may go on to Connect, which locks the page before it hands the index to the login
 * screen.
 */
#include "login/page/server_page.h"

#include "base/clock.h"
#include "login/page/login_screen.h"

namespace ZoMobile {

static constexpr float DoubleTapSeconds = 0.4f;

void ServerPage::Take(const std::vector<ServerListEntry>& servers) {
    servers_ = servers;
    chosen_ = lastTapped_ = -1;
    busy_ = false;
    Show(true);
    OnList();
    Redraw();
}

void ServerPage::SetBusy(bool busy) {
    busy_ = busy;
    Redraw();
}

void ServerPage::Tap(int server) {
    float now = Clock::UnscaledTime();
    // Compared before the last tap is overwritten, or every tap would pass for its own second one.
    bool again = server == lastTapped_ && now - lastTapAt_ < DoubleTapSeconds;
    lastTapped_ = server;
    lastTapAt_ = now;
    Choose(server);
    if (again) Connect();
}

void ServerPage::Choose(int server) {
    chosen_ = server;
    Redraw();
}

void ServerPage::Connect() {
    if (busy_) return;
    if (!MayConnect()) return login_.Say("Önce bir sunucu seçin");
    int server = chosen_;
    SetBusy(true);
    login_.Connect(server);
}

}  // namespace ZoMobile
