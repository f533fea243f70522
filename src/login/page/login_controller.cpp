/*
 * Runs a login from the form to the choice of a server. SubmitLogin replaces the session, lets
 * Follow connect its events to the page, the loading screen and the remembered login, and only
 * then contacts the server. OnFrame pumps the session until a world has it, and what arrives is
 * passed on through the controller's events. Errors end in Fail, which also tests the connection.
 */
#include "login/page/login_controller.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "content/client_profile.h"
#include "core/connection_probe.h"
#include "core/multi_client.h"
#include "login/loading/loading_screen.h"
#include "login/page/remembered_login.h"
#include "login/patch/patch_gate.h"
#include "net/server_settings.h"
#include "session/entry/account.h"
#include "session/session.h"

namespace ZoMobile {

// The client profile has the last word on the configured address, as it has on the port below.
static std::string LoginHost() { return ZoClientProfile::LoginIp(ServerSettings::Read().loginHost); }

static int LoginPort() {
    int port = ServerSettings::Read().loginPort;
    // A port below 1 counts as not set, and the default of a fresh ServerSettings takes its place
    // before the profile is asked.
    return ZoClientProfile::LoginPort(port >= 1 ? port : ServerSettings().loginPort);
}

std::string ReadableStatus(const std::string& status) {
    static constexpr std::pair<std::string_view, const char*> stages[] = {
        {"ConnectingToLogin", "Giriş sunucusuna bağlanılıyor..."},
        {"LoginVersionCheck", "Sürüm kontrol ediliyor..."},
        {"LoginCrypto", "Güvenli bağlantı kuruluyor..."},
        {"LoggingIn", "Giriş yapılıyor..."},
        {"FetchingServerList", "Sunucu listesi alınıyor..."},
        {"ServerListReady", "Sunucu seçerek oyuna başlayabilirsiniz."},
        {"ConnectingToGame", "Oyun sunucusuna bağlanılıyor..."},
        {"CharacterListReady", "Karakter listesi hazır"},
        {"Failed", "Bağlantı hatası"},
        {"GameVersionCheck", "Sürüm kontrol ediliyor..."},
        {"GameLoggingIn", "Oyun sunucusuna giriş yapılıyor..."},
        {"FetchingCharacterList", "Karakterler alınıyor..."},
    };
    auto stage = std::ranges::find(stages, status, [](const auto& row) { return row.first; });
    return stage == std::end(stages) ? status : stage->second;
}

void LoginController::OnCreated() {
    // While that account plays, the form is for others, and what they do leaves it alone.
    if (ZoMultiClient::AccountAlreadyOpen(ZoRememberedLogin::Account())) return;
    // After the return above these keep their empty defaults, so the form starts blank and does
    // not save.
    remember_ = ZoRememberedLogin::IsEnabled();
    account_ = ZoRememberedLogin::Account();
    password_ = ZoRememberedLogin::Password();
}

void LoginController::OnFrame() {
    // Once a world has taken the session over, that pumps it.
    Ref<TarrowOnlineSession> session = session_;
    // The local reference keeps the session alive while its handlers run, even if one of them
    // replaces or hands over session_.
    if (session && !ZoMultiClient::For(session)) session->Pump();
}

void LoginController::OnDestroyed() {
    if (session_ && !ZoMultiClient::Retains(session_)) session_->Disconnect();
}

void LoginController::SetRememberAccount(bool remember) {
    remember_ = remember;
    // An empty account_ means that this form was not given the stored login, so it may not delete
    // it either.
    if (!remember && !account_.empty()) ZoRememberedLogin::Clear();
}

void LoginController::SetStatus(const std::string& status) {
    Log::Info("ZOMOBILE_LOGIN_UI_STATUS: {}", status);
    // Listeners get the raw text, stage names included; ReadableStatus is not applied here.
    StatusChanged(status);
}

bool LoginController::Refuse(const std::string& reason) {
    SetStatus(reason);
    return false;
}

bool LoginController::SubmitLogin(const std::string& typedAccount, const std::string& password) {
    if (!ZoPatchGate::LoginReady()) return Refuse("Önce oyun dosyalarının indirilmesini bekleyin.");
    if (ZoMultiClient::AccountAlreadyOpen(typedAccount))
        return Refuse("Bu hesap zaten açık. Hesaplar düğmesinden geçiş yapabilirsin.");
    // The refusals above leave a running session untouched. From here on the old one is given up.
    if (session_) session_->Disconnect();
    session_ = MakeAsset<TarrowOnlineSession>();
    // Relogin sets both again after this method has succeeded, so a typed login never inherits
    // them.
    switchTo_.clear();
    again_ = false;
    std::string account(Trimmed(typedAccount));
    // Connected before Login so that no early event is missed. It also comes before the check for
    // empty fields, which therefore leaves a new session that has not begun; Relogin recognises
    // that by its Idle stage.
    Follow(account, password);
    if (account.empty() || password.empty()) {
        Refuse("Hesap adi ve sifre gerekli");
        LoginFailed("Hesap adi ve sifre gerekli");
        return false;
    }
    SetStatus("Baglaniliyor...");
    session_->Account().Login(LoginHost(), LoginPort(), account, password);
    return true;
}

void LoginController::Follow(const std::string& account, const std::string& password) {
    TarrowOnlineSession& session = *session_;
    // Copied once for each login, so a page has to set UseServerSelection before it submits.
    session.Account().AutoSelectServer = !UseServerSelection;
    Listen(session.Account().OnLoginNotice, [this](const std::string& text) { SetStatus(text); });
    Listen(session.OnStageChanged, [this](SessionStage stage) { SetStatus(NameOf(stage)); });
    Listen(session.OnError, [this](const std::string& error) { Fail(error); });
    // Also after this scene has gone: the loading screen outlives it.
    session.OnError.Subscribe([client = &session](const std::string& error) {
        // Unless it shows another client's way.
        ClientSlot* slot = ZoMultiClient::For(client);
        // A session without a slot is still logging in, and its error is shown. Otherwise only the
        // foreground client may end the loading screen. The handler holds a plain pointer because
        // a Ref inside the session's own event would keep the session alive.
        if (!slot || slot == ZoMultiClient::Ensure().Foreground())
            ZoLoadingScreen::Abort("Bağlantı hatası: " + error);
    });
    Listen(session.Account().OnLoginAccepted, [this, account, password] {
        // account and password are copies from the moment of submitting, so later typing does not
        // change what is saved. A repeated login was not typed and leaves the stored one alone.
        if (!remember_ || again_) return;
        account_ = account;
        password_ = password;
        try {
            ZoRememberedLogin::Save(account, password);
        } catch (const std::exception& error) {
            // A failed save costs only the convenience; the accepted login goes on.
            Log::Warn("ZOMOBILE_REMEMBER: local save failed: {}", error.what());
        }
    });
    Listen(session.Account().OnServerListReceived, [this](const std::vector<ServerListEntry>& servers) {
        // The player has to see the list.
        if (UseServerSelection && !switchTo_.empty()) ZoLoadingScreen::Abort("Sunucu seçin");
        ServerListReceived(servers);
    });
    // Raised after the handlers above are connected and before anything is sent, so listeners can
    // still add their own in time.
    SessionMade(session);
}

void LoginController::Fail(const std::string& error) {
    // The next login must not go on to a character that was meant for this one.
    switchTo_.clear();
    std::string text = "HATA: " + error + "\n";
    SetStatus(text + "Bağlantı test ediliyor...");
    LoginFailed(error);
    if (!session_ || session_->Stage() == SessionStage::InWorld) return;
    // The probe keeps the session it was started for. If a new login has replaced that by the time
    // of a report, the text is dropped. Each report repeats the error, so it replaces only the
    // line about the test.
    Start(ZoConnectionProbe::Run(LoginHost(), [this, text, tested = session_](const std::string& report) {
        if (tested == session_) SetStatus(text + report);
    }));
}

void LoginController::ConnectToServer(int index) {
    if (!session_) return;
    SetStatus("Sunucuya baglaniliyor...");
    session_->Account().ConnectToServer(index);
}

}  // namespace ZoMobile
