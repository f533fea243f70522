/*
 * Keeps one user's login, one voice channel and its participants in step with a VoiceService. The
 * routines start things there, while the service's events write much of the state: JoinAsync asks
 * for a channel and waits until OnChannelJoined has put its name into channel_. Two maps with the
 * same names hold what the views read and what the service gave. InitializeAsync must succeed
 * first, since it is what subscribes to the events.
 */
#include "voice/voice_chorda.h"

#include <charconv>

#include "base/clock.h"
#include "base/numbers.h"
#include "voice/voice_network.h"
#include "voice/voice_settings.h"

namespace ZoMobile {

static constexpr double JoinSeconds = 12;

/// An error of it is only logged.
static Routine Tolerate(const char* what, Routine work) {
    try {
        co_await std::move(work);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_PARTYVOICE: {}: {}", what, error.what());
    }
}

// ---- Operations

void PartyVoiceChorda::Tick() {
    if (service_) service_->Tick();
}

Routine PartyVoiceChorda::InitializeAsync(PartyVoiceConfig config, VoiceTokenSource tokens) {
    // Taken even when already initialized: the service was given a binding to GetTokenAsync, which
    // looks here at each call, so a new source works without starting again.
    tokenSource_ = std::move(tokens);
    const std::string wanted = config.Server + "|" + config.Domain + "|" + config.Issuer;
    if (initialized_) {
        if (credentials_ == wanted) co_return;
        throw VoiceError("ses sunucusu ayarı değişti, oyunu yeniden başlat");
    }
    if (!service_) throw VoiceError("Chorda hizmeti başlatılamadı");
    co_await service_->Initialize(config.Server, config.Domain, config.Issuer,
                                  std::bind_front(&PartyVoiceChorda::GetTokenAsync, this));
    // Subscribing waits for success, so a failed start can be tried again without handling events
    // twice.
    Subscribe();
    credentials_ = wanted;
    initialized_ = true;
}

Answer<VoiceToken> PartyVoiceChorda::GetTokenAsync(const std::string& action, const std::string& fromUri,
                                                   const std::string& channelUri) const {
    return tokenSource_ ? tokenSource_(action, fromUri, channelUri) : Answer<VoiceToken>::Of({});
}

Routine PartyVoiceChorda::LoginAsync(std::string user, std::string displayName) {
    if (service_->IsLoggedIn()) {
        if (user_ == user) co_return;
        co_await LogoutAsync();
    }
    // A different user has been logged out by now, channel included. user_ is set only once the
    // service confirms the login.
    co_await service_->Login(user, displayName);
    if (!service_->IsLoggedIn()) throw VoiceError("ses sunucusuna giriş yapılamadı");
    user_ = user;
}

Routine PartyVoiceChorda::JoinAsync(std::string channel) {
    if (channel_ == channel) co_return;
    co_await LeaveAsync();
    // Falls when OnChannelJoined or OnLoggedOut comes, which ends the wait below before its 12
    // seconds are up.
    joining_ = true;
    std::exception_ptr error;
    try {
        co_await service_->JoinChannel(channel);
        const double end = Clock::RealSeconds() + JoinSeconds;
        if (channel_ != channel)
            co_await Until([=, this] { return !joining_ || Clock::RealSeconds() >= end; });
    } catch (const std::exception&) {
        // C++ allows no co_await in a handler, so the error is kept until the channel has been
        // left.
        error = std::current_exception();
    }
    joining_ = false;
    if (!error && channel_ == channel) co_return;
    co_await LeaveAsync();
    if (error) std::rethrow_exception(error);
    throw VoiceError("ses kanalına girilemedi");
}

Routine PartyVoiceChorda::LeaveAsync() {
    const bool changed = !channel_.empty() || !participants_.empty();
    // Cleared before the service is asked, so the views see the end at once, and a later
    // OnChannelLeft with the old name is ignored.
    channel_.clear();
    ClearParticipants();
    if (changed) Changed();
    if (LoggedIn()) co_await Tolerate("kanaldan çıkış", service_->LeaveAllChannels());
}

Routine PartyVoiceChorda::LogoutAsync() {
    co_await LeaveAsync();
    user_.clear();
    if (LoggedIn()) co_await Tolerate("oturum kapatma", service_->Logout());
}

// ---- Sound

void PartyVoiceChorda::SetMicMuted(bool muted) {
    if (initialized_) service_->MuteInput(muted);
}

void PartyVoiceChorda::SetSpeakerMuted(bool muted) {
    if (initialized_) service_->MuteOutput(muted);
}

void PartyVoiceChorda::SetVolumes(int output, int input) {
    if (!initialized_) return;
    service_->SetVolumes(PartyVoiceSettings::ToChordaVolume(output),
                         PartyVoiceSettings::ToChordaVolume(input));
}

void PartyVoiceChorda::SetProcessing(bool noise, bool echo, bool gain) {
    if (!initialized_) return;
    try {
        service_->SetProcessing(noise, echo, gain);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_PARTYVOICE: ses işleme ayarı uygulanamadı: {}", error.what());
    }
}

void PartyVoiceChorda::ApplyMember(const std::string& name) {
    const auto found = participants_.find(name);
    if (found == participants_.end()) return;
    PartyVoiceParticipant& participant = found->second;
    participant.MutedLocally = PartyVoiceSettings::IsMemberMuted(name);
    participant.Volume = PartyVoiceSettings::MemberVolume(name);
    // The player's own entry shows the stored values, but they are not sent to the service.
    if (participant.IsSelf) return;
    service_->SetLocally(*sources_.at(name).member, participant.MutedLocally,
                         PartyVoiceSettings::ToChordaVolume(participant.Volume));
}

// ---- What the service tells

void PartyVoiceChorda::Subscribe() {
    service_->OnLoggedOut.Subscribe([this] { OnLoggedOut(); });
    service_->OnChannelJoined.Subscribe([this](const auto& name) { OnChannelJoined(name); });
    service_->OnChannelLeft.Subscribe([this](const auto& name) { OnChannelLeft(name); });
    service_->OnParticipantAdded.Subscribe([this](const auto& member) { OnParticipantAdded(member); });
    service_->OnParticipantRemoved.Subscribe([this](const auto& member) { OnParticipantRemoved(member); });
    service_->OnRecovering.Subscribe([this] { SetRecovering(true); });
    service_->OnRecovered.Subscribe([this] { SetRecovering(false); });
    service_->OnRecoveryFailed.Subscribe([this] { SetRecovering(false); });
}

std::string PartyVoiceChorda::MemberName(const VoiceService::Participant& participant) {
    // "7_416C69" has the tail 416C69, which gives the bytes 0x41, 0x6C and 0x69. An empty or odd
    // tail, or a pair like 4G, where from_chars stops early, falls back to the display name.
    const std::size_t mark = participant.PlayerId.rfind('_');
    const std::string tail = mark == std::string::npos ? "" : participant.PlayerId.substr(mark + 1);
    if (tail.empty() || tail.size() % 2) return participant.DisplayName;
    std::string bytes;
    for (const char* pair = tail.data(); pair != tail.data() + tail.size(); pair += 2) {
        std::uint8_t byte = 0;
        if (std::from_chars(pair, pair + 2, byte, 16).ptr != pair + 2) return participant.DisplayName;
        bytes += static_cast<char>(byte);
    }
    return TextFromTurkish(bytes);
}

void PartyVoiceChorda::ClearParticipants() {
    // The subscriptions end first, as their handlers write through references into participants_.
    for (auto& [name, source] : sources_) source.speech.End();
    sources_.clear();
    participants_.clear();
}

void PartyVoiceChorda::OnParticipantAdded(const VoiceService::Member& member) {
    const std::string name = MemberName(*member);
    if (name.empty()) return;
    PartyVoiceParticipant& participant = participants_[name];
    participant = {.Name = name, .IsSelf = member->IsSelf, .Speaking = member->SpeechDetected};
    Source& source = sources_[name];
    // The same name may come again with a new member; the old one's handler must stop before the
    // entry is taken over.
    source.speech.End();
    // A map's nodes stay in place as others come and go, so the reference holds until this name is
    // erased, and the subscription is ended before that.
    source = {member, member->OnSpeechDetectedChanged.Subscribe([&participant, &from = *member] {
                  participant.Speaking = from.SpeechDetected;
                  participant.Energy = from.SpeechDetected ? Clamp01(from.AudioEnergy) : 0;
              })};
    ApplyMember(name);
    Changed();
}

void PartyVoiceChorda::OnParticipantRemoved(const VoiceService::Member& member) {
    const auto source = sources_.find(MemberName(*member));
    // A member that has been replaced under its name must not take its successor's entry along.
    if (source == sources_.end() || source->second.member != member) return;
    source->second.speech.End();
    // The key is borrowed from the source's entry, so that one is erased last.
    participants_.erase(source->first);
    sources_.erase(source);
    Changed();
}

void PartyVoiceChorda::OnChannelJoined(const std::string& name) {
    channel_ = name;
    joining_ = false;
    Changed();
}

void PartyVoiceChorda::OnChannelLeft(const std::string& name) {
    if (name != channel_) return;
    channel_.clear();
    ClearParticipants();
    Changed();
}

void PartyVoiceChorda::OnLoggedOut() {
    channel_.clear();
    user_.clear();
    // A join that still waits ends by this too, finds channel_ empty and throws.
    recovering_ = joining_ = false;
    ClearParticipants();
    Changed();
}

void PartyVoiceChorda::SetRecovering(bool recovering) {
    recovering_ = recovering;
    Changed();
}

}  // namespace ZoMobile
