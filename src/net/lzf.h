#pragma once

#include "base/bytes.h"

namespace ZoMobile {

/// The LZF format, in which the game server compresses large packets.
struct LzfDecompress {
    /// Throws DataError unless the input decodes to exactly `expectedLength` bytes.
    static Bytes Decompress(ByteSpan input, std::size_t expectedLength);
};

}  // namespace ZoMobile
