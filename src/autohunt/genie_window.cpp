/*
 * Ties together the settings, the hunter, the session and the views. A button's id goes through
 * Click, which changes settings or sends a request, and the views are drawn again; the server's
 * answer comes back through GenieChanged. Each frame first follows the session's character and
 * stage and then gives the hunter its tick. The views may be missing, so the code here checks for
 * them and the hunt goes on without them. A request stays in awaited_ until it is answered or its
 * time is up, and blocks further ones.
 */
#include "autohunt/genie_window.h"

#include "autohunt/area_ring.h"
#include "autohunt/views/main_window.h"
#include "autohunt/views/picker.h"
#include "autohunt/views/quick_bar.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "content/content_resources.h"
#include "control/targets/target_selector.h"
#include "core/multi_client.h"
#include "session/nearby/states.h"
#include "session/self/genie.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

constexpr float AnswerWithin = 7, PreviewSeconds = 10;

// A layout that is missing or cannot be read is logged and gives nothing, so the caller can do
// without views.
std::optional<ZoUif::Node> LoadLayout(const std::string& name) {
    const std::string resource = "UI/ZO/" + name;
    try {
        if (ZoContentResources::Load<DataAsset>(resource)) return ZoUif::OpenInCorner(resource);
        Log::Warn("ZOMOBILE_GENIE_UIF_MISSING: {}", name);
    } catch (const std::exception& error) {
        Log::Error("ZOMOBILE_GENIE_UIF: {} {}", name, error.what());
    }
    return std::nullopt;
}

}  // namespace

// Members are initialised in the order of their declaration, which matters here: both bars read
// mainLayout, and the main window takes the width of the finished quick bar.
struct ZoGenieWindow::Views {
    Views(ZoGenieWindow& genie, Canvas& canvas, ZoUif::Node mainNodes, ZoUif::Node quickNodes)
        : root(&canvas),
          room(canvas.SafeArea()),
          mainLayout(std::move(mainNodes)),
          small(genie, canvas, std::move(quickNodes), mainLayout),
          main(genie, canvas, mainLayout, small.Frame().Rectangle()->Width()),
          picker(genie, canvas) {}

    Ref<Canvas> root;
    Rect room;
    ZoUif::Node mainLayout;
    GenieQuickBar small;
    GenieMainWindow main;
    GeniePicker picker;
};

// ---- Life

ZoGenieWindow::ZoGenieWindow() = default;
ZoGenieWindow::~ZoGenieWindow() = default;

void ZoGenieWindow::OnCreated() {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return;
    // Both layouts are needed; with one alone there are neither views nor a ring.
    auto main = LoadLayout("re_genie"), quick = LoadLayout("re_genie_sub");
    if (!main || !quick) return;
    views_ = std::make_unique<Views>(*this, *canvas, std::move(*main), std::move(*quick));
    DrawSmall();
    Owner().GetOrAdd<ZoGenieAreaRing>().Window = this;
}

void ZoGenieWindow::OnDestroyed() {
    hunter_.End();
    if (!views_) return;
    views_->picker.Close();
    views_->main.Frame().Destroy();
    views_->small.Frame().Destroy();
}

// The hunter lets go but does not end, so its home anchor stays for the next session. An open
// request is dropped, as its answer would belong to the old one.
void ZoGenieWindow::Unbind() {
    hunter_.LetGo();
    wasInWorld_ = false;
    awaited_.reset();
}

void ZoGenieWindow::Bind(TarrowOnlineSession& session) {
    Unbind();
    Listen(session.Genie().OnGenieChanged, [this] { GenieChanged(); });
    Listen(session.Magic().OnMagicProcess, [this, &session](const MagicProcessInfo& magic) {
        // Text comes back only when an attack skill of the own character was refused; other
        // results leave the status as it is.
        if (auto refusal = hunter_.MagicResult(session, magic)) SetStatus(std::move(*refusal));
        hunter_.LeaderMagic(session, magic);
    });
    Listen(session.States().OnPlayerAttacked, [this, &session](std::uint16_t attacker, std::uint16_t target) {
        hunter_.LeaderAttack(session, attacker, target);
    });
    FollowCharacter(session);
    session.Genie().RequestGenieOptions();
    DrawSmall();
    DrawMain();
}

