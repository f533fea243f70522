#pragma once

#include <functional>
#include <optional>
#include <stdexcept>
#include <string>

#include "base/event.h"
#include "voice/answer.h"

namespace ZoMobile {

/// Why an operation of party voice has failed. It never holds a token.
struct VoiceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

using VoiceToken = std::optional<std::string>;
/// Gets a token for "login" or "join", by the addresses of the user and of the channel. From any thread.
using VoiceTokenSource = std::function<Answer<VoiceToken>(
    const std::string& action, const std::string& fromUri, const std::string& channelUri)>;

/// All that the game needs of a voice service. Ours lies in voice/service; a vendor's kit takes its place in
/// PartyVoiceBackend::Create.
///
/// Everything is called, and every event raised, on the main thread. Every routine ends or throws within a
/// time limit, since nobody above has one. An error that says "NotLinked" means that the service does not
/// know the game.
class VoiceService {
public:
    /// Volumes go from silence over 0, which changes nothing, to the loudest.
    static constexpr int Silent = -50, Loudest = 25;

    /// Somebody in the channel, oneself included. The service keeps it up to date.
    struct Participant {
        std::string PlayerId, DisplayName;
        bool IsSelf = false, SpeechDetected = false;
        float AudioEnergy = 0;
        Event<> OnSpeechDetectedChanged;
    };
    using Member = std::shared_ptr<Participant>;

    virtual ~VoiceService() = default;

    virtual Routine Initialize(std::string server, std::string domain, std::string issuer,
                               VoiceTokenSource tokens) = 0;
    /// Once a frame.
    virtual void Tick() = 0;
    /// Also while it recovers.
    virtual bool IsLoggedIn() const = 0;
    virtual Routine Login(std::string playerId, std::string displayName) = 0;
    virtual Routine Logout() = 0;
    virtual Routine JoinChannel(std::string name) = 0;
    virtual Routine LeaveAllChannels() = 0;

    virtual void MuteInput(bool muted) = 0;
    virtual void MuteOutput(bool muted) = 0;
    virtual void SetVolumes(int output, int input) = 0;
    virtual void SetProcessing(bool noiseSuppression, bool echoCancellation, bool autoGain) = 0;
    virtual void SetLocally(const Participant& participant, bool muted, int volume) = 0;

    Event<> OnLoggedOut;
    Event<const std::string&> OnChannelJoined, OnChannelLeft;
    Event<const Member&> OnParticipantAdded, OnParticipantRemoved;
    /// It restores a lost connection by itself. When that fails, OnLoggedOut follows.
    Event<> OnRecovering, OnRecovered, OnRecoveryFailed;
};

}  // namespace ZoMobile
