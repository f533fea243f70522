/*
 * Asks the server for new names and for a nation transfer, and turns its answers into events. A
 * character name that was sent waits in asked_ until an answer takes it out, since that answer may
 * lack the name. A confirmed name goes first to what is kept under the old one, then into the own
 * record, and then to the listeners.
 */
#include "session/self/names.h"

#include "session/entry/entry.h"
#include "session/entry/heartbeat.h"
#include "session/self/kept.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t characterName = 0, clanName = 16;

/// A broken name reads as none.
std::string SafeZoString(ZoByteBuffer& in) {
    try {
        return in.ReadZoString();
    } catch (const ShortRead&) {
        return {};
    }
}

/// Ends at the first character that is cut off.
std::vector<NamesFamily::NationTransferChar> ReadCharacters(ZoByteBuffer& in) {
    std::vector<NamesFamily::NationTransferChar> characters;
    // The count is a claim of the server, so the bytes left also end the loop.
    for (int left = in.ReadUInt8(); left > 0 && in.Remaining() >= 2; --left) {
        NamesFamily::NationTransferChar character;
        character.Num = in.ReadUInt16();
        character.Name = SafeZoString(in);
        // Race, nation, class, face and hair take 1 + 1 + 2 + 1 + 4 = 9 bytes. A character without
        // them is dropped, and those read before it stay.
        if (in.Remaining() < 9) break;
        character.NewRace = in.ReadUInt8();
        character.NewNation = in.ReadUInt8();
        character.NewClass = in.ReadUInt16();
        character.Face = in.ReadUInt8();
        character.Hair = in.ReadUInt32();
        characters.push_back(std::move(character));
    }
    return characters;
}

}  // namespace

bool NamesFamily::SendName(std::uint8_t kind, std::string_view name) {
    return !name.empty() && link_.MayPlay() && link_.Send(WizNameChange, kind, LatinText{name});
}

bool NamesFamily::RequestNameChange(std::string_view name) {
    if (!SendName(characterName, name)) return false;
    // Noted once the request is sent; a name that failed to go out must not be matched with an
    // answer.
    asked_.Add(std::string(name));
    return true;
}
bool NamesFamily::RequestClanNameChange(std::string_view name) { return SendName(clanName, name); }

bool NamesFamily::RequestNationTransfer(const std::vector<NationTransferChar>& characters) {
    if (characters.empty() || !link_.MayPlay()) return false;
    auto request =
        ZoByteBuffer::Of(std::uint8_t{2}, std::uint8_t{1}, static_cast<std::uint8_t>(characters.size()));
    // The new nation and class are not sent back, only what the player chose and the number and
    // name.
    for (const auto& character : characters) {
        request.Write(character.Num);
        request.Write(LatinText{character.Name});
        request.Write(character.NewRace);
        request.Write(character.Face);
        request.Write(character.Hair);
    }
    return link_.SendPayload(WizNationTransfer, request);
}

void NamesFamily::HandleNameChange(ZoByteBuffer& in) {
    constexpr std::uint8_t dialog = 1, silent = 2;
    if (in.Size() == 0) return;
    const std::uint8_t sub = in.ReadUInt8();
    if (sub == clanName) return HandleClanName(in);
    // The same code with more bytes behind it is a result, not an invitation to open the dialog.
    if (sub == dialog && in.Remaining() == 0) return OnNameChangeDialog();
    if (sub == silent) return;
    // The server may leave the name out.
    const auto asked = asked_.Take(link_.Session().Heartbeat().AnsweredBefore());
    // The asked name was taken out above whatever the code, so a refusal uses up its request too.
    std::string name = sub == Renamed && in.Remaining() > 1 ? SafeZoString(in) : "";
    if (sub == Renamed && name.empty()) name = asked.value_or("");
    if (!name.empty()) TakeName(name);
    OnNameChangeResult(sub, name);
}

void NamesFamily::NoteName(const std::string& name) {
    const std::string before = link_.Session().Self().SelfInfo().Name;
    // An empty old name means there is nothing to carry over.
    if (before.empty() || name.empty() || before == name) return;
    RenameKept(before, name);
    link_.Session().Entry().RenameCharacter(before, name);
}

void NamesFamily::TakeName(const std::string& name) {
    SelfFamily& self = link_.Session().Self();
    if (!self.HasSelfInfo()) return;
    // Must come before the record changes: NoteName reads the old name there, and would find both
    // names equal and do nothing.
    NoteName(name);
    self.SelfInfo().Name = name;
    self.OnSelfInfoReceived(self.SelfInfo());
}

void NamesFamily::HandleClanName(ZoByteBuffer& in) {
    constexpr int dialog = 1, renamed = 16;
    if (in.Remaining() == 0) return;
    std::uint8_t result = in.ReadUInt8();
    if (result == dialog && in.Remaining() == 0) return OnClanNameChangeDialog();
    OnClanNameChangeResult(result, result == renamed && in.Remaining() >= 2 ? SafeZoString(in) : "");
}

void NamesFamily::HandleNationTransfer(ZoByteBuffer& in) {
    constexpr int done = 1, answer = 2, open = 1;
    if (in.Size() < 2) return;
    int kind = in.ReadUInt8();
    std::uint8_t code = in.ReadUInt8();
    // The code plays no part here; listeners get 1 and the war flag.
    if (kind == done) return OnNationTransferResult(1, true);
    if (kind != answer) return;
    if (code != open) return OnNationTransferResult(code, false);
    // An opening without a list is reported as result 0 rather than as an empty dialog.
    if (in.Remaining() == 0) return OnNationTransferResult(0, false);
    OnNationTransferOpen(ReadCharacters(in));
}

}  // namespace ZoMobile