bool ZoGenieWindow::FollowCharacter(TarrowOnlineSession& session) {
    if (!session.Self().HasSelfInfo()) return false;
    const SelfPlayerInfo& self = session.Self().SelfInfo();
    // The name decides whose local settings are loaded, so a mere change of class keeps them.
    const bool sameName = self.Name == settings_.loadedFor;
    if (sameName && self.ClassId == settings_.classId) return false;
    if (!sameName) settings_.LoadLocal(self.Name);
    // TakeClass has to stand on the left: behind a true !sameName it would be skipped for a new
    // character.
    return settings_.TakeClass(self.ClassId) || !sameName;
}

// ---- Each frame

void ZoGenieWindow::OnFrame() {
    const auto timing = ZoRuntimeTiming::Measure(WorkKind::GenieLoop);
    // The safe area changes when a screen is turned, for one; the windows are then brought back
    // inside it.
    if (views_ && views_->root && views_->root->SafeArea() != views_->room) {
        views_->room = views_->root->SafeArea();
        views_->small.Frame().ClampWindow();
        views_->main.Frame().ClampWindow();
    }
    if (Session()) Watch(*Session());
    // A null session makes the hunter stop, which is how a suspended client is halted while its
    // session lives on.
    hunter_.TickCombat(Suspended() ? nullptr : Session().Get());
}

void ZoGenieWindow::Watch(TarrowOnlineSession& session) {
    if (FollowCharacter(session)) {
        session.Genie().RequestGenieOptions();
        SyncAutoParty();
        DrawSmall();
        DrawMain();
    }
    // Compares with the last frame, so the party code is sent once on entering the world and not
    // all the time.
    if (const bool inWorld = session.Stage() == SessionStage::InWorld; inWorld != wasInWorld_) {
        wasInWorld_ = inWorld;
        SyncAutoParty();
        DrawSmall();  // its buttons work only in the world
    }
    // Without this limit a lost answer would leave the start and stop buttons dead, since clicks
    // are ignored while one is awaited.
    if (awaited_ && Clock::UnscaledTime() - requestAt_ > AnswerWithin) {
        awaited_.reset();
        Refuse("Sunucu Genie isteğini onaylamadı. Süre, premium ve bölgeyi kontrol et.");
        DrawSmall();
    }
}

bool ZoGenieWindow::Suspended() const {
    const ClientSlot* slot = ZoMultiClient::For(*this);
    return slot && slot->Suspended;
}

// ---- The server

bool ZoGenieWindow::GenieActive() const { return Session() && Session()->Genie().GenieActive(); }
int ZoGenieWindow::GenieHours() const { return Session() ? Session()->Genie().GenieHours() : 0; }
bool ZoGenieWindow::MayRequest() const {
    return !awaited_ && Session() && Session()->Stage() == SessionStage::InWorld;
}

void ZoGenieWindow::GenieChanged() {
    // News of the hours or of the settings may come before the answer.
    if (awaited_ && awaited_ != GenieActive()) return DrawSmall();
    // Also reached when nothing was awaited, so a hunt that begins or ends without a request here
    // is shown as well.
    awaited_.reset();
    SetStatus(GenieActive() ? "Genie çalışıyor" : "Genie durdu");
    DrawSmall();
}

void ZoGenieWindow::RequestStart() {
    // GenieHours is 0 without a session, so this return also guards the use of Session() further
    // down.
    if (GenieHours() == 0) return Refuse("Genie süresi yok. Spirit veya süre yükle.");
    if (GenieActive()) return;
    if (Session()->Genie().RequestGenieStart()) return Await(true, "Sunucu onayı bekleniyor...");
    Refuse("Genie başlatılamadı; oyuna girip süreyi kontrol et.");
}

void ZoGenieWindow::RequestStop() {
    if (GenieActive() && Session()->Genie().RequestGenieStop())
        Await(false, "Sunucu durdurma onayı bekleniyor...");
}

void ZoGenieWindow::Refuse(const char* why) {
    ZoTaskbar::Notify(why);
    SetStatus(why);
}

void ZoGenieWindow::Await(bool active, const char* status) {
    awaited_ = active;
    requestAt_ = Clock::UnscaledTime();
    SetStatus(status);
}

