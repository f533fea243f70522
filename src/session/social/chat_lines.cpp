/*
 * Turns incoming chat lines, death notices and kill reports into events for the rest of the
 * client. HandleChat reads the type byte and hands the same buffer to ReadDeathNotice, to the chat
 * room family or to ReadLine, which go on from the byte after it. An accepted line or notice can
 * be raised twice, once as chat and once as a coloured message for the log. Kill reports come in
 * by their own handler and end in OnKillStreak.
 */
#include <fmt/format.h>

#include "base/text.h"
#include "session/events/tournament.h"
#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"
#include "session/social/chat.h"
#include "session/social/chat_rooms.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t SystemColor = 0xC8FFC8;

/// The colour in which the message log shows a chat line too; 0 when it does not.
std::uint32_t InfoColor(std::uint8_t type, bool hasSender) {
    // Because 0 stands for no log entry, black cannot be used as a colour here. Types 5 and 6 are
    // logged only without a sender: type 5 gives 0xFFA040 with no name and 0 with one.
    switch (type) {
        case 5:
            return hasSender ? 0 : 0xFFA040;
        case 6:
            return hasSender ? 0 : 0x8CFF6E;
        case ChatType::System:
            return SystemColor;
        case 8:
            return 0xFFE164;
        case 9:
        case 11:
        case 17:
        case 24:
        case 25:
        case 28:
        case 35:
            return 0xFFFF64;
        case 12:
        case 21:
            return 0x64C8FF;
        case ChatType::Merchant:
            return 0xC8A0FF;
        case 27:
            return 0xFF7070;
        case 29:
            return 0xFFFFFF;
        default:
            return 0;
    }
}

// The block callback is asked about these three types alone, so a line of another type gets
// through whoever sent it.
bool CanBeBlocked(std::uint8_t type) {
    return type == ChatType::Normal || type == ChatType::Private || type == ChatType::Shout;
}

}  // namespace

void ChatFamily::HandleChat(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_CHAT", [&] {
        std::uint8_t type = in.ReadUInt8();
        if (type == ChatType::DeathNotice)
            ReadDeathNotice(in);
        else if (type == ChatType::ChatRoom)
            link_.Session().ChatRooms().HandleChatRoomChat(in);
        else
            ReadLine(type, in);
    });
}

void ChatFamily::ReadLine(std::uint8_t type, ZoByteBuffer& in) {
    std::uint8_t nation = in.ReadUInt8();
    std::int16_t senderId = in.ReadInt16();
    in.SByte();
    std::string sender = in.ReadZoText();
    in.DByte();
    // Whoever could begin a new line could speak in another's name there.
    std::string text = OnOneLine(in.ReadZoText());
    if (text.empty()) return;
    // A blocked line ends here, before LastChatRank changes and before an event is raised. With no
    // callback set or no sender name, nothing is blocked.
    if (CanBeBlocked(type) && !sender.empty() && ChatSenderBlocked && ChatSenderBlocked(sender)) return;
    // Rank and authority are taken together or not at all: with a single byte left, both become 0.
    // The rank is stored before the events below, so their handlers can read the value that
    // belongs to this line.
    bool detailed = in.Remaining() >= 2;
    LastChatRank = detailed ? in.ReadUInt8() : 0;
    std::uint8_t authority = detailed ? in.ReadUInt8() : 0;

    if (type == ChatType::System && sender.empty()) {
        PublishSystemChat(text);
    } else {
        OnChatReceived(type, sender, text);
        OnChatReceivedEx(type, nation, senderId, sender, text, authority);
    }
    if (type == ChatType::Private && !sender.empty())
        OnPrivateMessageReceived(sender, text, LastChatRank, authority);
    // A colour of 0 skips the log. Without its "<" the name cannot open a markup tag there: sender
    // "A<b" with text "hi" is logged as "Ab : hi".
    if (std::uint32_t color = InfoColor(type, !sender.empty()))
        OnInfoMessage(sender.empty() ? text : Replaced(sender, "<", "") + " : " + text, color,
                      type == ChatType::Merchant ? InfoChannel::Merchant : InfoChannel::Notice);
}

