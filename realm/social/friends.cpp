/*
 * Keeps a set of friends' names for each hero and answers requests to list, add and remove them.
 * Only names are stored; whether a friend is online or in a party is worked out by Record for each
 * reply.
 */
#include "session/social/friends.h"

#include <set>

#include "realm/party/parties.h"

namespace ZoMobile::Realm {

namespace {

/// Friends lists. Anybody who is in the world can be added.
class Friends final : public Feature {
public:
    explicit Friends(GameWorld& world) : Feature(world) { On(WizFriendProcess, &Friends::Hear); }

private:
    void Furnish(Hero& hero) override {
        if (hero.name == "Selvora") lists_[hero.id] = {"Korhen", "Ondrec", "Yelvara"};
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 Done = 0, Failed = 1, Full = 2;
        std::set<std::string>& list = lists_[hero.id];
        const u8 sub = in.ReadUInt8();
        if (sub == FriendSub::List || sub == FriendSub::Status) {
            // The set gives the names in order and without duplicates.
            auto out = ZoByteBuffer::Of(FriendSub::Status, u16(list.size()));
            for (const std::string& name : list) out.Append(Record(name).View());
            return hero.SayPayload(WizFriendProcess, out);
        }
        const std::string name = in.ReadZoString();
        u8 result = Failed;
        if (sub == FriendSub::Remove)
            result = list.erase(name) ? Done : Failed;
        else if (list.size() >= FriendsFamily::MostFriends)
            result = Full;
        else if (name != hero.name && world_.FindHero(name) && list.insert(name).second)
            result = Done;
        hero.Say(WizFriendProcess, sub, result, Record(name).View());
    }

    ZoByteBuffer Record(const std::string& name) {
        const Hero* hero = world_.FindHero(name);
        if (!hero) return ZoByteBuffer::Of(LatinText{name}, i16(-1), FriendInfo::Offline);
        const bool alone = world_.Get<Parties>().MembersWith(*hero).empty();
        return ZoByteBuffer::Of(LatinText{name}, hero->id, alone ? FriendInfo::Playing : FriendInfo::InParty);
    }

    std::map<u16, std::set<std::string>> lists_;
};

}  // namespace

void AddFriends(GameWorld& world) { world.Install<Friends>(); }

}  // namespace ZoMobile::Realm