void ZoGenieWindow::SyncAutoParty() {
    // The code can be sent in the world only; saved earlier, it goes out when Watch sees the
    // character enter.
    if (!Session() || Session()->Stage() != SessionStage::InWorld) return;
    const bool wanted = settings_.Flag(GenieSwitch::AutoParty);
    const std::string& code = settings_.partyCode;
    if (wanted && code.empty()) return SetStatus("Auto Party için PT KODU yaz");
    if (Session()->Genie().SetGeniePartyPass(wanted, wanted ? code : ""))
        SetStatus(wanted ? "Auto Party açık: oyuncular +" + code + " yazınca party isteği gider"
                         : "Auto Party kapalı");
}

// ---- The player

void ZoGenieWindow::Click(const std::string& id) {
    const TargetSelector* selector = TargetSelector::Current();
    if (id == "btn_genie_open" || id == "btn_close") {
        // The open button toggles: with the main window already visible, opens is false and the
        // window is hidden, as it is by btn_close.
        const bool opens = views_ && id == "btn_genie_open" && !views_->main.Visible();
        if (opens && Session()) Session()->Genie().RequestGenieOptions();
        if (views_) views_->main.Show(opens);
    } else if (id == "btn_genie_start" || id == "btn_genie_stop") {
        if (awaited_) return;
        id == "btn_genie_start" ? RequestStart() : RequestStop();
        DrawSmall();
    } else if (settings_.monsters.HandleTargetClick(id,
                                                    selector ? selector->CurrentNetworkTarget() : nullptr)) {
        settings_.SaveLocal();
        DrawSmall();
        DrawMain();
    } else if (id == "btn_attack" || id == "btn_recovery" || id == "btn_assist" || id == "btn_etc" ||
               id == "btn_explan") {
        // The tab is what follows the first underscore: "btn_recovery" gives "recovery". Only
        // btn_explan has a page of another name.
        tab_ = id == "btn_explan" ? "explain" : id.substr(id.find('_') + 1);
        DrawSmall();
    } else {
        Switch(id);
        DrawMain();
    }
}

void ZoGenieWindow::Switch(const std::string& id) {
    using namespace GenieSwitch;
    settings_.Switch(id);
    // ComboActive wants the flag, which was just set, and a Rogue. For another class the twin id
    // takes the switch back, and nothing is saved.
    if (id == Combo && !ComboActive()) {
        settings_.Switch(Twin(id));
        return SetStatus("3 - 5 Combo yalnız okçu (Rogue/yay) içindir");
    }
    // When the twin is one of the three attacks, this id has turned that attack off, so what is
    // under way must end; walking ends with it for AutoAttack alone.
    if (const std::string off = Twin(id); off == AutoAttack || off == BasicAttack || off == Combo)
        hunter_.StopAttack(off == AutoAttack);
    settings_.SaveLocal();
}

void ZoGenieWindow::SaveSettings() {
    settings_.SaveLocal();
    SyncAutoParty();
    SetStatus("Genie ayarları kaydedildi");
}

void ZoGenieWindow::PreviewArea() { areaPreviewUntil_ = Clock::UnscaledTime() + PreviewSeconds; }

// ---- The views

void ZoGenieWindow::SetStatus(std::string status) {
    // Kept even without views, so that Status() has the latest text.
    status_ = std::move(status);
    if (views_) views_->main.ShowStatus();
}

void ZoGenieWindow::DrawSmall() {
    if (views_) views_->small.Draw();
}

void ZoGenieWindow::DrawMain() {
    if (views_) views_->main.Draw();
}

void ZoGenieWindow::OpenPicker(int slot) {
    if (views_) views_->picker.Open(slot);
}

void ZoGenieWindow::ClosePicker() {
    if (views_) views_->picker.Close();
}

UiRect* ZoGenieWindow::QuickWindow() const { return views_ ? views_->small.Frame().Rectangle() : nullptr; }

void ZoGenieWindow::ShiftQuick(Vec2 delta) {
    // A quick window exists only with views_, so the one check covers both.
    if (QuickWindow()) views_->small.Frame().Shift(delta);
}

}  // namespace ZoMobile
