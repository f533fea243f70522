/*
 * Encodes a password in groups of four Latin bytes: each is packed into 32 bits, shifted by an
 * addend, has its bits rearranged and is written as seven base-36 digits. The keys are read from
 * the deployment for each password that is not empty.
 */
#include "session/entry/password_codec.h"

#include "base/deployment.h"
#include "base/text.h"

namespace ZoMobile {

namespace {

struct Keys {
    std::uint32_t addend = 0;
    std::vector<int> bits;  ///< where each bit of a group goes

    template <class Visitor>
    void Fields(Visitor& field) {
        field("addend", addend);
        field("bits", bits);
    }
};

const Deployment::Section<Keys> section("password");

// Exactly 32 entries that together cover all 32 places leave no room for a duplicate, so no two
// bits can fall on the same place.
Keys ReadKeys() {
    const Keys keys = section.Read();
    std::uint32_t places = 0;
    for (int bit : keys.bits)
        if (bit >= 0 && bit < 32) places |= 1u << bit;
    if (keys.bits.size() != 32 || places != 0xFFFFFFFF)
        throw DataError("the deployment's password.bits must name each of the places 0 to 31 once");
    return keys;
}

}  // namespace

std::string PcPasswordCodec::Encode(std::string_view password) {
    if (password.empty()) return {};
    Keys keys = ReadKeys();
    std::string bytes = LatinFromText(password), encoded;
    // A short last group is filled with zero bits: five bytes make two groups and fourteen
    // letters.
    for (std::size_t start = 0; start < bytes.size(); start += 4) {
        std::uint32_t group = 0, moved = 0;
        for (std::size_t i = start; i < std::min(start + 4, bytes.size()); ++i)
            group |= static_cast<std::uint32_t>(static_cast<std::uint8_t>(bytes[i])) << 8 * (i - start);
        // Wraps modulo 2^32.
        group += keys.addend;
        for (std::size_t bit = 0; bit < 32; ++bit)
            if (group >> bit & 1) moved |= 1u << keys.bits[bit];
        // Lowest digit first. Six digits reach only 36^6, about 2.18 billion, which is less than
        // 2^32, so seven are needed.
        for (int digit = 0; digit < 7; ++digit, moved /= 36) encoded += Alphabet[moved % 36];
    }
    return encoded;
}

}  // namespace ZoMobile
