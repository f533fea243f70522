#pragma once

#include <deque>
#include <map>

#include "realm/servers/tls_guest.h"

namespace ZoMobile::Realm {

/// The voice room (docs/voice.md): it checks the tokens that were signed with its key, and passes speech on
/// within a channel. All but Open happens on the loop's thread.
class VoiceRoom {
public:
    static constexpr const char *Domain = "sarvenn.example", *Issuer = "sarvenn";
    static constexpr double TokenSeconds = 60;

    /// Somebody whom the realm plays. The first of a channel says again what it has heard, so that one can
    /// try voice alone.
    struct Neighbour {
        std::string id, name;
        friend bool operator==(const Neighbour&, const Neighbour&) = default;
    };
    /// Who belongs into a channel.
    struct Party {
        std::vector<std::string> players;
        std::vector<Neighbour> neighbours;
    };

    VoiceRoom();
    void Open(ServerLoop& loop);
    int Port() const { return port_; }
    std::string Address() const { return "127.0.0.1:" + std::to_string(port_); }
    const Certificate& GetCertificate() const { return certificate_; }

    /// By the addresses of the user and of the channel; none for a login.
    std::string Token(const std::string& user, const std::string& channel,
                      double until = Now() + TokenSeconds) const;
    /// Asks for each channel who belongs there, and puts the others out.
    void Follow(const std::function<Party(const std::string& channel)>& partyOf);

    // For tests: what goes wrong.
    void ForEachGuest(const std::function<void(TlsGuest&)>& work);
    bool closed = false;  ///< it hangs up on every login

private:
    class Visitor;
    struct Channel {
        std::vector<Neighbour> neighbours;
        std::deque<Bytes> toRepeat;
        double nextAt = 0;
        bool repeating = false;
        std::uint16_t number = 0;
    };

    bool Holds(const std::string& token, const std::string& user, const std::string& channel) const;
    void Move(Visitor& visitor, const std::string& channel);
    void TellMembers(const std::string& channel);
    void PassOn(const std::string& channel, std::uint16_t seat, std::uint16_t number, ByteSpan packet);
    void Remember(const std::string& channel, ByteSpan packet);
    void Repeat();

    Certificate certificate_;
    Bytes key_;
    int port_ = 0;
    std::uint16_t nextSeat_;
    std::vector<Visitor*> visitors_;
    std::map<std::string, Channel> channels_;
};

}  // namespace ZoMobile::Realm
