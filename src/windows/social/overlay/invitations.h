#pragma once

#include <deque>
#include <string>
#include <utility>

#include "base/bytes.h"
#include "windows/social/overlay/overlay.h"

namespace ZoMobile {

/// Whoever is declined three times within ten seconds is refused without a question for the next ten.
struct DeclinedInvitations {
    void Add(const std::string& name);
    bool Refuse(const std::string& name) const;

    std::deque<std::pair<std::string, double>> latest;  ///< who, and when
};

}  // namespace ZoMobile

/// What others ask of the player, as questions. An answer goes to the session that the question came from.
namespace ZoMobile::Invitations {

void Party(SocialOverlay& overlay, ByteSpan body);
void Trade(SocialOverlay& overlay, ByteSpan body);
void Duel(SocialOverlay& overlay, ByteSpan body);
void Clan(SocialOverlay& overlay, std::uint16_t inviter, std::int16_t clan, const std::string& name);
/// What an inspected player wears; in plain words where its own window cannot be shown.
void Preview(SocialOverlay& overlay, ByteSpan body);

}  // namespace ZoMobile::Invitations
