/*
 * Logs in to a voice room, joins a channel, keeps its participants and restores a lost line. The
 * operations are routines that need Initialize before Login and Login before JoinChannel. Tick
 * watches the line, steps a running recovery and turns what the line has collected into events.
 * The sound runs on the thread of Talk, and TellWishes gives it a fresh picture of line_,
 * channel_, seats_ and the settings.
 */
#include "voice/service/room_service.h"

#include <condition_variable>

#include "base/async/threads.h"
#include "base/clock.h"
#include "base/deployment.h"
#include "base/numbers.h"

namespace ZoMobile {

using RoomProtocol::Kind;
using RoomProtocol::Message;

namespace {

constexpr double AnswerSeconds = 10, PingSeconds = 3;
/// Before each attempt to restore the line.
constexpr double RecoveryPauses[] = {0, 1, 2, 4};
/// Each login and join costs the game server a token, so a room that keeps ending them must not set the pace:
/// a line that has held less long goes on with the attempts that are left, and joins keep a distance.
constexpr double SteadySeconds = 10, RejoinSeconds = 3;
constexpr std::chrono::milliseconds WorkPause{5};

/// The deployment file's section "voice".
struct RoomSettings {
    std::string certificateSha256;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("certificateSha256", certificateSha256);
    }
};
const Deployment::Section<RoomSettings> section("voice");

/// Half a decibel a step.
float Gain(int volume) {
    // Above Silent, a volume of 0 gives 1, and 40 gives 10^1 = 10, which is 20 decibels. Silent
    // and below give a true 0 instead of a very small gain.
    return volume <= VoiceService::Silent ? 0 : std::pow(10.0f, static_cast<float>(volume) / 40);
}

}  // namespace

/// The sound with its thread, which sleeps outside a channel.
class RoomService::Talk {
public:
    explicit Talk(MicrophoneOpener microphone) : sound(std::move(microphone)) {}
    ~Talk() {
        // The flag is set under the lock and the thread joined before the members it uses are
        // destroyed.
        Rouse([&] { stopping_ = true; });
        thread_.join();
    }

    void Wish(const ChannelSound::Wishes& wishes) {
        // Comes before the rousing, so that the pass it starts already finds the new wishes.
        sound.Wish(wishes);
        Rouse([&] { busy_ = wishes.inChannel; });
    }

    ChannelSound sound;

private:
    void Rouse(const std::function<void()>& change) {
        std::lock_guard lock(guard_);
        change();
        roused_ = true;
        changed_.notify_one();
    }
    void Run() {
        for (std::unique_lock lock(guard_); !stopping_;) {
            // Cleared before the work, not after it: a call of Rouse during Work then sets it
            // again and the wait below returns at once. Leaving a channel thus still gets the pass
            // that closes the microphone.
            roused_ = false;
            lock.unlock();
            sound.Work();
            lock.lock();
            if (busy_)
                changed_.wait_for(lock, WorkPause, [&] { return roused_; });
            else
                changed_.wait(lock, [&] { return roused_; });
        }
    }

    std::mutex guard_;
    std::condition_variable changed_;
    bool busy_ = false, roused_ = false, stopping_ = false;
    // Declared last, so that the sound, mutex and flags exist before Run starts using them.
    std::thread thread_ = StartThread("ZoVoice", [this] { Run(); });
};

RoomService::RoomService(MicrophoneOpener microphone) : microphone_(std::move(microphone)) {}
// Closing the line also stops its calls into the sound of talk_, which is destroyed after this.
RoomService::~RoomService() { HangUp("ses kapandı"); }

// ---- Operations

Routine RoomService::Initialize(std::string server, std::string domain, std::string,
                                VoiceTokenSource tokens) {
    // "host:8443" is split at the last colon. Without one, substr(0, npos) below keeps the whole
    // text as the host and the default port is used.
    const std::size_t colon = server.rfind(':');
    const auto port =
        colon == std::string::npos ? RoomProtocol::DefaultPort : ParseInteger(server.substr(colon + 1));
    const std::string host = server.substr(0, colon);
    if (host.empty() || !port || *port < 1 || *port > UINT16_MAX)
        throw VoiceError("ses sunucusunun adresi geçersiz");
    place_ = {host, static_cast<int>(*port), section.Read().certificateSha256};
    domain_ = std::move(domain);
    tokens_ = std::move(tokens);
    co_return;
}

Routine RoomService::Login(std::string playerId, std::string displayName) {
    playerId_ = std::move(playerId);
    displayName_ = std::move(displayName);
    // Needed before Connect, which binds the new line to its sound. A later login uses the same
    // one.
    if (!talk_) talk_ = std::make_unique<Talk>(microphone_);
    co_await Connect();
    loggedIn_ = true;
    attempts_ = 0;
}

Routine RoomService::Logout() {
    // Dropped first, so that a running recovery cannot open another line after the logout.
    recovery_ = {};
    EndLogin();
    co_return;
}

