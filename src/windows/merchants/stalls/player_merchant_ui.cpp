/*
 * Connects the stall windows of one client to its session. Bind builds Parts anew and subscribes
 * to the session; mode changes then pass through ModeChanged, which opens and closes windows, sets
 * the pose and locks movement, while changes of gold or bag only redraw through RefreshAll.
 * OnFrame drives the session's stall tick, the signs and the watch on the joystick. Unbind
 * destroys the windows and gives movement back.
 */
#include "windows/merchants/stalls/player_merchant_ui.h"

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "control/targets/target_selector.h"
#include "control/walking/sit_controller.h"
#include "control/walking/virtual_joystick.h"
#include "session/items/items.h"
#include "session/nearby/nearby.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"
#include "windows/merchants/stalls/buying_stall.h"
#include "windows/merchants/stalls/market_list.h"
#include "windows/merchants/stalls/selling_stall.h"
#include "windows/merchants/stalls/stall_signs.h"
#include "windows/merchants/stalls/stall_visit.h"

namespace ZoMobile {

using State = PlayerMerchantState;

// The windows hold references to desk, so it is declared first: it is built before them and
// destroyed after them. signs stays empty until OnFrame has a stall to show.
struct ZoPlayerMerchantUI::Parts {
    StallDesk desk;
    SellingStall selling{desk};
    BuyingStall buying{desk};
    StallVisit visit{desk};
    MarketList market{desk};
    WindowFrame menu{StallDesk::Layout("ak_re_store_select", 0, {0, 80}),
                     [this](LayoutView& view) { BuildMenu(view); }};
    std::unique_ptr<ZoMerchantHeadDisplays> signs;

