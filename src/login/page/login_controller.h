#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "engine/scene/component.h"

namespace ZoMobile {

class TarrowOnlineSession;
struct ServerListEntry;

/// What players read in place of a stage's name; other texts stay as they are.
std::string ReadableStatus(const std::string& status);

/// Stands in the login scene and carries the player from the form to a game server. It owns the session until
/// a world has taken it over. Pages call it and follow its events; CharacterSelection, on the same object,
/// goes on from the character list.
class LoginController final : public Component {
public:
    // What was remembered from the last time.
    const std::string& PrefilledAccount() const { return account_; }
    const std::string& PrefilledPassword() const { return password_; }
    bool RememberAccount() const { return remember_; }
    /// Switched on, the login is kept once the server has accepted it.
    void SetRememberAccount(bool remember);

    /// Each begins with a new session. False when it is refused at once; the status tells why.
    bool SubmitLogin(const std::string& account, const std::string& password);
    /// With what was remembered.
    void Register() { SubmitLogin(account_, password_); }

    /// Set by pages on which the player chooses a server; otherwise the first one is entered.
    bool UseServerSelection = false;
    /// By its place in the list last received.
    void ConnectToServer(int index);

    /// The one way for texts about the login, whoever has something to say.
    void SetStatus(const std::string& status);

    Event<const std::string&> StatusChanged;
    Event<const std::string&> LoginFailed;
    Event<const std::vector<ServerListEntry>&> ServerListReceived;
    Event<> CharacterSelectOpened, ReturnedToLogin;
    /// Nothing has happened in it yet.
    Event<TarrowOnlineSession&> SessionMade;

    /// None before the first login, and after a world took it over.
    const Ref<TarrowOnlineSession>& Session() const { return session_; }
    /// A world pumps it from now on.
    void HandOverSession() { session_ = nullptr; }

    // For windows of the game: back to the login scene and in again, without a new password. False when that
    // cannot be done; nothing has changed then.
    static bool ReturnToCharacterSelect(const Ref<TarrowOnlineSession>& current);
    static bool SwitchToCharacter(const Ref<TarrowOnlineSession>& current, const std::string& name);
    /// The character that a switch wants to go on with; asked once.
    std::string TakeSwitchTarget() { return std::exchange(switchTo_, {}); }

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Follow(const std::string& account, const std::string& password);
    void Fail(const std::string& error);
    bool Refuse(const std::string& reason);
    Routine Relogin();
    static bool QueueRelogin(const Ref<TarrowOnlineSession>& current, const std::string& switchTo);

    Ref<TarrowOnlineSession> session_;
    std::string account_, password_;  ///< remembered, as far as this form may know and forget it
    std::string switchTo_;
    bool remember_ = false;
    bool again_ = false;  ///< the player has not typed this login
};

}  // namespace ZoMobile
