/*
 * Drives the party bar from the session: it decides when the bar is visible, which member each row
 * shows and which row is marked as selected, and turns taps into targets, menus and party
 * requests. Refresh runs on each change of members and builds the bar the first time it is needed;
 * OnFrame handles what changes in between, namely size, selection and the passing status line.
 * Requests that alter the party go through a confirmation first.
 */
#include "windows/party/party_window.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/settings.h"
#include "control/targets/target_selector.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"
#include "windows/party/party_bar.h"
#include "windows/party/voice/voice_controls.h"
#include "windows/social/social_window.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

static constexpr const char* StoredHpText = "ZO.party.hptext";

// One confirmation and what follows it: send runs only after the player agrees, and its result
// picks between the two closing texts.
struct ZoPartyWindow::Question {
    std::string heading, message;
    std::function<bool(PartyFamily&)> send;
    std::string sent, refused;
};

ZoPartyWindow::ZoPartyWindow() = default;
ZoPartyWindow::~ZoPartyWindow() = default;

void ZoPartyWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Party().OnPartyMembersChanged, [this] { Refresh(); });
    // Cleared before Refresh reads it, so a bar hidden in an earlier session comes back.
    userHidden_ = false;
    Refresh();
}

void ZoPartyWindow::Build() {
    // Set before anything can fail, so that a missing layout is reported once and not again at
    // each change of members.
    tried_ = true;
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return Log::Warn("ZOMOBILE_PARTY_UI: canvas or re_party.bytes missing");
    showHpText_ = Settings::GetInt(StoredHpText) == 1;
    const PartyBar::Actions actions{.board = [] { HudActions::Run(HudAction::PartyBoard); },
                                    .gear = [this] { ToggleHpText(); },
                                    .cross = [this] { ConfirmLeave(); },
                                    .chief = [this] { OnMenuChief(); },
                                    .out = [this] { OnMenuOut(); },
                                    .besideMenu = [this] { CloseMenu(); },
                                    .tap = [this](int row) { OnRowTap(row); },
                                    .longPress = [this](int row) { OnRowLongPress(row); }};
    try {
        bar_ = std::make_unique<PartyBar>(ZoUif::OpenInCorner("UI/ZO/re_party"), *canvas, actions);
        voice_ = &bar_->Object().Add<PartyVoiceControls>();
        voice_->Build(*this, *bar_);
    } catch (const DataError& error) {
        // The kind of failure is known only by how the message begins, so this text must stay in
        // step with the one thrown.
        if (std::string_view(error.what()).starts_with("UIF missing"))
            return Log::Warn("ZOMOBILE_PARTY_UI: canvas or re_party.bytes missing");
        Log::Warn("ZOMOBILE_PARTY_UI: UIF parse failed: {}", error.what());
    }
}

// Null without a session, outside a party or past the last member. Member(0) therefore doubles as
// the test for having a party to show.
const PartyMemberInfo* ZoPartyWindow::Member(int row) const {
    if (!Session() || !Session()->Party().InParty()) return nullptr;
    const auto& members = Session()->Party().PartyMembers();
    return row < std::ssize(members) ? &members[row] : nullptr;
}

bool ZoPartyWindow::IsSelf(const PartyMemberInfo& member) const {
    return static_cast<std::uint16_t>(member.Id) == Session()->Self().OwnUserId();
}

// Needs a session. Its callers first get a member from Member or MenuTarget, which give none
// without one.
bool ZoPartyWindow::Leads() const { return Session()->Party().LeadsParty(); }

// ---- Showing

void ZoPartyWindow::Refresh() {
    const bool shown = Member(0) && !userHidden_;
    if (shown && !tried_) Build();
    if (!bar_) return;
    bar_->Object().SetActive(shown);
    if (!shown) return CloseMenu();
    // The menu's member may have left the party while it was open.
    if (menuMember_ && !Session()->Party().ContainsPartyMember(*menuMember_)) CloseMenu();
    // Forgetting the marked id makes the next frame mark the rows afresh, as members may have
    // changed places.
    shownSelection_.reset();
    for (int row = 0; row < PartyBar::Rows; ++row) bar_->Show(row, Member(row), showHpText_);
    voice_->MarkVoiceDirty();
}

void ZoPartyWindow::OnFrame() {
    if (!bar_ || !bar_->Object().Active()) return;
    bar_->Fit();
    UpdateSelection();
    // Unscaled time. A text shown at 10.0 goes with the first frame at 12.5 or later.
    if (statusUntil_ && Clock::UnscaledTime() >= *statusUntil_) {
        statusUntil_.reset();
        bar_->Status("");
    }
}

void ZoPartyWindow::UpdateSelection() {
    const TargetSelector* selector = TargetSelector::Current();
    const NetworkTarget* target = selector ? selector->CurrentNetworkTarget() : nullptr;
    const bool player = target && !target->IsNpc;
    if (player) selfSelected_ = false;
    // A targeted player comes before the own row, and 0 means that no row is marked.
    const std::uint16_t id = player                       ? target->Id
                             : selfSelected_ && Session() ? Session()->Self().OwnUserId()
                                                          : 0;
    // The rows are touched only when the id differs from the last one; after Refresh the empty
    // value differs even from 0.
    if (std::exchange(shownSelection_, id) == id) return;
    for (int row = 0; const PartyMemberInfo* member = row < PartyBar::Rows ? Member(row) : nullptr; ++row)
        bar_->Choose(row, id != 0 && static_cast<std::uint16_t>(member->Id) == id);
}

