#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

struct Destination {
    u16 id;
    const char* name;
    u8 zone;
    Vec3 place;
};
const Destination Destinations[] = {{1, "Merkez", 21, TownSquare}, {2, "Arena", 48, {120, 5, 120}}};

/// The ways from zone to zone.
class Gates final : public Feature {
public:
    explicit Gates(GameWorld& world) : Feature(world) {
        On(WizObjectEvent, &Gates::UseObject);
        On(WizWarpList, &Gates::Warp);
        On(WizZoneChange, &Gates::AnswerZoneChange);
    }

private:
    void UseObject(Hero& hero, ZoByteBuffer&) {
        auto list = ZoByteBuffer::Of(u8(1), u16(std::size(Destinations)));
        for (const Destination& to : Destinations) {
            constexpr u16 mostUsers = 500;
            constexpr u32 price = 0;
            list.Append(
                ZoByteBuffer::Of(to.id, LatinText{to.name}, LatinText{""}, u16(to.zone), mostUsers, price)
                    .View());
        }
        hero.SayPayload(WizWarpList, list);
    }

    void Warp(Hero& hero, ZoByteBuffer& in) {
        in.Skip(2);
        u16 id = in.ReadUInt16();
        for (const Destination& to : Destinations)
            if (to.id == id) return world_.ChangeZone(hero, to.zone, to.place);
        hero.Say(WizWarpList, u8(2), u8(9));
    }

    void AnswerZoneChange(Hero& hero, ZoByteBuffer& in) {
        // The client says 1 when it loads the zone, is told 2, and says 2 when it stands there.
        constexpr u8 loading = 1, arrived = 2;
        u8 step = in.ReadUInt8();
        if (step == loading) hero.Say(WizZoneChange, arrived);
        if (step == arrived) world_.Enter(hero);
    }
};

}  // namespace

void AddGates(GameWorld& world) { world.Install<Gates>(); }

}  // namespace ZoMobile::Realm
