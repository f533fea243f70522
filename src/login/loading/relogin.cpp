#include <optional>

#include "base/clock.h"
#include "core/multi_client.h"
#include "login/loading/loading_screen.h"
#include "login/page/login_controller.h"
#include "session/entry/account.h"
#include "session/session.h"

namespace ZoMobile {

/// How long the server may take to let go of the old session, and then this client.
static constexpr double ServerSeconds = 4, ClientSeconds = 10;

/// Waits for the next login scene. Only ever in memory.
struct QueuedLogin {
    std::string account, password;
    std::string serverIp, serverName;  ///< that the account played on
    std::string switchTo;              ///< a character; none lets the player choose
};
static std::optional<QueuedLogin> queued;

bool LoginController::QueueRelogin(const Ref<TarrowOnlineSession>& current, const std::string& switchTo) {
    if (!current || ZoMultiClient::MultipleAccounts()) return false;
    AccountFamily& account = current->Account();
    if (account.AccountName().empty() || account.ReloginPassword().empty()) return false;
    const ServerListEntry& server = account.ChosenServer();
    queued = {account.AccountName(), account.ReloginPassword(), server.Ip, server.Name, switchTo};
    ZoMultiClient::CloseForeground();
    return true;
}

bool LoginController::ReturnToCharacterSelect(const Ref<TarrowOnlineSession>& current) {
    return QueueRelogin(current, "");
}

bool LoginController::SwitchToCharacter(const Ref<TarrowOnlineSession>& current, const std::string& name) {
    if (name.empty() || !QueueRelogin(current, name)) return false;
    ZoLoadingScreen::BeginEntering(name);
    return true;
}

void LoginController::OnStarted() {
    if (queued) Start(Relogin());
}

Routine LoginController::Relogin() {
    QueuedLogin login = *std::exchange(queued, std::nullopt);
    co_await NextFrame();  // the page that shows the status starts after this
    SetStatus("Karakter seçimine dönülüyor…");
    co_await RealSeconds(ServerSeconds);
    double deadline = Clock::RealSeconds() + ClientSeconds;
    while (ZoMultiClient::AccountAlreadyOpen(login.account) && Clock::RealSeconds() < deadline)
        co_await NextFrame();
    // The form can be used meanwhile; what the player began there goes on. An empty one begins nothing.
    if (session_ && session_->Stage() != SessionStage::Idle) co_return;
    if (!SubmitLogin(login.account, login.password)) {
        ZoLoadingScreen::Abort("Giriş yapılamadı");
        co_return;
    }
    again_ = true;
    switchTo_ = login.switchTo;
    session_->Account().PreferredServerIp = login.serverIp;
    session_->Account().PreferredServerName = login.serverName;
}

}  // namespace ZoMobile
