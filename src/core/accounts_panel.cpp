/*
 * Builds one overlay at the start and fills it anew each frame from ZoMultiClient, which owns the
 * clients and does the switching, adding, closing and retrying. The overlay has a button that
 * opens the overview, the overview with a live picture for each client, and a box that accompanies
 * a change of zone. Taps pass straight to ZoMultiClient or set a short deadline, closeArmedUntil_
 * or copiedUntil_, by which later frames choose their text.
 */
#include "core/accounts_panel.h"

#include "base/clock.h"
#include "core/multi_client.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/safe_area.h"
#include "engine/draw/render_texture.h"
#include "engine/platform/device.h"
#include "session/entry/recovery.h"
#include "session/self/genie.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

// Sizes are in units of a screen of 1280 by 720.
static constexpr Vec2 OverviewSize{1140, 410}, ZoneBoxSize{540, 148};
// How long a first tap on closing stays valid, and how long the note about copying stays, both in
// unscaled seconds.
static constexpr float ArmedSeconds = 4, CopiedSeconds = 2.5f;
static const ImageStyle ButtonStyle{.color = {0.14f, 0.22f, 0.31f, 1}};

static Place Middle(Vec2 position, Vec2 size) { return Place::At(Corner::Center, position, size); }

static Button& AddTextButton(Parent parent, std::string name, const Place& place, std::string text,
                             std::function<void()> click) {
    return AddButton(parent, std::move(name), place, ButtonStyle, std::move(text), {.size = 16},
                     std::move(click));
}

/// Shrinks a box where the safe area is too small for it with these margins.
static float ScaleToFit(Vec2 room, Vec2 box, Vec2 margins) {
    // For a room of 1000 by 600 and the overview with margins of 20 and 30, this gives 980 / 1140
    // = 0.86 and 570 / 410 = 1.39; the smaller one counts.
    Vec2 fits = (room - margins) / box;
    // A box is never enlarged. The lower bound also keeps the scale above zero where the room is
    // smaller than the margins.
    return std::max(0.2f, std::min({1.0f, fits.x, fits.y}));
}

// Touches the object only when something changes, so it can be called each frame.
static void Show(const Component& element, bool shown) {
    if (element.Owner().Active() != shown) element.Owner().SetActive(shown);
}

// ---- Building

void ZoMultiClientPanel::OnStarted() {
    canvas_ = &Canvas::Make("Multi Account Overlay", 300, {.reference = {1280, 720}, .match = 0.5f});
    canvas_->Owner().SetParent(&Owner());
    // All else hangs below this element, so that moving it to the safe area moves the whole
    // overlay.
    safe_ = &AddElement(*canvas_, "SafeArea", Place::Fill());
    back_ = &AddTextButton(*safe_, "Accounts", Place::At(Corner::TopLeft, {12, -12}, {150, 44}), "Hesaplar",
                           [this] { ToggleOverview(); });
    BuildOverview();
    BuildZoneBox();
}

void ZoMultiClientPanel::BuildOverview() {
    constexpr float Notch = -500;  // it reaches below any
    // It takes the touches beside the overview. The negative margins let it grow past the safe
    // area to the edges of the screen.
    blocker_ = &AddImage(*safe_, "InputBlocker", Place::Fill(Notch, Notch, Notch, Notch),
                         {.color = {0, 0, 0, 0.45f}, .touch = true});
    overview_ = &AddImage(*safe_, "AccountsOverview", Middle({0, 0}, OverviewSize),
                          {.color = {0.035f, 0.045f, 0.065f, 0.98f}, .touch = true});
    AddLabel(*overview_, "Label", Middle({-35, 170}, {950, 40}),
             "HESAPLAR · Canlı görüntüye dokunarak geçiş yap", {.size = 22});
    AddTextButton(*overview_, "Hide", Middle({523, 171}, {60, 38}), "×", [this] { HideOverview(); });
    // The cards are made once; UpdateOverview shows as many as there are clients.
    for (std::size_t i = 0; i < cards_.size(); ++i) BuildCard(i);
    add_ = &AddTextButton(*overview_, "AddAccount", Middle({-460, -170}, {180, 38}), "+ Hesap ekle",
                          [] { ZoMultiClient::Ensure().AddAccount(); });
    AddTextButton(*overview_, "CloseAccount", Middle({455, -170}, {190, 38}), "Seçili hesabı kapat",
                  [this] { CloseTapped(); });
    status_ = &AddLabel(*overview_, "Label", Middle({0, -133}, {700, 38}), "", {.size = 14});
    // Comes last, as it needs both the blocker and the overview to exist.
    ShowOverview(false);
}

