#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct ChatRoomInfo {
    std::uint16_t Index = 0;
    std::uint16_t Current = 0, Max = 0;  ///< members
    std::string Name;
    bool Password = false;
    std::uint8_t Nation = 0;  ///< 0 when both nations may enter
};

struct ChatRoomMember {
    std::string Name;
    bool Manager = false;
};

/// Chat rooms that players open and join.
class ChatRoomsFamily {
public:
    explicit ChatRoomsFamily(SessionLink& link) : link_(link) {}

    /// The room the player is in; -1 when in none.
    int CurrentChatRoom() const { return currentChatRoom_; }
    bool SayInChatRoom(std::string_view text);
    bool RequestChatRooms();
    bool CreateChatRoom(std::string_view name, std::string_view password, std::uint16_t maxUsers);
    bool JoinChatRoom(std::uint16_t index, std::string_view password);
    bool LeaveChatRoom();
    bool RequestChatRoomMembers();

    void HandleNationChat(ZoByteBuffer& in);
    /// A line said in the room, after its chat type.
    void HandleChatRoomChat(ZoByteBuffer& in);

    Event<const std::vector<ChatRoomInfo>&> OnChatRoomList;
    /// Whether it was created, and the room.
    Event<bool, std::uint16_t> OnChatRoomCreated;
    /// 0 when joined, else why not; and the room.
    Event<std::uint8_t, std::uint16_t> OnChatRoomJoined;
    Event<> OnChatRoomLeft;
    /// Title, members now, most members, and who they are.
    Event<const std::string&, std::uint16_t, std::uint16_t, const std::vector<ChatRoomMember>&>
        OnChatRoomMembers;
    /// Sender and text.
    Event<const std::string&, const std::string&> OnChatRoomMessage;

private:
    template <class... Fields>
    bool SendRoom(std::uint8_t operation, const Fields&... fields);
    void ReadReply(ZoByteBuffer& in);
    void ReadList(ZoByteBuffer& in);
    void ReadMembers(ZoByteBuffer& in);
    void Leave();

    SessionLink& link_;
    int currentChatRoom_ = -1;
};

}  // namespace ZoMobile
