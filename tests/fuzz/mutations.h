#pragma once

#include <random>

#include "tests/fuzz/reader.h"

namespace ZoMobile::Fuzz {

/// Spoils inputs and leaves their form whole, so that they get past the first check. The same seed gives the
/// same.
class Mutator {
public:
    Mutator(Form form, std::vector<Bytes> seeds) : form_(form), seeds_(std::move(seeds)) {}

    /// Takes half of the turns, if there is one.
    std::function<void(Bytes&)> helper;
    /// Whether packets are mixed with taps.
    bool taps = false;

    Bytes Spoil(ByteSpan input, std::uint32_t seed);

private:
    std::size_t Below(std::size_t count) { return count ? random_() % count : 0; }
    template <class List>
    const auto& OneOf(const List& list) {
        return list[Below(std::size(list))];
    }

    void SpoilPackets(std::vector<Packet>& packets);
    void SpoilFile(Bytes& bytes);
    void SpoilModel(Bytes& bytes);
    void SpoilText(Bytes& bytes);
    void SpoilBytes(Bytes& bytes);

    Form form_;
    std::vector<Bytes> seeds_;
    std::mt19937 random_;
};

}  // namespace ZoMobile::Fuzz
