/*
 * Keeps the clans with their members, notices and marks, and answers the requests about them. Hear
 * takes what anybody may ask and passes the rest to HearMember, which needs a hero already in a
 * clan. Members are known by name, so a clan can list heroes who are away. Each online hero
 * carries his own copy of the clan's look, which LookOf builds; whoever changes a clan's look or
 * duties must call Show, or those copies grow stale.
 */
#include "realm/party/clans.h"

#include <algorithm>
#include <cmath>

#include "realm/world/records.h"
#include "session/party/clan_sub.h"

namespace ZoMobile::Realm {

namespace {

// These numbers are sent as they stand, so they cannot be renumbered on this side alone.
enum Result : u8 {
    NoRight = 0,
    Done = 1,
    Unknown = 2,
    NameTaken = 3,
    OtherNation = 4,
    HasClan = 5,
    NotChief = 6,
    NoClan = 7,
    Declined = 11
};
constexpr u8 Member = 5, Officer = 6;
constexpr u16 Capacity = 36;

// A template so that it serves const clans, too. The pointer leads into the list of members and
// must not be used after one is removed or added.
template <class Clan>
auto* MemberOf(Clan& clan, std::string_view name) {
    const auto found = std::ranges::find(clan.members, name, &ClanMemberInfo::Name);
    return found == clan.members.end() ? nullptr : &*found;
}

/// A golden star on cloth of that colour, as a TGA file.
Bytes StarOn(u8 red, u8 green, u8 blue) {
    constexpr int Size = 32;
    // The 18 bytes of a TGA header: uncompressed colour, 32 by 32 points, 24 bits each. With 3072
    // bytes of picture the file comes to 3090.
    Bytes file{0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, Size, 0, Size, 0, 24, 0};
    for (int i = 0; i < Size * Size; ++i) {
        // Distances from the middle, which lies between points 15 and 16, so the picture is the
        // same from each side.
        const float x = std::abs(float(i % Size) - 15.5f), y = std::abs(float(i / Size) - 15.5f);
        // The roots give a star with four points and hollow sides: 4.5 away both ways sums to 4.24
        // and is gold, 5.5 to 4.69 and is cloth. The second test paints a border two points wide.
        const bool gold = std::sqrt(x) + std::sqrt(y) < 4.5f || std::max(x, y) > 14;
        // TGA stores blue first, then green, then red.
        for (u8 channel : gold ? std::array<u8, 3>{65, 179, 227} : std::array{blue, green, red})
            file.push_back(channel);
    }
    return file;
}

}  // namespace

Clans::Clans(GameWorld& world) : Feature(world) {
    On(WizTarrowsProcess, &Clans::Hear);
    auto add = [&](const char* name, u8 grade, u8 ranking, i16 cape, Bytes mark) -> Clan& {
        const u16 id = nextId_++;
        return clans_[id] = {.look = {.ClanId = id,
                                      .ClanName = name,
                                      .ClanGrade = grade,
                                      .ClanRanking = ranking,
                                      .ClanMarkVersion = 1,
                                      .CapeId = cape},
                             .mark = std::move(mark)};
    };
    Clan& own = add("Demir Kanat", 3, 0, 102, StarOn(140, 30, 36));
    own.notice = "Cuma akşamı köprüde buluşuyoruz.";
    own.members = {{"Selvora", ClanDuty::Chief, 35, 101, false, "", 0},
                   {"Korhen", ClanDuty::ViceChief, 33, 101, false, "Hep buradayım", 0},
                   {"Ondrec", Officer, 41, 103, false, "Akşamları", 5},
                   {"Halvard", Member, 26, 104, false, "", 12},
                   {"Mirelda", Member, 32, 102, false, "Tatilde", 170},
                   {"Tessarin", Member, 19, 103, false, "", 48},
                   {"Yorvan", Member, 44, 101, false, "", 2}};
    own.donations = {{"Korhen", 12'000}, {"Ondrec", 4'500}, {"Yorvan", 800}};
    // The sum of the donations above.
    own.fund = 17'300;
    own.pointMethod = 1;
    add("Mavi Fener", 2, 1, 500, StarOn(30, 64, 150)).members = {
        {"Avelune", ClanDuty::Chief, 52, 203, false, "", 0}};
    // Comes after the members are filled in, since Show goes through them.
    for (const auto& [id, clan] : clans_) Show(clan);
}

// Searches each clan by the hero's name and gives null if none lists him. The pointer holds until
// that clan is disbanded.
Clans::Clan* Clans::Of(const Hero& hero) {
    for (auto& [id, clan] : clans_)
        if (MemberOf(clan, hero.name)) return &clan;
    return nullptr;
}

bool Clans::Leads(const Hero& hero) {
    Clan* clan = Of(hero);
    return clan && MemberOf(*clan, hero.name)->DutyCode == ClanDuty::Chief;
}

ClanLook Clans::LookOf(const Hero& hero) {
    Clan* clan = Of(hero);
    ClanLook look = clan ? clan->look : ClanLook();
    // The duty belongs to the member, not the clan, so two members of one clan get different
    // looks.
    if (clan) look.ClanFame = MemberOf(*clan, hero.name)->DutyCode;
    // A king keeps his cape.
    if (hero.clan.CapeId == 97 || hero.clan.CapeId == 98) look.CapeId = hero.clan.CapeId;
    return look;
}

// Sets the look without telling anybody, unlike OnEntered and Show.
void Clans::Furnish(Hero& hero) { hero.clan = LookOf(hero); }

/// The clan may have changed while the hero was away.
void Clans::OnEntered(Hero& hero) {
    const ClanLook look = LookOf(hero);
    // An unchanged look needs no new record, so nothing is sent.
    if (look == hero.clan) return;
    hero.clan = look;
    hero.SayPayload(WizMyinfo, SelfRecord(hero));
    world_.Appear(hero);
}

void Clans::Show(const Clan& clan) {
    for (const ClanMemberInfo& member : clan.members)
        if (Hero* hero = world_.FindHero(member.Name)) {
            // Set before the record is built, which would otherwise be made from the old look.
            // Members who are away are passed over and catch up in OnEntered.
            hero->clan = LookOf(*hero);
            hero->SayPayload(WizMyinfo, SelfRecord(*hero));
            world_.Appear(*hero);
        }
}

bool Clans::Hear(Hero& hero, ZoByteBuffer& in) {
    switch (const u8 sub = in.ReadUInt8()) {
        case ClanSub::Create:
            Found(hero, in.ReadZoString());
            return true;
        case ClanSub::Joined:
            // Whatever is not a hero turns into null, which Invite answers with Unknown.
            Invite(hero, dynamic_cast<Hero*>(world_.Find(in.ReadUInt16())));
            return true;
        case ClanSub::Invitation: {
            const bool accepts = in.ReadUInt8();
            const auto* host = dynamic_cast<Hero*>(world_.Find(in.ReadUInt16()));
            // The exchange uses the invitation up, whatever the answer, so it cannot be accepted
            // twice.
            const auto clan = clans_.find(std::exchange(invitedTo_[hero.id], 0));
            // The clan may have been disbanded since, or the guest may have joined another.
            if (clan == clans_.end() || Of(hero)) return true;
            if (accepts) Admit(clan->second, hero, Member);
            if (!accepts && host) host->Say(WizTarrowsProcess, ClanSub::Joined, Declined);
            return true;
        }
        case ClanSub::TopClans:
            ShowTopClans(hero);
            return true;
        case ClanSub::Mark:
            if (const auto found = clans_.find(in.ReadUInt16()); found != clans_.end())
                hero.Say(WizTarrowsProcess, sub, u16(Done), u16(hero.nation), found->first,
                         found->second.look.ClanMarkVersion, u16(found->second.mark.size()),
                         ByteSpan(found->second.mark));
            return true;
        default:
            // Of is tested first, as HearMember takes a reference and relies on the hero being a
            // member.
            return Of(hero) && HearMember(hero, *Of(hero), sub, in);
    }
}

bool Clans::HearMember(Hero& hero, Clan& clan, u8 sub, ZoByteBuffer& in) {
    switch (sub) {
        case ClanSub::Roster:
            ShowRoster(hero, clan);
            return true;
        case ClanSub::Left:
            // A member simply goes; when the chief leaves, all are dismissed and the clan ends.
            if (!Leads(hero)) return Dismiss(clan, hero.name, sub), true;
            while (!clan.members.empty()) Dismiss(clan, clan.members.back().Name, sub);
            // From here on the reference to the clan is dead, so only the hero may be used below.
            clans_.erase(u16(clan.look.ClanId));
            hero.Say(WizTarrowsProcess, ClanSub::Disbanded, Done);
            return true;
        case ClanSub::Kick:
        case ClanSub::ViceChief:
        case ClanSub::Officer:
        case ClanSub::Handover: {
            const u8 result = Manage(hero, clan, sub, in.ReadZoString());
            hero.Say(WizTarrowsProcess, sub == ClanSub::Handover ? ClanSub::HandedOver : sub, result);
            return true;
        }
        case ClanSub::Notice:
            // Only the chief's text is taken, but anyone who sends a notice gets the roster back.
            if (Leads(hero)) clan.notice = in.ReadZoText();
            ShowRoster(hero, clan);
            return true;
        case ClanSub::Memo: {
            const u8 kind = in.ReadUInt8();
            MemberOf(clan, hero.name)->Memo = in.ReadZoText();
            hero.Say(WizTarrowsProcess, sub, kind, Done);
            return true;
        }
    }
    return false;
}

void Clans::Found(Hero& hero, const std::string& name) {
    const bool taken =
        std::ranges::any_of(clans_, [&](const auto& clan) { return clan.second.look.ClanName == name; });
    // An empty name is answered as if it were taken.
    const u8 result = Of(hero) ? HasClan : name.empty() || taken ? NameTaken : Done;
    hero.Say(WizTarrowsProcess, ClanSub::Create, result);
    if (result != Done) return;
    const u16 id = nextId_++;
    // The assignment gives back the clan inside the map, so Admit works on the stored one and not
    // on a temporary.
    Admit(clans_[id] = {.look = {.ClanId = id, .ClanName = name, .ClanGrade = 5}}, hero, ClanDuty::Chief);
}

void Clans::Invite(Hero& host, Hero* guest) {
    auto answer = [&](u8 result) { host.Say(WizTarrowsProcess, ClanSub::Joined, result); };
    Clan* clan = Of(host);
    if (!clan) return answer(NoClan);
    // Codes up to ViceChief may invite, so a rank that may not needs a higher number.
    if (MemberOf(*clan, host.name)->DutyCode > ClanDuty::ViceChief) return answer(NotChief);
    if (!guest) return answer(Unknown);
    if (guest->nation != host.nation) return answer(OtherNation);
    if (Of(*guest)) return answer(HasClan);
    answer(0);
    // A hero without a player cannot answer an invitation and joins at once.
    if (!guest->player) return Admit(*clan, *guest, Member);
    // One invitation for each guest: a later one replaces it.
    invitedTo_[guest->id] = clan->look.ClanId;
    guest->Say(WizTarrowsProcess, ClanSub::Invitation, Done, host.id, clan->look.ClanId,
               LatinText{clan->look.ClanName});
}

void Clans::Admit(Clan& clan, Hero& hero, u8 duty) {
    clan.members.push_back({hero.name, duty, hero.level, hero.characterClass, true, "", 0});
    Show(clan);
    // Comparing addresses is enough, because Of gives pointers to the stored clans.
    for (Hero* player : world_.Players())
        if (Of(*player) == &clan) ShowRoster(*player, clan);
}

// The name is a copy for a reason: disbanding passes a member's own Name, which the erasure
// destroys before FindHero needs it.
void Clans::Dismiss(Clan& clan, std::string name, u8 sub) {
    std::erase_if(clan.members, [&](const ClanMemberInfo& member) { return member.Name == name; });
    Hero* hero = world_.FindHero(name);
    if (!hero) return;
    // Must follow the erasure, so that LookOf finds no clan and gives an empty look.
    hero->clan = LookOf(*hero);
    world_.Tell(*hero, WizTarrowsProcess, sub, Done, hero->id, u16(0), u8(0));
}

u8 Clans::Manage(Hero& chief, Clan& clan, u8 sub, const std::string& name) {
    ClanMemberInfo* member = MemberOf(clan, name);
    if (!Leads(chief)) return NotChief;
    if (!member) return Unknown;
    // The chief cannot kick or demote himself, which would leave the clan without a chief.
    if (name == chief.name) return NoRight;
    // The member is gone after Dismiss, so his pointer must not be used again.
    if (sub == ClanSub::Kick) return Dismiss(clan, name, ClanSub::Removed), Done;
    // The old chief steps down as the new one rises, which keeps one chief to a clan.
    if (sub == ClanSub::Handover) MemberOf(clan, chief.name)->DutyCode = Member;
    member->DutyCode = sub == ClanSub::Handover    ? ClanDuty::Chief
                       : sub == ClanSub::ViceChief ? ClanDuty::ViceChief
                                                   : Officer;
    Show(clan);
    return Done;
}

void Clans::ShowRoster(Hero& hero, Clan& clan) {
    auto out = ZoByteBuffer::Of(ClanSub::Roster, Done, u16(0), u16(2), Capacity, GameText{clan.notice},
                                u16(clan.members.size()));
    for (ClanMemberInfo& member : clan.members) {
        const Hero* online = world_.FindHero(member.Name);
        // Stored as well as sent, so a member who leaves the game keeps the level last seen here.
        if (online) member.Level = online->level;
        out.Append(ZoByteBuffer::Of(LatinText{member.Name}, member.DutyCode, u8(0), member.Level,
                                    member.ClassId, online != nullptr, GameText{member.Memo},
                                    member.HoursSinceLastLogin)
                       .View());
    }
    hero.SayPayload(WizTarrowsProcess, out);
}

void Clans::ShowTopClans(Hero& hero) {
    auto out = ZoByteBuffer::Of(ClanSub::TopClans, u16(0));
    // Five places for each nation.
    for (int place = 0; place < 10; ++place) {
        // Only the first place of each five is filled: place 0 looks for clan 501 and place 5 for
        // 502. The others, or a clan that is gone, send an empty look, so there are ten entries in
        // any case.
        const auto clan = place % 5 == 0 ? clans_.find(u16(501 + place / 5)) : clans_.end();
        const ClanLook look = clan == clans_.end() ? ClanLook() : clan->second.look;
        out.Append(
            ZoByteBuffer::Of(look.ClanId, GameText{look.ClanName}, look.ClanMarkVersion, i16(place % 5))
                .View());
    }
    hero.SayPayload(WizTarrowsProcess, out);
}

void AddClans(GameWorld& world) { world.Install<Clans>(); }

}  // namespace ZoMobile::Realm
