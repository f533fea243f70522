/*
 * Sends requests about the king, his election, taxes and commands, and reads the answers. Both
 * directions use the same nested codes: Read chooses by the first, and the method for that branch
 * by the next ones. Results go straight into events, while the king's name, the board's names and
 * the candidates are stored before their event, so that listeners can look them up.
 */
#include "session/party/king.h"

#include "base/text.h"
#include "session/read_message.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

// The first byte; below the election, the second; below its board and its poll, the third and fourth.
constexpr std::uint8_t Election = 1, Impeachment = 2, Tax = 3, Commands = 4, Npc = 5, NationIntro = 6;
constexpr std::uint8_t Schedule = 1, Nominate = 2, Board = 3, Poll = 4, Resign = 5;
constexpr std::uint8_t WriteBoard = 1, AskBoard = 2;
// Below both the board and the poll: everything, or what concerns one candidate.
constexpr std::uint8_t List = 1, One = 2;
// With any other result the lists and texts that would follow are not read.
constexpr std::int16_t Success = 1;

// For a last byte that may be absent, which then counts as 0.
std::uint8_t ByteIfAny(ZoByteBuffer& in) { return in.Remaining() > 0 ? in.ReadUInt8() : 0; }

}  // namespace

bool KingFamily::RequestKingSchedule() { return SendKing(Election, Schedule); }
bool KingFamily::RequestKingNominate(std::string_view name) {
    return SendKing(Election, Nominate, ShortLatinText{name});
}
bool KingFamily::RequestKingBoardWrite(std::string_view text) {
    return SendKing(Election, Board, WriteBoard, GameText{text});
}
// The answer comes back along the same codes, through HandleKingElection to ReadBoard.
bool KingFamily::RequestKingBoardList() { return SendKing(Election, Board, AskBoard, List); }
bool KingFamily::RequestKingCandidates() { return SendKing(Election, Poll, List); }
bool KingFamily::RequestKingResign() { return SendKing(Election, Resign); }

// Candidates are named as the server's lists spelled them.
bool KingFamily::RequestKingBoardText(std::string_view candidate) {
    return SendKing(Election, Board, AskBoard, One, ShortGameText{candidate});
}
bool KingFamily::RequestKingVote(std::string_view candidate) {
    return SendKing(Election, Poll, One, ShortGameText{candidate});
}

bool KingFamily::RequestKingImpeachmentUi(std::uint8_t which) { return SendKing(Impeachment, which); }
bool KingFamily::RequestKingTaxCollect() { return SendKing(Tax, Collect); }
bool KingFamily::RequestKingTariff() { return SendKing(Tax, Tariff); }
bool KingFamily::RequestKingSetTariff(std::uint8_t tariff) { return SendKing(Tax, SetTariff, tariff); }
bool KingFamily::RequestKingScepter() { return SendKing(Tax, Scepter); }

bool KingFamily::RequestKingGildraEvent(std::uint8_t amount) {
    return SendKing(Commands, GildraEvent, amount);
}
bool KingFamily::RequestKingExpEvent(std::uint8_t percent) { return SendKing(Commands, ExpEvent, percent); }
bool KingFamily::RequestKingPrize(std::string_view user, std::uint32_t coins) {
    return SendKing(Commands, Prize, coins, ShortLatinText{user});
}
bool KingFamily::RequestKingWeather(std::uint8_t type, std::uint8_t amount) {
    return SendKing(Commands, Weather, type, amount);
}
bool KingFamily::RequestKingNotice(std::string_view message) {
    return SendKing(Commands, Notice, ShortGameText{message});
}

// Only type 2 carries the text; with any other type it is left out.
bool KingFamily::RequestKingNationIntro(std::uint8_t type, std::string_view text) {
    return type == 2 ? SendKing(NationIntro, type, GameText{text}) : SendKing(NationIntro, type);
}

void KingFamily::HandleKing(ZoByteBuffer& in) {
    // Anything shorter has no room for a branch and is dropped.
    if (in.Size() >= 2) ReadMessage("ZOMOBILE_KING", [&] { Read(in); });
}