Routine RoomService::JoinChannel(std::string name) {
    const auto free = [this] { return recovery_.Done() && Clock::RealSeconds() >= rejoinAt_; };
    if (!free()) co_await Until(free);
    // Tested after the wait, because a recovery that failed meanwhile has ended the login.
    if (!loggedIn_) throw VoiceError("ses sunucusunda oturum yok");
    co_await Enter(name);
    // Set only once the room has agreed, and before TellWishes, which takes from it whether the
    // sound is in a channel.
    channel_ = name;
    joinedAt_ = Clock::RealSeconds();
    TellWishes();
    OnChannelJoined(name);
}

Routine RoomService::LeaveAllChannels() {
    if (line_) line_->Send(Message(Kind::Leave));
    EndChannel();
    co_return;
}

// ---- The line

Routine RoomService::GetToken(std::string action, std::string channel, std::string& token) {
    // The answer is waited for at most AnswerSeconds; one that comes later, or comes without a
    // value, fails the operation.
    const auto answer = tokens_(action, RoomProtocol::Address(playerId_, domain_),
                                channel.empty() ? "" : RoomProtocol::Address(channel, domain_));
    const double end = Clock::RealSeconds() + AnswerSeconds;
    co_await Until([&] { return answer.Done() || Clock::RealSeconds() >= end; });
    if (!answer.Done() || !answer.Value()) throw VoiceError("erişim belirteci alınamadı");
    token = *answer.Value();
}

Routine RoomService::Ask(Bytes message, const char* refusal) {
    // A copy of its own, since line_ may be dropped or replaced while this waits.
    const auto line = line_;
    line->Ask(message);
    const double end = Clock::RealSeconds() + AnswerSeconds;
    co_await Until([&] { return line->Agreed() || line->Ended() || Clock::RealSeconds() >= end; });
    // An optional without a value is not equal to false, so this catches only a real refusal,
    // which leaves the line open.
    if (line->Agreed() == false) throw VoiceError(refusal);
    // A late answer would be taken for that of the next question.
    if (!line->Agreed()) line->Close("ses sunucusu yanıt vermedi");
    if (line->Ended()) throw VoiceError(*line->Ended());
}

Routine RoomService::Connect() {
    std::string token;
    co_await GetToken("login", "", token);
    // The old line is given up only once there is a token for the new one.
    HangUp("yeniden bağlanılıyor");
    line_ = RoomLine::Open(place_, std::bind_front(&ChannelSound::Hear, &talk_->sound));
    try {
        co_await Ask(Message(Kind::Login, LatinText{playerId_}, GameText{displayName_}, LatinText{token}),
                     "ses sunucusu girişi reddetti");
    } catch (const std::exception& error) {
        HangUp(error.what());
        throw;
    }
    // Counts as a ping, so the first real one goes out PingSeconds after the login.
    pingedAt_ = connectedAt_ = Clock::RealSeconds();
    pingOut_ = false;
}

Routine RoomService::Enter(std::string channel) {
    const auto line = line_;
    std::string token;
    co_await GetToken("join", channel, token);
    // The line may have been lost or replaced while the token was fetched; the join must not go on
    // with another.
    if (line != line_) throw VoiceError("ses bağlantısı koptu");
    co_await Ask(Message(Kind::Join, LatinText{channel}, LatinText{token}), "ses sunucusu kanalı reddetti");
}

void RoomService::HangUp(const std::string& why) {
    if (line_) std::exchange(line_, {})->Close(why);
}

Routine RoomService::Recover() {
    // Needs a line that has ended, and copies its reason before HangUp lets go of it.
    std::string why = *line_->Ended();
    HangUp(why);
    // Without a line the sound counts as outside the channel, so the microphone is closed during
    // the recovery.
    TellWishes();
    OnRecovering();
    // If two attempts were used and the restored line falls after 4 s, the next pause is 2 s and
    // only two attempts are left; after 10 s or more all four are free again.
    if (Clock::RealSeconds() - connectedAt_ >= SteadySeconds) attempts_ = 0;
    while (attempts_ < std::size(RecoveryPauses)) {
        const double pause = RecoveryPauses[attempts_++];
        co_await RealSeconds(pause);
        try {
            co_await Connect();
            if (!channel_.empty()) co_await Enter(channel_);
            // It may have been left meanwhile.
            if (channel_.empty()) line_->Send(Message(Kind::Leave));
            TellWishes();
            co_return OnRecovered();
        } catch (const std::exception& error) {
            why = error.what();
            HangUp(why);
        }
    }
    Log::Warn("ZOMOBILE_PARTYVOICE: ses bağlantısı geri gelmedi: {}", why);
    OnRecoveryFailed();
    EndLogin();
}

void RoomService::EndLogin() {
    HangUp("oturum kapandı");
    EndChannel();
    if (std::exchange(loggedIn_, false)) OnLoggedOut();
}

void RoomService::EndChannel() {
    // Emptied before the events, so that their handlers and TellWishes already find the channel
    // left.
    const std::string left = std::exchange(channel_, {});
    ShowMembers({});
    if (!left.empty()) OnChannelLeft(left);
}

