/*
 * Keeps the realm's chat rooms in memory and answers what clients ask about them. Hear picks the
 * request by the byte after Manual, and Talk passes a line on to the members of the speaker's
 * room. Both lean on RoomOf, which knows a hero by name alone; Open and Enter call TakeOut before
 * they add the hero, so that it gives up the room it was in. A room lasts as long as it has a
 * member.
 */
#include "base/text.h"
#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Manual = 11, List = 4, Create = 5, Join = 6, Leave = 7, Members = 12;
constexpr u8 RoomLine = 33;

/// Chat rooms. The neighbours keep three: an open one, one with the password "liman", and one of their
/// nation.
class Rooms final : public Feature {
public:
    explicit Rooms(GameWorld& world) : Feature(world) {
        // Hear returns nothing, so it takes whatever packet it is offered here; a request without
        // a case there gets no answer.
        On(WizNationChat, Manual, &Rooms::Hear);
        On(WizChat, RoomLine, &Rooms::Talk);
        rooms_[next_++] = {"Liman Sohbeti", "", 0, 30, {"Korhen", "Bestrin"}};
        rooms_[next_++] = {"Tüccarlar", "liman", 1, 10, {"Bestrin"}};
        rooms_[next_++] = {"Aurenth Meclisi", "", 2, 50, {"Avelune"}};
    }

private:
    struct Room {
        std::string name, password;
        u8 nation = 0;
        u16 most = 0;
        std::vector<std::string> members;  ///< the first one keeps it
        u16 Count() const { return static_cast<u16>(members.size()); }
    };

    Room* RoomOf(const Hero& hero) {
        for (auto& [index, room] : rooms_)
            if (std::count(room.members.begin(), room.members.end(), hero.name) > 0) return &room;
        return nullptr;
    }
    void TakeOut(const Hero& hero) {
        if (Room* room = RoomOf(hero)) std::erase(room->members, hero.name);
        // When the keeper goes, the next name moves up to the first place and keeps the room.
        // Rooms without names are dropped, so members[0] exists wherever ListMembers looks.
        std::erase_if(rooms_, [](const auto& entry) { return entry.second.members.empty(); });
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        switch (in.ReadUInt8()) {
            case List:
                return ListRooms(hero);
            case Create:
                return Open(hero, in);
            case Join:
                return Enter(hero, in);
            case Leave:
                TakeOut(hero);
                return hero.Say(WizNationChat, Manual, Leave);
            case Members:
                return ListMembers(hero);
        }
    }

    void ListRooms(const Hero& hero) const {
        auto list = ZoByteBuffer::Of(Manual, List, static_cast<u16>(rooms_.size()));
        for (const auto& [index, room] : rooms_)
            list.Append(ZoByteBuffer::Of(index, GameText{room.name}, !room.password.empty(), room.nation,
                                         u8(0), room.Count(), room.most)
                            .View());
        hero.SayPayload(WizNationChat, list);
    }

    void Open(const Hero& hero, ZoByteBuffer& in) {
        const std::string name = in.ReadZoText();
        const std::string password = in.ReadUInt8() != 0 ? in.ReadZoText() : "";
        const u16 most = in.ReadUInt16();
        for (const auto& [index, room] : rooms_)
            if (SameIgnoringCase(room.name, name)) return hero.Say(WizNationChat, Manual, Create, false);
        // Only once the name has proved free: a refusal leaves the hero in its present room.
        TakeOut(hero);
        rooms_[next_] = {name, password, hero.nation, most, {hero.name}};
        // The client is told the old value of next_, under which the room has just been stored: 4
        // for the first one opened, after the constructor's three.
        hero.Say(WizNationChat, Manual, Create, true, next_++);
    }

    void Enter(const Hero& hero, ZoByteBuffer& in) {
        constexpr u8 Entered = 0, Inside = 1, Gone = 2, WrongPassword = 4, WrongNation = 5;
        const u16 index = in.ReadUInt16();
        in.Skip(1);
        const std::string password = in.ReadZoText();
        const Room* room = rooms_.contains(index) ? &rooms_[index] : nullptr;
        // Without the test for null, a hero in no room would count as Inside an unknown one, as
        // RoomOf gives null too. The first match wins: a hero of nation 1 gets WrongNation for
        // room 3, whatever the password.
        const u8 result = room && room == RoomOf(hero)                       ? Inside
                          : !room || room->Count() >= room->most             ? Gone
                          : room->nation != 0 && room->nation != hero.nation ? WrongNation
                          : room->password != password                       ? WrongPassword
                                                                             : Entered;
        if (result == Entered) {
            // Must come before the new name is added, or RoomOf might find the new room and take
            // the hero out of that one. The new room cannot vanish here, as somebody else is in
            // it.
            TakeOut(hero);
            rooms_[index].members.push_back(hero.name);
        }
        hero.Say(WizNationChat, Manual, Join, result, index);
    }

    void ListMembers(const Hero& hero) {
        constexpr u8 Guest = 1, Keeper = 2;
        const Room* room = RoomOf(hero);
        if (!room) return;
        auto list = ZoByteBuffer::Of(Manual, Members, u8(1), u16(0), GameText{room->name}, u16(0), room->most,
                                     room->Count());
        for (const std::string& name : room->members)
            list.Append(
                ZoByteBuffer::Of(u8(0), name == room->members[0] ? Keeper : Guest, GameText{name}).View());
        hero.SayPayload(WizNationChat, list);
    }

    void Talk(Hero& hero, ZoByteBuffer& in) {
        const std::string text = in.ReadZoText();
        const Room* room = RoomOf(hero);
        if (!room) return;
        // The speaker is a member too and gets the line back. Names not in the world at the moment
        // are passed over; zones do not matter.
        for (const std::string& name : room->members)
            if (const Hero* member = world_.FindHero(name))
                member->Say(WizChat, RoomLine, hero.nation, hero.id, GameText{hero.name}, GameText{text});
    }

    std::map<u16, Room> rooms_;
    u16 next_ = 1;
};

}  // namespace

void AddRooms(GameWorld& world) { world.Install<Rooms>(); }

}  // namespace ZoMobile::Realm
