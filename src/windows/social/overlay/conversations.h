#pragma once

#include <list>
#include <memory>

#include "windows/social/overlay/conversation.h"
#include "windows/social/overlay/overlay.h"

namespace ZoMobile {

class PmInbox;
class WhisperWindow;

/// The private conversations of a client, with their window and inbox. While the hub is available it opens
/// them instead, and the inbox lists the hub's unread threads.
class Conversations {
public:
    explicit Conversations(SocialOverlay& overlay);
    ~Conversations();

    int Unread() const;
    void OpenWhisper(std::string_view name);
    /// And asks the server for that partner already.
    void OpenWithPartner(const std::string& name);
    void OpenFromHud();
    void ToggleInbox();
    void ForgetPartner();
    /// Once a frame.
    void Tick();

    void Received(const std::string& sender, const std::string& text, std::uint8_t rank,
                  std::uint8_t authority);
    void Sent(const std::string& recipient, const std::string& text);
    void Read(const std::string& name);
    /// The server's word on a partner. A refusal is told, and what was typed stays.
    void PartnerAnswered(bool ok, const std::string& name, std::uint8_t rank, std::uint8_t authority);
    void PartnerLost(const std::string& name, const std::string& message);

private:
    Conversation* Find(std::string_view name);
    Conversation& Thread(std::string_view name);
    bool OnScreen(const Conversation& conversation) const;
    void Append(Conversation& conversation, const std::string& text, bool outgoing);
    void Send();
    bool AskForPartner(const std::string& name, std::string message);
    void Deliver(const std::string& recipient, const std::string& message);
    void Minimise();
    void Close();
    void RebuildInbox();
    void PollHub();

    SocialOverlay& overlay_;
    float scale_;
    std::list<Conversation> conversations_;  ///< the oldest first
    Conversation* active_ = nullptr;
    std::string pendingName_, pendingMessage_, confirmedName_;
    double pendingSince_ = 0;

    // Each is made when it is first seen.
    std::unique_ptr<WhisperWindow> window_;
    std::unique_ptr<PmInbox> inbox_;
    bool inboxHidden_, lit_ = false;
    Vec2 canvasSize_{0};
    float nextPollAt_ = 0;
    std::size_t hubSignature_ = 0;
};

}  // namespace ZoMobile
