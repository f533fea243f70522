#pragma once

#include <array>
#include <string>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct VoskerRankRow {
    std::uint8_t Rank = 0;
    std::string Name;
    std::uint32_t Time = 0, Room = 0;
};

struct VoskerTowerInfo {
    std::array<VoskerRankRow, 5> Top;
    VoskerRankRow Own;
    std::uint32_t MaxDungeon = 1;     ///< 1 to 5
    std::uint32_t EntranceLimit = 0;  ///< entries left
};

/// The Vosker tower: a climb of floors and rooms against the clock.
class TowerFamily {
public:
    /// Lets in whoever has no entries left.
    static constexpr std::uint32_t VoskerCertificate = 810595000;

    explicit TowerFamily(SessionLink& link) : link_(link) {}

    bool RequestVoskerList();
    bool RequestVoskerEnter(std::uint8_t dungeon, bool useCertificate);
    bool RequestVoskerTown();

    bool HandleVoskerEvent(ZoByteBuffer& in);

    Event<const VoskerTowerInfo&> OnVoskerList;

private:
    void Read(std::uint8_t sub, ZoByteBuffer& in);

    SessionLink& link_;
};

}  // namespace ZoMobile