void ZoPartyWindow::ShowStatus(const std::string& text) {
    if (!bar_) return;
    bar_->Status(text);
    statusUntil_ = Clock::UnscaledTime() + 2.5f;
}

void ZoPartyWindow::TogglePanel() {
    auto* window = ZoClientContext::Find<ZoPartyWindow>();
    if (!window) return;
    // This only lifts or sets the player's own wish; Refresh still shows nothing without a party.
    window->userHidden_ = !window->userHidden_;
    window->Refresh();
}

void ZoPartyWindow::ToggleHpText() {
    showHpText_ = !showHpText_;
    Settings::SetInt(StoredHpText, showHpText_);
    Settings::Save();
    ShowStatus(showHpText_ ? "HP değerleri açık" : "HP değerleri kapalı");
    Refresh();
}

// ---- Members

void ZoPartyWindow::OnRowTap(int row) {
    CloseMenu();
    const PartyMemberInfo* member = Member(row);
    if (!member) return;
    selfSelected_ = IsSelf(*member);
    TargetSelector* selector = TargetSelector::Current();
    if (!selector) return;
    // The old target has to go, or UpdateSelection would find that player and drop selfSelected_
    // again.
    if (selfSelected_) return selector->SetTarget(nullptr);
    const NetworkWorldSync* world = NetworkWorldSync::Active();
    const SceneObject* actor = world ? world->FindPlayer(static_cast<std::uint16_t>(member->Id)) : nullptr;
    // A member without an actor in the world leaves the current target as it is.
    if (auto* target = actor ? actor->Get<NetworkTarget>() : nullptr) selector->SetTarget(target);
}

void ZoPartyWindow::OnRowLongPress(int row) {
    // The member is remembered only if the menu really opened, so menuMember_ being set means that
    // there is a menu to close.
    if (const PartyMemberInfo* member = Member(row); member && bar_->OpenMenu(row))
        menuMember_ = static_cast<std::uint16_t>(member->Id);
}

void ZoPartyWindow::CloseMenu() {
    if (std::exchange(menuMember_, {})) bar_->CloseMenu();
}

const PartyMemberInfo* ZoPartyWindow::MenuTarget() {
    // By its id, since rows move up while the menu is open.
    const auto id = menuMember_;
    // Clears menuMember_, which is why the id is copied first. Without an id no member matches and
    // the result is null.
    CloseMenu();
    for (int row = 0; const PartyMemberInfo* member = Member(row); ++row)
        if (static_cast<std::uint16_t>(member->Id) == id) return member;
    return nullptr;
}

void ZoPartyWindow::Ask(Question question) {
    // The answer may come much later, so both the window and the session are looked up again then;
    // a lost session counts as refused.
    ZoSocialWindow::Confirm(question.heading, question.message, [self = Ref<ZoPartyWindow>(this), question] {
        if (!self) return;
        const bool sent = self->Session() && question.send(self->Session()->Party());
        self->ShowStatus(sent ? question.sent : question.refused);
    });
}

void ZoPartyWindow::OnMenuChief() {
    const PartyMemberInfo* member = MenuTarget();
    if (!member) return;
    if (!Leads()) return ShowStatus("Sadece parti lideri yapabilir");
    if (IsSelf(*member)) return ShowStatus("Önce bir parti üyesi seç");
    // The id is copied into the question, because the member's row may be gone by the time it is
    // answered.
    Ask({"Parti lideri", member->Name + " parti lideri yapılsın mı?",
         [id = member->Id](PartyFamily& party) { return party.SendPartyPromote(id); },
         "Liderlik devredildi: " + member->Name, "Liderlik devri gönderilemedi"});
}

void ZoPartyWindow::OnMenuOut() {
    const PartyMemberInfo* member = MenuTarget();
    if (!member) return;
    // For anyone but the leader, and for the leader on their own row, this means leaving.
    if (!Leads() || IsSelf(*member)) return ConfirmLeave();
    Ask({"Partiden at", member->Name + " partiden atılsın mı?",
         [id = member->Id](PartyFamily& party) { return party.SendPartyKick(id); },
         member->Name + " partiden atıldı", "Atma isteği gönderilemedi"});
}

void ZoPartyWindow::ConfirmLeave() {
    if (!Member(0)) {
        userHidden_ = true;
        return Refresh();
    }
    // A plain member gets the social window's question; for the leader, leaving is put as breaking
    // up the party.
    if (!Leads()) return ZoSocialWindow::ConfirmLeaveParty();
    Ask({"Partiyi dağıt", "Partiyi dağıtmak istiyor musun?", &PartyFamily::LeaveParty, "Parti dağıtıldı",
         "Parti dağıtılamadı"});
}

}  // namespace ZoMobile
