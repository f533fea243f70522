#pragma once

#include <memory>

#include "core/session_follower.h"

namespace ZoMobile {

class ZoClientCountPrompt;

/// The steps through which the server leads whoever sets the password of locked items, or gives a phone
/// number.
class ZoSealPasswordWindow final : public SessionFollower {
public:
    /// Asks the server to begin with the password.
    static void Open();

    ZoSealPasswordWindow();
    ~ZoSealPasswordWindow() override;
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Dismiss(); }
    void Dialog(std::uint8_t code, std::uint8_t extra);
    void Ask(std::uint8_t code, bool phone, const std::string& title);
    void Confirm();
    void Dismiss();

    std::unique_ptr<ZoClientCountPrompt> prompt_;
    std::uint8_t step_ = 0;
    bool phoneStep_ = false;
    bool owesAnswer_ = false;  ///< when the prompt goes meanwhile, the player has cancelled
};

}  // namespace ZoMobile
