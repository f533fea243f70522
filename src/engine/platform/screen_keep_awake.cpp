/*
 * Switches the screen's wakefulness and the background service together, and remembers both so
 * that a Release without a Hold does nothing.
 */
#include "engine/platform/screen_keep_awake.h"

#include "base/log.h"
#include "engine/platform/device.h"

namespace ZoMobile {
inline namespace Engine {

void ZoScreenKeepAwake::Hold() {
    held_ = true;
    Device::Current().KeepAwake(true);
    KeepAlive(true);
}

void ZoScreenKeepAwake::Release() {
    if (!held_) return;
    held_ = false;
    Device::Current().KeepAwake(false);
    KeepAlive(false);
}

// Only forgets; the device is not told.
void ZoScreenKeepAwake::ResetStatics() { held_ = alive_ = false; }

void ZoScreenKeepAwake::KeepAlive(bool alive) {
    // alive_ changes before the call, so after a failed start another Hold does not try again.
    if (alive == alive_) return;
    alive_ = alive;
    try {
        Device::Current().KeepAlive(alive);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_KEEPALIVE: Android hizmeti {}: {}", alive ? "başlatılamadı" : "durdurulamadı",
                  error.what());
    }
}

}  // namespace Engine
}  // namespace ZoMobile
