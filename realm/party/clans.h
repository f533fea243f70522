#pragma once

#include "realm/world/feature.h"
#include "session/party/clan.h"

namespace ZoMobile::Realm {

/// Clans and their rosters. Selvora leads one; neighbours of the own nation join at once.
class Clans final : public Feature {
public:
    struct Clan {
        ClanLook look;
        std::string notice{};
        std::vector<ClanMemberInfo> members{};  ///< as they were when they were last seen
        std::map<std::string, u32> donations{};
        u32 fund = 0;
        u8 pointMethod = 0;
        Bytes mark{};
    };

    explicit Clans(GameWorld& world);

    /// Null for who is in none.
    Clan* Of(const Hero& hero);
    const std::map<u16, Clan>& All() const { return clans_; }
    bool Leads(const Hero& hero);
    /// Also from a neighbour to a player.
    void Invite(Hero& host, Hero* guest);
    /// After a change of its name, cape or mark: its members wear it, and everybody sees that.
    void Show(const Clan& clan);

private:
    void Furnish(Hero& hero) override;
    void OnEntered(Hero& hero) override;
    bool Hear(Hero& hero, ZoByteBuffer& in);
    bool HearMember(Hero& hero, Clan& clan, u8 sub, ZoByteBuffer& in);
    void Found(Hero& hero, const std::string& name);
    void Admit(Clan& clan, Hero& hero, u8 duty);
    void Dismiss(Clan& clan, std::string name, u8 sub);
    u8 Manage(Hero& chief, Clan& clan, u8 sub, const std::string& name);
    void ShowRoster(Hero& hero, Clan& clan);
    void ShowTopClans(Hero& hero);
    ClanLook LookOf(const Hero& hero);

    std::map<u16, Clan> clans_;
    std::map<u16, u16> invitedTo_;
    u16 nextId_ = 501;
};

}  // namespace ZoMobile::Realm
