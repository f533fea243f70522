/*
 * Expands LZF data into a buffer whose size is fixed beforehand. A control byte starts either a
 * run of literal bytes or a reference back into what has been written. Lengths and distances are
 * checked before anything is copied, and the first that does not fit ends the decoding with
 * DataError.
 */
#include "net/lzf.h"

#include <fmt/core.h>

#include <algorithm>

namespace ZoMobile {

Bytes LzfDecompress::Decompress(ByteSpan input, std::size_t expectedLength) {
    Bytes output(expectedLength);
    std::size_t in = 0, out = 0;
    while (in < input.size()) {
        std::size_t control = input[in++];
        if (control < 32) {
            std::size_t length = control + 1;
            if (out + length > expectedLength) throw DataError("LZF: cikis tamponu yetersiz (literal)");
            if (in + length > input.size()) throw DataError("LZF: girdi tamponu yetersiz (literal)");
            std::copy_n(input.begin() + in, length, output.begin() + out);
            in += length;
            out += length;
            continue;
        }
        if (in >= input.size()) throw DataError("LZF: girdi tamponu yetersiz (ref len)");
        // The upper three bits, 1 to 7, give lengths of 3 to 9; 9 announces another byte to add,
        // for 264 at most.
        std::size_t length = (control >> 5) + 2;
        if (length == 9) {
            length += input[in++];
            if (in >= input.size()) throw DataError("LZF: girdi tamponu yetersiz (ref len uzatma)");
        }
        if (out + length > expectedLength) throw DataError("LZF: cikis tamponu yetersiz (ref)");
        // Control 0x21 followed by 0x04 copies 3 bytes from 256 + 4 + 1 = 261 back.
        std::size_t distance = ((control & 31) << 8) + input[in++] + 1;
        if (distance > out) throw DataError("LZF: gecersiz geri-referans");
        // Byte by byte: a reference may reach into what it writes.
        for (; length > 0; --length, ++out) output[out] = output[out - distance];
    }
    // The loop has ruled out too much output; this catches too little.
    if (out != expectedLength)
        throw DataError(
            fmt::format("LZF: cozulen boyut beklenenle uyusmuyor (op={} expected={})", out, expectedLength));
    return output;
}

}  // namespace ZoMobile
