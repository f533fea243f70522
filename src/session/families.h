#pragma once

#include "session/account.h"
#include "session/achievements.h"
#include "session/anvil.h"
#include "session/chat.h"
#include "session/chat_rooms.h"
#include "session/clan.h"
#include "session/entry.h"
#include "session/genie.h"
#include "session/heartbeat.h"
#include "session/helmet.h"
#include "session/items.h"
#include "session/labour.h"
#include "session/loot.h"
#include "session/magic.h"
#include "session/movement.h"
#include "session/names.h"
#include "session/nearby.h"
#include "session/party.h"
#include "session/perks.h"
#include "session/pet.h"
#include "session/points.h"
#include "session/premium.h"
#include "session/quests.h"
#include "session/rebirth.h"
#include "session/recovery.h"
#include "session/security.h"
#include "session/self.h"
#include "session/siege.h"
#include "session/states.h"
#include "session/tags.h"
#include "session/zones.h"

namespace ZoMobile {

/// Every family of a session. Included by the session's own sources only.
struct Families {
    explicit Families(SessionLink& link) : link(link) {}

    SessionLink& link;
    AccountFamily account{link};
    EntryFamily entry{link};
    RecoveryFamily recovery{link};
    HeartbeatFamily heartbeat{link};
    SelfFamily self{link};
    NearbyFamily nearby{link};
    MovementFamily movement{link};
    ZonesFamily zones{link};
    StatesFamily states{link};
    ItemsFamily items{link};
    LootFamily loot{link};
    MagicFamily magic{link};
    AnvilFamily anvil{link};
    PremiumFamily premium{link};
    PerksFamily perks{link};
    PetFamily pet{link};
    LabourFamily labour{link};
    PointsFamily points{link};
    ChatFamily chat{link};
    ChatRoomsFamily chatRooms{link};
    PartyFamily party{link};
    ClanFamily clan{link};
    GenieFamily genie{link};
    QuestsFamily quests{link};
    RebirthFamily rebirth{link};
    NamesFamily names{link};
    SecurityFamily security{link};
    HelmetFamily helmet{link};
    TagsFamily tags;
    AchievementsFamily achievements;
    SiegeFamily siege{link};
};

}  // namespace ZoMobile
