#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "base/vectors.h"
#include "session/session_link.h"

namespace ZoMobile {

/// A place that a gate leads to.
struct WarpDestination {
    std::uint16_t Id = 0;
    std::string Name, Description;
    std::uint16_t Zone = 0, MaxUsers = 0;
    std::uint32_t Cost = 0;
};

/// Where the character is: zone changes, gates and warps.
class ZonesFamily {
public:
    explicit ZonesFamily(SessionLink& link) : link_(link) {}

    std::uint8_t SelectedZone() const { return zone_; }
    /// Where the server placed the character, when it has done so.
    Vec3 ServerSpawnPosition() const { return spawn_; }
    bool HasServerSpawnPosition() const { return placed_; }

    void PlaceAt(std::uint8_t zone, Vec3 position) {
        zone_ = zone;
        spawn_ = position;
        placed_ = true;
    }
    /// The server moves the character within its zone: a revival, the way home, a reconnect.
    void Relocate(Vec3 position) {
        PlaceAt(zone_, position);
        OnSelfRegene(position);
    }

    /// 1 says that the client loads the zone, 2 answers the server's own 2.
    void SendZoneChangeAck(std::uint8_t step);
    /// The server has moved the character and has not heard yet that its zone is being loaded.
    bool AwaitsAck() const { return awaitsAck_; }
    /// Through the gate that was clicked, to a destination of its list.
    void RequestWarp(std::uint16_t gateEventId, std::uint16_t destinationId);

    void HandleZoneChange(ZoByteBuffer& in);
    void HandleWarpList(ZoByteBuffer& in);

    /// The character is in that zone now, also when it is the same as before.
    Event<std::uint16_t> OnZoneTeleport;
    Event<Vec3> OnSelfRegene;
    Event<const std::vector<WarpDestination>&> OnWarpListReceived;
    /// Why, for the player.
    Event<const std::string&> OnWarpFailed;

private:
    void ReadWarpList(ZoByteBuffer& in);
    void HandleWarpResult(ZoByteBuffer& in);

    SessionLink& link_;
    std::uint8_t zone_ = 0;
    Vec3 spawn_{0};
    bool placed_ = false, awaitsAck_ = false;
    bool warpPending_ = false, zoneChangedSinceWarp_ = false;
};

}  // namespace ZoMobile
