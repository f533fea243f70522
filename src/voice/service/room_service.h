#pragma once

#include "voice/service/channel_sound.h"
#include "voice/service/room_line.h"
#include "voice/voice_service.h"

namespace ZoMobile {

/// Our own voice service: a line to a voice room, and the sound of its channel. Both have their threads; what
/// is done here, on the main one, is only bookkeeping.
class RoomService final : public VoiceService {
public:
    explicit RoomService(MicrophoneOpener microphone = Microphone::Open);
    ~RoomService() override;

    /// The server is "host" or "host:port".
    Routine Initialize(std::string server, std::string domain, std::string issuer,
                       VoiceTokenSource tokens) override;
    void Tick() override;
    bool IsLoggedIn() const override { return loggedIn_; }
    Routine Login(std::string playerId, std::string displayName) override;
    Routine Logout() override;
    Routine JoinChannel(std::string name) override;
    Routine LeaveAllChannels() override;

    void MuteInput(bool muted) override;
    void MuteOutput(bool muted) override;
    void SetVolumes(int output, int input) override;
    void SetProcessing(bool noiseSuppression, bool echoCancellation, bool autoGain) override;
    void SetLocally(const Participant& participant, bool muted, int volume) override;

private:
    class Talk;
    struct Seat {
        Member member;
        float gain = 1;
    };

    Routine GetToken(std::string action, std::string channel, std::string& token);
    Routine Ask(Bytes message, const char* refusal);
    Routine Connect();
    Routine Enter(std::string channel);
    Routine Recover();
    void HangUp(const std::string& why);
    void EndLogin();
    void EndChannel();

    void WatchLine();
    void PutOut();
    void ShowMembers(const RoomLine::Members& members);
    void ShowSpeech();
    void TellWishes();

    MicrophoneOpener microphone_;
    RoomLine::Place place_;
    std::string domain_, playerId_, displayName_, channel_;
    VoiceTokenSource tokens_;
    bool loggedIn_ = false;
    std::unique_ptr<Talk> talk_;  ///< from the first login on
    std::shared_ptr<RoomLine> line_;
    double pingedAt_ = 0, connectedAt_ = 0, joinedAt_ = 0, rejoinAt_ = 0;
    std::size_t attempts_ = 0;  ///< to restore the line, since one has last held
    bool pingOut_ = false;
    std::map<std::uint16_t, Seat> seats_;
    ChannelSound::Wishes wishes_;
    Routine recovery_;
};

}  // namespace ZoMobile
