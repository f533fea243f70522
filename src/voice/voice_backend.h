#pragma once

#include <map>

#include "base/text.h"
#include "voice/voice_service.h"

namespace ZoMobile {

struct PartyVoiceConfig;

/// A member of the party in the joined channel.
struct PartyVoiceParticipant {
    std::string Name;
    bool IsSelf = false, InVoice = true, Speaking = false;
    float Energy = 0;  ///< 0 to 1 while speaking
    bool MutedLocally = false;
    int Volume = 50;
};

/// The voice service as the manager sees it. Its routines fail by throwing.
class IPartyVoiceBackend {
public:
    struct NameOrder {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const {
            return CompareIgnoringCase(a, b) < 0;
        }
    };
    template <class T>
    using ByName = std::map<std::string, T, NameOrder>;

    virtual ~IPartyVoiceBackend() = default;

    virtual bool Initialized() const = 0;
    virtual bool LoggedIn() const = 0;
    /// Both are empty for none.
    virtual const std::string& User() const = 0;
    virtual const std::string& Channel() const = 0;
    virtual bool Recovering() const = 0;
    virtual const ByName<PartyVoiceParticipant>& Participants() const = 0;
    /// Login, channel, participants or recovery; not who speaks.
    Event<> Changed;

    /// Once a frame.
    virtual void Tick() = 0;
    virtual Routine InitializeAsync(PartyVoiceConfig config, VoiceTokenSource tokens) = 0;
    virtual Routine LoginAsync(std::string user, std::string displayName) = 0;
    virtual Routine JoinAsync(std::string channel) = 0;
    virtual Routine LeaveAsync() = 0;
    virtual Routine LogoutAsync() = 0;

    virtual void SetMicMuted(bool muted) = 0;
    virtual void SetSpeakerMuted(bool muted) = 0;
    /// Each 0 to 100.
    virtual void SetVolumes(int output, int input) = 0;
    virtual void SetProcessing(bool noise, bool echo, bool gain) = 0;
    /// The stored mute and volume of that member.
    virtual void ApplyMember(const std::string& name) = 0;
};

struct PartyVoiceBackend {
    static std::unique_ptr<IPartyVoiceBackend> Create();
};

}  // namespace ZoMobile