void KingFamily::Read(ZoByteBuffer& in) {
    in.SByte();
    std::uint8_t branch = in.ReadUInt8();
    // This branch has no operation byte, so it must be dealt with before the next one is read, or
    // the name would lose its first byte.
    if (branch == Npc) {
        KingName = in.ReadZoText();
        return OnKingNpcOpened(KingName);
    }
    std::uint8_t operation = in.ReadUInt8();
    if (branch == Election) HandleKingElection(operation, in);
    if (branch == Impeachment) OnKingImpeachmentUi(operation, in.ReadInt16());
    if (branch == Tax) ReadTax(operation, in);
    if (branch == Commands) ReadCommand(operation, in);
    if (branch == NationIntro) OnKingNationIntro(operation, ByteIfAny(in));
}

void KingFamily::HandleKingElection(std::uint8_t operation, ZoByteBuffer& in) {
    switch (operation) {
        case Schedule: {
            // Read in one go, because C++ does not fix the order in which arguments are evaluated;
            // five reads within the call could mix up the parts.
            Bytes date = in.ReadBytes(5);
            return OnKingSchedule(date[0], date[1], date[2], date[3], date[4]);
        }
        case Nominate:
            return OnKingNominateResult(in.ReadInt16());
        case Board:
            return ReadBoard(in);
        case Poll:
            // The byte after Poll tells the list of candidates from the result of a vote.
            return in.ReadUInt8() == List ? ReadCandidates(in) : OnKingVoteResult(in.ReadInt16());
        case Resign:
            return OnKingResignResult(in.ReadInt16());
    }
}

void KingFamily::ReadBoard(ZoByteBuffer& in) {
    std::uint8_t operation = in.ReadUInt8();
    if (operation == WriteBoard) return OnKingBoardWriteResult(in.ReadInt16());
    if (operation != AskBoard) return;
    bool list = in.ReadUInt8() == List;
    std::int16_t result = in.ReadInt16();
    if (!list) {
        in.DByte();
        return OnKingBoardTextResult(result, result == Success ? in.ReadZoText() : "");
    }
    // Cleared whatever the result, so that a refusal leaves an empty list and not the former one.
    KingBoardNames.clear();
    // The count is there only on success and is read once, when the loop starts.
    for (int left = result == Success ? in.ReadUInt8() : 0; left > 0; --left)
        KingBoardNames.push_back(in.ReadZoText());
    OnKingBoardListResult(result);
}

void KingFamily::ReadCandidates(ZoByteBuffer& in) {
    std::int16_t result = in.ReadInt16();
    // Listeners are not given the result: after a failure they just find no candidates.
    KingCandidates.clear();
    for (int left = result == Success ? in.ReadUInt8() : 0; left > 0; --left)
        KingCandidates.push_back({in.ReadUInt8(), in.ReadZoText(), in.ReadZoText()});
    OnKingCandidatesChanged();
}

void KingFamily::ReadTax(std::uint8_t operation, ZoByteBuffer& in) {
    // The treasury's answer has numbers where the others have a result. The first two are read
    // before the call, since the order of reads within it would not be fixed.
    if (operation == Treasury) {
        std::uint16_t role = in.ReadUInt16();
        std::uint32_t first = in.ReadUInt32();
        return OnKingTreasuryOpened(role, first, in.ReadUInt32());
    }
    std::int16_t result = in.ReadInt16();
    // A tariff follows only when it was asked for or set with success; otherwise 0 is reported,
    // which then says nothing about the tariff.
    bool withTariff = (operation == Tariff || operation == SetTariff) && result == Success;
    OnKingTax(operation, result, withTariff ? ByteIfAny(in) : std::uint8_t{0});
}

void KingFamily::ReadCommand(std::uint8_t command, ZoByteBuffer& in) {
    constexpr std::uint8_t kingsWord = 27;
    // A notice with fewer than four bytes left is the answer to the king who sent it. Four are
    // needed for the three skipped below and at least one of text.
    if (command != Notice || in.Remaining() < 4) return OnKingEventResult(command, in.ReadInt16());
    in.Skip(3);
    // The king's words go to the chat's listeners instead of OnKingEventResult, without a sender
    // and put on one line. The prefix is Turkish for "the king's order".
    link_.Session().Chat().OnChatReceived(kingsWord, "", "Kralın Emri : " + OnOneLine(in.ReadZoText()));
}

}  // namespace ZoMobile
