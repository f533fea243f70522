/*
 * Holds one object of each family listed below by value in a single struct, so that they live and
 * die together. Apart from the tournament family, which is default-constructed, each is built from
 * the same SessionLink reference that the struct keeps as its first data member. Construction runs
 * in the order of declaration and destruction in reverse, so the link must exist before the struct
 * is made and must outlast it. Holding the members by value needs the full definition of each
 * family, so whoever includes this header takes in all of theirs too.
 */
#pragma once

#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/entry/heartbeat.h"
#include "session/entry/recovery.h"
#include "session/entry/security.h"
#include "session/events/gm_panel.h"
#include "session/events/siege.h"
#include "session/events/tournament.h"
#include "session/items/auto_drop.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "session/items/maintenance.h"
#include "session/items/timed_items.h"
#include "session/items/trade.h"
#include "session/items/vip_storage.h"
#include "session/items/warehouse.h"
#include "session/merchants/anvil.h"
#include "session/merchants/chaotic.h"
#include "session/merchants/exchange.h"
#include "session/merchants/premium.h"
#include "session/merchants/upgrades.h"
#include "session/nearby/helmet.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/nearby/tags.h"
#include "session/party/clan.h"
#include "session/party/king.h"
#include "session/party/party.h"
#include "session/party/party_board.h"
#include "session/party/pk_ranking.h"
#include "session/quests/quests.h"
#include "session/self/achievements.h"
#include "session/self/burning.h"
#include "session/self/genie.h"
#include "session/self/labour.h"
#include "session/self/magic.h"
#include "session/self/movement.h"
#include "session/self/names.h"
#include "session/self/perks.h"
#include "session/self/pet.h"
#include "session/self/points.h"
#include "session/self/rebirth.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/social/chat.h"
#include "session/social/chat_rooms.h"
#include "session/social/social_hub.h"
#include "session/social/friends.h"
#include "session/social/letters.h"

namespace ZoMobile {

/// Every family of a session. Included by the session's own sources only.
struct Families {
    // Inside this initialiser the bare name link means the parameter, to which the member of the
    // same name is bound. The default initialisers below see the member instead.
    explicit Families(SessionLink& link) : link(link) {}

    // Must stay ahead of the families, because members are initialised in the order they are
    // declared and the initialisers below read this reference. As a reference it can't be bound
    // anew, which also rules out assigning one Families to another.
    SessionLink& link;
    // A family's constructor runs before those declared after it, so it may keep the link but must
    // not use a later family yet.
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
    WarehouseFamily warehouse{link};
    VipStorageFamily vipStorage{link};
    TradeFamily trade{link};
    TimedItemsFamily timedItems{link};
    AutoDropFamily autoDrop{link};
    MaintenanceFamily maintenance{link};
    LettersFamily letters{link};
    MagicFamily magic{link};
    AnvilFamily anvil{link};
    GmPanelFamily gmPanel{link};
    PkRankingFamily pkRanking{link};
    KingFamily king{link};
    ChaoticFamily chaotic{link};
    ExchangeFamily exchange{link};
    UpgradesFamily upgrades{link};
    PremiumFamily premium{link};
    PerksFamily perks{link};
    PetFamily pet{link};
    LabourFamily labour{link};
    PointsFamily points{link};
    ChatFamily chat{link};
    ChatRoomsFamily chatRooms{link};
    SocialHubFamily socialHub{link};
    TournamentFamily tournament;
    PartyFamily party{link};
    ClanFamily clan{link};
    GenieFamily genie{link};
    QuestsFamily quests{link};
    RebirthFamily rebirth{link};
    NamesFamily names{link};
    SecurityFamily security{link};
    HelmetFamily helmet{link};
    TagsFamily tags{link};
    AchievementsFamily achievements{link};
    BurningFamily burning{link};
    FriendsFamily friends{link};
    PartyBoardFamily partyBoard{link};
    SiegeFamily siege{link};
};

}  // namespace ZoMobile
