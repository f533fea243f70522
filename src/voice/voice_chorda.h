/*
 * Presents a VoiceService as the party's voice backend. Calls go down to the service, and its
 * events come back through the private handlers, which keep the channel and participants that the
 * getters return. The setters for mute, volumes and processing do nothing until InitializeAsync
 * has succeeded, and LoginAsync must not be called before that.
 */
#pragma once

#include "voice/voice_backend.h"

namespace ZoMobile {

/// The backend over a voice service: one user, one channel, and its participants by their characters' names.
class PartyVoiceChorda final : public IPartyVoiceBackend {
public:
    explicit PartyVoiceChorda(std::unique_ptr<VoiceService> service) : service_(std::move(service)) {}
    // Ends the speech subscriptions while the participants that they write to still exist.
    ~PartyVoiceChorda() override { ClearParticipants(); }

    /// An id ends in "_" and the character's name in hexadecimal digits; where it does not, the display name.
    static std::string MemberName(const VoiceService::Participant& participant);

    bool Initialized() const override { return initialized_; }
    // initialized_ is asked first, as it becomes true only with a service there; without one the
    // answer is simply false.
    bool LoggedIn() const override { return initialized_ && service_->IsLoggedIn(); }
    const std::string& User() const override { return user_; }
    const std::string& Channel() const override { return channel_; }
    bool Recovering() const override { return recovering_; }
    const ByName<PartyVoiceParticipant>& Participants() const override { return participants_; }

    void Tick() override;
    Routine InitializeAsync(PartyVoiceConfig config, VoiceTokenSource tokens) override;
    Routine LoginAsync(std::string user, std::string displayName) override;
    Routine JoinAsync(std::string channel) override;
    Routine LeaveAsync() override;
    Routine LogoutAsync() override;

    void SetMicMuted(bool muted) override;
    void SetSpeakerMuted(bool muted) override;
    void SetVolumes(int output, int input) override;
    void SetProcessing(bool noise, bool echo, bool gain) override;
    void ApplyMember(const std::string& name) override;

private:
    // The member is kept beside its subscription to be compared on removal, and to be named to the
    // service when its mute or volume changes.
    struct Source {
        VoiceService::Member member;
        Subscription speech;
    };

    Answer<VoiceToken> GetTokenAsync(const std::string& action, const std::string& fromUri,
                                     const std::string& channelUri) const;
    void Subscribe();
    void ClearParticipants();
    void OnParticipantAdded(const VoiceService::Member& member);
    void OnParticipantRemoved(const VoiceService::Member& member);
    void OnChannelJoined(const std::string& name);
    void OnChannelLeft(const std::string& name);
    void OnLoggedOut();
    void SetRecovering(bool recovering);

    ByName<PartyVoiceParticipant> participants_;
    ByName<Source> sources_;  ///< always has the same names
    VoiceTokenSource tokenSource_;
    // credentials_ is "server|domain|issuer" as initialized, to tell a changed setting from a
    // repeated call.
    std::string credentials_, user_, channel_;
    bool initialized_ = false, recovering_ = false, joining_ = false;
    std::unique_ptr<VoiceService> service_;
};

}  // namespace ZoMobile
