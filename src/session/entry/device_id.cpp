/*
 * Derives a stable numeric device id by hashing a random identifier that is created once and kept
 * in the settings.
 */
#include "session/entry/device_id.h"

#include "base/crypto.h"
#include "base/settings.h"
#include "base/text.h"

namespace ZoMobile {

std::int64_t MobileDeviceId() {
    constexpr auto key = "ZO.DeviceId";
    if (!Settings::Has(key)) {
        Settings::SetText(key, LowerHex(RandomBytes(16)));
        Settings::Save();
    }
    return MobileDeviceId(Settings::GetText(key));
}

std::int64_t MobileDeviceId(std::string_view identifier) {
    if (identifier.empty() || identifier == "n/a") return 0;
    std::uint64_t hash = 0xCBF29CE484222325;  // FNV-1a over whole UTF-16 units
    for (char16_t unit : ToUtf16(identifier)) hash = (hash ^ unit) * 0x100000001B3;
    // Clearing bits 62 and 63 and then setting bit 62 keeps the result positive, and distinct from
    // the 0 for a missing identifier.
    constexpr std::uint64_t top = std::uint64_t{1} << 62;
    return static_cast<std::int64_t>((hash & (top - 1)) | top);
}

}  // namespace ZoMobile
