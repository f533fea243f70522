#pragma once

#include "base/event.h"
#include "session/self/self_record.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The own character as the server keeps it.
class SelfFamily {
public:
    explicit SelfFamily(SessionLink& link) : link_(link) {}

    /// The record has arrived; it stays for the session.
    bool HasSelfInfo() const { return hasSelfInfo_; }
    const SelfPlayerInfo& SelfInfo() const { return selfInfo_; }
    /// For the families whose answers change a part of it; they notify afterwards.
    SelfPlayerInfo& SelfInfo() { return selfInfo_; }
    void NotifyStats() const { OnSelfStatsChanged(selfInfo_); }
    void NotifyVitals() const {
        OnSelfVitalsChanged(selfInfo_.HP, selfInfo_.MaxHP, selfInfo_.MP, selfInfo_.MaxMP);
    }
    /// For new stats, which also change the vitals and what the character can carry.
    void NotifyBuild() const;

    /// Known before the record is.
    std::uint16_t OwnUserId() const { return ownUserId_; }
    /// 0 until the own record has come.
    std::uint8_t OwnNation() const { return HasSelfInfo() ? SelfInfo().Nation : 0; }
    /// A reconnect may give the character another id.
    void SetOwnUserId(std::uint16_t id) { ownUserId_ = selfInfo_.UserId = id; }

    std::uint8_t ZoneAbility() const { return zoneAbility_; }
    /// Bits 1 to 7.
    std::uint8_t SelfStatusMask() const { return statusMask_; }
    /// The server does not tell the end of what went with the connection.
    void ForgetStatus() { OnSelfStatusChanged(statusMask_ = 0); }

    void HandleMyInfo(ByteSpan payload);
    void HandleDead(ByteSpan payload);
    void HandleHp(ByteSpan payload);
    void HandleMp(ByteSpan payload);
    void HandleExp(ByteSpan payload);
    void HandleLevel(ByteSpan payload);
    void HandleZoneAbility(ByteSpan payload);

    /// The whole record came, or a part of it that only others see.
    Event<const SelfPlayerInfo&> OnSelfInfoReceived;
    /// Stats, points or gold.
    Event<const SelfPlayerInfo&> OnSelfStatsChanged;
    /// HP, its maximum, MP and its maximum.
    Event<int, int, int, int> OnSelfVitalsChanged;
    /// The change, and whose doing it was: 0xFFFF when that is not known.
    Event<int, std::uint16_t> OnSelfHpDelta;
    Event<int> OnSelfMpDelta;
    /// Experience, what the next level needs, and the level.
    Event<std::int64_t, std::int64_t, std::uint8_t> OnSelfExpChanged;
    Event<std::uint8_t> OnSelfStatusChanged;

private:
    void TakeInventory();

    SessionLink& link_;
    SelfPlayerInfo selfInfo_;
    std::uint16_t ownUserId_ = 0;
    bool hasSelfInfo_ = false;
    std::uint8_t zoneAbility_ = 255;
    std::uint8_t statusMask_ = 0;
};

}  // namespace ZoMobile
