#pragma once

#include <list>

#include "realm/world/feature.h"

namespace ZoMobile::Realm {

/// Parties. Neighbours of the own nation join at once.
class Parties final : public Feature {
public:
    explicit Parties(GameWorld& world);

    /// The leader first; empty without a party.
    std::vector<Hero*> MembersWith(const Hero& hero);
    /// The first that fits; null when none does.
    const Hero* Leader(const std::function<bool(const Hero&)>& fits) const;
    /// Also from a neighbour to a player.
    void Invite(Hero& host, Hero* guest);
    /// Without a question.
    void Join(Hero& host, Hero& guest);

private:
    struct Member {
        Hero* hero;
        int toldHp = 0, toldMp = 0;
        u8 toldLevel = 0;
    };
    using Party = std::vector<Member>;

    void Hear(Hero& hero, ZoByteBuffer& in);
    /// A client that begins anew knows of no party.
    bool Connected(Hero& hero, ZoByteBuffer& in);
    void Step(double now) override;
    Party* Of(const Hero& hero);
    void Remove(Party& party, u16 id);

    std::list<Party> parties_;
    std::map<u16, u16> invitedBy_;
};

}  // namespace ZoMobile::Realm
