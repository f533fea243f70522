#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

struct Letter {
    static constexpr std::uint8_t WithGift = 2;

    std::uint32_t Id = 0;
    std::uint8_t Status = 0, Type = 0;
    std::string Subject, Sender;
    std::uint32_t ItemId = 0, Coins = 0;
    std::uint32_t Date = 0;  ///< the decimal number yyMMdd
    std::uint16_t Count = 0, DaysLeft = 0;
    bool History = false;

    /// Which nobody has taken yet.
    bool HasGift() const { return Type == WithGift && (ItemId != 0 || Coins != 0); }
};

/// The character's mail.
class LettersFamily {
public:
    explicit LettersFamily(SessionLink& link) : link_(link) {}

    static constexpr std::size_t MostDeleted = 5;

    int UnreadLetters() const { return unread_; }

    bool RequestLetterUnread();
    /// The next count announces a letter, whatever was asked before.
    void ForgetUnreadRequest() { unreadAsked_.Clear(); }
    /// The history holds the letters that were read.
    bool RequestLetterList(bool history);
    bool RequestLetterRead(std::uint32_t letterId);
    bool RequestLetterItem(std::uint32_t letterId);
    bool DeleteLetters(const std::vector<std::uint32_t>& letterIds);
    bool SendLetter(std::string_view recipient, std::string_view subject, std::string_view message,
                    int bagPosition, std::uint32_t itemId);

    void HandleShoppingMall(ZoByteBuffer& in);

    /// How many there are, and whether one has just arrived.
    Event<int, bool> OnLetterUnread;
    /// Whether it is the history, and its letters.
    Event<bool, const std::vector<Letter>&> OnLetterList;
    Event<std::uint32_t, const std::string&> OnLetterRead;
    /// 1 is success.
    Event<std::int8_t> OnLetterSent, OnLetterItemTaken;
    Event<const std::vector<std::uint32_t>&> OnLettersDeleted;
    Event<std::int8_t> OnLetterError;

private:
    void ReadList(ZoByteBuffer& in, bool history);
    void ReadDeleted(ZoByteBuffer& in);

    SessionLink& link_;
    int unread_ = 0;
    struct Question {};
    OwedAnswers<Question> unreadAsked_;  ///< a count that nobody asked for announces one new letter
};

}  // namespace ZoMobile
