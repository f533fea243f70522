#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/session_follower.h"

namespace ZoMobile {

/// The social overlay of a client's world. Each static call means that of the current client, and does
/// nothing without one.
class ZoSocialWindow final : public SessionFollower {
public:
    /// A short notice at the top of the screen.
    static void Notify(std::string text);
    /// A question with "Evet" and "Hayır"; without `confirm` a box that only tells something.
    static void Confirm(std::string heading, std::string message, std::function<void()> confirm,
                        std::function<void()> cancel = nullptr);
    static void ConfirmLeaveParty();

    ZoSocialWindow();
    ~ZoSocialWindow() override;
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Parts;
    /// Null without an overlay, and for one without a canvas.
    static Parts* Current();
    void Bind(TarrowOnlineSession& session) override;

    std::unique_ptr<Parts> parts_;
};

}  // namespace ZoMobile
