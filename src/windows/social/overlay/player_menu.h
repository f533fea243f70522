#pragma once

#include "windows/social/overlay/overlay.h"

namespace ZoMobile {

class LayoutView;
class NetworkTarget;
struct IDamageable;

/// What can be asked of another player: trade, whisper, friendship, a look at the equipment, party and duel.
class PlayerMenu {
public:
    struct Player {
        std::uint16_t id = 0;  ///< 0 for somebody who is not in view
        std::string name;
    };
    explicit PlayerMenu(SocialOverlay& overlay);
    ~PlayerMenu();

    /// Hides it for anybody but another living player.
    void ShowOver(const NetworkTarget* target);
    void ShowAt(Player player, Vec2 pixel);
    void Hide();
    /// Once a frame.
    void Tick();

    void Trade(const Player& player);
    void Invite(const Player& player);

private:
    void Build();
    void Show(Player player, Vec2 pixel, Vec2 offset);
    void OnButton(const std::string& id);
    void Befriend(const Player& player);
    void Inspect(const Player& player);
    void OfferDuel(const Player& player);
    void Tell(bool sent, const std::string& success, const char* failure);

    SocialOverlay& overlay_;
    Ref<UiRect> panel_;
    std::unique_ptr<LayoutView> view_;
    Ref<Label> name_;
    Player selected_;
    std::int64_t openedInFrame_ = 0;
    Subscription targetChanges_;  ///< while it is shown
};

}  // namespace ZoMobile
