/*
 * Sells capes to clans and takes in the pictures they use as marks. Both need the chief of a clan,
 * whom the Clans feature identifies, and both change the look stored there. After a change
 * Clans::Show must run, since it copies the look to the members and tells their clients.
 */
#include "realm/party/clans.h"
#include "realm/quests/npc_menus.h"
#include "session/party/clan_sub.h"
#include "tools/tables/cape_source.h"

namespace ZoMobile::Realm {

namespace {

/// The tailor, who sells capes to clans and registers their marks. Marks cost nothing here.
class Capes final : public Feature {
public:
    explicit Capes(GameWorld& world) : Feature(world) {
        On(WizCape, &Capes::Buy);
        On(WizTarrowsProcess, ClanSub::MarkVersionResult, &Capes::MayRegister);
        On(WizTarrowsProcess, ClanSub::MarkRegisterResult, &Capes::Register);
        world.Get<NpcMenus>().Add(
            MakeTownsman("Terzi Selin", 1221, {799, TownSquare.y, 488}),
            [](Hero& hero, Creature&) { hero.Say(WizTarrowsProcess, ClanSub::CapeNpc); });
    }

private:
    static constexpr i16 Done = 1, NotChief = 11;
    Clans& All() { return world_.Get<Clans>(); }

    void Buy(Hero& hero, ZoByteBuffer& in) {
        const bool byTicket = in.ReadUInt8() == 1;
        hero.Say(WizCape, Sell(hero, byTicket, in.ReadUInt16()));
    }

    i16 Sell(Hero& hero, bool byTicket, u16 id) {
        // The answers to a refused purchase; the order of the checks below decides which one is
        // sent when several apply.
        constexpr i16 NoRight = -1, NotSold = -5, LowGrade = -6, TooPoor = -7, NoTicket = -10;
        const auto capes = Tools::CapeSource::All();
        const auto cape = std::ranges::find(capes, id, &Tools::CapeSource::id);
        if (!All().Leads(hero)) return NoRight;
        if (cape == capes.end()) return NotSold;
        if (byTicket) return NoTicket;
        // Of cannot give null here, because Leads has already found the hero in a clan.
        Clans::Clan& clan = *All().Of(hero);
        // A smaller number is a better grade: a cape of grade 3 is open to clans of grades 3, 2
        // and 1, but not 5. Grade 0 sets no limit.
        if (cape->grade && clan.look.ClanGrade > cape->grade) return LowGrade;
        // The chief's gold and the clan's points are both checked before either is taken, so a
        // refusal costs nothing.
        if (hero.gold < cape->price || clan.fund < cape->points) return TooPoor;
        hero.gold -= cape->price;
        clan.fund -= cape->points;
        clan.look.CapeId = i16(id);
        All().Show(clan);
        return Done;
    }

    void MayRegister(Hero& hero, ZoByteBuffer&) {
        hero.Say(WizTarrowsProcess, ClanSub::MarkVersionResult, All().Leads(hero) ? Done : NotChief,
                 hero.clan.ClanMarkVersion);
    }

    void Register(Hero& hero, ZoByteBuffer& in) {
        Bytes mark = in.ReadBytes(in.ReadUInt16());
        hero.Say(WizTarrowsProcess, ClanSub::MarkRegisterResult, All().Leads(hero) ? Done : NotChief);
        if (!All().Leads(hero)) return;
        Clans::Clan& clan = *All().Of(hero);
        clan.mark = std::move(mark);
        // The version goes out with the look, so a new number sets the new mark apart from the
        // last.
        ++clan.look.ClanMarkVersion;
        All().Show(clan);
    }
};

}  // namespace

void AddCapes(GameWorld& world) { world.Install<Capes>(); }

}  // namespace ZoMobile::Realm
