#pragma once

#include <functional>
#include <memory>
#include <string>

#include "net/byte_buffer.h"

namespace ZoMobile {

class ZoConnection;

/// Ends the older session of an account that is still in game: asks that game server to close it, and says
/// when the login is worth another try.
class KickOut {
public:
    KickOut();
    ~KickOut();

    static constexpr int MaxRetries = 6;

    void Reset(const std::string& loginHost);
    /// Takes a refused login, its payload read up to the result. False when all tries are used up.
    bool HandleAccountInGame(ZoByteBuffer& in, const std::string& account);
    int Retries() const { return retries_; }
    /// True when the login request is due again.
    bool Tick();
    void CloseSocket();

    /// Whether an address that the login server names can be reached from outside.
    static bool UsableHost(const std::string& host);

private:
    void Send(const std::string& host, int port, const std::string& account);

    std::shared_ptr<ZoConnection> connection_;
    std::string loginHost_;
    float closeAt_ = -1, retryAt_ = -1;
    int retries_ = 0, sends_ = 0;
};

}  // namespace ZoMobile
