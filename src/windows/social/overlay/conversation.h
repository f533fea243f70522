#pragma once

#include <deque>
#include <string>

#include "windows/social/partner_rank.h"

namespace ZoMobile {

/// What the private window knows of one partner.
struct Conversation {
    static constexpr std::size_t MaxMessages = 64;
    struct ChatLine {
        std::string Message;
        bool Outgoing = false;
        std::int64_t Time = 0;  ///< local ticks
    };

    std::string Name;
    std::uint8_t Authority = 0, Rank = 0;
    int Unread = 0;
    std::deque<ChatLine> Lines{};
    std::string Draft{};  ///< while another one is open

    std::uint8_t ShownRank() const { return PartnerRank::Valid(Rank) ? Rank : PartnerRank::InWorld(Name); }
    Color NameColor() const {
        return Rgb(Authority == PartnerRank::SeniorStaff ? 0xFF0000
                   : Authority == PartnerRank::Staff     ? 0xDF3434
                                                         : 0xFFFFFF);
    }
};

}  // namespace ZoMobile
