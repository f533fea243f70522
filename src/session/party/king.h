/*
 * Declares the exchange with the server about the king: SendKing puts WizKing in front of the
 * fields of a request, packets come in through HandleKing, and events carry what arrived to the
 * listeners. The bool from SendKing tells only whether a message went out; the server's verdict
 * belongs to the result events. Names and candidates are kept as public state beside the events,
 * and OnKingCandidatesChanged has no arguments, so its listener has to read KingCandidates itself.
 */
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct KingCandidate {
    std::uint8_t Index = 0;
    std::string Name, Clan;
};

/// The king of the own nation: election, impeachment, treasury and commands. Results are 1 for success, else
/// the server's reason.
class KingFamily {
public:
    explicit KingFamily(SessionLink& link) : link_(link) {}

    // OnKingTax and OnKingEventResult pass these numbers on as plain bytes, and the two enums
    // overlap: 1 is Treasury in one and GildraEvent in the other. A number therefore means
    // something only together with its event.
    enum TaxOperation : std::uint8_t { Treasury = 1, Collect = 2, Tariff = 3, SetTariff = 4, Scepter = 7 };
    enum Command : std::uint8_t { GildraEvent = 1, ExpEvent = 2, Prize = 3, Weather = 5, Notice = 6 };

    std::string KingName;
    std::vector<KingCandidate> KingCandidates;
    std::vector<std::string> KingBoardNames;

    bool RequestKingSchedule();
    bool RequestKingNominate(std::string_view name);
    bool RequestKingBoardWrite(std::string_view text);
    bool RequestKingBoardList();
    bool RequestKingBoardText(std::string_view candidate);
    bool RequestKingCandidates();
    bool RequestKingVote(std::string_view candidate);
    bool RequestKingResign();
    bool RequestKingImpeachmentUi(std::uint8_t which);
    bool RequestKingTaxCollect();
    bool RequestKingTariff();
    bool RequestKingSetTariff(std::uint8_t tariff);
    bool RequestKingScepter();
    bool RequestKingGildraEvent(std::uint8_t amount);
    bool RequestKingExpEvent(std::uint8_t percent);
    bool RequestKingPrize(std::string_view user, std::uint32_t coins);
    bool RequestKingWeather(std::uint8_t type, std::uint8_t amount);
    bool RequestKingNotice(std::string_view message);
    /// Only type 2 carries a text.
    bool RequestKingNationIntro(std::uint8_t type, std::string_view text = {});

    void HandleKing(ZoByteBuffer& in);

    Event<const std::string&> OnKingNpcOpened;
    /// Role (1 for the king) and two amounts.
    Event<std::uint16_t, std::uint32_t, std::uint32_t> OnKingTreasuryOpened;
    /// Kind, month, day, hour and minute.
    Event<std::uint8_t, std::uint8_t, std::uint8_t, std::uint8_t, std::uint8_t> OnKingSchedule;
    Event<std::int16_t> OnKingNominateResult, OnKingBoardWriteResult, OnKingBoardListResult, OnKingVoteResult,
        OnKingResignResult;
    Event<std::int16_t, const std::string&> OnKingBoardTextResult;
    Event<> OnKingCandidatesChanged;
    Event<std::uint8_t, std::int16_t> OnKingImpeachmentUi;
    /// A TaxOperation, its result, and the tariff.
    Event<std::uint8_t, std::int16_t, std::uint8_t> OnKingTax;
    /// A Command and its result.
    Event<std::uint8_t, std::int16_t> OnKingEventResult;
    Event<std::uint8_t, std::uint8_t> OnKingNationIntro;

private:
    template <class... Fields>
    bool SendKing(const Fields&... fields) {
        // While play is not allowed nothing is sent and the result is false. The field types are
        // deduced from the arguments, so a bare literal goes in as an int; give a one-byte field
        // as std::uint8_t.
        return link_.MayPlay() && link_.Send(WizKing, fields...);
    }
    void Read(ZoByteBuffer& in);
    void HandleKingElection(std::uint8_t operation, ZoByteBuffer& in);
    void ReadBoard(ZoByteBuffer& in);
    void ReadCandidates(ZoByteBuffer& in);
    void ReadTax(std::uint8_t operation, ZoByteBuffer& in);
    void ReadCommand(std::uint8_t command, ZoByteBuffer& in);

    // Held by reference, so the link must outlive this object.
    SessionLink& link_;
};

}  // namespace ZoMobile
