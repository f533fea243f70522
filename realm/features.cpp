#include "realm/world/feature.h"

namespace ZoMobile::Realm {

void AddFeatures(GameWorld& world) {
// Each is a function in a file of its own, which says `world.Install<ItsClass>()`.
#define FEATURE(add)      \
    void add(GameWorld&); \
    add(world)

    FEATURE(AddNpcMenus);  // before all whose NPCs speak
    // Takes its own skill and moves before the features that answer all others.
    FEATURE(AddPets);

    // Before walking, skills and chat, of which it takes or overhears a part.
    FEATURE(AddGenie);
    // world
    FEATURE(AddShapes);  // looks at skills before they are played
    FEATURE(AddPlay);
    FEATURE(AddAnvil);  // before the gates, which take every other object
    FEATURE(AddGates);

    // items
    FEATURE(AddBag);
    FEATURE(AddLocks);
    FEATURE(AddStorage);
    FEATURE(AddTrades);
    FEATURE(AddLoot);
    FEATURE(AddTimedItems);
    FEATURE(AddDisassembling);
    FEATURE(AddAutoDrops);

    // merchants
    FEATURE(AddGenerator);
    FEATURE(AddExchanges);
    FEATURE(AddApprentice);
    FEATURE(AddTraders);
    FEATURE(AddStore);
    FEATURE(AddStalls);
    FEATURE(AddOfflineMerchant);

    // social
    FEATURE(AddRooms);
    FEATURE(AddChat);
    FEATURE(AddHub);
    FEATURE(AddDuels);
    FEATURE(AddFriends);
    FEATURE(AddMail);

    // party
    FEATURE(AddCourt);
    FEATURE(AddRegistry);
    FEATURE(AddSchooling);
    FEATURE(AddParties);
    FEATURE(AddVoice);
    FEATURE(AddPartyBoard);
    FEATURE(AddClans);
    FEATURE(AddClanPoints);
    FEATURE(AddCapes);
    FEATURE(AddStatues);
    FEATURE(AddAchievements);
    FEATURE(AddPerks);

    // quests
    FEATURE(AddQuestChain);
    FEATURE(AddLabour);

    // events
    FEATURE(AddGmPanel);
    FEATURE(AddCalendar);
    FEATURE(AddHunts);
    FEATURE(AddNationWars);
    FEATURE(AddCastle);
    FEATURE(AddMonsterRooms);
    FEATURE(AddKills);
}

}  // namespace ZoMobile::Realm
