#pragma once

#include <cstdint>
#include <optional>

namespace ZoMobile {

/// Tells when the current client is in another zone than the one that was dealt with, or has another session.
class FollowedZone {
public:
    static constexpr int NoSession = -1;

    /// The zone, unless it was dealt with.
    std::optional<int> Due();
    void Done(int zone) { zone_ = zone; }
    void Forget() { zone_.reset(); }
    /// The zone of the current client's session.
    static int Now();

private:
    std::uint64_t session_ = 0;
    std::optional<int> zone_;
};

}  // namespace ZoMobile
