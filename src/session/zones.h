#pragma once

#include "base/vectors.h"
#include "session/session_link.h"

namespace ZoMobile {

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

private:
    [[maybe_unused]] SessionLink& link_;
    std::uint8_t zone_ = 0;
    Vec3 spawn_{0};
    bool placed_ = false;
};

}  // namespace ZoMobile
