/*
 * Changes what a hero is called and which nation it belongs to, and keeps the tags that players
 * wear. The three clerks just open a window at the client; the request it sends back is handled by
 * Rename, Tag or Transfer, which check it again on their own. Tags are held here by hero id and
 * sent to newcomers, while names, looks and nations are written straight into the hero or the
 * clan.
 */
#include "realm/party/clans.h"
#include "realm/quests/npc_menus.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 TagInfo = 0xD1, Tags = 1;

/// New names, tags and nations. Their clerks ask for no scroll or card.
class Registry final : public Feature {
public:
    explicit Registry(GameWorld& world) : Feature(world) {
        NpcMenus& menus = world.Get<NpcMenus>();
        menus.Add(MakeTownsman("Nüfus Memuru", 1157, {850, 4.8f, 493}),
                  [](Hero& hero, Creature&) { hero.Say(WizNameChange, u8(1)); });
        menus.Add(MakeTownsman("Lakap Memuru", 1158, {850, 4.8f, 500}),
                  [](Hero& hero, Creature&) { hero.Say(Varlock, TagInfo, u8(0)); });
        menus.Add(MakeTownsman("Hudut Elçisi", 1159, {845, 4.8f, 500}), [](Hero& hero, Creature&) {
            hero.Say(WizNationTransfer, u8(2), u8(1), u8(1), u16(0), LatinText{hero.name},
                     u8(hero.nation == 1 ? 12 : 2), u8(3 - hero.nation), OtherClass(hero), hero.face,
                     hero.hair);
        });
        On(WizNameChange, &Registry::Rename);
        On(Varlock, TagInfo, &Registry::Tag);
        On(WizNationTransfer, &Registry::Transfer);
    }

private:
    // The same class in the other nation lies 100 higher or lower: 105 in nation 1 is 205 in
    // nation 2. It goes by the nation the hero has at the moment of the call.
    static u16 OtherClass(const Hero& hero) {
        return u16(hero.characterClass + (hero.nation == 1 ? 100 : -100));
    }

    /// Who has just come sees all tags, and the others see its own.
    void OnEntered(Hero& hero) override {
        for (const auto& [id, tag] : tags_) hero.Say(Varlock, TagInfo, Tags, u16(1), id, tag);
        if (tags_.contains(hero.id)) TellTag(hero);
    }
    // Both callers make sure that a tag exists; for another hero the lookup would store an empty
    // one.
    void TellTag(const Hero& hero) {
        world_.Tell(hero, Varlock, TagInfo, Tags, u16(1), hero.id, tags_[hero.id]);
    }

    void Rename(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 ofClan = 16, taken = 6, renamed = 3, inClan = 4, notLeader = 4;
        const u8 kind = in.ReadUInt8();
        const std::string name = in.ReadZoString();
        if (kind == ofClan) {
            Clans& clans = world_.Get<Clans>();
            // Has to come before the clan is used, since Of gives null for a hero without one.
            if (!clans.Leads(hero)) return hero.Say(WizNameChange, ofClan, notLeader);
            clans.Of(hero)->look.ClanName = name;
            hero.Say(WizNameChange, ofClan, ofClan, LatinText{name});
            // Shown last, because the members are to wear the name that has just been stored.
            return clans.Show(*clans.Of(hero));
        }
        // In this branch the name of a single hero is meant, and who is in a clan has to leave it
        // first. The name is then looked up before it is taken, so two heroes do not end up
        // sharing one.
        if (hero.clan.ClanId != 0) return hero.Say(WizNameChange, inClan);
        if (world_.FindHero(name)) return hero.Say(WizNameChange, taken);
        hero.name = name;
        hero.Say(WizNameChange, renamed, LatinText{name});
    }

    bool Tag(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 change = 2, own = 3;
        if (in.ReadUInt8() != change) return false;
        const ByteSpan tag = in.PeekRemaining();
        // Copies the bytes as they came and replaces an earlier tag. The copy is needed because
        // the tag outlives the message.
        tags_[hero.id].assign(tag.begin(), tag.end());
        TellTag(hero);
        hero.Say(Varlock, TagInfo, own, u8(0), hero.id, tag);
        return true;
    }

    void Transfer(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 answer = 2, moved = 1, inClan = 2, king = 3;
        // The clan is looked at first, so a king who is in a clan hears about the clan.
        if (hero.clan.ClanId != 0 || hero.name == "Tuvarin")
            return hero.Say(WizNationTransfer, answer, hero.clan.ClanId != 0 ? inClan : king);
        in.Skip(5);
        // The name is read just to get past it; the hero keeps the present one.
        in.ReadZoString();
        hero.race = in.ReadUInt8();
        hero.face = in.ReadUInt8();
        hero.hair = in.ReadUInt32();
        // Must stand before the nation changes, as OtherClass goes by the old one: 105 in nation 1
        // becomes 205. With the nation already set to 2, it would become 5.
        hero.characterClass = OtherClass(hero);
        hero.nation = u8(3 - hero.nation);
        hero.Say(WizNationTransfer, answer, moved);
    }

    std::map<u16, Bytes> tags_;  ///< with their colours, as they travel
};

}  // namespace

void AddRegistry(GameWorld& world) { world.Install<Registry>(); }

}  // namespace ZoMobile::Realm