void ZoMultiClientPanel::BuildCard(std::size_t index) {
    Card& card = cards_[index];
    // The first three stand at -370, 0 and 370, which leaves 20 between cards 350 wide.
    float x = static_cast<float>(index) * 370 - 370;
    card.card = &AddImage(*overview_, "Account" + std::to_string(index), Middle({x, 0}, {350, 260}),
                          {.color = {0.09f, 0.12f, 0.17f, 1}});
    card.view = &AddTexture(*card.card, "LiveView", Middle({0, 27}, {340, 191}), nullptr);
    card.view->SetTakesTouches(true);
    // The tap keeps the index and not the client, and looks up who stands there at that moment.
    // The bound matters if a client has closed since the card was drawn.
    card.view->Owner().Add<Button>().SetClick([index] {
        auto& clients = ZoMultiClient::Ensure();
        if (index < clients.Slots().size()) clients.Select(clients.Slots()[index].Get());
    });
    card.label = &AddLabel(*card.card, "Label", Middle({0, -99}, {330, 56}), "", {.size = 16});
}

void ZoMultiClientPanel::BuildZoneBox() {
    zoneBox_ = &AddImage(*safe_, "ZoneTransitionStatus", Place::At(Corner::Bottom, {0, 12}, ZoneBoxSize),
                         {.color = {0.035f, 0.045f, 0.065f, 0.97f}, .touch = true});
    zoneTitle_ = &AddLabel(*zoneBox_, "Label", Middle({0, 52}, {508, 28}), "Harita geçişi",
                           {.size = 19, .bold = true});
    zoneMessage_ = &AddLabel(*zoneBox_, "Label", Middle({0, 12}, {508, 52}), "", {.size = 15});
    retry_ = &AddTextButton(*zoneBox_, "RetryZone", Middle({-174, -46}, {160, 38}), "Tekrar dene",
                            [] { ZoMultiClient::Ensure().Zones().Retry(); });
    AddTextButton(*zoneBox_, "CopyZoneDiagnostics", Middle({0, -46}, {170, 38}), "Bilgiyi kopyala",
                  [this] { CopyDiagnostics(); });
    // Always to be seen in the box, but usable only once the change has failed.
    closeZone_ = &AddTextButton(*zoneBox_, "CloseZoneAccount", Middle({174, -46}, {160, 38}), "Hesabı kapat",
                                [] { ZoMultiClient::Ensure().Zones().CloseFailed(); });
    Show(*zoneBox_, false);
}

// ---- Each frame

void ZoMultiClientPanel::OnFrame() {
    ZoMultiClient& clients = ZoMultiClient::Ensure();
    canvas_->SetEnabled(!clients.Slots().empty());
    // With no client left the overview is closed too, or it would stand open as soon as the next
    // one appears.
    if (!canvas_->Enabled()) return HideOverview();
    // Set anew each frame, since the safe area can change when the device is turned.
    safe_->SetPlace(SafeAreaPlace());
    UpdateZoneBox(clients);
    // Elsewhere the world's own HUD leads to the clients.
    const ClientSlot* front = clients.Foreground();
    // The button is needed with nobody in front, or with a client in the middle of changing zones.
    // Where only its HUD is covered, it takes more than one account as well.
    const bool needed =
        !front || front->Suspended || (front->HudCovered && ZoMultiClient::MultipleAccounts());
    Show(*back_, needed && !clients.Busy() && !OverviewVisible());
    if (OverviewVisible()) UpdateOverview(clients);
}

static const char* StateOf(const ClientSlot& slot) {
    // The first state that applies wins. Reconnecting is asked before the connection, which may
    // well be down at that time and would read as lost.
    if (slot.Suspended) return "Harita değişiyor";
    if (slot.Session->Recovery().IsReconnecting()) return "Yeniden bağlanıyor";
    if (!slot.Session->GameConnectionActive()) return "Bağlantı kesildi";
    return slot.Session->Genie().GenieActive() ? "Genie çalışıyor" : "Çevrimiçi";
}

