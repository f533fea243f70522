#pragma once

#include <functional>
#include <string>

namespace ZoMobile {

/// A question or a message over everything else of the current client. There is one: a new one takes the
/// place of what was shown, whose handlers are then forgotten. Each call is false where there is no canvas.
class ZoUifMessageBox {
public:
    using Handler = std::function<void()>;
    static bool Show(std::string heading, std::string message, std::string yesLabel, std::string noLabel,
                     Handler onYes, Handler onNo = nullptr);
    /// The question that was just shown goes without an answer as soon as this is false.
    static void AskWhile(std::function<bool()> stands);

    /// What another player asks, and waits for. "X" declines it, and so does a question with another heading
    /// in its place. One with the same heading does not: a "no" names nobody, and would hit the newer one.
    static bool Invite(std::string heading, std::string message, Handler onYes, Handler onNo,
                       std::function<bool()> stands);
    /// An invitation with that heading does not stand any more.
    static void Withdraw(const std::string& heading);

    static bool ShowOk(std::string heading, std::string message, std::string okLabel, Handler onOk = nullptr);
};

}  // namespace ZoMobile
