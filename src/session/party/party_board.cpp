/*
 * Sends the requests of the party board and turns its answers into events. Every request goes
 * through SendBbs, which ends the message with the filter, so the server learns which page is
 * being looked at. An answer to a listing is read into rows and raised as OnPartyBoardList;
 * answers to other operations carry only success or failure and go to OnPartyBoardResult.
 */
#include "session/party/party_board.h"

#include <algorithm>

#include "session/read_message.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t PlainBoard = 0, PartyKind = 3;

PartyBoardRow ReadRow(ZoByteBuffer& in) {
    PartyBoardRow row;
    row.Nation = in.ReadUInt8();
    in.Skip(1);
    in.DByte();
    row.Name = in.ReadZoText();
    row.Class = in.ReadUInt16();
    in.Skip(2);
    row.Level = in.ReadInt16();
    row.Party = in.ReadUInt8() == PartyKind;
    in.SByte();
    row.Message = in.ReadZoText();
    row.Zone = in.ReadUInt8();
    row.Members = in.ReadUInt8();
    return row;
}

}  // namespace

template <class... Fields>
bool PartyBoardFamily::SendBbs(std::uint8_t operation, const PartyBoardFilter& filter,
                               const Fields&... fields) {
    // The fields of an operation stand between its number and the filter, so their order in a call
    // is their order in the message.
    return link_.MayPlay() && link_.Send(WizPartyBbs, PlainBoard, operation, fields..., filter.Page,
                                         filter.Type, filter.Zone, filter.Level);
}

bool PartyBoardFamily::RequestPartyBoard(const PartyBoardFilter& filter) { return SendBbs(BbsList, filter); }

bool PartyBoardFamily::RegisterPartyBoard(std::string_view message, const PartyBoardFilter& filter) {
    return SendBbs(BbsRegister, filter, ShortGameText{message});
}

bool PartyBoardFamily::RegisterPartyWanted(std::uint16_t classMask, std::string_view message,
                                           const PartyBoardFilter& filter, bool change) {
    // The page goes out twice, here before the text and again with the filter at the end.
    return SendBbs(change ? BbsPartyChange : BbsWanted, filter, classMask, filter.Page, GameText{message});
}

bool PartyBoardFamily::DeletePartyBoard(bool leader, const PartyBoardFilter& filter) {
    return SendBbs(leader ? BbsPartyDelete : BbsDelete, filter);
}

void PartyBoardFamily::HandlePartyBbs(ZoByteBuffer& in) {
    if (in.Size() < 3 || in.ReadUInt8() != PlainBoard) return;
    const std::uint8_t operation = in.ReadUInt8();
    const bool ok = in.ReadUInt8() == 1;
    if (operation != BbsList) return OnPartyBoardResult(operation, ok);
    // A refused listing is shown as an empty first page of one.
    if (!ok) return OnPartyBoardList(0, 1, {});
    ReadMessage("ZOMOBILE_PARTYBBS", [&] { ReadPage(in); });
}

void PartyBoardFamily::ReadPage(ZoByteBuffer& in) {
    const std::uint16_t page = in.ReadUInt16();
    std::vector<PartyBoardRow> rows;
    // The rows are collected locally, so listeners never get a half-read page. The page count is
    // raised to at least 1, even for an empty board.
    for (int left = in.ReadUInt16(); left > 0; --left) rows.push_back(ReadRow(in));
    // Whatever follows the rows, the number of pages comes last.
    OnPartyBoardList(page, std::max(1, ReadAt<std::int32_t>(in.View().last(4), 0)), rows);
}

}  // namespace ZoMobile
