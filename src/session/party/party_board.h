#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct PartyBoardFilter {
    std::uint16_t Page = 0;
    std::uint8_t Type = 0;   ///< 0 all, 1 players, 2 parties
    std::uint8_t Zone = 0;   ///< 0 all
    std::uint8_t Level = 0;  ///< a band of levels; 0 all
};

struct PartyBoardRow {
    std::uint8_t Nation = 0, Zone = 0, Members = 0;
    std::string Name, Message;
    /// Of a player the class; of a party those that it wants: 1 warrior, 2 rogue, 4 mage, 8 priest.
    std::uint16_t Class = 0;
    std::int16_t Level = 0;
    bool Party = false;
};

/// The board on which players look for a party, and parties for players. Every request names the page that is
/// looked at.
class PartyBoardFamily {
public:
    static constexpr std::uint8_t BbsRegister = 1, BbsDelete = 2, BbsWanted = 4, BbsPartyChange = 5,
                                  BbsPartyDelete = 6, BbsList = 11;

    explicit PartyBoardFamily(SessionLink& link) : link_(link) {}

    bool RequestPartyBoard(const PartyBoardFilter& filter);
    bool RegisterPartyBoard(std::string_view message, const PartyBoardFilter& filter);
    bool RegisterPartyWanted(std::uint16_t classMask, std::string_view message,
                             const PartyBoardFilter& filter, bool change);
    bool DeletePartyBoard(bool leader, const PartyBoardFilter& filter);

    void HandlePartyBbs(ZoByteBuffer& in);

    /// The page, how many there are, and its rows.
    Event<std::uint16_t, int, const std::vector<PartyBoardRow>&> OnPartyBoardList;
    Event<std::uint8_t, bool> OnPartyBoardResult;

private:
    template <class... Fields>
    bool SendBbs(std::uint8_t operation, const PartyBoardFilter& filter, const Fields&... fields);
    void ReadPage(ZoByteBuffer& in);

    SessionLink& link_;
};

}  // namespace ZoMobile
