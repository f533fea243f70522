/*
 * Keeps the parties, answers requests to invite, join, leave and promote, and tells the members
 * about each change. The front of a party's vector is its leader, and the rights to invite, expel
 * and promote follow from that place. Step compares levels and vitals with what was last told and
 * sends just the differences. A party that ends is emptied at once but stays in the list until
 * Step erases it, so references to it hold in the meantime, and code that walks the list has to
 * expect empty ones.
 */
#include "realm/party/parties.h"

#include <algorithm>

namespace ZoMobile::Realm {

namespace {

constexpr u8 Reconnect = 0xF6;  // on the extension channel
constexpr u8 Create = 1, Answer = 2, Insert = 3, Out = 4, Dissolve = 5, Vitals = 6, Level = 7, Promote = 28;
constexpr i16 Refused = -1, OtherNation = -3;
constexpr std::size_t MostMembers = 8;

void Introduce(const Hero& member, bool leader, const Hero& to) {
    to.Say(WizParty, Insert, member.id, u8(leader ? 100 : 1), GameText{member.name}, u16(member.maxHp),
           u16(member.hp), member.level, member.characterClass, u16(member.maxMp), u16(member.mp),
           member.nation);
}

}  // namespace

Parties::Parties(GameWorld& world) : Feature(world) {
    On(WizParty, &Parties::Hear);
    On(WizGamestart, &Parties::Connected);
    On(Varlock, Reconnect, &Parties::Connected);
}

// Leaving goes through Remove with its usual effects: if the returning hero led the party, or
// shared it with one other, it ends for both sides.
bool Parties::Connected(Hero& hero, ZoByteBuffer&) {
    if (Party* forgotten = Of(hero)) Remove(*forgotten, hero.id);
    return false;
}

// Compares addresses, not ids. The first match is enough because Invite and Join turn away a guest
// who already has a party.
Parties::Party* Parties::Of(const Hero& hero) {
    for (Party& party : parties_)
        if (std::ranges::count(party, &hero, &Member::hero)) return &party;
    return nullptr;
}

std::vector<Hero*> Parties::MembersWith(const Hero& hero) {
    std::vector<Hero*> members;
    if (const Party* party = Of(hero))
        for (const Member& member : *party) members.push_back(member.hero);
    return members;
}

// The test for emptiness must come first, since a dissolved party has no front until Step clears
// it away.
const Hero* Parties::Leader(const std::function<bool(const Hero&)>& fits) const {
    for (const Party& party : parties_)
        if (!party.empty() && fits(*party.front().hero)) return party.front().hero;
    return nullptr;
}

void Parties::Hear(Hero& hero, ZoByteBuffer& in) {
    const u8 operation = in.ReadUInt8();
    if (operation == Create || operation == Insert) return Invite(hero, world_.FindHero(in.ReadZoText()));
    if (operation == Answer) {
        // The exchange uses up the invitation whatever the answer is, so a repeated answer looks
        // up id 0 and not the old host.
        auto* host = dynamic_cast<Hero*>(world_.Find(std::exchange(invitedBy_[hero.id], 0)));
        if (!host) return;
        return in.ReadUInt8() ? Join(*host, hero) : host->Say(WizParty, Insert, Refused);
    }
    Party* party = Of(hero);
    if (!party) return;
    const u16 id = in.ReadUInt16();
    const bool leads = party->front().hero == &hero;
    // The leader may send away anyone, others just themselves. A leader who names the own id ends
    // the party in Remove.
    if (operation == Out && (leads || id == hero.id)) return Remove(*party, id);
    const auto heir = std::ranges::find(*party, id, [](const Member& member) { return member.hero->id; });
    if (operation != Promote || !leads || heir == party->end()) return;
    // Moves the heir to the front and keeps the order of the rest: A, B, C, D with C promoted
    // becomes C, A, B, D.
    std::rotate(party->begin(), heir, heir + 1);
    for (const Member& member : *party) Introduce(*party->front().hero, true, *member.hero);
}

void Parties::Invite(Hero& host, Hero* guest) {
    const Party* party = Of(host);
    // Who has no party may invite, because Join founds one; inside a party this is left to the
    // leader.
    if (!guest || guest == &host || Of(*guest) || (party && party->front().hero != &host))
        return host.Say(WizParty, Insert, Refused);
    if (guest->nation != host.nation) return host.Say(WizParty, Insert, OtherNation);
    if (!guest->player) return Join(host, *guest);
    // One invitation per guest is kept, so a later host replaces an earlier one.
    invitedBy_[guest->id] = host.id;
    guest->Say(WizParty, Answer, host.id, GameText{host.name});
}

void Parties::Join(Hero& host, Hero& guest) {
    Party* party = Of(host);
    // Asked again although Invite has checked the guest, since time passes before the answer: the
    // guest may have joined elsewhere or the party may have filled up to eight.
    if (Of(guest) || (party && party->size() >= MostMembers)) return host.Say(WizParty, Insert, Refused);
    if (!party) {
        party = &parties_.emplace_back(Party{{&host}});
        Introduce(host, true, host);
    }
    // The guest hears of those already there before being added. The loop after that reaches the
    // guest too, so nobody is introduced twice to the same member.
    for (const Member& member : *party) Introduce(*member.hero, &member == &party->front(), guest);
    party->push_back({&guest});
    for (const Member& member : *party) Introduce(guest, false, *member.hero);
}

/// A party ends with its leader, or when one would be left alone.
void Parties::Remove(Party& party, u16 id) {
    auto named = [id](const Member& member) { return member.hero->id == id; };
    // Without this, an id that is not in the party would still meet the rule for two below and
    // dissolve a pair.
    if (std::ranges::none_of(party, named)) return;
    if (named(party.front()) || party.size() == 2) {
        // The exchange empties the party first and walks over the old members, so they are told
        // while the party already counts as ended.
        for (const Member& member : std::exchange(party, {})) member.hero->Say(WizParty, Dissolve);
        return;
    }
    for (const Member& member : party) member.hero->Say(WizParty, Out, id);
    std::erase_if(party, named);
}

void Parties::Step(double) {
    // The first loop runs over a copy because Remove erases from the party or empties it. Later
    // calls for a party that has just ended find no such member and return.
    for (Party& party : parties_) {
        // Who changes the zone is nowhere for a moment, but still played.
        for (const Member& member : Party(party))
            if (!member.hero->player && !world_.Find(member.hero->id)) Remove(party, member.hero->id);
        for (Member& member : party) {
            const Hero& hero = *member.hero;
            // Members start with zeros as told values, so a newcomer's level and vitals go out on
            // the first step after joining.
            if (std::exchange(member.toldLevel, hero.level) != hero.level)
                for (const Member& other : party) other.hero->Say(WizParty, Level, hero.id, hero.level);
            if (hero.hp == member.toldHp && hero.mp == member.toldMp) continue;
            member.toldHp = hero.hp;
            member.toldMp = hero.mp;
            for (const Member& other : party)
                other.hero->Say(WizParty, Vitals, hero.id, u16(hero.maxHp), u16(hero.hp), u16(hero.maxMp),
                                u16(hero.mp));
        }
    }
    parties_.remove_if([](const Party& party) { return party.empty(); });
}

void AddParties(GameWorld& world) { world.Install<Parties>(); }

}  // namespace ZoMobile::Realm
