#pragma once

#include <string>
#include <string_view>
#include <unordered_set>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The automatic hunting mode, which the server grants and switches. Every own request and every change of
/// state leaves a line in the trace, so that a player can see who ended the mode.
class GenieFamily {
public:
    explicit GenieFamily(SessionLink& link) : link_(link) {}

    enum class Act : std::uint8_t { Move = 1, Rotate = 2, Attack = 3, Skill = 4 };
    /// Sends what the own character does. While the mode runs, the server wants it inside the mode's packet.
    bool SendAct(Act act, std::uint8_t opcode, const ZoByteBuffer& payload) const;

    bool GenieActive() const { return active_; }
    std::uint16_t GenieHours() const { return hours_; }
    /// As the server keeps them: 100 bytes, or none before they have arrived.
    const Bytes& GenieServerOptions() const { return options_; }
    /// Whether the mode leaves NPCs of that prototype alone.
    bool IsGenieBlockedNpc(std::uint16_t prototype) const {
        return prototype && blockedNpcs_.contains(prototype);
    }

    bool RequestGenieOptions();
    bool RequestGenieStart();
    bool RequestGenieStop();
    /// Others who know the code may join the party by themselves. An unchanged code is not sent again.
    bool SetGeniePartyPass(bool enabled, std::string_view code);
    void ResetGeniePartyPass() { partyPassSent_ = false; }

    void GenieTrace(std::string_view text);

    // A mode that ran when the connection was lost is started again some time after the reconnect, also when
    // the connection is lost once more until then.
    void NoteLoss() { activeAtLoss_ = active_ || resumeAt_ != 0; }
    bool WasActiveAtLoss() const { return activeAtLoss_; }
    void ScheduleResume();
    void CancelResume() { resumeAt_ = 0; }
    void TickResume();

    void ForgetMode();
    void ForgetResume();

    void HandleGeniePacket(ZoByteBuffer& in);
    void HandleBlockedNpcs(ZoByteBuffer& in);

    /// State, hours or options changed.
    Event<> OnGenieChanged;
    /// Another player's mode.
    Event<std::uint16_t, bool> OnPlayerGenieChanged;

private:
    void HandleSwitch(bool on, ZoByteBuffer& in);
    void HandleHours(ZoByteBuffer& in);
    void HandlePlayerMode(ZoByteBuffer& in);
    void TraceRequest(const char* what);
    std::string TraceCause() const;

    SessionLink& link_;
    bool active_ = false;
    std::uint16_t hours_ = 0;
    Bytes options_;
    std::unordered_set<std::uint16_t> blockedNpcs_;
    std::string partyPass_;
    bool partyPassSent_ = false;
    const char* ownRequest_ = "";
    float ownRequestAt_ = 0;
    bool activeAtLoss_ = false;
    float resumeAt_ = 0;  ///< 0 when the mode is not to be started again
    int resumeTries_ = 0;
};

}  // namespace ZoMobile
