/*
 * Implements the part of PartyFamily that deals with single players: asking for another's
 * equipment, offering or answering a duel, and recognising an equipment preview. It touches none
 * of the party's rows; packets go straight to the link or to an event.
 */
#include "base/text.h"
#include "session/nearby/nearby.h"
#include "session/party/party.h"
#include "session/session.h"

// What one player can ask of another: a look at the equipment, and a duel.

namespace ZoMobile {

namespace {

constexpr std::uint8_t VsEvent = 0xF8;  // on the extension channel

}  // namespace

bool PartyFamily::RequestPlayerViewInfo(std::uint16_t targetId) {
    constexpr std::uint8_t ByName = 2, ById = 5;
    constexpr int LongestName = 21;
    if (targetId == 0 || !link_.MayPlay()) return false;
    std::string name = link_.Session().Nearby().EntityName(targetId);
    // An entity without a known name, or with one too long for this form, is asked for by id
    // instead.
    if (!name.empty() && TextLength(name) <= LongestName)
        return link_.Send(WizUserInformatin, ByName, ShortGameText{name});
    return link_.Send(WizUserInformatin, ById, targetId);
}

bool PartyFamily::SendVsOffer(std::uint16_t targetId, std::uint32_t pointBet, std::uint8_t killCount) {
    // The evenness test also refuses 0, so 1, 3 and so on up to 21 remain.
    if (targetId == 0 || pointBet == 0 || killCount > 21 || killCount % 2 == 0) return false;
    return link_.MayPlay() &&
           link_.Send(Varlock, VsEvent, std::uint8_t{1}, GameText{std::to_string(pointBet)},
                      GameText{std::to_string(killCount)}, targetId);
}

bool PartyFamily::ReplyVsOffer(bool accept) {
    constexpr std::uint8_t Accept = 2, Refuse = 3;
    return link_.MayPlay() && link_.Send(Varlock, VsEvent, accept ? Accept : Refuse);
}

bool PartyFamily::HandleViewInfoPreview(ByteSpan payload) {
    // The length is checked first, since indexing past the end of a span is undefined.
    if (payload.size() < 3 || payload[0] != 9 || payload[1] != 4 || payload[2] != 1) return false;
    OnViewInfoPreview(payload);
    return true;
}

}  // namespace ZoMobile
