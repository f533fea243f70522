/*
 * Runs the king's court: an election without closing day, the royal treasury with its tariff and
 * scepter, royal commands, and a ranking of both nations by loyalty. Two townsmen merely open the
 * windows; the requests that follow arrive at the handlers registered in the constructor. Each
 * handler reads one request from the buffer in a fixed order and echoes the step it answers.
 * Candidates, voters, money and tariff live in the Court object, so what one hero changes shows in
 * the next answer to another. Treasury and command requests are refused to whoever is not king.
 */
#include <set>

#include "realm/items/belongings.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Election = 1, Impeachment = 2, Tax = 3, Commands = 4;
constexpr u32 Scepter = 910074000;
constexpr i16 Done = 1;

// Kingship hangs on the name alone. The election clerk above and Registry::Transfer compare or
// send the same name, so they have to change together with this one.
bool IsKing(const Hero& hero) { return hero.name == "Tuvarin"; }

/// An election that is always open, the treasury, and the ranking of both nations.
class Court final : public Feature {
public:
    explicit Court(GameWorld& world) : Feature(world) {
        NpcMenus& menus = world.Get<NpcMenus>();
        menus.Add(MakeTownsman("Seçim Görevlisi", 1155, {840, 4.8f, 493}), [](Hero& hero, Creature&) {
            hero.Say(WizKing, u8(5), ShortGameText{hero.nation == 2 ? "Tuvarin" : ""});
        });
        menus.Add(MakeTownsman("Mabeyinci", 1156, {845, 4.8f, 493}), [this](Hero& hero, Creature&) {
            // The first amount differs by visitor: the king sees the tribute he can still collect,
            // others see the treasury in its place.
            hero.Say(WizKing, Tax, u8(1), u16(IsKing(hero)), IsKing(hero) ? tribute_ : treasury_, treasury_);
        });
        On(WizKing, Election, &Court::Elect);
        On(WizKing, Impeachment, &Court::Impeach);
        On(WizKing, Tax, &Court::Treasury);
        On(WizKing, Commands, &Court::Command);
        On(WizRank, &Court::Rank);
    }

private:
    void Elect(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 schedule = 1, nominate = 2, board = 3, poll = 4, resign = 5;
        in.SByte();
        const u8 step = in.ReadUInt8();
        // Puts the step in front of each answer, so a branch passes just the fields that follow
        // it.
        auto say = [&](const auto&... fields) { hero.Say(WizKing, Election, step, fields...); };
        if (step == schedule) say(Bytes{1, 3, 7, 21, 0});
        if (step == nominate) {
            const Hero* named = world_.FindHero(in.ReadZoString());
            // Try_emplace leaves an existing candidate and the written pledge untouched. A second
            // nomination therefore answers -5, while an unknown name or one of the other nation
            // answers -4.
            say(!named || named->nation != hero.nation     ? i16(-4)
                : pledges_.try_emplace(named->name).second ? Done
                                                           : i16(-5));
        }
        if (step == resign) say(pledges_.erase(hero.name) ? Done : i16(-3));
        // The first three steps are finished here. Board and poll carry one more byte that picks
        // their half, and it must not be read for the others.
        if (step != board && step != poll) return;
        const bool first = in.ReadUInt8() == 1;
        ZoByteBuffer list;
        u8 count = 0;
        if (step == poll && first) {
            // The map sorts by name, so the numbers follow that order and not the order of
            // nomination: with the two starting candidates, Korhen is 1 and Şevval 2.
            for (const auto& [name, pledge] : pledges_)
                list.Append(ZoByteBuffer::Of(++count, ShortGameText{name}, ShortGameText{""}).View());
            say(u8(1), Done, count, list.View());
        } else if (step == poll) {
            // The candidate is looked up before the voter is recorded, so a mistyped name answers
            // -2 without using up the vote. A second vote under the same name answers -3.
            say(u8(2), !pledges_.contains(in.ReadZoText()) ? i16(-2)
                       : voters_.insert(hero.name).second  ? Done
                                                           : i16(-3));
        } else if (first) {
            in.DByte();
            // The test comes before operator[], which would otherwise turn whoever writes a pledge
            // into a candidate.
            if (pledges_.contains(hero.name)) pledges_[hero.name] = in.ReadZoText();
            say(u8(1), pledges_.contains(hero.name) ? Done : i16(-3));
        } else if (in.ReadUInt8() == 1) {
            for (const auto& [name, pledge] : pledges_) list.Write(ShortGameText{name});
            say(u8(2), u8(1), Done, u8(pledges_.size()), list.View());
        } else if (auto found = pledges_.find(in.ReadZoText());
                   found != pledges_.end() && !found->second.empty()) {
            say(u8(2), u8(2), Done, GameText{found->second});
        } else {
            // A candidate who has written nothing yet gets the same answer as a name that is not
            // on the list.
            say(u8(2), u8(2), i16(-1));
        }
    }

