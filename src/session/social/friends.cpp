/*
 * Keeps a local copy of the server's friends list, sorted by name and without repeats. A full list
 * and a status refresh are answered by the same message, so asked_ remembers for each request
 * whether it left friends out, and Read uses that to replace the list or to merge into it. Changes
 * to the list end in Changed, which restores the order before it tells listeners.
 */
#include "session/social/friends.h"

#include <algorithm>
#include <utility>

#include "base/text.h"
#include "session/entry/heartbeat.h"
#include "session/read_message.h"
#include "session/session.h"

namespace ZoMobile {

// Braces make the reads run from left to right, which the wire order of name, id and status relies
// on. As arguments of a function call they could run in another order.
static FriendInfo ReadFriend(ZoByteBuffer& in) { return {in.ReadZoString(), in.ReadInt16(), in.ReadUInt8()}; }

static void Erase(std::vector<FriendInfo>& friends, std::string_view name) {
    std::erase_if(friends, [name](const FriendInfo& entry) { return SameIgnoringCase(entry.Name, name); });
}

bool FriendsFamily::RequestFriendList() {
    if (!link_.MayPlay()) return false;
    // A full list leaves nobody out, hence false.
    asked_.Add(false);
    return link_.Send(WizFriendProcess, FriendSub::List);
}

bool FriendsFamily::RequestFriendStatus() {
    if (friends_.empty()) return RequestFriendList();
    if (!link_.MayPlay()) return false;
    const std::size_t count = std::min(MostFriends, friends_.size());
    // With 30 friends the first 24 are asked about and true is recorded, so that the answer does
    // not drop the other 6.
    asked_.Add(count < friends_.size());
    auto out = ZoByteBuffer::Of(FriendSub::Status, static_cast<std::uint16_t>(count));
    for (std::size_t i = 0; i < count; ++i) out.Write(LatinText{friends_[i].Name});
    return link_.SendPayload(WizFriendProcess, out);
}

bool FriendsFamily::SendFriendAdd(std::string_view name) {
    return link_.MayPlay() && link_.Send(WizFriendProcess, FriendSub::Add, LatinText{name});
}

bool FriendsFamily::SendFriendRemove(std::string_view name) {
    return link_.MayPlay() && link_.Send(WizFriendProcess, FriendSub::Remove, LatinText{name});
}

void FriendsFamily::HandleFriendPacket(ZoByteBuffer& in) {
    if (in.Size() > 0) ReadMessage("ZOMOBILE_FRIEND_PARSE", [&] { Read(in); });
}

void FriendsFamily::Read(ZoByteBuffer& in) {
    const std::uint8_t sub = in.ReadUInt8();
    if (sub == FriendSub::Status) {
        std::vector<FriendInfo> friends;
        for (int left = in.ReadUInt16(); left > 0; --left) friends.push_back(ReadFriend(in));
        // An answer that matches no request keeps the previous setting.
        someUnnamed_ = asked_.Take(link_.Session().Heartbeat().AnsweredBefore()).value_or(someUnnamed_);
        // Whom a refresh had no room to name is still a friend.
        if (someUnnamed_) friends.insert(friends.end(), friends_.begin(), friends_.end());
        // A refresh may have asked for somebody before the server's word that they are removed.
        for (const std::string& name : std::exchange(removed_, {})) Erase(friends, name);
        friends_ = std::move(friends);
        loaded_ = true;
        return Changed();
    }
    if (sub != FriendSub::Add && sub != FriendSub::Remove) return;
    const std::uint8_t result = in.ReadUInt8();
    const FriendInfo entry = ReadFriend(in);
    if (result == 0) {
        Erase(friends_, entry.Name);
        // Without this, a friend removed and then added again would be struck out by the next
        // list. Erasing first in both cases also prevents a second entry for the same name.
        std::erase_if(removed_, [&](const std::string& name) { return SameIgnoringCase(name, entry.Name); });
        if (sub == FriendSub::Add)
            friends_.push_back(entry);
        else
            removed_.push_back(entry.Name);
        Changed();
    }
    // Raised for failures as well, and after Changed, so a handler finds the list already up to
    // date.
    OnFriendResult(sub, result, entry.Name);
}

void FriendsFamily::Changed() {
    // The sort must be stable: Read puts fresh records before old ones, and unique keeps the first
    // of each run. A fresh "Ali" ahead of an old "ali" therefore survives.
    std::ranges::stable_sort(friends_, [](const FriendInfo& a, const FriendInfo& b) {
        return CompareIgnoringCase(a.Name, b.Name) < 0;
    });
    // The newest record of each comes first.
    const auto repeated = std::ranges::unique(friends_, SameIgnoringCase, &FriendInfo::Name);
    friends_.erase(repeated.begin(), repeated.end());
    OnFriendsChanged();
}

}  // namespace ZoMobile
