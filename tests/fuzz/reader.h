#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/bytes.h"

namespace ZoMobile::Fuzz {

/// What an input is made of.
enum class Form {
    Plain,
    Packets,  ///< for each an opcode, a 16-bit length and the payload
    File      ///< its path in the content, a line's end, and its bytes
};

/// Something that reads from outside. It may refuse an input, also by throwing; it may not crash, hang or ask
/// for a gigabyte.
struct Reader {
    /// What it needs lives as long as this does.
    using Take = std::function<void(ByteSpan input)>;

    std::string name;
    Form form;
    /// Sound inputs, from which the hostile ones are made.
    std::function<std::vector<Bytes>()> seeds;
    std::function<Take()> start;
    /// How many the tests make.
    int briefly;
};

/// Those of readers/wire.cpp and readers/content.cpp.
const std::vector<Reader>& Readers();
std::vector<Reader> WireReaders();
std::vector<Reader> ContentReaders();

struct Packet {
    /// No server's: the player taps a button, or time passes.
    static constexpr std::uint8_t Tap = 0;
    std::uint8_t opcode = 0;
    Bytes payload;
};
std::vector<Packet> PacketsOf(ByteSpan input);
Bytes InputOf(std::span<const Packet> packets);

struct File {
    std::string path;
    Bytes bytes;
};
File FileOf(ByteSpan input);
Bytes InputOf(const File& file);

}  // namespace ZoMobile::Fuzz
