/*
 * Decides when party voice should be on, and keeps the backend in step with the session in play,
 * the party and the stored settings. OnFrame ticks the network and the backend, then at intervals
 * rebinds if another session is in play and starts a pass when Settled finds something to do.
 * Events do little themselves: they mark channelDirty_ or zero nextStep_, so that the next frame
 * looks at once. ApplyAudio hands the stored sound settings to the backend, and Set tells the
 * listeners of a changed state.
 */
#include "voice/voice_manager.h"

#include "base/clock.h"
#include "core/multi_client.h"
#include "session/party/party.h"
#include "session/party/voice.h"
#include "session/session.h"
#include "voice/voice_permission.h"
#include "voice/voice_settings.h"

namespace ZoMobile {

static constexpr double FlushSeconds = 2;

static Ref<PartyVoiceManager> instance;

// ---- Life

PartyVoiceManager* PartyVoiceManager::Instance() { return instance.Get(); }
void PartyVoiceManager::ResetStatics() { instance = nullptr; }

void PartyVoiceManager::Bootstrap() {
    if (!instance) Install(PartyVoiceBackend::Create());
}

PartyVoiceManager& PartyVoiceManager::Install(std::unique_ptr<IPartyVoiceBackend> backend) {
    auto& self = Scenes::MakePersistent("ZO Party Voice").Add<PartyVoiceManager>();
    instance = &self;
    self.backend_ = std::move(backend);
    // Without a backend the manager still exists, as Unavailable, and OnFrame starts no passes.
    if (self.backend_)
        self.Listen(self.backend_->Changed, [&self] { self.OnBackendChanged(); });
    else
        self.Set(PartyVoiceState::Unavailable, "Ses altyapısı kurulu değil");
    self.Listen(PartyVoiceSettings::Changed, [&self] { self.OnSettingsChanged(); });
    return self;
}

void PartyVoiceManager::OnPause(bool paused) {
    paused_ = paused;
    // Frames may stop coming now, so the settings are not left to the flush in OnFrame. paused_ is
    // already set for ApplyAudio, which mutes the microphone by it.
    if (paused) PartyVoiceSettings::Flush();
    ApplyAudio();
    nextStep_ = 0;
}

void PartyVoiceManager::OnQuit() {
    PartyVoiceSettings::Flush();
    if (backend_ && backend_->LoggedIn()) Start(backend_->LogoutAsync());
}

// Ends the roster subscription, whose handler holds this.
void PartyVoiceManager::OnDestroyed() { Rebind(nullptr); }

// ---- For the views

bool PartyVoiceManager::MicMuted() const { return micBlocked_ || PartyVoiceSettings::MicMuted(); }

int PartyVoiceManager::ConnectedCount() const {
    return HasChannel() ? static_cast<int>(backend_->Participants().size()) : 0;
}

bool PartyVoiceManager::IsBoundTo(const Ref<TarrowOnlineSession>& session) const {
    return session && session == bound_;
}

const PartyVoiceParticipant* PartyVoiceManager::Find(std::string_view memberName) const {
    if (!HasChannel()) return nullptr;
    // The pointer given out is into the backend's map, so it is good only until the participants
    // change.
    const auto found = backend_->Participants().find(memberName);
    return found == backend_->Participants().end() ? nullptr : &found->second;
}

void PartyVoiceManager::SetEnabled(bool on) {
    // Switching on starts afresh: a retry that is still pending is not waited out.
    if (on) {
        permissionAsked_ = false;
        retryAt_ = 0;
        retryDelay_ = FirstRetrySeconds;
    }
    PartyVoiceSettings::SetEnabled(on);
    nextStep_ = 0;
}

void PartyVoiceManager::ToggleMic() {
    if (PartyVoicePermissionManager::HasMicrophone())
        return PartyVoiceSettings::SetMicMuted(!PartyVoiceSettings::MicMuted());
    // Without permission the button asks for it instead of toggling, and a grant means unmute. The
    // answer may come after the manager is gone, hence the Ref.
    PartyVoicePermissionManager::Request([self = Ref<PartyVoiceManager>(this)](bool granted) {
        if (!self) return;
        if (granted)
            PartyVoiceSettings::SetMicMuted(false);
        else
            self->MicrophoneDenied();
        self->ApplyAudio();
    });
}

void PartyVoiceManager::ToggleSpeaker() {
    PartyVoiceSettings::SetSpeakerMuted(!PartyVoiceSettings::SpeakerMuted());
}

void PartyVoiceManager::SetMemberMuted(std::string_view name, bool muted) {
    PartyVoiceSettings::SetMemberMuted(name, muted);
}

void PartyVoiceManager::SetMemberVolume(std::string_view name, int volume) {
    PartyVoiceSettings::SetMemberVolume(name, volume);
}

// ---- Following the account in front

/// A talk goes on while a client in the back has the screen for its move.
static const Ref<TarrowOnlineSession>& PlayedSession() {
    const ZoMultiClient* clients = ZoMultiClient::Instance();
    return clients && clients->Played() ? clients->Played()->Session : GameSession::Current().ActiveSession();
}

void PartyVoiceManager::OnFrame() {
    network_.Tick();
    if (backend_) backend_->Tick();
    const double now = Clock::RealSeconds();
    if (now >= flushAt_) {
        flushAt_ = now + FlushSeconds;
        PartyVoiceSettings::Flush();
    }
    if (now < nextStep_) return;
    nextStep_ = now + StepSeconds;
    // Rebinding comes before Settled, so that the decision is made for the new session.
    if (const auto& next = PlayedSession(); next.Id() != bound_.Id()) Rebind(next);
    if (backend_ && !working_ && !Settled(now)) Start(Step());
}

void PartyVoiceManager::Rebind(const Ref<TarrowOnlineSession>& next) {
    // The old session's handler goes first. channelDirty_ keeps Settled from resting on a channel
    // joined for the former session, and ApplyAudio mutes the microphone while joinedFor_ is not
    // the new one.
    rosterChanges_.End();
    bound_ = next;
    ++binding_;
    network_.Bind(next);
    config_.reset();
    roster_ = 0;
    channelDirty_ = true;
    if (bound_)
        rosterChanges_ = bound_->Party().OnPartyMembersChanged.Subscribe([this] { OnRosterChanged(); });
    ApplyAudio();
    Changed();
}

/// The session tells of life and mana by the same event; those leave the channel alone.
void PartyVoiceManager::OnRosterChanged() {
    // Order counts: members 5 and 9 give 16501, 9 and 5 give 16621. An empty party gives 17, not
    // the 0 of a fresh binding, so even then the first event is a change.
    std::uint32_t hash = 17;
    if (bound_)
        for (const PartyMemberInfo& member : bound_->Party().PartyMembers())
            hash = hash * 31 + static_cast<std::uint32_t>(member.Id);
    if (std::exchange(roster_, hash) == hash) return;
    channelDirty_ = true;
    nextStep_ = 0;
}

bool PartyVoiceManager::Ready() const { return bound_ && bound_->Voice().PartyVoiceReady(); }
bool PartyVoiceManager::Wanted() const {
    return Ready() && bound_->Party().InParty() && PartyVoiceSettings::Enabled();
}

// True when no pass is needed; on the way it may set the state to Off.
bool PartyVoiceManager::Settled(double now) {
    const bool connected = state_ == PartyVoiceState::Connected;
    if (Wanted()) {
        if (now < retryAt_ && !HasChannel() && !connected) return true;
        // All of these must hold to rest, so a backend that is recovering, or a check that has
        // fallen due, gets a pass.
        return connected && !channelDirty_ && HasChannel() && !backend_->Recovering() && now < recheckAt_;
    }
    // Voice is not wanted, but a login or channel remains, so there is still something to undo.
    if (backend_->Initialized() && (backend_->LoggedIn() || HasChannel())) return false;
    if (state_ == PartyVoiceState::Reconnecting && PartyVoiceSettings::Enabled() && bound_ && !Ready())
        return false;
    SetOff();
    return true;
}

// ---- Changes

void PartyVoiceManager::ApplyAudio() {
    if (!backend_ || !backend_->Initialized()) return;
    using Stored = PartyVoiceSettings;
    // Refreshed first, since MicMuted and SetConnected read it.
    micBlocked_ = !PartyVoicePermissionManager::HasMicrophone();
    // A pass that waits for an answer leaves the channel only later.
    const bool leaving = !Stored::Enabled() || joinedFor_ != bound_.Id();
    backend_->SetMicMuted(paused_ || leaving || MicMuted());
    backend_->SetSpeakerMuted(Stored::SpeakerMuted());
    backend_->SetVolumes(Stored::OutputVolume(), Stored::InputVolume());
    backend_->SetProcessing(Stored::NoiseSuppression(), Stored::EchoCancellation(), Stored::AutoGain());
    for (const auto& [name, participant] : backend_->Participants()) backend_->ApplyMember(name);
    // The text tells of the permission, which may have come or gone just now.
    if (state_ == PartyVoiceState::Connected) SetConnected();
}

void PartyVoiceManager::OnSettingsChanged() {
    ApplyAudio();
    OnBackendChanged();
}

void PartyVoiceManager::OnBackendChanged() {
    nextStep_ = 0;
    Changed();
}

void PartyVoiceManager::Set(PartyVoiceState state, std::string_view status) {
    // This keeps listeners quiet when ApplyAudio sets the same Connected text again.
    if (state == state_ && status == status_) return;
    state_ = state;
    status_ = status;
    Changed();
}

void PartyVoiceManager::SetOff() {
    Set(PartyVoiceState::Off, PartyVoiceSettings::Enabled() ? "Parti bekleniyor" : "Kapalı");
}

void PartyVoiceManager::SetConnected() {
    Set(PartyVoiceState::Connected, micBlocked_ ? "Bağlı (yalnız dinleme)" : "Bağlı");
}

}  // namespace ZoMobile
