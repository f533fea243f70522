/*
 * Sends the one-byte requests for mining and fishing and turns the answers into flags and events.
 * Both kinds of work share ReadStart and ReadStop, which get the flag and events to use as
 * arguments. The own flag follows the server's answer, not the request, and then lets attempts and
 * stops through. Tell also updates the pose of the player concerned, who may be someone else.
 */
#include "session/self/labour.h"

#include "session/nearby/nearby.h"
#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t MiningStart = 1;
constexpr std::uint8_t MiningAttempt = 2;
constexpr std::uint8_t MiningStop = 3;
constexpr std::uint8_t FishingStart = 6;
constexpr std::uint8_t FishingAttempt = 7;
constexpr std::uint8_t FishingStop = 8;
constexpr std::uint8_t TrainingReport = 18;

constexpr std::uint16_t Done = 1;
// This result concerns the own character and brings no user id, unlike Done.
constexpr std::uint16_t SelfStopped = 2;

}  // namespace

bool LabourFamily::Send(std::uint8_t operation, bool allowed) {
    // When not allowed, nothing is sent and the caller gets false.
    return allowed && link_.MayPlay() && link_.Send(WizMining, operation);
}

bool LabourFamily::SendMiningStart() { return Send(MiningStart); }
bool LabourFamily::SendMiningAttempt() { return Send(MiningAttempt, selfMining_); }
bool LabourFamily::SendMiningStop() { return Send(MiningStop, selfMining_); }
bool LabourFamily::SendFishingStart() { return Send(FishingStart); }
bool LabourFamily::SendFishingAttempt() { return Send(FishingAttempt, selfFishing_); }
bool LabourFamily::SendFishingStop() { return Send(FishingStop, selfFishing_); }

void LabourFamily::HandleMiningPacket(ZoByteBuffer& in) {
    // Three bytes are the operation and a 16-bit result, the least that a start, stop or attempt
    // needs.
    if (in.Size() >= 3) ReadMessage("ZOMOBILE_MINING: paket okunamadı", [&] { Read(in); });
}

void LabourFamily::Read(ZoByteBuffer& in) {
    switch (in.ReadUInt8()) {
        case MiningStart:
            return ReadStart(in, selfMining_, OnMiningState, OnMiningError);
        case MiningStop:
            return ReadStop(in, selfMining_, OnMiningState);
        case FishingStart:
            return ReadStart(in, selfFishing_, OnFishingState, OnFishingError);
        case FishingStop:
            return ReadStop(in, selfFishing_, OnFishingState);
        case MiningAttempt: {
            std::uint16_t result = in.ReadUInt16();
            // Mining reports only 0 as an error and passes over other unknown results, whereas
            // fishing below reports whatever is not Done.
            if (result == 0) return OnMiningError(result);
            if (result != Done || in.Remaining() < 4) return;
            // Read in a statement of its own, because C++ does not fix the order in which
            // arguments are evaluated and the two values could be swapped.
            std::uint16_t first = in.ReadUInt16();
            return OnMiningResult(first, in.ReadUInt16());
        }
        case FishingAttempt: {
            std::uint16_t result = in.ReadUInt16();
            if (result != Done) return OnFishingError(result);
            if (in.Remaining() < 4) return;
            std::uint16_t first = in.ReadUInt16();
            return OnFishingResult(first, in.ReadUInt16());
        }
        case TrainingReport:
            if (in.ReadUInt8() != 3 || in.Remaining() < 4) return;
            trainingTotalExp_ = in.ReadUInt32();
            return OnTrainingExp(trainingTotalExp_);
    }
}

void LabourFamily::ReadStart(ZoByteBuffer& in, bool& active, const StateEvent& state,
                             const ErrorEvent& error) {
    std::uint16_t result = in.ReadUInt16();
    if (result != Done) return error(result);
    if (in.Remaining() < 2) return;
    std::uint16_t user = in.ReadUInt16();
    // Other players' starts arrive here too; they must not set the own flag, but are still told
    // on.
    if (user == link_.Session().Self().OwnUserId()) active = true;
    Tell(user, state, true);
}

void LabourFamily::ReadStop(ZoByteBuffer& in, bool& active, const StateEvent& state) {
    std::uint16_t self = link_.Session().Self().OwnUserId();
    std::uint16_t result = in.ReadUInt16();
    if (result != SelfStopped && (result != Done || in.Remaining() < 2)) return;
    // The id is read only for Done, for which the line above made sure of two more bytes.
    std::uint16_t user = result == SelfStopped ? self : in.ReadUInt16();
    if (user == self) active = false;
    Tell(user, state, false);
}

// The kind of work is recognised by the event's address, so callers must pass the member itself
// and not a copy.
void LabourFamily::Tell(std::uint16_t user, const StateEvent& state, bool works) {
    // Whoever changes clothes is announced again with this record, and must neither go on nor stop by it.
    const std::uint8_t work = &state == &OnMiningState ? RestStates::Mining : RestStates::Fishing;
    PlayerSpawnInfo* player = link_.Session().Nearby().FindPlayer(user);
    // A stop makes a player stand only if that same work was going on: the end of mining leaves
    // someone who is fishing as he is.
    if (player && (works || player->RestState == work))
        player->RestState = works ? work : RestStates::Standing;
    state(user, works);
}

}  // namespace ZoMobile
