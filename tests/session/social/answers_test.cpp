#include "tests/session/answers.h"

#include <fmt/format.h>

#include "session/social/chat.h"
#include "session/social/friends.h"

namespace ZoMobile {

namespace {

/// Somebody to whisper to, and then somebody else, as the first has not answered for long.
struct PrivatePartners {
    static constexpr const char* Names[] = {"Marisk", "Tavenn"};

    void Ask(int which) {
        rig->Chat().ExpirePrivateTarget(5);
        rig->Chat().SelectChatTarget(Names[which]);
    }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        request.Skip(3);
        partner = std::string(AsText(request.Take(request.Remaining())));
        return {Packet(WizChatTarget, u8(1), i16(1), GameText{partner})};
    }
    std::string Shown() const { return rig->Chat().CurrentPrivateTarget(); }
    std::string Done() const { return partner; }

    SessionRig rig;
    std::string partner;
};

/// The list of friends, and a refresh of as many as one can name; one of the rest is gone by now.
struct FriendLists {
    static constexpr int Count = 30;

    FriendLists() { rig.Receive(List(Count)); }
    void Ask(int which) {
        which == 0 ? rig->Friends().RequestFriendList() : rig->Friends().RequestFriendStatus();
    }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        if (request.U8() != FriendSub::List) return {List(request.U16())};
        told = Count - 1;
        return {List(told)};
    }
    static WirePacket List(int count) {
        auto list = ZoByteBuffer::Of(FriendSub::Status, u16(count));
        for (int i = 0; i < count; ++i)
            list.Append(ZoByteBuffer::Of(LatinText{fmt::format("Ad{:02}", i)}, i16(i), u8(1)).View());
        return Packet(WizFriendProcess, list.View());
    }
    std::size_t Shown() const { return rig->Friends().Friends().size(); }
    std::size_t Done() const { return std::size_t(told); }

    SessionRig rig;
    int told = Count;
};

}  // namespace

using Talks = testing::Types<PrivatePartners, FriendLists>;
INSTANTIATE_TYPED_TEST_SUITE_P(Social, Answers, Talks);

}  // namespace ZoMobile
