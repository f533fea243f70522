/*
 * Turns the session's voice messages into answers that a routine can wait for. A request goes out
 * through the bound session and is kept as pending. The handlers that Bind subscribes complete it
 * when the reply comes, and Tick completes it empty once its deadline has passed. Config and
 * channel have one slot each, while token requests carry a number that finds their reply, since
 * several may be under way.
 */
#include "voice/voice_network.h"

#include "base/async/main_thread.h"
#include "base/clock.h"
#include "session/party/voice.h"
#include "session/session.h"

namespace ZoMobile {

bool PartyVoiceConfig::Available() const { return Status == PartyVoiceOk; }

static double Due() { return Clock::RealSeconds() + PartyVoiceNetwork::Timeout; }

template <class Pending, class Value>
static void Complete(std::optional<Pending>& pending, Value value) {
    // The slot is emptied before the answer completes, so code that runs on completion and asks
    // again starts a new request instead of sharing the finished one.
    if (pending) std::exchange(pending, {})->Task.Complete(std::move(value));
}

PartyVoiceNetwork::PartyVoiceNetwork() = default;
PartyVoiceNetwork::~PartyVoiceNetwork() { Bind(nullptr); }

void PartyVoiceNetwork::Bind(const Ref<TarrowOnlineSession>& next) {
    if (next.Id() == session_.Id()) return;
    for (Subscription& handler : handlers_) handler.End();
    handlers_.clear();
    // Infinity lies past every deadline, so whatever still waits on the old session ends empty.
    // The destructor comes this way too.
    Expire(std::numeric_limits<double>::infinity());
    session_ = next;
    if (!session_) return;
    VoiceFamily& voice = session_->Voice();
    handlers_ = {voice.OnPartyVoiceConfig.Subscribe(
                     [this](const auto&... fields) { Complete(config_, PartyVoiceConfig{fields...}); }),
                 voice.OnPartyVoiceChannel.Subscribe(
                     [this](const auto&... fields) { Complete(channel_, PartyVoiceChannel{fields...}); }),
                 voice.OnPartyVoiceToken.Subscribe(std::bind_front(&PartyVoiceNetwork::HandleToken, this))};
}

Answer<PartyVoiceConfig> PartyVoiceNetwork::RequestConfigAsync() {
    if (!config_ && session_ && session_->Voice().RequestPartyVoiceConfig()) config_ = {{}, Due()};
    return config_ ? config_->Task : Answer<PartyVoiceConfig>::Of({});
}

Answer<PartyVoiceChannel> PartyVoiceNetwork::RequestChannelAsync() {
    if (!channel_ && session_ && session_->Voice().RequestPartyVoiceChannel()) channel_ = {{}, Due()};
    return channel_ ? channel_->Task : Answer<PartyVoiceChannel>::Of({});
}

Answer<VoiceToken> PartyVoiceNetwork::RequestTokenAsync(const std::string& action, const std::string& fromUri,
                                                        const std::string& channelUri) {
    const std::uint8_t code = action == "login" ? PartyVoiceLogin : action == "join" ? PartyVoiceJoin : 0;
    if (!code) return Answer<VoiceToken>::Of({});
    const Answer<VoiceToken> answer;
    // The caller may be on another thread, so the counter, the map and the session are touched
    // only inside the post. If the object is gone by then, the answer still ends, empty.
    MainThread::Post([=, this, alive = std::weak_ptr(alive_)] {
        if (alive.expired()) return answer.Complete({});
        const std::uint32_t id = ++nextId_;
        if (session_ && session_->Voice().RequestPartyVoiceToken(id, code, fromUri, channelUri))
            tokens_[id] = {answer, Due()};
        else
            answer.Complete({});
    });
    return answer;
}

void PartyVoiceNetwork::HandleToken(std::uint32_t id, std::uint8_t status, const std::string& token) {
    // A number that is no longer in the map, such as one whose time ran out, is ignored.
    const auto pending = tokens_.extract(id);
    if (!pending) return;
    if (status != PartyVoiceOk)
        Log::Warn("ZOMOBILE_PARTYVOICE: sunucu erişim belirteci vermedi (durum {})", status);
    pending.mapped().Task.Complete(status == PartyVoiceOk ? VoiceToken(token) : std::nullopt);
}

void PartyVoiceNetwork::Tick() {
    if (config_ || channel_ || !tokens_.empty()) Expire(Clock::RealSeconds());
}

void PartyVoiceNetwork::Expire(double now) {
    if (config_ && now >= config_->Deadline) Complete(config_, PartyVoiceConfig{});
    if (channel_ && now >= channel_->Deadline) Complete(channel_, PartyVoiceChannel{});
    std::erase_if(tokens_, [now](const auto& entry) {
        // A request sent at second 100 has its deadline at 108 and ends in the first Tick from
        // then on.
        if (now >= entry.second.Deadline) entry.second.Task.Complete({});
        return entry.second.Task.Done();
    });
}

}  // namespace ZoMobile