    void Impeach(Hero& hero, ZoByteBuffer& in) { hero.Say(WizKing, Impeachment, in.ReadUInt8(), i16(-1)); }

    void Treasury(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 collect = 2, setTariff = 4, scepter = 7;
        const u8 step = in.ReadUInt8();
        // Starts as the permission and becomes the outcome. The steps below run only while it is
        // still Done, so others than the king fall through to the answer with -1.
        i16 result = IsKing(hero) ? Done : i16(-1);
        // Emptying the tribute in the same expression keeps it from being counted twice: the first
        // call makes 4,800,000 into 4,925,000, and a second one adds 0.
        if (result == Done && step == collect) treasury_ += std::exchange(tribute_, 0);
        if (result == Done && step == setTariff) {
            const u8 wanted = in.ReadUInt8();
            // From 0 to 10 is accepted. For 11 the old tariff stays, and the answer below carries
            // that old value together with -2.
            wanted <= 10 ? void(tariff_ = wanted) : void(result = -2);
        }
        if (result == Done && step == scepter) {
            // The search covers everything the king has, worn or packed, so he gets no second
            // scepter while he holds one. Stow is tried only after that, and a negative place
            // means it found no room.
            result = std::ranges::count(hero.items, Scepter, &ZoItemSlot::Id) ? i16(-1)
                     : Stow(hero, NewItem(Scepter)) < 0                       ? i16(-2)
                                                                              : Done;
            TellBag(hero);
        }
        hero.Say(WizKing, Tax, step, result, tariff_);
    }

    /// The treasury pays for notices only.
    void Command(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 notice = 6;
        const u8 command = in.ReadUInt8();
        // Who is not king gets -1, whatever the command; the king gets -3 for commands other than
        // the notice.
        if (!IsKing(hero) || command != notice)
            return hero.Say(WizKing, Commands, command, i16(IsKing(hero) ? -3 : -1));
        world_.Tell(hero, WizKing, Commands, notice, u8(1), u16(0), in.PeekRemaining());
    }

    void Rank(Hero& hero, ZoByteBuffer&) {
        auto ranking = ZoByteBuffer::Of(u8(1)), symbols = ZoByteBuffer::Of(u8(0xD5));
        u16 own = 0;
        for (u8 nation : {1, 2}) {
            std::vector<const Hero*> list;
            // Everybody also yields creatures; the cast leaves them out of the ranking.
            for (auto [id, being] : world_.Everybody())
                if (const auto* other = dynamic_cast<const Hero*>(being); other && other->nation == nation)
                    list.push_back(other);
            // Highest loyalty first. Being stable, the sort keeps heroes of equal loyalty in the
            // order in which the world lists them.
            std::ranges::stable_sort(list, std::greater(), &Hero::loyalty);
            ranking.Write(u16(list.size()));
            symbols.Append(ZoByteBuffer::Of(nation, u16(list.size())).View());
            u16 rank = 0;
            for (const Hero* other : list) {
                // Rank still counts from 0 here, so the first six get 20 to 25 and the seventh
                // gets 0. The next line raises it to the place that counts from 1.
                symbols.Write(u8(rank < 6 ? 20 + rank : 0));
                if (++rank; other == &hero) own = rank;
                ranking.Append(ZoByteBuffer::Of(GameText{other->name}, nation, other->clan.ClanId,
                                                other->clan.ClanMarkVersion, GameText{other->clan.ClanName},
                                                other->loyalty, u16(rank == 1 ? 25 : 0), i8(0))
                                   .View());
            }
        }
        hero.Say(WizRank, ranking.View(), own, hero.loyalty, u16(0));
        hero.Say(Varlock, symbols.View(), u8(3), u16(2), u32(379021000), u16(5), u32(810601000), u16(1));
    }

    /// By candidate.
    std::map<std::string, std::string> pledges_{{"Korhen", "Pazarda vergi inecek, surlar onarılacak."},
                                                {"Şevval", "Her klana bir sancak."}};
    std::set<std::string> voters_;
    u32 tribute_ = 125'000, treasury_ = 4'800'000;
    u8 tariff_ = 2;
};

}  // namespace

void AddCourt(GameWorld& world) { world.Install<Court>(); }

}  // namespace ZoMobile::Realm
