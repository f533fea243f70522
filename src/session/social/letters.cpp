/*
 * Asks for, sends and deletes letters over the shopping mall message, and turns the answers into
 * events. Requests go out through Ask, and their outcome comes later to HandleShoppingMall, which
 * picks the reader by operation. The two sides share unread_ and unreadAsked_, by which an answer
 * to a question is told from news of a letter.
 */
#include "session/social/letters.h"

#include <algorithm>

#include "session/entry/heartbeat.h"
#include "session/read_message.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t StoreLetter = 6;
// The values count up from 1 to 7 and go over the wire, so an entry put in the middle would
// renumber those after it.
enum Operation : std::uint8_t {
    LetterUnread = 1,
    LetterList,
    LetterHistory,
    LetterGetItem,
    LetterRead,
    LetterSend,
    LetterDelete
};

template <class... Fields>
bool Ask(const SessionLink& link, Operation operation, const Fields&... fields) {
    return link.MayPlay() && link.Send(WizShoppingMall, StoreLetter, operation, fields...);
}

}  // namespace

bool LettersFamily::RequestLetterUnread() {
    if (!Ask(link_, LetterUnread)) return false;
    // Noted only once the request has gone out; otherwise a later notice would be taken for the
    // answer to a question never sent.
    unreadAsked_.Add({});
    return true;
}
bool LettersFamily::RequestLetterList(bool history) {
    return Ask(link_, history ? LetterHistory : LetterList);
}
bool LettersFamily::RequestLetterRead(std::uint32_t letterId) { return Ask(link_, LetterRead, letterId); }
bool LettersFamily::RequestLetterItem(std::uint32_t letterId) { return Ask(link_, LetterGetItem, letterId); }

bool LettersFamily::DeleteLetters(const std::vector<std::uint32_t>& letterIds) {
    // An empty or overlong selection is refused whole, with nothing sent, rather than cut to fit.
    if (letterIds.empty() || letterIds.size() > MostDeleted) return false;
    ZoByteBuffer ids;
    for (std::uint32_t id : letterIds) ids.Write(id);
    return Ask(link_, LetterDelete, std::uint8_t(letterIds.size()), ids.View());
}

bool LettersFamily::SendLetter(std::string_view recipient, std::string_view subject, std::string_view message,
                               int bagPosition, std::uint32_t itemId) {
    constexpr std::uint32_t NoCoins = 0;
    // The position is clamped before the cast, which would wrap: 256 becomes 255 and not 0, and -1
    // becomes 0.
    return Ask(link_, LetterSend, ShortGameText{recipient}, ShortGameText{subject}, Letter::WithGift, itemId,
               std::uint8_t(std::clamp(bagPosition, 0, 255)), NoCoins, ShortGameText{message});
}

void LettersFamily::HandleShoppingMall(ZoByteBuffer& in) {
    if (in.Size() < 2 || in.ReadUInt8() != StoreLetter) return;
    in.SByte();
    ReadMessage("ZOMOBILE_LETTER", [&] {
        switch (const std::uint8_t operation = in.ReadUInt8()) {
            case LetterUnread: {
                const int count = in.ReadUInt8();
                const bool asked =
                    unreadAsked_.Take(link_.Session().Heartbeat().AnsweredBefore()).has_value();
                // An answer sets the number, while an unasked notice adds one letter and leaves
                // its own count aside: with 2 unread, a notice carrying 5 gives 3. The event's
                // second argument is true for a notice.
                unread_ = asked ? count : unread_ + 1;
                return OnLetterUnread(unread_, !asked);
            }
            case LetterList:
            case LetterHistory:
                return ReadList(in, operation == LetterHistory);
            case LetterGetItem:
                return OnLetterItemTaken(in.ReadInt8());
            case LetterRead: {
                if (in.ReadUInt8() != 1) return OnLetterError(-1);
                // The id is read into a variable first, since two reads among the arguments of one
                // call could run in either order.
                const std::uint32_t id = in.ReadUInt32();
                return OnLetterRead(id, in.ReadZoText());
            }
            case LetterSend:
                return OnLetterSent(in.ReadInt8());
            case LetterDelete:
                return ReadDeleted(in);
        }
    });
}

void LettersFamily::ReadList(ZoByteBuffer& in, bool history) {
    // A first byte other than 1 gives an empty list, which is still reported and, outside the
    // history, sets unread_ to 0.
    std::vector<Letter> letters(in.ReadInt8() == 1 ? in.ReadUInt8() : 0);
    for (Letter& letter : letters) {
        letter.Id = in.ReadUInt32();
        letter.Status = in.ReadUInt8();
        letter.Subject = in.ReadZoText();
        letter.Sender = in.ReadZoText();
        letter.Type = in.ReadUInt8();
        // Item, count and coins are on the wire only for this type; for another, the date follows
        // directly.
        if (letter.Type == Letter::WithGift) {
            letter.ItemId = in.ReadUInt32();
            letter.Count = in.ReadUInt16();
            letter.Coins = in.ReadUInt32();
        }
        letter.Date = in.ReadUInt32();
        letter.DaysLeft = in.ReadUInt16();
        letter.History = history;
    }
    // The current list replaces the running number with its length, before the event, so that
    // handlers see the new value.
    if (!history) unread_ = int(letters.size());
    OnLetterList(history, letters);
}

void LettersFamily::ReadDeleted(ZoByteBuffer& in) {
    const std::int8_t count = in.ReadInt8();
    // The byte is signed, and below 0 it is an error code: 0xFE is reported as -2. The check has
    // to precede the cast to size_t, which would make a huge size of it. A count of 0 reports an
    // empty deletion.
    if (count < 0) return OnLetterError(count);
    std::vector<std::uint32_t> ids(static_cast<std::size_t>(count));
    for (std::uint32_t& id : ids) id = in.ReadUInt32();
    OnLettersDeleted(ids);
}

}  // namespace ZoMobile
