/*
 * Leads each hero through a fixed row of quests and keeps the progress by hero id. Talking to the
 * ranger judges the current quest and opens the dialogue; the client's choice comes back to
 * Discuss, whose menu lines start the quest or hand out the reward. Kills reach the same Judge,
 * and Set makes each change of state and tells the client about it. Progress describes only the
 * current quest, since those before it are done.
 */
#include <algorithm>

#include "realm/items/belongings.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr i16 Ranger = 1181;
constexpr i32 Greeting = 18100, Thanks = 18101, Advice = 18102, BagFull = 1, Accept = 2, TakeReward = 3;
// The values travel in messages and form the last digit of a row, so their order is part of the
// protocol.
enum State : u8 { NotTaken, UnderWay, Completed, Ready, GivenUp };
enum Sub : u8 { List = 1, Changed = 2, GiveUp = 5, Choose = 7, Kills = 9 };

/// As the client's tables quest_….txt tell them. A row of quest_helper is the quest times ten and its state.
struct Quest {
    u16 id;
    std::array<i16, 2> monsters;
    std::array<u16, 2> kills;
    u16 potions;
    u32 gold, item;
    u16 count;
};
// The second quest asks for two potions in one stack, which the three paid out by the first can
// cover.
constexpr Quest Chain[] = {{1, {101}, {2}, 0, 1500, LifePotion, 3},
                           {2, {}, {}, 2, 2500, 0, 0},
                           {3, {102, 103}, {2, 1}, 0, 10'000, 389'040'000, 5}};

/// The ranger's three quests, one after the other. The two who stand nearest to where new characters begin
/// show the way to him.
class QuestChain final : public Feature {
public:
    explicit QuestChain(GameWorld& world) : Feature(world), menus_(world.Get<NpcMenus>()) {
        menus_.Add(MakeTownsman("Kolcu Tervan", Ranger, {815, 4.8f, 525}), [this](Hero& hero, Creature&) {
            if (!Current(hero)) return NpcMenus::Say(hero, {Thanks, Advice});
            Judge(hero);
            hero.Say(WizQuest, Choose, Greeting, Ranger);
        });
        constexpr i32 toRanger = 18103, toWolves = 18104;
        menus_.Add(MakeTownsman("Dorvan", 1001, TownSquare + Vec3(3, 0, 10)),
                   [](Hero& hero, Creature&) { NpcMenus::Say(hero, {toRanger}); });
        menus_.Add(MakeTownsman("Meriva", 1002, TownSquare + Vec3(-6, 0, 12)),
                   [](Hero& hero, Creature&) { NpcMenus::Say(hero, {toWolves}); });
        On(WizQuest, Choose, &QuestChain::Discuss);
        On(WizQuest, GiveUp, &QuestChain::Abandon);
    }

private:
    struct Progress {
        std::size_t done = 0;
        State state = NotTaken;
        std::array<u16, 2> kills{};
    };
    Progress& Of(const Hero& hero) { return progress_[hero.id]; }
    // Null once the chain is done, and the state is then NotTaken, so code that has seen another
    // state may use the result unchecked.
    const Quest* Current(const Hero& hero) {
        return Of(hero).done < std::size(Chain) ? &Chain[Of(hero).done] : nullptr;
    }

    void OnEntered(Hero& hero) override {
        const Progress& progress = Of(hero);
        const bool running = progress.state != NotTaken;
        // With one quest done and the second under way the list has two entries; a quest not yet
        // taken is left out.
        auto list = ZoByteBuffer::Of(List, u16(progress.done + running));
        for (std::size_t i = 0; i < progress.done + running; ++i)
            list.Append(ZoByteBuffer::Of(Chain[i].id, i < progress.done ? Completed : progress.state).View());
        hero.SayPayload(WizQuest, list);
        if (running) TellKills(hero);
    }

    void OnKilled(Being& killer, Being& victim) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        auto* monster = dynamic_cast<Creature*>(&victim);
        if (!hero || !monster || Of(*hero).state != UnderWay) return;
        for (std::size_t i = 0; i < 2; ++i)
            Of(*hero).kills[i] += Current(*hero)->monsters[i] == monster->prototype;
        TellKills(*hero);
        Judge(*hero);
    }

    void TellKills(Hero& hero) {
        hero.Say(WizQuest, Kills, u8(1), Current(hero)->id, Of(hero).kills[0], Of(hero).kills[1], u32(0));
    }

    void Set(Hero& hero, State state) {
        // Told first, because completing moves Current on to the next quest, or to null after the
        // last.
        hero.Say(WizQuest, Changed, Current(hero)->id, state);
        Progress& progress = Of(hero);
        progress.state = state;
        // Starts over with NotTaken and no kills; only completion adds one to done, so a quest
        // given up can be taken again.
        if (state == Completed || state == GivenUp) progress = {progress.done + (state == Completed)};
    }

    /// The place in the bag of a stack that is large enough; -1 for none.
    static int Potions(Hero& hero, u16 count) {
        for (std::size_t place = 0; place < BagSize; ++place)
            if (BagPlace(hero, place)->Id == LifePotion && BagPlace(hero, place)->Count >= count)
                return int(place);
        return -1;
    }

    void Judge(Hero& hero) {
        const Progress& progress = Of(hero);
        if (progress.state == NotTaken) return;
        const Quest& quest = *Current(hero);
        const bool met = progress.kills[0] >= quest.kills[0] && progress.kills[1] >= quest.kills[1] &&
                         (quest.potions == 0 || Potions(hero, quest.potions) >= 0);
        // Works both ways: if the potions leave the bag, Ready falls back to UnderWay. An
        // unchanged verdict sends nothing.
        if (met != (progress.state == Ready)) Set(hero, met ? Ready : UnderWay);
    }

    void Discuss(Hero& hero, ZoByteBuffer& in) {
        const u32 row = in.ReadUInt32();
        // Quest 2 in state Ready must arrive as 23, so a choice made from an outdated state is
        // ignored.
        if (!Current(hero) || row != Current(hero)->id * 10u + Of(hero).state) return;
        std::vector<NpcMenus::Line> lines{{NpcMenus::Farewell}};
        if (Of(hero).state == NotTaken)
            lines.insert(lines.begin(), {Accept, [this](Hero& who) { Set(who, UnderWay); }});
        if (Of(hero).state == Ready)
            lines.insert(lines.begin(), {TakeReward, [this](Hero& who) { Reward(who); }});
        menus_.Offer(hero, Greeting + i32(row), lines);
    }

    void Reward(Hero& hero) {
        // The menu may have stood open while the bag changed.
        Judge(hero);
        if (Of(hero).state != Ready) return;
        const Quest& quest = *Current(hero);
        if (quest.item != 0) {
            // The item comes first because stowing it can fail; with a full bag nothing has been
            // taken or paid yet, and the hero can come back.
            const int place = Stow(hero, NewItem(quest.item, quest.count));
            if (place < 0) return NpcMenus::Say(hero, {BagFull});
            TellBagPlace(hero, place);
        }
        if (quest.potions > 0) {
            const int place = Potions(hero, quest.potions);
            // Clears the whole slot at zero, so that no empty stack keeps its item id.
            if (ZoItemSlot& stack = *BagPlace(hero, place); (stack.Count -= quest.potions) == 0) stack = {};
            TellBagPlace(hero, place);
        }
        ChangeGold(hero, quest.gold);
        Set(hero, Completed);
    }

    void Abandon(Hero& hero, ZoByteBuffer& in) {
        // The state is checked first, as Current may be null otherwise. The division drops the
        // state digit: 23 / 10 is 2.
        if (Of(hero).state != NotTaken && in.ReadUInt32() / 10 == Current(hero)->id) Set(hero, GivenUp);
    }

    NpcMenus& menus_;
    std::map<u16, Progress> progress_;
};

}  // namespace

void AddQuestChain(GameWorld& world) { world.Install<QuestChain>(); }

}  // namespace ZoMobile::Realm
