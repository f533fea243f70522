#pragma once

#include <map>
#include <vector>

#include "base/object.h"
#include "voice/voice_service.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// Status 0 stands for no reply, or a request that was not sent.
struct PartyVoiceConfig {
    std::uint8_t Status = 0;
    std::string Server, Domain, Issuer, User;
    bool Available() const;
};
struct PartyVoiceChannel {
    std::uint8_t Status = 0;
    std::string Name;
};

/// Asks the game server for what the voice service needs. Every request ends: by its reply, or empty when its
/// time is up or another session is followed.
class PartyVoiceNetwork final {
public:
    static constexpr double Timeout = 8;

    PartyVoiceNetwork();
    ~PartyVoiceNetwork();
    PartyVoiceNetwork(const PartyVoiceNetwork&) = delete;

    const Ref<TarrowOnlineSession>& Session() const { return session_; }
    void Bind(const Ref<TarrowOnlineSession>& next);
    /// Once a frame.
    void Tick();

    // Who asks while one is under way shares it.
    Answer<PartyVoiceConfig> RequestConfigAsync();
    Answer<PartyVoiceChannel> RequestChannelAsync();
    /// From any thread.
    Answer<VoiceToken> RequestTokenAsync(const std::string& action, const std::string& fromUri,
                                         const std::string& channelUri);
    VoiceTokenSource Tokens() { return std::bind_front(&PartyVoiceNetwork::RequestTokenAsync, this); }

private:
    template <class T>
    struct Pending {
        Answer<T> Task;
        double Deadline;
    };

    void HandleToken(std::uint32_t id, std::uint8_t status, const std::string& token);
    /// Ends those whose deadline lies no later.
    void Expire(double now);

    Ref<TarrowOnlineSession> session_;
    std::vector<Subscription> handlers_;
    std::optional<Pending<PartyVoiceConfig>> config_;
    std::optional<Pending<PartyVoiceChannel>> channel_;
    std::map<std::uint32_t, Pending<VoiceToken>> tokens_;
    std::uint32_t nextId_ = 0;
    const std::shared_ptr<void> alive_ = std::make_shared<bool>();  ///< for what is posted
};

}  // namespace ZoMobile
