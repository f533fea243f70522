/*
 * A seed is turned into one to four random changes to a sound input, and the same seed over the
 * same input repeats them. Packets are added, dropped, doubled or spoiled inside, while a file
 * keeps its path and has its bytes spoiled. Files go by what they look like: a model's text, other
 * text, or plain bytes. The text paths fall back to plain bytes when they find no number, so
 * control flows from the stricter forms to the loosest.
 */
#include "tests/fuzz/mutations.h"

namespace ZoMobile::Fuzz {

namespace {

constexpr std::size_t MostPackets = 24;

/// Limits of integers; infinity, no number and huge ones as floats.
constexpr std::uint32_t EdgeValues[] = {
    0,      1,       2,          0x7F,       0x80,       0xFF,       0x100,      0x7FFF,     0x8000,
    0xFFFF, 0x10000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x7F800000, 0x7F7FFFFF, 0x4F000000, 0xFF7FFFFF};
constexpr std::string_view EdgeWords[] = {
    "0",          "-1",          "1",          "3",     "255",   "65536", "1000000", "2147483647",
    "2147483648", "-2147483648", "4294967295", "1e-30", "-1e30", "1e38",  "1e300",   "9223372036854775807",
    "",           "null",        "[]",         "NaN"};

// An empty "with" only removes, and a count of 0 only inserts. "with" may not point into "bytes",
// since erasing and inserting move what it would point at.
void Replace(Bytes& bytes, std::size_t at, std::size_t count, ByteSpan with) {
    const auto place = bytes.begin() + std::ptrdiff_t(at);
    bytes.insert(bytes.erase(place, place + std::ptrdiff_t(count)), with.begin(), with.end());
}

}  // namespace

Bytes Mutator::Spoil(ByteSpan input, std::uint32_t seed) {
    // Seeding anew on each call makes the result independent of the calls before.
    random_.seed(seed);
    auto packets = form_ == Form::Packets ? PacketsOf(input) : std::vector<Packet>();
    File file = form_ == Form::File ? FileOf(input) : File{"", Bytes(input.begin(), input.end())};
    for (std::size_t turns = 1 + Below(4); turns > 0; --turns)
        form_ == Form::Packets ? SpoilPackets(packets) : SpoilFile(file.bytes);
    return form_ == Form::Packets ? InputOf(packets) : form_ == Form::File ? InputOf(file) : file.bytes;
}

void Mutator::SpoilPackets(std::vector<Packet>& packets) {
    const auto place = packets.begin() + std::ptrdiff_t(Below(packets.size()));
    // With no packets "place" is the end, which may be inserted at but not erased or read, so case
    // 0 is forced. Otherwise six of ten draws spoil a payload.
    switch (packets.empty() ? 0 : Below(10)) {
        case 0: {
            const auto others = PacketsOf(OneOf(seeds_));
            packets.insert(place, others.begin(), others.end());
            break;
        }
        case 1:
            packets.erase(place);
            break;
        case 2:
            packets.push_back(Packet(*place));
            break;
        case 3:
            if (taps)
                packets.insert(place + 1, {Packet::Tap, {std::uint8_t(random_()), std::uint8_t(random_())}});
            break;
        default:
            SpoilBytes(place->payload);
    }
    packets.resize(std::min(packets.size(), MostPackets));
}

void Mutator::SpoilFile(Bytes& bytes) {
    if (AsText(bytes).starts_with("glTF") && Below(4)) return SpoilModel(bytes);
    // A zero among the first 64 bytes marks the file as binary. Text still goes to SpoilBytes one
    // time in four.
    const bool text = !std::ranges::count(ByteSpan(bytes).first(std::min<std::size_t>(bytes.size(), 64)), 0);
    text&& Below(4) ? SpoilText(bytes) : SpoilBytes(bytes);
}

/// The text at a model's start, with the lengths around it kept right.
void Mutator::SpoilModel(Bytes& bytes) {
    constexpr std::size_t WholeLength = 8, TextLength = 12, Text = 20;
    const std::size_t length = bytes.size() < Text ? 0 : ReadAt<std::uint32_t>(bytes, TextLength);
    if (!length || length > bytes.size() - Text) return;
    Bytes text(bytes.begin() + Text, bytes.begin() + std::ptrdiff_t(Text + length));
    SpoilText(text);
    // Spaces fill the text up to a multiple of four, as glTF asks of its chunks: 21 bytes become
    // 24. The whole length is written last, as it depends on the new size.
    text.resize((text.size() + 3) / 4 * 4, ' ');
    Replace(bytes, Text, length, text);
    Replace(bytes, TextLength, 4, ByteWriter().Put(std::uint32_t(text.size())).Data());
    Replace(bytes, WholeLength, 4, ByteWriter().Put(std::uint32_t(bytes.size())).Data());
}

/// A number becomes an unlikely one, or a list becomes empty.
void Mutator::SpoilText(Bytes& bytes) {
    const std::string_view text = AsText(bytes);
    if (const std::size_t open = Below(8) ? text.npos : text.find('[', Below(text.size()));
        open != text.npos) {
        std::size_t close = open + 1;
        // Counts brackets to find the partner of the one at "open": "[1,[2],3]" becomes "[]". A
        // list that is never closed loses everything up to the end.
        for (int depth = 1;
             close < text.size() && (depth += (text[close] == '[') - (text[close] == ']')) > 0;)
            ++close;
        return Replace(bytes, open + 1, close - open - 1, {});
    }
    constexpr std::string_view OfNumbers = "0123456789.-";
    const std::size_t digit = text.find_first_of("0123456789", Below(text.size()));
    if (digit == text.npos) return SpoilBytes(bytes);
    // Widens the digit to the whole number: in "x=-12.5," it spans 2 to 7. With nothing before the
    // number, npos + 1 wraps to 0.
    const std::size_t first = text.find_last_not_of(OfNumbers, digit) + 1,
                      end = std::min(text.find_first_not_of(OfNumbers, digit), text.size());
    Replace(bytes, first, end - first, AsBytes(OneOf(EdgeWords)));
}

void Mutator::SpoilBytes(Bytes& bytes) {
    if (helper && Below(2)) return helper(bytes);
    // Counts and sizes mostly stand at the start.
    const std::size_t at = Below(Below(3) ? bytes.size() : std::min<std::size_t>(bytes.size(), 64)),
                      rest = bytes.size() - at, run = std::min(rest, 1 + Below(32));
    switch (Below(10)) {
        case 0:
            return bytes.resize(at);
        case 1:
            return Replace(bytes, at, run, {});
        case 2:
            // The run is copied first because it lies in the bytes that are about to grow.
            return Replace(
                bytes, at, 0,
                Bytes(bytes.begin() + std::ptrdiff_t(at), bytes.begin() + std::ptrdiff_t(at + run)));
        case 3:
            return Replace(bytes, at, run, Bytes(run, 0xFF));
        case 4:
        case 5:
            return Replace(bytes, at, rest > 0, Bytes{std::uint8_t(random_())});
        default:
            // One, two or four bytes are written. Near the end fewer are replaced than written, so
            // the input can grow by up to three.
            const std::size_t width = std::size_t(1) << Below(3);
            Replace(bytes, at, std::min(rest, width),
                    ByteSpan(ByteWriter().Put(OneOf(EdgeValues)).Data()).first(width));
    }
}

}  // namespace ZoMobile::Fuzz
