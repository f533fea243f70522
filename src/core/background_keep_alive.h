#pragma once

#include <chrono>
#include <memory>

namespace ZoMobile {

class ZoConnection;

/// A paused app has no frames, so that sessions are silent. This keeps the game servers from dropping them:
/// it pings on every connection whose character is in the world.
class ZoBackgroundKeepAlive {
public:
    static constexpr std::chrono::milliseconds Interval{15000};

    /// Follows the app's pauses and all new game connections.
    static void Bootstrap();
    /// It is not kept alive by this.
    static void Register(const std::shared_ptr<ZoConnection>& connection);
    static void SetBackground(bool paused, std::chrono::milliseconds interval = Interval);
    static void ResetStatics();
};

}  // namespace ZoMobile
