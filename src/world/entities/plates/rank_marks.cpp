/*
 * Chooses and supplies the sprites for ranks, nations, rebirth and party leaders. They are loaded
 * by numbered names through the async resource cache, except the leader's crown, which is drawn
 * into a texture here once and kept. Resolve turns two ranks into one mark and tells whether the
 * pictures of Frame belong over it.
 */
#include "world/entities/plates/rank_marks.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "content/async_cache.h"

namespace ZoMobile {

namespace {

Ref<Sprite> Load(const std::string& path) { return ZoAsyncResourceCache::Load<Sprite>(path); }
bool IsRank(int rank) { return rank >= 1 && rank <= 200; }

}  // namespace

int RankMarks::Tier(int rank) {
    // These are the last ranks of tiers 0 to 4, as lower_bound stops at the first entry that is
    // not less than the rank: 1 gives 0, 2 to 4 give 1, 5 to 10 give 2, and 101 to 200 give 5.
    constexpr int lowest[] = {1, 4, 10, 40, 100};
    return int(std::lower_bound(std::begin(lowest), std::end(lowest), rank) - std::begin(lowest));
}

RankMarks::Mark RankMarks::Resolve(std::uint8_t total, std::uint8_t monthly) {
    // A total of 50 with a monthly 8 is animated and loads number 30 + 2 = 32; a total of 8 with a
    // monthly 50 is not, and loads 22.
    const bool animated = IsRank(monthly) && (!IsRank(total) || monthly < total);
    const int rank = animated ? monthly : total;
    if (!IsRank(rank)) return {};
    return {Load("ZoRankMarks/ak_rank_s_0_" + std::to_string((animated ? 30 : 20) + Tier(rank)) + "_0"),
            animated};
}

Ref<Sprite> RankMarks::Frame(int index) {
    return index < 0 || index >= Frames ? nullptr
                                        : Load("ZoRankMarks/ak_rank_frame_" + std::to_string(index));
}

Ref<Sprite> RankMarks::Nation(int nation) {
    if (nation != 1 && nation != 2) return nullptr;
    return Load("ZoRankMarks/ak_rank_s_0_" + std::to_string(nation) + "_0");
}

Ref<Sprite> RankMarks::RebirthWing() { return Load("ZoRebirthMarks/s_0_8"); }
Ref<Sprite> RankMarks::RebirthGlow(int index) {
    return Load("ZoRebirthMarks/s_0_10_" + std::to_string(index));
}

Ref<Sprite> RankMarks::PartyLeader() {
    static Ref<Sprite> crown;
    if (crown) return crown;
    constexpr int width = 32, height = 24;
    Bytes pixels(std::size_t(width) * height * 4);
    for (int column = 0; column < width; ++column) {
        // Three points over a band.
        const int top = std::max({9, 19 - 3 * std::abs(column - 5), 22 - 2 * std::abs(column - 16),
                                  19 - 3 * std::abs(column - 27)});
        // Row 0 is the bottom. The middle point reaches row 22 at column 16 and the outer ones row
        // 19 at columns 5 and 27; between them the top never falls below row 9.
        for (int row = 0; row < height; ++row) {
            const bool band = row >= 2 && row <= 6 && column >= 3 && column <= 28;
            const bool point = row >= 5 && column >= 4 && column <= 27 && row <= top;
            // What is skipped keeps the zeros of the buffer, alpha included, and so stays
            // transparent around the crown.
            if (!band && !point) continue;
            const bool light = row <= 3 || row == top;
            const std::uint8_t color[] = {std::uint8_t(light ? 255 : 226), std::uint8_t(light ? 236 : 166),
                                          std::uint8_t(light ? 140 : 43), 255};
            std::copy(std::begin(color), std::end(color),
                      pixels.begin() + (std::size_t(row) * width + column) * 4);
        }
    }
    auto texture = Texture::Make(width, height, std::move(pixels));
    texture->filter = TextureFilter::Point;
    return crown = Sprite::Whole(texture);
}

}  // namespace ZoMobile
