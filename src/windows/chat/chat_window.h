#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/session_follower.h"
#include "windows/chat/chat_history.h"

namespace ZoMobile {

class ChatPanel;
class ChatUserList;

/// The chat of a client: shows what it hears and says what is typed. A line that begins with \ is said in the
/// chat room, @name makes somebody the private partner, and / begins a command.
class ZoChatWindow final : public SessionFollower {
public:
    /// Says a line of the current client as if it had been typed; false when there is none, or no chat.
    static bool SubmitLine(std::string_view text);
    /// Runs a line that begins with a slash; false when it is no command, and is said aloud then.
    static inline std::function<bool(std::string_view line)> RunCommand;

    const ChatHistory& History() const { return history_; }

    ZoChatWindow();
    ~ZoChatWindow() override;
    void OnCreated() override;
    void OnFrame() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;

    // What is heard.
    void Hear(ChatHistory::Entry entry);
    void HearLine(std::uint8_t type, const std::string& sender, const std::string& message);
    void HearNotice(std::string text, std::string_view color, std::uint32_t item);
    void Complete(std::uint8_t type, std::uint8_t nation, const std::string& sender,
                  const std::string& message, std::uint8_t authority);
    void Hint(std::uint8_t type, std::string message) { Hear({type, "Sistem", std::move(message)}); }
    void Forget();

    // What is said. Each answers whether the typed line has been taken.
    void Submit();
    bool Say(std::string_view line);
    bool SayInRoom(std::string_view line);
    bool SayToPartner(std::string_view line);
    bool NamePartner(std::string_view line);
    bool AskForPartner(std::string_view name, std::string_view message);
    void OnPartnerAnswer(bool found, const std::string& name);
    void OnPartnerLost(const std::string& message);
    void TakeBack(const std::string& text);

    void OnButton(const std::string& id);
    void SetChannel(std::uint8_t type);
    void ShowChannel();
    void ToggleListening(std::string_view button);
    void ShowListening(std::string_view key);

    ChatHistory history_;
    std::unique_ptr<ChatPanel> panel_;
    std::unique_ptr<ChatUserList> users_;
    std::uint8_t channel_ = 1;
    /// Who was asked for as a private partner, what waits to be said then, and who it is now.
    std::string askedPartner_, waitingMessage_, partner_;
    double askedAt_ = 0;
    bool changed_ = true;
};

}  // namespace ZoMobile
