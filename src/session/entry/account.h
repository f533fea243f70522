#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

class KickOut;
struct ZoPacket;

/// A game server, as the login server lists it.
struct ServerListEntry {
    std::string Name;
    std::string Ip;
    std::int16_t UserCount = 0, PlayerCap = 0, ServerId = 0, GroupId = 0;
};

/// The login server: version, cipher, login, an account still in game, the server list.
class AccountFamily {
public:
    explicit AccountFamily(SessionLink& link);
    ~AccountFamily();

    /// Starts the exchange; it ends with a server list or in a game server.
    void Login(const std::string& address, int port, const std::string& account, const std::string& password);
    /// Enters a server of the list.
    void ConnectToServer(int index);

    const std::vector<ServerListEntry>& Servers() const { return servers_; }
    const ServerListEntry& ChosenServer() const { return chosen_; }
    const std::string& AccountName() const { return account_; }
    /// For a later login of the same account. Disconnect forgets it, so copy it before.
    const std::string& ReloginPassword() const { return password_; }
    /// The password in the form that the servers take.
    const std::string& WirePassword() const { return wirePassword_; }

    /// A server to enter without showing the list.
    std::string PreferredServerIp, PreferredServerName;
    /// Enter the first listed server without waiting for a choice.
    bool AutoSelectServer = true;

    void Pump();
    void TickKickOut();
    /// Closes the login connection on the way to a game server.
    void LeaveFor(const ServerListEntry& server);
    void CloseKickSocket();
    void HangUp(const std::string& reason);
    /// Ends the login connection and forgets the passwords.
    void Close();

    Event<> OnLoginAccepted;
    Event<const std::string&> OnLoginNotice;
    Event<const std::vector<ServerListEntry>&> OnServerListReceived;

private:
    void HandlePacket(ZoPacket& packet);
    void HandleLoginResult(ZoByteBuffer& in);
    void ParseServerList(ZoByteBuffer& in);
    void SendLoginRequest();
    void FailWithCode(const char* text, int result);

    SessionLink& link_;
    std::shared_ptr<ZoConnection> connection_;
    std::unique_ptr<KickOut> kickOut_;
    std::vector<ServerListEntry> servers_;
    ServerListEntry chosen_;
    std::string account_, password_, wirePassword_;
    bool retriedRawPassword_ = false;
    bool leaving_ = false;  ///< the login connection ends because the session moves on
};

}  // namespace ZoMobile