std::string ChatFamily::ColorName(std::string_view name, std::uint8_t nation) {
    // The name loses its "<" before it is wrapped, so it cannot close the colour tag early or open
    // another.
    const char* color = nation == 1 ? "F08080" : nation == 2 ? "00BFFF" : "FFE4B4";
    return fmt::format("<color=#{}>{}</color>", color, Replaced(std::string(name), "<", ""));
}

void ChatFamily::ReadDeathNotice(ZoByteBuffer& in) {
    constexpr std::uint8_t Defeated = 1, Avenged = 2;
    in.SByte();
    std::uint8_t victimNation = in.ReadUInt8();
    std::uint8_t kind = in.ReadUInt8();
    std::uint16_t killerId = in.ReadUInt16();
    std::string killer = in.ReadZoText();
    std::uint16_t victimId = in.ReadUInt16();
    std::string victim = in.ReadZoText();
    int first = in.ReadUInt16();
    int second = in.ReadUInt16();
    if (killer.empty() || victim.empty()) return;
    // The tournament gets the names as they arrived, so this must come before ColorName puts tags
    // around them. When it takes the notice, neither the chat line nor the log entry below is
    // made.
    const WeaponKillNotice notice{killerId, victimId, killer, victim, 0, 0, victimNation};
    if (link_.Session().Tournament().TryHandleWeaponDeathNotice(in, notice)) return;

    // The message carries only the victim's nation, and the killer is coloured as the opposite
    // one: victim nation 1 makes the killer 2, and another value makes the killer 1.
    killer = ColorName(killer, victimNation == 1 ? 2 : 1);
    victim = ColorName(victim, victimNation);
    std::string text = kind == Avenged ? fmt::format("- {} has avenged {} -", killer, victim)
                       : kind == Defeated
                           ? fmt::format("- {} has been defeated by {} -", victim, killer)
                           : fmt::format("- {} defeat {} ( {}, {} ) -", killer, victim, first, second);
    OnChatReceived(ChatType::DeathNotice, "", text);
    OnInfoMessage(text, 0xFFE4B4, InfoChannel::Notice);
}

void ChatFamily::HandleKillAssist(ZoByteBuffer& in) {
    if (in.Remaining() < 2) return;
    ReadMessage("ZOMOBILE_KILLASSIST", [&] { ReadKillAssist(in); });
}

void ChatFamily::ReadKillAssist(ZoByteBuffer& in) {
    std::uint8_t group = in.ReadUInt8();
    std::uint8_t kind = in.ReadUInt8();
    // Group 1 names a player. The byte after the name is read for both kinds, since the count
    // follows it, but is passed on for kind 3 only.
    if (group == 1 && (kind == 1 || kind == 3)) {
        in.Skip(4);
        std::string name = in.ReadZoText();
        std::uint8_t extra = in.ReadUInt8();
        OnKillStreak(kind, in.ReadUInt32(), name, kind == 3 ? extra : 0);
    } else if (group == 2 && kind == 2) {
        // This pair carries no further fields and is reported as kind 2 with a count of 0 and no
        // name.
        OnKillStreak(2, 0, "", 0);
    } else if (group == 2 && kind == 1) {
        in.Skip(3);
        std::uint32_t count = in.ReadUInt16();
        std::uint8_t extra = in.ReadUInt8();
        // Here the message holds no name, so the player's own is used, or an empty one while the
        // self info has not arrived. Kind 1 of group 2 is reported as kind 2, with a count above 0
        // telling it from the case before when there is one.
        const SelfFamily& self = link_.Session().Self();
        OnKillStreak(2, count, self.HasSelfInfo() ? self.SelfInfo().Name : "", extra);
    }
}

}  // namespace ZoMobile