void ZoMultiClientPanel::UpdateOverview(const ZoMultiClient& clients) {
    UiRect::Of(overview_->Owner())->SetScale(ScaleToFit(safe_->Size(), OverviewSize, {20, 30}));
    auto slots = clients.Slots();
    // Adding needs a client in front, a free place and no other change under way.
    add_->SetUsable(!clients.Busy() && clients.Foreground() && slots.size() < ZoMultiClient::Capacity);
    // As long as closing is armed, the request to tap again stays; after that the general message
    // takes its place.
    if (Clock::UnscaledTime() >= closeArmedUntil_) status_->SetText(clients.Message);
    for (std::size_t i = 0; i < cards_.size(); ++i) {
        Card& card = cards_[i];
        Show(*card.card, i < slots.size());
        // Cards beyond the last client are hidden and must not read a slot.
        if (i >= slots.size()) continue;
        const ClientSlot& slot = *slots[i];
        const SelfPlayerInfo& self = slot.Session->Self().SelfInfo();
        card.view->SetTexture(slot.Preview.Picture());
        // Without a picture the empty view is tinted dark; with one, white leaves its colours as
        // they are.
        card.view->SetColor(slot.Preview.Picture() ? Color(1) : Color(0, 0, 0, 0.4f));
        // The dot marks the client in front, found by comparing addresses, so equal names do not
        // matter.
        card.label->SetText(fmt::format("{}{}  HP {}/{}\n{}", &slot == clients.Foreground() ? "● " : "",
                                        slot.Name(), self.HP, self.MaxHP, StateOf(slot)));
    }
}

void ZoMultiClientPanel::UpdateZoneBox(ZoMultiClient& clients) {
    // A change that can be retried is taken as failed. That keeps the box open even when no change
    // is active any more.
    bool failed = clients.Zones().CanRetry();
    Show(*zoneBox_, failed || clients.Zones().Active());
    // A hidden box needs no texts; they are set in the frame in which it appears.
    if (!zoneBox_->Owner().Active()) return;
    UiRect::Of(zoneBox_->Owner())->SetScale(ScaleToFit(safe_->Size(), ZoneBoxSize, {24, 24}));
    zoneTitle_->SetText(failed ? "Harita yüklenemedi" : "Harita geçişi");
    zoneMessage_->SetText(Clock::UnscaledTime() < copiedUntil_
                              ? "Geçiş bilgisi kopyalandı. Destek için bu bilgiyi paylaşabilirsin."
                              : clients.Message);
    Show(*retry_, failed);
    closeZone_->SetUsable(failed);
}

// ---- Taps

bool ZoMultiClientPanel::OverviewVisible() const { return overview_ && overview_->Owner().Active(); }

void ZoMultiClientPanel::ToggleOverview() { ShowOverview(!OverviewVisible()); }
void ZoMultiClientPanel::HideOverview() { ShowOverview(false); }
void ZoMultiClientPanel::ShowOverview(bool shown) {
    // Hiding may be asked for before anything is built.
    if (!overview_) return;
    Show(*overview_, shown);
    Show(*blocker_, shown);
}

void ZoMultiClientPanel::CloseTapped() {
    CanvasInput::HearOnce();
    ZoMultiClient& clients = ZoMultiClient::Ensure();
    // The second tap closes only within four seconds and only if the same client is still in
    // front. After switching to another one, the first tap there arms it anew.
    if (Clock::UnscaledTime() < closeArmedUntil_ && closeArmed_.Get() == clients.Foreground()) {
        // Disarmed before closing, so that a further quick tap asks again and does not close the
        // client that comes to the front next.
        closeArmedUntil_ = 0;
        clients.Close(clients.Foreground());
    } else {
        closeArmedUntil_ = Clock::UnscaledTime() + ArmedSeconds;
        closeArmed_ = clients.Foreground();
        status_->SetText("Hesabı kapatmak için düğmeye tekrar dokun.");
    }
}

void ZoMultiClientPanel::CopyDiagnostics() {
    Device::Current().SetClipboard(ZoMultiClient::Ensure().Zones().Diagnostics());
    // UpdateZoneBox shows the thanks for 2.5 seconds and then goes back to the message of the
    // change.
    copiedUntil_ = Clock::UnscaledTime() + CopiedSeconds;
}

}  // namespace ZoMobile
