#include "realm/items/belongings.h"
#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

struct Destination {
    u16 id;
    const char* name;
    u8 zone;
    Vec3 place;
    const char* description;
    u32 price = 0;
    std::optional<Vec3> dorvakPlace{};  ///< where the nations do not arrive together
};
const Destination Destinations[] = {
    {1, "Merkez", 21, TownSquare, "Havelmere'in pazar yeri."},
    {2, "Arena", 48, {120, 5, 120}, "Kale dibindeki er yeri."},
    {3, "Kızıl Maden", 21, {634, 5, 376}, "Cevher için kazma gerekir.", 100},
    {31, "Ostreval", 31, {64, 5, 50}, "Ulusların sıralaması bu savaş alanında tutulur."},
    {4, "Aurenth Gölü", 2, {890, 5, 1095}, "Olta atmaya uygun bir göl.", 500},
    {5, "Cairnhold", 30, {506, 80, 690}, "Her clan bu kalenin sahibi olmak ister.", 1000},
    {6,
     "Grestan Land",
     71,
     {622, 11.6f, 899},
     "İki ulusun kaleleri arasında savaş hiç bitmez.",
     0,
     Vec3(1375, 11.8f, 1097)},
};

/// The ways from zone to zone.
class Gates final : public Feature {
public:
    explicit Gates(GameWorld& world) : Feature(world) {
        On(WizObjectEvent, &Gates::UseObject);
        On(WizWarpList, &Gates::Warp);
        On(WizZoneChange, &Gates::AnswerZoneChange);
    }

private:
    /// The nations keep peace in the town and its fields: only monsters are enemies there.
    void OnEntered(Hero& hero) override {
        constexpr u8 town = 21, abilityOfZone = 1, neutral = 0, atWar = 1;
        hero.Say(WizZoneability, abilityOfZone, u8(1), hero.zone == town ? neutral : atWar);
    }

    bool UseObject(Hero& hero, ZoByteBuffer& in) {
        // Levers and anvils are things of other features.
        if (in.ReadUInt16() / 1000 != 4) return false;
        auto list = ZoByteBuffer::Of(u8(1), u16(std::size(Destinations)));
        for (const Destination& to : Destinations) {
            constexpr u16 mostUsers = 500;
            list.Append(ZoByteBuffer::Of(to.id, GameText{to.name}, GameText{to.description}, u16(to.zone),
                                         mostUsers, to.price)
                            .View());
        }
        hero.SayPayload(WizWarpList, list);
        return true;
    }

    void Warp(Hero& hero, ZoByteBuffer& in) {
        in.Skip(2);
        u16 id = in.ReadUInt16();
        for (const Destination& to : Destinations) {
            if (to.id != id) continue;
            // Without a reason, the client names what may be missing.
            if (hero.gold < to.price) return hero.Say(WizWarpList, u8(2));
            if (to.price > 0) ChangeGold(hero, -i64(to.price));
            return world_.ChangeZone(hero, to.zone,
                                     hero.nation == 1 ? to.dorvakPlace.value_or(to.place) : to.place);
        }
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
