/*
 * Holds the Device that answers for the program, with a plain one as fallback, makes the lasting
 * id, and lets only web addresses through to Browse.
 */
#include "engine/platform/device.h"

#include <algorithm>

#include "base/crypto.h"
#include "base/settings.h"
#include "base/text.h"

namespace ZoMobile {
inline namespace Engine {

static Device* current = nullptr;

Device& Device::Current() {
    static Device plain;
    return current ? *current : plain;
}

// The pointer is not owned, so it must be replaced before its device dies.
void Device::Use(Device* device) { current = device; }

std::string Device::Id() {
    constexpr auto Key = "ZO.Device.Id";
    std::string id = Settings::GetText(Key);
    if (id.empty()) {
        // 16 bytes give 32 hex digits, saved at once so that the next start finds them.
        id = LowerHex(RandomBytes(16));
        Settings::SetText(Key, id);
        Settings::Save();
    }
    return id;
}

static bool IsWebAddress(const std::string& address) {
    std::size_t scheme = address.find("://");
    if (scheme == std::string::npos || scheme + 3 == address.size()) return false;
    std::string name = LowerInvariant(address.substr(0, scheme));
    return (name == "http" || name == "https") &&
           std::all_of(address.begin(), address.end(), [](unsigned char c) { return c > ' ' && c != 0x7F; });
}

bool Device::OpenAddress(const std::string& address) { return IsWebAddress(address) && Browse(address); }

}  // namespace Engine
}  // namespace ZoMobile
