/*
 * Holds whether the own character is mining or fishing, along with the last reported training
 * total, and offers the requests and events around them. A start may be requested at any time in
 * play, but attempts and stops go out only while the matching flag is set by the server's answer.
 */
#pragma once

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Mining, fishing and training.
class LabourFamily {
public:
    // What gathering takes.
    static constexpr std::uint32_t MattockId = 389132000, GoldenMattockId = 389135000;
    static constexpr std::uint32_t GoldenFishingRodId = 191347000, RainwormId = 508226000;

    explicit LabourFamily(SessionLink& link) : link_(link) {}

    bool SelfMining() const { return selfMining_; }
    bool SelfFishing() const { return selfFishing_; }
    std::uint32_t TrainingTotalExp() const { return trainingTotalExp_; }

    bool SendMiningStart();
    bool SendMiningAttempt();
    bool SendMiningStop();
    bool SendFishingStart();
    bool SendFishingAttempt();
    bool SendFishingStop();

    // Clears both flags locally; the server is not told and no event is raised.
    void ResetMining() { selfMining_ = selfFishing_ = false; }
    void ResetTraining() { trainingTotalExp_ = 0; }

    void HandleMiningPacket(ZoByteBuffer& in);

    /// Who, and whether that player started or stopped.
    Event<std::uint16_t, bool> OnMiningState, OnFishingState;
    /// Two values of a successful attempt.
    Event<std::uint16_t, std::uint16_t> OnMiningResult, OnFishingResult;
    // Carries the result code as the server sent it.
    Event<std::uint16_t> OnMiningError, OnFishingError;
    Event<std::uint32_t> OnTrainingExp;

private:
    using StateEvent = Event<std::uint16_t, bool>;
    using ErrorEvent = Event<std::uint16_t>;

    bool Send(std::uint8_t operation, bool allowed = true);
    void Read(ZoByteBuffer& in);
    // The flag comes by reference, so that one reader serves both kinds of work.
    void ReadStart(ZoByteBuffer& in, bool& active, const StateEvent& state, const ErrorEvent& error);
    void ReadStop(ZoByteBuffer& in, bool& active, const StateEvent& state);
    void Tell(std::uint16_t user, const StateEvent& state, bool works);

    SessionLink& link_;
    bool selfMining_ = false, selfFishing_ = false;
    // Replaced by each accepted report, not added up here.
    std::uint32_t trainingTotalExp_ = 0;
};

}  // namespace ZoMobile
