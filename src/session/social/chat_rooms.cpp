/*
 * Sends the player's chat room requests and turns the replies into events. Requests leave through
 * SendRoom and change nothing locally; currentChatRoom_ moves only when ReadReply sees a creation,
 * a join or a departure confirmed. Replies enter at HandleNationChat, while lines said in a room
 * come from ChatFamily into HandleChatRoomChat.
 */
#include "session/social/chat_rooms.h"

#include "base/text.h"
#include "session/read_message.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t RoomManual = 11;  // the first byte of every message, both ways

constexpr std::uint8_t RoomList = 4;
constexpr std::uint8_t RoomCreate = 5;
constexpr std::uint8_t RoomJoin = 6;
constexpr std::uint8_t RoomLeave = 7;
// The same number as RoomManual, yet the two do not clash: that one is the first byte of a message
// and this one the second.
constexpr std::uint8_t RoomRemoved = 11;
constexpr std::uint8_t RoomAdmin = 12;

}  // namespace

// False means that nothing was sent, either because the link does not allow play yet or because
// Send failed. The template is defined in this source file, so it can be used only here.
template <class... Fields>
bool ChatRoomsFamily::SendRoom(std::uint8_t operation, const Fields&... fields) {
    return link_.MayPlay() && link_.Send(WizNationChat, RoomManual, operation, fields...);
}

bool ChatRoomsFamily::SayInChatRoom(std::string_view text) {
    return currentChatRoom_ >= 0 && link_.Session().Chat().SendChat(ChatType::ChatRoom, text);
}

bool ChatRoomsFamily::RequestChatRooms() { return SendRoom(RoomList); }

// The flag after the name tells whether a password follows. Name "A" with 10 users goes out as
// name, false, 10; with password "x" it is name, true, "x", 10.
bool ChatRoomsFamily::CreateChatRoom(std::string_view name, std::string_view password,
                                     std::uint16_t maxUsers) {
    // An open room carries no password at all; joining one does carry an empty text.
    if (password.empty()) return SendRoom(RoomCreate, GameText{name}, false, maxUsers);
    return SendRoom(RoomCreate, GameText{name}, true, GameText{password}, maxUsers);
}

bool ChatRoomsFamily::JoinChatRoom(std::uint16_t index, std::string_view password) {
    return SendRoom(RoomJoin, index, !password.empty(), GameText{password});
}

bool ChatRoomsFamily::LeaveChatRoom() {
    // The test for a room comes first, as -1 would be cast to room 65535.
    return currentChatRoom_ >= 0 && SendRoom(RoomLeave, static_cast<std::uint16_t>(currentChatRoom_));
}

bool ChatRoomsFamily::RequestChatRoomMembers() { return SendRoom(RoomAdmin, std::uint8_t{1}); }

void ChatRoomsFamily::HandleNationChat(ZoByteBuffer& in) {
    // Two bytes are needed, the one checked here and the operation that ReadReply takes next.
    if (in.Remaining() < 2 || in.ReadUInt8() != RoomManual) return;
    ReadMessage("ZOMOBILE_CHATROOM", [&] { ReadReply(in); });
}

void ChatRoomsFamily::ReadReply(ZoByteBuffer& in) {
    switch (in.ReadUInt8()) {
        case RoomList:
            return ReadList(in);
        case RoomCreate: {
            bool created = in.ReadUInt8() == 1;
            // A refusal is not read further and reports room 0, while the room that the player was
            // in stays current.
            std::uint16_t room = created ? in.ReadUInt16() : 0;
            if (created) currentChatRoom_ = room;
            return OnChatRoomCreated(created, room);
        }
        case RoomJoin: {
            std::uint8_t result = in.ReadUInt8();
            // The room is read whatever the result, because the event names it for a failed join
            // too. Only result 0 makes it current.
            std::uint16_t room = in.ReadUInt16();
            if (result == 0) currentChatRoom_ = room;
            return OnChatRoomJoined(result, room);
        }
        case RoomLeave:
            return Leave();
        case RoomRemoved:
            if (in.ReadUInt8() == 1) Leave();
            return;
        case RoomAdmin:
            return ReadMembers(in);
    }
}

void ChatRoomsFamily::Leave() {
    // Cleared before the event, so a handler that asks for CurrentChatRoom already gets -1.
    currentChatRoom_ = -1;
    OnChatRoomLeft();
}

void ChatRoomsFamily::ReadList(ZoByteBuffer& in) {
    std::vector<ChatRoomInfo> rooms;
    // The count is read once, at the start. The event waits until the whole list is read, so
    // listeners never get half of it.
    for (int left = in.ReadUInt16(); left > 0; --left) {
        ChatRoomInfo& room = rooms.emplace_back();
        room.Index = in.ReadUInt16();
        room.Name = in.ReadZoText();
        room.Password = in.ReadUInt8() != 0;
        room.Nation = in.ReadUInt8();
        in.Skip(1);
        room.Current = in.ReadUInt16();
        room.Max = in.ReadUInt16();
    }
    OnChatRoomList(rooms);
}

void ChatRoomsFamily::ReadMembers(ZoByteBuffer& in) {
    constexpr std::uint8_t Manager = 2;
    in.Skip(3);
    std::string title = in.ReadZoText();
    in.Skip(2);
    // The maximum arrives before the current number, but the event takes them the other way round.
    std::uint16_t maximum = in.ReadUInt16();
    std::uint16_t current = in.ReadUInt16();
    std::vector<ChatRoomMember> members;
    // No count is sent, so members are read until fewer than four bytes are left. The role byte
    // stands before the name and has to be read first.
    while (in.Remaining() >= 4) {
        in.Skip(1);
        bool manager = in.ReadUInt8() == Manager;
        members.push_back({in.ReadZoText(), manager});
    }
    OnChatRoomMembers(title, current, maximum, members);
}

void ChatRoomsFamily::HandleChatRoomChat(ZoByteBuffer& in) {
    // ChatFamily has already taken the type byte. These three bytes are the ones that ReadLine
    // reads as a nation and a 16-bit sender id.
    in.Skip(3);
    in.DByte();
    std::string sender = in.ReadZoText();
    std::string text = OnOneLine(in.ReadZoText());
    // The event gets the sender's name unchanged; only the log entry below drops "<" from it.
    OnChatRoomMessage(sender, text);
    link_.Session().Chat().OnInfoMessage("[Oda] " + Replaced(sender, "<", "") + " : " + text, 0x8080FF,
                                         InfoChannel::Notice);
}

}  // namespace ZoMobile