// ---- Each frame

void RoomService::Tick() {
    if (!loggedIn_) return;
    if (recovery_.Done()) WatchLine();
    // While a recovery runs line_ may be null, and after one has failed channel_ is empty; the
    // code below needs both.
    if (recovery_.Step() || channel_.empty()) return;
    // A list for another channel, such as the one just left, is taken and dropped. An empty one
    // means that the player was put out.
    if (const auto members = line_->TakeMembers(); members && members->channel == channel_)
        members->all.empty() ? PutOut() : ShowMembers(*members);
    ShowSpeech();
}

void RoomService::PutOut() {
    // Joined at 100 s and put out at 101 s, the next join waits until 103 s; after a longer stay
    // it need not wait.
    rejoinAt_ = joinedAt_ + RejoinSeconds;
    EndChannel();
}

void RoomService::WatchLine() {
    const double now = Clock::RealSeconds();
    if (pingOut_ && line_->TakePing()) pingOut_ = false;
    // Closing makes Ended true, so the recovery starts in this same frame.
    if (pingOut_ && now - pingedAt_ >= AnswerSeconds) line_->Close("ses sunucusu yanıt vermedi");
    if (!pingOut_ && now - pingedAt_ >= PingSeconds) {
        line_->Send(Message(Kind::Ping));
        pingedAt_ = now;
        pingOut_ = true;
    }
    if (!line_->Ended()) return;
    recovery_ = Recover();
    // ShowSpeech does not run during a recovery, so speakers would otherwise seem to go on
    // talking.
    for (const auto& [number, seat] : seats_)
        if (std::exchange(seat.member->SpeechDetected, false)) seat.member->OnSpeechDetectedChanged();
}

void RoomService::ShowMembers(const RoomLine::Members& members) {
    // Goes over a copy, because seats are erased on the way. A seat that now has another player is
    // removed here and added again below.
    for (const auto& [number, seat] : std::map(seats_)) {
        const auto now = std::ranges::find(members.all, number, &RoomLine::Member::seat);
        if (now != members.all.end() && now->id == seat.member->PlayerId) continue;
        seats_.erase(number);
        OnParticipantRemoved(seat.member);
    }
    for (const RoomLine::Member& told : members.all) {
        if (seats_.contains(told.seat)) continue;
        const Member member = std::make_shared<Participant>();
        member->PlayerId = told.id;
        member->DisplayName = told.name;
        member->IsSelf = told.seat == members.ownSeat;
        seats_[told.seat] = {member};
        OnParticipantAdded(member);
    }
    TellWishes();
}

void RoomService::ShowSpeech() {
    for (const auto& [number, seat] : seats_) {
        Participant& member = *seat.member;
        member.AudioEnergy = member.IsSelf ? talk_->sound.OwnEnergy() : talk_->sound.EnergyOf(number);
        // The event is raised only when speech starts or stops, not for each change of the energy.
        if (std::exchange(member.SpeechDetected, member.AudioEnergy > 0) != (member.AudioEnergy > 0))
            member.OnSpeechDetectedChanged();
    }
}

// ---- Sound

void RoomService::TellWishes() {
    // Before the first login the settings stay in wishes_ and go out with a later call.
    if (!talk_) return;
    wishes_.inChannel = line_ && !channel_.empty();
    wishes_.seats.clear();
    wishes_.send = nullptr;
    if (wishes_.inChannel) {
        // The own seat is left out, so that one does not hear oneself.
        for (const auto& [number, seat] : seats_)
            if (!seat.member->IsSelf) wishes_.seats[number] = seat.gain;
        // Shares ownership of the line, so the sound thread may still call it after HangUp; Send
        // then drops the message because the line has ended.
        wishes_.send = std::bind_front(&RoomLine::Speak, line_);
    }
    talk_->Wish(wishes_);
}

void RoomService::MuteInput(bool muted) {
    wishes_.inputMuted = muted;
    TellWishes();
}

void RoomService::MuteOutput(bool muted) {
    wishes_.outputMuted = muted;
    TellWishes();
}

void RoomService::SetVolumes(int output, int input) {
    wishes_.outputGain = Gain(output);
    wishes_.processing.gain = Gain(input);
    TellWishes();
}

void RoomService::SetProcessing(bool noiseSuppression, bool echoCancellation, bool autoGain) {
    // The input gain comes from SetVolumes and is carried over, or it would be reset here.
    wishes_.processing = {noiseSuppression, echoCancellation, autoGain, wishes_.processing.gain};
    TellWishes();
}

void RoomService::SetLocally(const Participant& participant, bool muted, int volume) {
    // Found by identity, so one who has left changes nothing. The gain lives in the seat and is
    // lost with it.
    for (auto& [number, seat] : seats_)
        if (seat.member.get() == &participant) seat.gain = muted ? 0 : Gain(volume);
    TellWishes();
}

}  // namespace ZoMobile
