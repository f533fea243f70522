#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/vectors.h"
#include "core/session_follower.h"

namespace ZoMobile {

class NetworkTarget;
struct SocialOverlay;

/// The social overlay of a client's world. Each static call means that of the current client, and does
/// nothing without one.
class ZoSocialWindow final : public SessionFollower {
public:
    /// A question with "Evet" and "Hayır"; without `confirm` a box that only tells something.
    static void Confirm(std::string heading, std::string message, std::function<void()> confirm,
                        std::function<void()> cancel = nullptr);
    static void ConfirmLeaveParty();

    /// Opens the private conversation with somebody, and asks the server for that partner.
    static void Whisper(const std::string& name);
    /// Only opens it.
    static void OpenWhisper(const std::string& name);
    /// What the HUD's mail icon does, and shows.
    static void OpenFromHud();
    static int UnreadTotal();
    static void ToggleInbox();

    /// The menu of another player: over the figure, or at a pixel of the screen. The id may be 0.
    static void ShowPlayerMenu(const NetworkTarget* player);
    static void ShowPlayerMenuAt(std::uint16_t id, std::string name, Vec2 pixel);
    /// Two of its entries, without the menu.
    static void PartyWith(const NetworkTarget* player);
    static void TradeWith(const NetworkTarget* player);

    ZoSocialWindow();
    ~ZoSocialWindow() override;
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    /// Null without an overlay, and for one without a canvas.
    static SocialOverlay* Current();
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;

    std::unique_ptr<SocialOverlay> overlay_;
    int shownUnread_ = 0;
};

}  // namespace ZoMobile
