#include "hud/hud.h"

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "catalogs/character_class.h"
#include "control/camera_drag.h"
#include "control/virtual_joystick.h"
#include "core/game_session.h"
#include "quality/player_focus.h"
#include "ui/farholt_theme.h"

namespace ZoMobile {

// ---- Building

HUDController::Bar HUDController::AddBar(Parent parent, const char* name, const Place& place,
                                         const Color& color) {
    Image& frame = AddImage(parent, name, place, {.color = FarholtTheme::Border});
    Image& track = AddImage(frame, "Track", Place::Fill(2), {.color = FarholtTheme::Bg});
    Bar bar;
    bar.fill = &AddImage(track, "Fill", Place::Fill(1), {.color = color, .reveal = Reveal::FromLeft});
    bar.text = &AddLabel(track, "Value", Place::Fill(), "", {.size = 17, .color = FarholtTheme::Text});
    bar.text->Owner().Add<Outline>().Set({0, 0, 0, 0.9f}, {1, -1});
    return bar;
}

void HUDController::Bar::Show(const char* what, int now, int most) const {
    fill->SetAmount(most < 1 ? 0 : float(now) / float(most));
    text->SetText(std::string(what) + std::to_string(now) + "/" + std::to_string(most));
}

void HUDController::OnCreated() {
    // From the back to the front.
    CameraDragArea::Add(*this);
    VirtualJoystick::Add(*this);
    FreeLookEye::Add(*this);

    identity_ = &AddLabel(
        *this, "PlayerNameLabel", Place::At(Corner::TopLeft, {28, -18}, {650, 28}), "",
        {.size = 20, .color = FarholtTheme::Text, .align = Corner::Left, .bold = true, .wrap = false});
    identity_->Owner().Add<Outline>().Set({0, 0, 0, 0.9f}, {1, -1});
    hp_ = AddBar(*this, "HPBar_BG", Place::At(Corner::TopLeft, {28, -50}, {360, 30}), Rgb(0xB3262B));
    mp_ = AddBar(*this, "MPBar_BG", Place::At(Corner::TopLeft, {28, -84}, {360, 26}), Rgb(0x2B63B8));

    Image& frame = AddImage(*this, "TargetFrame", Place::At(Corner::Top, {0, -24}, {420, 74}),
                            {.color = FarholtTheme::Panel});
    targetFrame_ = &frame.Owner();
    targetName_ = &AddLabel(frame, "Name", Place::Row(6, 28, 8), "",
                            {.size = 20, .color = FarholtTheme::Text, .bold = true, .wrap = false});
    targetHp_ = AddBar(frame, "TargetHP", Place::Row(38, 26, 12), Rgb(0xB3262B));
    targetFrame_->SetActive(false);
}

// ---- Following

void HUDController::OnFrame() {
    if (!stats_) BindStats();
    RefreshIdentity();
    ShowTarget();
}

void HUDController::BindStats() {
    const LocalPlayer* player = LocalPlayer::Find();
    stats_ = player ? player->Owner().Get<CharacterStats>() : nullptr;
    if (!stats_) return;
    Listen(stats_->OnHPChanged, [this](int now, int most) { hp_.Show("HP ", now, most); });
    Listen(stats_->OnMPChanged, [this](int now, int most) { mp_.Show("MP ", now, most); });
    hp_.Show("HP ", stats_->CurrentHP(), stats_->MaxHP());
    mp_.Show("MP ", stats_->CurrentMP(), stats_->MaxMP());
}

void HUDController::RefreshIdentity() {
    const GameSession& client = GameSession::Current();
    SetPlayerIdentity(client.CharacterName, client.ClanName, CharacterClassInfo::Name(client.ClassId),
                      client.IsOnlineConfirmed);
}

void HUDController::SetPlayerIdentity(const std::string& name, const std::string& clan,
                                      const std::string& className, bool online) {
    identity_->SetText(name + (clan.empty() ? "" : "  Clan: " + clan) + "  " + className +
                       (online ? "  [ONLINE]" : "  [LOCAL]"));
}

void HUDController::ShowTarget() {
    SceneObject* selected = PlayerFocus::Of(InWorld()).target.Get();
    const auto* target = selected ? selected->Get<IDamageable>() : nullptr;
    const bool shown = target && target->IsAlive();
    if (targetFrame_->Active() != shown) targetFrame_->SetActive(shown);
    if (!shown) return;
    targetName_->SetText(target->DisplayName());
    targetHp_.Show("", target->CurrentHP(), target->MaxHP());
}

}  // namespace ZoMobile
