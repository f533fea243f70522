#pragma once

#include <deque>
#include <functional>
#include <string>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The tab of the message log that an information line goes to.
enum class InfoChannel : std::uint8_t { Notice, Merchant, Information };

/// Kinds of chat lines that somebody treats in a special way; the others are only shown.
namespace ChatType {
constexpr std::uint8_t Normal = 1;
constexpr std::uint8_t Private = 2;
constexpr std::uint8_t Shout = 5;
constexpr std::uint8_t System = 7;
constexpr std::uint8_t Merchant = 14;
constexpr std::uint8_t DeathNotice = 26;
constexpr std::uint8_t ChatRoom = 33;
}  // namespace ChatType

/// Names of characters and accounts have at most so many characters.
constexpr int MaxIdSize = 20;

/// Chat lines, notices, and the private partner: whom a whisper goes to, once the server has agreed.
class ChatFamily {
public:
    explicit ChatFamily(SessionLink& link) : link_(link) {}

    /// Says a line. A private one goes to the confirmed partner.
    bool SendChat(std::uint8_t type, std::string_view message, const void* speaker = nullptr);
    /// The speaker of the last private line: nobody else takes it back when its partner is lost.
    const void* LastWhisperer() const { return lastWhisperer_; }
    /// A line without a sender, kept among the recent ones.
    void PublishSystemChat(std::string_view message);
    const std::deque<std::string>& RecentSystemChat() const { return recentSystemChat_; }

    /// The confirmed private partner; empty when there is none.
    const std::string& CurrentPrivateTarget() const { return currentPrivateTarget_; }
    /// Asks for a private partner; the answer comes as OnChatTargetSelected.
    bool SelectChatTarget(std::string_view name);
    /// Gives up a request for a partner that is at least so old; whether there was one.
    bool ExpirePrivateTarget(float seconds);
    bool PrivateChatBlocked() const { return privateChatBlocked_; }
    bool SetPrivateChatBlocked(bool blocked);
    /// Private partners go with the connection, …
    void ForgetPrivateChat();
    /// … system lines with the session.
    void ForgetSystemChat() { recentSystemChat_.clear(); }

    /// A line for the message log that the player is told at once, too.
    void Tell(const std::string& text, std::uint32_t color, InfoChannel channel = InfoChannel::Notice) {
        OnInfoMessage(text, color, channel);
        OnTold(text);
    }

    /// Whose lines are dropped; none while it is empty.
    std::function<bool(const std::string& sender)> ChatSenderBlocked;
    /// The rank that came with the last chat line.
    std::uint8_t LastChatRank = 0;

    void HandleChat(ZoByteBuffer& in);
    void HandleKillAssist(ZoByteBuffer& in);
    void HandleChatTarget(ZoByteBuffer& in);
    /// Notices and message boxes of the extension channel.
    void HandleVarlockMessage(ZoByteBuffer& in);

    /// Rare loot and upgrades of others, and coloured lines.
    void HandleSystemNotice(ZoByteBuffer& in);
    void HandleLoginNotice(ZoByteBuffer& in);
    static std::string LootText(std::string_view name, std::uint32_t item);
    static std::string UpgradeText(std::string_view name, std::uint32_t item, bool success);

    /// A name in its nation's colour, for lines that take markup.
    static std::string ColorName(std::string_view name, std::uint8_t nation);

    /// Type, sender and text.
    Event<std::uint8_t, const std::string&, const std::string&> OnChatReceived;
    /// Type, nation, sender's id, sender, text and authority.
    Event<std::uint8_t, std::uint8_t, std::int16_t, const std::string&, const std::string&, std::uint8_t>
        OnChatReceivedEx;
    /// Sender, text, rank and authority.
    Event<const std::string&, const std::string&, std::uint8_t, std::uint8_t> OnPrivateMessageReceived;
    /// Partner and text.
    Event<const std::string&, const std::string&> OnPrivateMessageSent;
    /// Kind, count, name and a byte of detail.
    Event<std::uint8_t, std::uint32_t, const std::string&, std::uint8_t> OnKillStreak;
    /// Who found which item, and the finder's rank.
    Event<const std::string&, std::uint32_t, std::int8_t> OnLootNotice;
    /// Who tried to make which item, whether it worked, and the rank.
    Event<const std::string&, std::uint32_t, bool, std::int8_t> OnUpgradeNotice;
    /// Whether there is a partner now, and the name.
    Event<bool, const std::string&> OnChatTargetSelected;
    /// The same with rank and authority.
    Event<bool, const std::string&, std::uint8_t, std::uint8_t> OnPrivateTargetSelected;
    /// The confirmed partner has gone, and what was said last, if nobody heard it any more.
    Event<const std::string&, const std::string&> OnPrivatePartnerLost;
    /// Any line for the message log: text, colour as 0xRRGGBB, channel.
    Event<const std::string&, std::uint32_t, InfoChannel> OnInfoMessage;
    /// What is not only for that log.
    Event<const std::string&> OnTold;
    /// Title, text and kind.
    Event<const std::string&, const std::string&, std::uint8_t> OnMessageBox;

private:
    void ReadLine(std::uint8_t type, ZoByteBuffer& in);
    void ReadDeathNotice(ZoByteBuffer& in);
    void ReadKillAssist(ZoByteBuffer& in);
    void ReadChatTarget(ZoByteBuffer& in);
    void LosePartner();
    void ReadVarlockMessage(ZoByteBuffer& in);
    void ReadFind(ZoByteBuffer& in);
    void ReadUpgrade(ZoByteBuffer& in);
    void ReadColored(ZoByteBuffer& in);

    SessionLink& link_;
    std::deque<std::string> recentSystemChat_;
    std::string currentPrivateTarget_, pendingPrivateTarget_;
    std::string newestPartner_;  ///< whom the server takes for the partner, if that one is there
    std::string lastWhisper_;
    const void* lastWhisperer_ = nullptr;
    double pendingPrivateSince_ = 0, lastWhisperAt_ = 0;
    OwedAnswers<std::string> askedPartners_;  ///< also those that nobody waits for any more
    bool privateChatBlocked_ = false;
};

}  // namespace ZoMobile
