#pragma once

#include <optional>

#include "net/packet.h"

namespace ZoMobile {

/// The packet that is packed into a WizCompressPacket; nothing, and a warning, when it is damaged.
std::optional<ZoPacket> UnpackCompressed(ByteSpan payload);

}  // namespace ZoMobile
