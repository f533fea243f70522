#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

namespace FriendSub {
constexpr std::uint8_t List = 1, Status = 2, Add = 3, Remove = 4;
}

struct FriendInfo {
    static constexpr std::uint8_t Offline = 0, Playing = 1, InParty = 3;

    std::string Name;
    std::int16_t SocketId = 0;  ///< the friend's user id
    std::uint8_t Status = Offline;

    bool Online() const { return Status != Offline; }
};

/// The friends list, as the server keeps it.
class FriendsFamily {
public:
    static constexpr std::size_t MostFriends = 24;

    explicit FriendsFamily(SessionLink& link) : link_(link) {}

    /// By name, without regard to case.
    const std::vector<FriendInfo>& Friends() const { return friends_; }
    bool FriendsLoaded() const { return loaded_; }

    bool RequestFriendList();
    /// The answer takes the place of those that it names, which are the first of the list.
    bool RequestFriendStatus();
    bool SendFriendAdd(std::string_view name);
    bool SendFriendRemove(std::string_view name);

    void HandleFriendPacket(ZoByteBuffer& in);

    Event<> OnFriendsChanged;
    /// FriendSub::Add or Remove, the result (0 when done), and the name.
    Event<std::uint8_t, std::uint8_t, const std::string&> OnFriendResult;

private:
    void Read(ZoByteBuffer& in);
    void Changed();

    SessionLink& link_;
    std::vector<FriendInfo> friends_;
    bool loaded_ = false;
    bool someUnnamed_ = false;          ///< by the last refresh that was answered
    OwedAnswers<bool> asked_;           ///< the same of lists and refreshes on their way
    std::vector<std::string> removed_;  ///< since the last list
};

}  // namespace ZoMobile
