/*
 * Opens a small menu for another player and carries out the entry that is tapped. ShowOver and
 * ShowAt turn down unsuitable players, build the panel on first use and pass on to Show, which
 * keeps the player in selected_ and places the panel. A tap reaches OnButton, which hands that
 * player to one of the actions. Most requests are sent at once, while a look at the equipment and
 * a duel first go through the overlay's dialog. Tell closes the menu and reports how the sending
 * went.
 */
#include "windows/social/overlay/player_menu.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "control/targets/target_selector.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/platform/device.h"
#include "session/items/trade.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/social/friends.h"
#include "ui/layout/layout_view.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "windows/social/overlay/conversations.h"
#include "windows/social/overlay/overlay_look.h"

namespace ZoMobile {

namespace {

constexpr Vec2 MenuSize{109, 177};
/// What the layout has above the entries that are used here.
constexpr float UnusedHeight = 82;

}  // namespace

PlayerMenu::PlayerMenu(SocialOverlay& overlay) : overlay_(overlay) {}

PlayerMenu::~PlayerMenu() {
    // The handler holds this menu and must not be called while it is taken apart.
    targetChanges_.End();
    if (panel_) panel_->Owner().Destroy();
}

void PlayerMenu::Build() {
    // A canvas 720 high gives 1.55; at 1080 the 2.325 is cut to 2.2, and at 600 the 1.29 is raised
    // to 1.3.
    const float scale = Clamp(overlay_.Surface->Size().y / 720 * 1.55f, 1.3f, 2.2f);
    Image& back =
        AddImage(*overlay_.Surface, "ACS_re_minimenu", {.pivot = Corner::TopLeft, .size = MenuSize * scale},
                 {.color = Color(0), .touch = true});
    // Set before the layout is loaded, so a failed load is not tried again at each opening.
    panel_ = &back.Rectangle();
    ZoUiCanvas::PlaceWindowAboveHotbar(*panel_);
    try {
        view_ = std::make_unique<LayoutView>("UI/ZO/re_minimenu", *panel_);
        // Pushes the unused upper part out above the panel, 164 at scale 2. The head is brought
        // back down by the same 82, unscaled there because it lies inside the scaled root.
        view_->Root().SetPlace(Place::At(Corner::TopLeft, {0, UnusedHeight * scale}, view_->Root().Size()));
        view_->Root().SetScale(scale);
        view_->OnClick.Subscribe([this](const std::string& id) { OnButton(id); });
        // Switches off btn_dynamic00 to btn_dynamic03 and their images; btn_dynamic04 stays and
        // becomes the party entry.
        for (int i = 0; i < 4; ++i)
            for (const char* kind : {"btn", "img"})
                view_->Active(fmt::format("{}_dynamic0{}", kind, i), false);
        if (auto* head = view_->Get<UiRect>("img_head"))
            head->SetPosition({head->Position().x, -UnusedHeight});
        if (SceneObject* party = view_->Element("btn_dynamic04"))
            for (Label* caption : party->AllBelow<Label>(Among::All)) caption->SetText("Party");
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_MINIMENU_UIF: {}", error.what());
        // The name label is added after this, so even without the layout the panel shows who is
        // meant, on a plain ground.
        back.SetColor(Rgb(0x131822, 246 / 255.0f));
    }
    TextStyle style = OverlayLook::Text(RoundEven(9 * scale), Corner::Center, Rgb(0xEACC97));
    style.wrap = false;
    name_ = &AddLabel(*panel_, "TargetName", Place::Row(0, 13 * scale, 2), "", style);
}

// ---- Opening and closing

void PlayerMenu::ShowOver(const NetworkTarget* target) {
    constexpr Vec3 Chest{0, 1.5f, 0};
    auto* session = overlay_.Session();
    if (!target || target->IsNpc || !target->IsAlive() ||
        (session && target->Id == session->Self().OwnUserId()))
        return Hide();
    const Camera* camera = ZoClientContext::Camera();
    if (!panel_) Build();
    // Starts from a point 1.5 above the target's position, or from the middle of the screen when
    // there is no camera.
    Show({target->Id, target->DisplayName()},
         camera ? Vec2(camera->ToScreen(target->Owner().Position() + Chest))
                : Device::Current().screenSize / 2.0f,
         {16, 80});
}

// Unlike ShowOver, it leaves a menu that is already open as it is when the player does not suit.
// An id of 0 cannot be compared with the own one.
void PlayerMenu::ShowAt(Player player, Vec2 pixel) {
    auto* session = overlay_.Session();
    if (player.name.empty() || (player.id != 0 && session && player.id == session->Self().OwnUserId()))
        return;
    // Must be built by now, as the offset uses its height: half of it upwards centres the menu on
    // the pixel.
    if (!panel_) Build();
    Show(std::move(player), pixel, {4, panel_->Height() / 2});
}

void PlayerMenu::Show(Player player, Vec2 pixel, Vec2 offset) {
    constexpr float Margin = 8;
    selected_ = std::move(player);
    name_->SetText(selected_.name);
    const UiRect& canvas = overlay_.Surface->Rectangle();
    const Rect room = overlay_.Surface->SafeArea();
    const Vec2 wanted = canvas.FromScreen(pixel) + offset;
    // The position is that of the upper left corner, so the width is kept free to the right and
    // the height below. In a room from 0 to 1280, a panel 218 wide goes no further right than 1280
    // - 218 - 8 = 1054.
    const Vec2 corner(Clamp(wanted.x, room.x + Margin, room.Max().x - panel_->Width() - Margin),
                      Clamp(wanted.y, room.y + panel_->Height() + Margin, room.Max().y - Margin));
    panel_->SetPosition(corner - canvas.Area().Center());
    panel_->Owner().SetActive(true);
    panel_->Owner().SetSiblingIndex(-1);
    openedInFrame_ = Clock::FrameNumber();

    // Ended first, so that showing the menu again does not leave two handlers, nor an old one when
    // there is no selector.
    targetChanges_.End();
    if (TargetSelector* selector = TargetSelector::Current())
        targetChanges_ = selector->OnTargetChanged.Subscribe([this](IDamageable* target) {
            // A cleared target or one of another type makes the cast null, which closes the menu
            // like a change to another player.
            const auto* player = dynamic_cast<const NetworkTarget*>(target);
            if (!player || player->IsNpc || player->Id != selected_.id) Hide();
        });
}

// The target handler calls this too, so the subscription may end during its own call. The panel is
// kept for the next opening.
void PlayerMenu::Hide() {
    targetChanges_.End();
    if (panel_) panel_->Owner().SetActive(false);
}

void PlayerMenu::Tick() {
    // The touch that opened the menu may lie outside it and would close it at once. Opened in
    // frame 100, it ignores touches until frame 102.
    if (!panel_ || !panel_->Owner().Active() || Clock::FrameNumber() - openedInFrame_ < 2) return;
    for (const Touch& touch : Input::Touches())
        if (touch.began && !panel_->ScreenArea().Contains(touch.position)) Hide();
}

// ---- Its entries

void PlayerMenu::OnButton(const std::string& id) {
    // A copy, so the action keeps its player even if selected_ changes meanwhile.
    const Player player = selected_;
    if (id == "btn_default00")
        Trade(player);
    else if (id == "btn_default01")
        overlay_.Private->OpenWithPartner(player.name);
    else if (id == "btn_default02")
        Befriend(player);
    else if (id == "btn_default03")
        Inspect(player);
    else if (id == "btn_dynamic04")
        Invite(player);
    else if (id == "btn_default04" || id == "btn_vsteklif")
        OfferDuel(player);
    else
        return;
    // Needed for whispers and for the entries that only open a dialog, as these have not gone
    // through Tell. An unknown id returns earlier and leaves the menu open.
    Hide();
}

void PlayerMenu::Tell(bool sent, const std::string& success, const char* failure) {
    Hide();
    ZoTaskbar::Notify(sent ? success : failure);
}

void PlayerMenu::Trade(const Player& player) {
    auto* session = overlay_.Session();
    Tell(session && session->Trade().SendTradeRequest(player.id), "Trade isteği gönderildi: " + player.name,
         "Trade isteği gönderilemedi.");
}

// Goes by name, as Befriend does, and so does not depend on the id.
void PlayerMenu::Invite(const Player& player) {
    auto* session = overlay_.Session();
    Tell(session && session->Party().SendPartyInvite(player.name), "Parti daveti gönderildi: " + player.name,
         "Parti daveti gönderilemedi.");
}

void PlayerMenu::Befriend(const Player& player) {
    auto* session = overlay_.Session();
    Tell(session && session->Friends().SendFriendAdd(player.name),
         "Arkadaş isteği gönderildi: " + player.name, "Arkadaş eklenemedi.");
}

void PlayerMenu::Inspect(const Player& player) {
    if (player.id == 0) return ZoTaskbar::Notify("View Info için oyuncu yakında olmalı.");
    overlay_.Dialogs.Ask({"View Info",
                          player.name +
                              " için sunucu 100.000.000 Gildra keser.\nPencere açıkken canavarlar veya "
                              "düşmanlar sana saldırabilir. Devam edilsin mi?",
                          [this, player] {
                              // Fetched again on confirming, since the session may have gone while
                              // the question was open; that counts as not sent.
                              auto* session = overlay_.Session();
                              Tell(session && session->Party().RequestPlayerViewInfo(player.id),
                                   "View Info istendi: " + player.name, "View Info gönderilemedi.");
                          }});
}

void PlayerMenu::OfferDuel(const Player& player) {
    if (player.id == 0) return ZoTaskbar::Notify("1v1 için oyuncu yakında olmalı.");
    auto offer = [this, player] {
        // Read on confirming, when the fields are filled in. Text that is no number becomes -1,
        // which fits neither unsigned type, so nothing is sent. Kills of 300 fail as well, being
        // above 255.
        const std::int64_t bet = ParseInteger(overlay_.Dialogs.Bet()).value_or(-1);
        const std::int64_t kills = ParseInteger(overlay_.Dialogs.Kills()).value_or(-1);
        auto* session = overlay_.Session();
        Tell(session && std::in_range<std::uint32_t>(bet) && std::in_range<std::uint8_t>(kills) &&
                 session->Party().SendVsOffer(player.id, static_cast<std::uint32_t>(bet),
                                              static_cast<std::uint8_t>(kills)),
             "1v1 teklifi gönderildi: " + player.name, "1v1: NP veya kill değeri geçersiz.");
    };
    overlay_.Dialogs.Ask({.heading = "1v1 Teklifi",
                          .message = player.name + " için NP bahsini ve tek sayı olan kill hedefini gir.",
                          .confirm = offer,
                          .duelFields = true});
}

}  // namespace ZoMobile
