/*
 * Turns a partner's rank into a header frame, a symbol and a number read from the nameplate in the
 * world.
 */
#include "windows/social/partner_rank.h"

#include "actors/network_target.h"
#include "base/text.h"
#include "core/client_context.h"
#include "windows/social/overlay/whisper_art.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile::PartnerRank {

int FrameIndex(int rank) { return Valid(rank) ? RankMarks::Tier(rank) : Unranked; }

Ref<Sprite> Frame(std::uint8_t rank) {
    if (!Valid(rank)) return nullptr;
    // Loaded at the first valid rank and kept from then on. Find points into the temporary node
    // that Open returns, so HeaderFrames has to finish within this same statement.
    static const WhisperArt::Frames frames =
        WhisperArt::HeaderFrames(WhisperArt::Open(WhisperArt::RowLayout).Find("base_normal"));
    return frames[FrameIndex(rank)];
}

Ref<Sprite> Symbol(std::uint8_t rank) { return RankMarks::Resolve(rank, 0).sprite; }

std::uint8_t InWorld(std::string_view name) {
    for (const NetworkTarget* player : ZoClientContext::FindAll<NetworkTarget>()) {
        if (player->IsNpc || !SameIgnoringCase(player->DisplayName(), name)) continue;
        const auto* plate = player->Owner().GetAbove<ZoNameplate>();
        if (!plate) return 0;
        const std::uint8_t total = plate->TotalRank(), monthly = plate->MonthlyRank();
        // The lower number is the better rank: 12 and 40 give 12. If just one is valid, it counts
        // alone.
        if (Valid(total) && Valid(monthly)) return std::min(total, monthly);
        return Valid(total) ? total : Valid(monthly) ? monthly : 0;
    }
    return 0;
}

}  // namespace ZoMobile::PartnerRank