    void BuildMenu(LayoutView& view) {
        view.Active("btn_dayprice", false);
        view.Click("btn_close", [this] { menu.Hide(); });
        for (bool sell : {true, false})
            view.Click(sell ? "btn_sell" : "btn_buy", [this, sell] {
                menu.Hide();
                // Success shows nothing here; the setup window follows from ModeChanged once the
                // session reports the new mode.
                if (!(sell ? desk.Stalls().RequestMerchantOpen() : desk.Stalls().RequestBuyMerchantOpen()))
                    StallDesk::Info(StallText::Unable);
            });
    }
};

// Both are defined here because the unique_ptr needs the complete Parts, which the header only
// declares.
ZoPlayerMerchantUI::ZoPlayerMerchantUI() = default;
ZoPlayerMerchantUI::~ZoPlayerMerchantUI() = default;

bool ZoPlayerMerchantUI::OpenMarketList() {
    const auto* self = HudParts::Current<ZoPlayerMerchantUI>();
    return self && self->Session() && self->Session()->Stalls().RequestMerchantMarketList();
}

void ZoPlayerMerchantUI::Bind(TarrowOnlineSession& session) {
    Unbind();
    parts_ = std::make_unique<Parts>();
    // Set before the subscriptions, as the windows reach the session through the desk.
    parts_->desk.session = &session;
    StallsFamily& stalls = session.Stalls();
    Listen(stalls.OnPlayerMerchantChanged, [this, &stalls] { ModeChanged(stalls.MerchantMode()); });
    Listen(stalls.OnMerchantLookChanged, [this] { parts_->visit.LookChanged(); });
    Listen(stalls.OnMerchantMarketList, [this] { parts_->market.Show(); });
    Listen(stalls.OnMerchantDisplayChanged, [this](std::uint16_t sid) {
        if (parts_->signs) parts_->signs->Refresh(sid);
    });
    Listen(session.Nearby().OnPlayerRemoved,
           [&stalls](std::uint16_t sid) { stalls.ForgetMerchantDisplay(sid); });
    Listen(session.Items().OnGoldChanged,
           [this](std::uint8_t, std::uint32_t, std::uint32_t) { RefreshAll(); });
    // The own slots are matched with the bag first, so the redraw works from the updated offers.
    Listen(session.Items().Inventory().Changed, [this, &stalls](bool) {
        stalls.SyncOwnSlotsWithBag();
        RefreshAll();
    });
    // Starts from the session's present mode, so the first change is not compared with one left
    // from an earlier binding.
    lastMode_ = stalls.MerchantMode();
}

void ZoPlayerMerchantUI::Unbind() {
    parts_.reset();
    LockMovement(false);
}

void ZoPlayerMerchantUI::OnDestroyed() { Unbind(); }

void ZoPlayerMerchantUI::OnFrame() {
    if (!parts_ || !Session()) return;
    StallsFamily& stalls = Session()->Stalls();
    stalls.TickPlayerMerchant();
    if (locked_) GuardMovement();
    // Until the first display arrives, the signs and the selector are left alone. Once made, signs
    // stay until Unbind, even if the displays run out.
    if (!parts_->signs && stalls.MerchantDisplays().empty()) return;
    // Without a canvas, this is tried again in the next frame.
    if (Canvas* canvas = parts_->signs ? nullptr : ZoUiCanvas::Find())
        parts_->signs = std::make_unique<ZoMerchantHeadDisplays>(*Session(), *canvas);
    if (!selector_) FollowSelector();
    if (parts_->signs && World::Current().Shown()) parts_->signs->Tick();
}

// In setup the button gives the stall up. While selling it only flips the window and the stall
// stays open; while buying the own window is hidden, so it asks about quitting instead.
void ZoPlayerMerchantUI::Toggle() {
    constexpr float MenuHeight = 207;
    if (!parts_) return;
    switch (Session()->Stalls().MerchantMode()) {
        case State::None:
            if (parts_->menu.Visible()) return parts_->menu.Hide();
            parts_->menu.Crop(MenuHeight);
            return void(parts_->menu.Show());
        case State::Setup:
        case State::BuySetup:
            return void(Session()->Stalls().RequestMerchantClose());
        case State::Selling:
            return parts_->selling.Visible() ? parts_->selling.Hide() : parts_->selling.Show();
        case State::Buying:
            return parts_->desk.AskToQuit();
    }
}

void ZoPlayerMerchantUI::ModeChanged(State mode) {
    // The event can come without a new mode; comparing with before keeps the setup windows from
    // being started over then.
    const State before = std::exchange(lastMode_, mode);
    if (mode == State::None) {
        parts_->selling.Hide();
        parts_->desk.DropPrompts();
    }
    if (mode == State::None || mode == State::Buying) parts_->buying.Hide();
    if (mode == State::Setup && before != mode) parts_->selling.Show();
    if (mode == State::BuySetup && before != mode) parts_->buying.Begin();
    auto isOpen = [](State state) { return state == State::Selling || state == State::Buying; };
    // Only a step between open and not open counts: Setup to Selling sets the pose, Selling to
    // None ends it, None to Setup leaves it alone.
    if (isOpen(mode) != isOpen(before)) PlayerSitController::SetMerchantPose(isOpen(mode));
    parts_->selling.Render();
    LockMovement(mode != State::None);
}

void ZoPlayerMerchantUI::RefreshAll() {
    parts_->selling.Render();
    parts_->visit.Render();
    parts_->buying.RenderFindInfo();
}

void ZoPlayerMerchantUI::FollowSelector() {
    selector_ = TargetSelector::Current();
    if (!selector_) return;
    for (auto* tap : {&selector_->OnTargetTapped, &selector_->OnTargetRetapped})
        Listen(*tap, [this](IDamageable* target) { TargetTapped(target); });
}

// The cast gives null for a null target as well as for another kind, so one check covers both.
void ZoPlayerMerchantUI::TargetTapped(IDamageable* target) {
    const auto* other = dynamic_cast<NetworkTarget*>(target);
    if (Session() && other && !other->IsNpc) Session()->Stalls().RequestMerchantLook(other->Id);
}

// The old player is released before a new one is looked up, so the hold does not stay behind on a
// replaced player.
void ZoPlayerMerchantUI::LockMovement(bool locked) {
    if (locked_) locked_->MovementLocked.Set(Hold::Stall, false);
    locked_ = locked ? LocalPlayer::Find() : nullptr;
    if (locked_) locked_->MovementLocked.Set(Hold::Stall, true);
}

void ZoPlayerMerchantUI::GuardMovement() {
    // Otherwise a stick that stays held would ask again in each frame.
    if (parts_->desk.Asking()) return;
    const auto* stick = ZoClientContext::Find<VirtualJoystick>();
    // The dot product is the squared length, so the limit lies at a push of about 0.45: (0.3, 0.3)
    // gives 0.18 and is ignored, (0.4, 0.3) gives 0.25 and asks.
    if (stick && stick->IsHeld() && glm::dot(stick->Value(), stick->Value()) >= 0.2f)
        parts_->desk.AskToQuit();
}

}  // namespace ZoMobile
