#pragma once

#include "engine/scene/component.h"
#include "voice/voice_backend.h"
#include "voice/voice_network.h"

namespace ZoMobile {

enum class PartyVoiceState { Unavailable, Off, Connecting, Connected, Reconnecting, Failed };

/// Party voice, one for the process. While it is switched on, it keeps the account in front in its party's
/// channel: a pass compares what is wanted with what the backend has, and mends the difference.
class PartyVoiceManager final : public Component {
public:
    /// Null before the start and after the end.
    static PartyVoiceManager* Instance();
    static void ResetStatics();
    static void Bootstrap();
    /// Without a backend voice is unavailable.
    static PartyVoiceManager& Install(std::unique_ptr<IPartyVoiceBackend> backend);

    /// Anything that a view shows.
    Event<> Changed;
    /// The permission was refused, or not answered in time.
    Event<> MicrophoneDenied;

    PartyVoiceState State() const { return state_; }
    const std::string& Status() const { return status_; }
    bool Available() const { return backend_ != nullptr; }
    bool MicBlocked() const { return micBlocked_; }
    bool MicMuted() const;
    int ConnectedCount() const;
    bool IsBoundTo(const Ref<TarrowOnlineSession>& session) const;
    /// Null for one who is not in the channel. Valid until the next Changed.
    const PartyVoiceParticipant* Find(std::string_view memberName) const;

    void SetEnabled(bool on);
    /// Without the permission it asks for that.
    void ToggleMic();
    void ToggleSpeaker();
    void SetMemberMuted(std::string_view name, bool muted);
    void SetMemberVolume(std::string_view name, int volume);

    void OnFrame() override;
    void OnPause(bool paused) override;
    void OnQuit() override;
    void OnDestroyed() override;

private:
    static constexpr double StepSeconds = 0.25, IdleLogoutSeconds = 120, HoldSeconds = 90,
                            RecheckSeconds = 60, FirstRetrySeconds = 2;

    bool HasChannel() const { return backend_ && !backend_->Channel().empty(); }
    bool Ready() const;
    bool Wanted() const;
    void Rebind(const Ref<TarrowOnlineSession>& next);
    void OnRosterChanged();
    bool Settled(double now);
    void ApplyAudio();
    void OnSettingsChanged();
    void OnBackendChanged();
    void Set(PartyVoiceState state, std::string_view status);
    void SetOff();
    void SetConnected();

    // A pass (voice_passes.cpp).
    Routine Step();
    void Fail(const std::exception& error);
    Routine Reconcile();
    Routine AskForMicrophone();
    Routine Configure(double now);
    Routine LogIn();
    Routine EnterChannel();
    Routine Rest(double now);
    /// Another session is followed than when the pass began: it ends without a word.
    bool Outdated() const { return passBinding_ != binding_; }
    std::string OwnName() const;

    PartyVoiceState state_ = PartyVoiceState::Off;
    std::string status_ = "Kapalı";
    bool micBlocked_ = false;
    PartyVoiceNetwork network_;
    std::unique_ptr<IPartyVoiceBackend> backend_;
    Ref<TarrowOnlineSession> bound_;
    Subscription rosterChanges_;
    int binding_ = 0, passBinding_ = 0;  ///< counts the sessions followed
    std::uint64_t joinedFor_ = 0;        ///< the session whose party the channel is
    std::optional<PartyVoiceConfig> config_;
    std::string configName_, lastError_;
    std::uint32_t roster_ = 0;
    bool working_ = false, paused_ = false, channelDirty_ = false, permissionAsked_ = false;
    double nextStep_ = 0, retryAt_ = 0, retryDelay_ = FirstRetrySeconds, holdUntil_ = 0, recheckAt_ = 0,
           flushAt_ = 0;
    std::optional<double> idleSince_;
};

}  // namespace ZoMobile
