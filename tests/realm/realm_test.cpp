/*
 * Tests the client session end to end against a practice realm, most tests over local sockets,
 * from login to trade, death, parties and lost connections. A test logs in through
 * Client::Plays(), sends requests through the session's parts and waits in Until(), which pumps
 * the session until the awaited state or event has arrived. Realm::Do() and Change() reach into
 * the world to set up or check what the client cannot. Two tests need no client and drive a
 * GameWorld directly.
 */
#include "realm/realm.h"
#include "realm/world/game_world.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "session/items/warehouse.h"
#include "session/merchants/premium.h"
#include "session/nearby/helmet.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/nearby/tags.h"
#include "session/self/magic.h"
#include "session/self/movement.h"
#include "session/self/names.h"
#include "session/self/points.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/social/chat.h"
#include "session/social/chat_rooms.h"

#include <gmock/gmock.h>

#include <thread>

#include "base/clock.h"
#include "base/files.h"
#include "net/opcodes.h"
#include "session/families.h"
#include "session/session.h"

namespace ZoMobile {

using namespace std::chrono_literals;
using Realm::PracticeRealm;

/// A client that logs in over real sockets.
struct Client {
    // The folder is static and so shared by all clients of the program, and it exists until the
    // program ends. The realm is held by reference; tests declare it before their clients, so that
    // it is destroyed after them.
    explicit Client(const PracticeRealm& realm) : realm_(realm) {
        static Files::TemporaryFolder folder;
        Files::SetPersistentFolder(folder.Path());
    }
    ~Client() { session->Disconnect(); }
    TarrowOnlineSession* operator->() const { return session.Get(); }

    void Login(const char* account, const char* password) {
        session->Account().Login("127.0.0.1", realm_.LoginPort(), account, password);
    }
    /// Pumps until the condition holds; false after some seconds without it.
    bool Until(const std::function<bool()>& condition) {
        for (int i = 0; i < 5000; ++i) {
            if (condition()) return true;
            session->Pump();
            std::this_thread::sleep_for(1ms);
        }
        return false;
    }
    bool Reaches(SessionStage stage) {
        return Until([&] { return session->Stage() == stage; });
    }
    // Goes through the stages in order and stops at the first that is not reached. The stage alone
    // is not enough at the end, since tests read the character's own data right after this.
    bool Plays(const char* account, const char* password, const char* character) {
        Login(account, password);
        if (!Reaches(SessionStage::CharacterListReady)) return false;
        session->Entry().SelectCharacter(character);
        return Reaches(SessionStage::InWorld) && Until([&] { return session->Self().HasSelfInfo(); });
    }

    Ref<TarrowOnlineSession> session = MakeAsset<TarrowOnlineSession>();

private:
    const PracticeRealm& realm_;
};

// Gold and items are read without further waiting, so they must be there when Plays() returns. The
// NPCs may come later and are waited for.
TEST(PracticeRealm, ACharacterEntersTheWorldAndSeesIt) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    const SelfPlayerInfo& self = client->Self().SelfInfo();
    EXPECT_EQ(self.Name, "Selvora");
    EXPECT_EQ(self.Gold, 25'000u);
    EXPECT_EQ(client->Items().Inventory().Slots()[14].Count, 20);
    EXPECT_TRUE(client.Until([&] {
        return std::ranges::any_of(client->Nearby().NearbyNpcs(),
                                   [](const auto& npc) { return npc.second.Name == "Dorvan"; });
    }));
    EXPECT_EQ(client->Nearby().NearbyPlayerCount(), 5);
}

// A refused login ends in the failed stage with a message for the player, not in another attempt.
TEST(PracticeRealm, AWrongPasswordFails) {
    PracticeRealm realm;
    Client client(realm);
    client.Login("deneme", "cinar17");
    ASSERT_TRUE(client.Reaches(SessionStage::Failed));
    EXPECT_EQ(client->StatusMessage(), "Kullanici adi veya sifre hatali (kod: 0x03)");
}

TEST(PracticeRealm, TwoPlayersSeeEachOtherOverABadLine) {
    PracticeRealm realm;
    // The line is set before anybody connects, so both logins already have to cope with it.
    realm.SetLine(Realm::Line::SingleBytes);
    Client one(realm), two(realm);
    ASSERT_TRUE(one.Plays("deneme", "liman42", "Selvora")) << one->StatusMessage();
    ASSERT_TRUE(two.Plays("deneme2", "cinar17", "Tuvarin")) << two->StatusMessage();
    std::uint16_t id = two->Self().OwnUserId();
    // The conditions that follow use the found player without a test for null, so this one has to
    // succeed first.
    ASSERT_TRUE(one.Until([&] { return one->Nearby().FindPlayer(id) != nullptr; }));

    two->Movement().SendMovement({410, 5, 420}, {409, 5, 420}, 0.1f);
    EXPECT_TRUE(one.Until([&] { return one->Nearby().FindPlayer(id)->Position == Vec3(410, 5, 420); }));
    EXPECT_EQ(realm.TakeHeard(WizMove).size(), 1u);
    // Texts are appended, not replaced. The clan message goes out first, so if it reached the
    // wrong player it would stand before the greeting and the comparison could never hold.
    std::string heard;
    one->Chat().OnChatReceived.Subscribe(
        [&](auto, const std::string& sender, const std::string& text) { heard += sender + ": " + text; });
    constexpr std::uint8_t clan = 6;
    two->Chat().SendChat(clan, "Yalnız bizimkilere");
    two->Chat().SendChat(ChatType::Normal, "Günaydın");
    EXPECT_TRUE(one.Until([&] { return heard == "Tuvarin: Günaydın"; })) << heard;

    two->Disconnect();
    // Leaving is seen as the other player's entry disappearing, which also ends the use of its id
    // in this test.
    EXPECT_TRUE(one.Until([&] { return one->Nearby().FindPlayer(id) == nullptr; }));
}

TEST(PracticeRealm, AMonsterFightsBackAndLeavesLoot) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    constexpr std::uint16_t monster = 10005;
    // Moves the monster and its home to the hero, so the fight needs no walking. The change runs
    // inside Do(), which hands out the world.
    realm.Do([](Realm::GameWorld& world) {
        Realm::Being& near = *world.Find(monster);
        near.position = near.home = world.FindHero("Selvora")->position;
    });

    bool struck = false;
    // Counts a loss of health only when this monster caused it, not any other change.
    client->Self().OnSelfHpDelta.Subscribe([&](int, std::uint16_t source) { struck |= source == monster; });
    client->Magic().RequestBasicAttack(monster, 100, 10);
    EXPECT_TRUE(client.Until([&] { return struck; }));

    std::uint32_t bundle = 0;
    // Subscribed before the blows are struck, so the drop cannot be missed. The id doubles as the
    // flag: 0 means that nothing has dropped yet.
    client->Loot().OnLootBundleDropped.Subscribe([&](auto, std::uint32_t id, auto) { bundle = id; });
    for (int blow = 0; blow < 10; ++blow) client->Magic().RequestBasicAttack(monster, 100, 10);
    ASSERT_TRUE(client.Until([&] { return bundle != 0; }));

    std::vector<LootSlot> slots;
    client->Loot().OnLootBundleOpened.Subscribe([&](auto, const std::vector<LootSlot>& all) { slots = all; });
    client->Loot().RequestLootBundle(bundle);
    // An opened bundle lists eight slots here, of which the first two are taken.
    ASSERT_TRUE(client.Until([&] { return slots.size() == 8; }));
    client->Loot().RequestLootItem(bundle, slots[0].ItemId, 0);
    client->Loot().RequestLootItem(bundle, slots[1].ItemId, 1);
    // The first test shows 20 pieces in slot 14 and 25,000 gold at entry. The two requests
    // together add 2 pieces and 120 gold. The gold is compared without waiting, so it must have
    // arrived by the time the count reads 22.
    EXPECT_TRUE(client.Until([&] { return client->Items().Inventory().Slots()[14].Count == 22; }));
    EXPECT_EQ(client->Items().Inventory().Gold(), 25'120u);
}

TEST(PracticeRealm, AGateLeadsToAnotherZone) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    EXPECT_TRUE(client.Until([&] { return client->Self().ZoneAbility() == 0; })) << "the town is neutral";
    std::vector<WarpDestination> destinations;
    client->Zones().OnWarpListReceived.Subscribe([&](auto& list) { destinations = list; });
    client->States().RequestObjectEvent(4014, 0);
    ASSERT_TRUE(client.Until([&] { return destinations.size() >= 2; }));
    // The realm expects the client to confirm a teleport. The answer is hooked up before the warp
    // is requested, because the teleport arrives while Until() is pumping.
    client->Zones().OnZoneTeleport.Subscribe([&](auto) { client->Zones().SendZoneChangeAck(1); });
    client->Zones().RequestWarp(7, destinations[1].Id);
    ASSERT_TRUE(client.Until([&] { return client->Zones().SelectedZone() == destinations[1].Zone; }));
    // Read directly after the zone has changed: the NPCs of the old zone must be gone by then.
    EXPECT_EQ(client->Nearby().NearbyNpcCount(), 0);
    // Proves that the confirmation sent from the handler has reached the realm.
    EXPECT_TRUE(client.Until([&] { return realm.TakeHeard(WizZoneChange).size() > 0; }));
}

TEST(PracticeRealm, WhoFallsRisesWhereTheyArrivedAndTheWayHomeLeadsToTheTownFromThere) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    // Taken as a copy at entry, before the teleports, as the place in the first zone to which the
    // last step must lead.
    const Vec3 home = client->Zones().ServerSpawnPosition(), arena{120, 5, 120};
    client->Zones().OnZoneTeleport.Subscribe([&](auto) { client->Zones().SendZoneChangeAck(1); });
    // Asks both sides: the realm must have the hero alive at that very place, and the client must
    // have selected the same zone. Either may be ahead of the other for a moment, hence the
    // waiting.
    auto stands = [&](int zone, Vec3 place) {
        return client.Until([&] {
            bool there = false;
            realm.Do([&](Realm::GameWorld& world) {
                const Realm::Hero* hero = world.FindHero("Selvora");
                there = hero && hero->Alive() && hero->zone == zone && hero->position == place;
            });
            return there && client->Zones().SelectedZone() == zone;
        });
    };
    realm.SendEverybody(48, arena);
    ASSERT_TRUE(stands(48, arena));
    realm.Do([](Realm::GameWorld& world) {
        Realm::Hero& hero = *world.FindHero("Selvora");
        // The walk to 130 separates the place of the fall from the place of arrival at 120;
        // without it the test could not tell which of them the hero rises at.
        world.Walk(hero, {130, 5, 130}, 45, 1);
        // The hero strikes itself with far more damage than it has health, so no monster is
        // needed.
        world.Hit(hero, hero, 1'000'000, false);
    });
    ASSERT_TRUE(client.Until([&] { return client->Self().SelfInfo().HP == 0; }));
    client->Points().RequestRegene();
    ASSERT_TRUE(stands(48, arena));
    client->Points().RequestHome();
    EXPECT_TRUE(stands(21, home));
}

// A dropped line leads to reconnecting rather than failure. The manual clock stands still unless
// the condition moves it, so each turn passes 0.1 seconds to let the waiting before a new attempt
// run out. Being in the world again is not all: the NPCs have to be told anew.
TEST(PracticeRealm, ALostCharacterComesBack) {
    PracticeRealm realm;
    Clock::Manual clock;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    realm.DropEverybody();
    ASSERT_TRUE(client.Reaches(SessionStage::Reconnecting));
    EXPECT_TRUE(client.Until([&] {
        clock.Pass(0.1);
        return client->Stage() == SessionStage::InWorld;
    }));
    EXPECT_TRUE(client.Until([&] { return client->Nearby().NearbyNpcCount() >= 10; }));
}

// The second login has to get as far as its character list while the clock moves on. The first
// client is not pumped meanwhile, so it notices the loss of its connection only in its own wait at
// the end.
TEST(PracticeRealm, ASecondLoginEndsTheFirst) {
    PracticeRealm realm;
    Clock::Manual clock;
    Client first(realm), second(realm);
    ASSERT_TRUE(first.Plays("deneme", "liman42", "Selvora")) << first->StatusMessage();
    second.Login("deneme", "liman42");
    EXPECT_TRUE(second.Until([&] {
        clock.Pass(0.01);
        return second->Stage() == SessionStage::CharacterListReady;
    }));
    EXPECT_TRUE(first.Reaches(SessionStage::Reconnecting));
}

// Unlike a dropped line, bytes that break the protocol end in the failed stage, without
// reconnecting.
TEST(PracticeRealm, GarbageEndsTheSession) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    realm.SayGarbage();
    ASSERT_TRUE(client.Reaches(SessionStage::Failed));
    EXPECT_THAT(client->StatusMessage(), testing::StartsWith("GameServer protokol hatası: "));
}

TEST(PracticeRealm, SilentServersAreGivenUp) {
    PracticeRealm realm;
    Clock::Manual clock;
    Client client(realm);
    // Moves the clock by 0.1 seconds per turn, up to 500 seconds in all, so the timeouts are
    // reached without really waiting for them.
    auto fails = [&] {
        return client.Until([&] {
            clock.Frame(0.1);
            return client->Stage() == SessionStage::Failed;
        });
    };
    realm.SetLine(Realm::Line::Silent);
    client.Login("deneme", "liman42");
    ASSERT_TRUE(fails());
    EXPECT_EQ(client->StatusMessage(), "LoginServer baglantisi kesildi: sunucu yanıt vermiyor");

    realm.SetLine(Realm::Line::Good);
    // Without the automatic choice the login stops at the server list. This gives the test a point
    // where the login server has answered and the game server has not been asked, so the silence
    // falls on the second one and the message names it.
    client->Account().AutoSelectServer = false;
    client.Login("deneme", "liman42");
    ASSERT_TRUE(client.Reaches(SessionStage::ServerListReady));
    realm.SetLine(Realm::Line::Silent);
    client->Account().ConnectToServer(0);
    ASSERT_TRUE(fails());
    EXPECT_EQ(client->StatusMessage(), "GameServer bağlantısı kesildi: sunucu yanıt vermiyor");
}

// Taking off an item is seen by the neighbour as a 0 in the first equipped place. The trade then
// runs through its packets, told apart by their first byte: 1 asks, 2 answers, 6 reports the
// other's decision and 7 closes on both sides.
TEST(PracticeRealm, TwoPlayersTradeAndSeeWhatTheOtherTakesOff) {
    PracticeRealm realm;
    Client one(realm), other(realm);
    ASSERT_TRUE(one.Plays("deneme", "liman42", "Selvora") && other.Plays("deneme3", "sahil99", "Yelvara"));
    const std::uint16_t id = one->Self().OwnUserId();
    ASSERT_TRUE(other.Until([&] { return other->Nearby().FindPlayer(id) != nullptr; }));
    ASSERT_TRUE(one->Items().RequestItemMove(ZoInventory::DirSlotInven, 1, 27));
    EXPECT_TRUE(other.Until([&] { return other->Nearby().FindPlayer(id)->EquippedItemIds->at(0) == 0; }));

    Bytes toOne, toOther;
    one->Trade().OnTradePacket.Subscribe(
        [&](ByteSpan packet) { toOne.assign(packet.begin(), packet.end()); });
    other->Trade().OnTradePacket.Subscribe(
        [&](ByteSpan packet) { toOther.assign(packet.begin(), packet.end()); });
    auto hears = [](Client& client, const Bytes& last, int kind) {
        return client.Until([&] { return !last.empty() && last[0] == kind; });
    };
    one->Trade().SendTradeRequest(other->Self().OwnUserId());
    // The order of the chain is the order of the trade: the reply is sent once the request has
    // been heard, and the first player adds nothing before hearing the answer.
    ASSERT_TRUE(hears(other, toOther, 1) && other->Trade().ReplyTradeRequest(true) && hears(one, toOne, 2));
    one->Trade().SendTradeAdd(255, 900000000, 400);
    one->Trade().SendTradeDecide();
    ASSERT_TRUE(hears(other, toOther, 6) && other->Trade().SendTradeDecide() && hears(one, toOne, 7) &&
                hears(other, toOther, 7));
    // The closing packet carries the new gold at offset 2, after a trade of 400. The comparison
    // relies on SelfInfo() still showing the gold from before: 25,000 there means 24,600 in the
    // packet.
    EXPECT_EQ(ReadAt<std::uint32_t>(toOne, 2), one->Self().SelfInfo().Gold - 400);
    EXPECT_EQ(ReadAt<std::uint32_t>(toOther, 2), other->Self().SelfInfo().Gold + 400);
}

TEST(PracticeRealm, ANewCharacterIsArmedAndRisesALevel) {
    PracticeRealm realm;
    Client client(realm);
    client.Login("deneme", "liman42");
    ASSERT_TRUE(client.Reaches(SessionStage::CharacterListReady));
    client->Entry().CreateCharacter({.slot = 2,
                                     .name = "Yelten",
                                     .race = 1,
                                     .characterClass = 101,
                                     .str = 60,
                                     .sta = 60,
                                     .dex = 60,
                                     .intel = 60,
                                     .cha = 60});
    // The stage was the character list before the request too, so it alone would hold at once; the
    // filled third slot is what shows the creation.
    ASSERT_TRUE(client.Until([&] {
        return client->Stage() == SessionStage::CharacterListReady &&
               !client->Entry().Characters()[2].IsEmpty;
    }));
    client->Entry().SelectCharacter("Yelten");
    ASSERT_TRUE(client.Until([&] { return client->Self().HasSelfInfo(); }));
    EXPECT_NE(client->Items().Inventory().Slots()[ZoInventory::RightHand].Id, 0u);
    // A copy, since the session's own record changes with the new level and both are compared
    // below.
    const SelfPlayerInfo before = client->Self().SelfInfo();
    realm.Change("Yelten", [&](Realm::Hero& hero) {
        // The new hero has no experience yet: MaxExp fills the first level and the 20 on top
        // remain in the second.
        realm.Do([&](Realm::GameWorld& world) { world.GiveExperience(hero, before.MaxExp + 20); });
    });
    ASSERT_TRUE(client.Until([&] { return client->Self().SelfInfo().Level == 2; }));
    const SelfPlayerInfo& after = client->Self().SelfInfo();
    EXPECT_EQ(after.Exp, 20);
    EXPECT_GT(after.MaxHP, before.MaxHP);
    EXPECT_GT(after.BonusPoints, before.BonusPoints);
    for (std::uint8_t tree : {5, 6, 7}) EXPECT_TRUE(client->Points().RequestSkillPoint(tree)) << int(tree);
}

// The connection is dropped after the rename, so the client has to return under the new name by
// itself. The warehouse, opened through its keeper, shows that the belongings went along.
TEST(PracticeRealm, ARenamedCharacterKeepsItsBelongings) {
    PracticeRealm realm;
    Clock::Manual clock;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Marisk")) << client->StatusMessage();
    std::string name;
    client->Names().OnNameChangeResult.Subscribe([&](auto, const std::string& given) { name = given; });
    client->Names().RequestNameChange("Mariska");
    // Waits for the realm's answer before the line is cut; otherwise the rename might be lost with
    // it.
    ASSERT_TRUE(client.Until([&] { return name == "Mariska"; }));
    realm.DropEverybody();
    ASSERT_TRUE(client.Reaches(SessionStage::Reconnecting));
    ASSERT_TRUE(client.Until([&] {
        clock.Pass(0.1);
        return client->Stage() == SessionStage::InWorld;
    })) << client->StatusMessage();
    EXPECT_EQ(client->Self().SelfInfo().Name, "Mariska");
    for (const auto& [id, npc] : client->Nearby().NearbyNpcs())
        if (npc.Name == "Konukçu Berrin") client->States().RequestNpcEvent(id);
    ASSERT_TRUE(client.Until([&] { return client->Warehouse().WarehouseIsOpen(); }));
    EXPECT_NE(client->Warehouse().WarehouseItems()[0].Id, 0u);
}

// The second player enters after both changes are done, so it cannot have seen them happen and
// must be told about them at its entry.
TEST(PracticeRealm, WhoComesLaterSeesHiddenHelmetsAndTags) {
    PracticeRealm realm;
    Client first(realm), later(realm);
    ASSERT_TRUE(first.Plays("deneme", "liman42", "Selvora")) << first->StatusMessage();
    first->Helmet().RequestHelmet(true, false);
    first->Tags().SendTagChange("Kaptan", 0x00FF00);
    const std::uint16_t id = first->Self().OwnUserId();
    // The helmet request went out before the tag on the same connection, so once the tag has come
    // back the realm has heard both.
    ASSERT_TRUE(first.Until([&] { return first->Tags().TryGetPlayerTag(id) != nullptr; }));
    ASSERT_TRUE(later.Plays("deneme3", "sahil99", "Yelvara")) << later->StatusMessage();
    ASSERT_TRUE(later.Until([&] { return later->Tags().TryGetPlayerTag(id) != nullptr; }));
    EXPECT_EQ(later->Tags().TryGetPlayerTag(id)->Text, "Kaptan");
    EXPECT_TRUE(later->Nearby().FindPlayer(id)->HideHelmet);
}

// Each refusal is noted by a word, and the expected order is the order of the requests. Joining
// the first room succeeds and notes nothing; the wrong password for the second is the third
// refusal and must leave the player in the first room, which the echoed message proves.
TEST(PracticeRealm, WhatIsRefusedChangesNothing) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    // The premiums told at the entry would pass for an answer.
    ASSERT_TRUE(client.Until([&] { return client->Premium().ClanPremiumMinutes() > 0; }));
    std::vector<std::string> refused;
    client->Premium().OnPremiumSwitchResult.Subscribe(
        [&](bool done) { refused.push_back(done ? "" : "premium"); });
    client->Zones().OnWarpFailed.Subscribe([&](const std::string&) { refused.push_back("warp"); });
    client->ChatRooms().OnChatRoomJoined.Subscribe([&](std::uint8_t result, auto) {
        if (result != 0) refused.push_back("room");
    });
    realm.Change("Selvora", [](Realm::Hero& hero) { hero.gold = 10; });
    client->Premium().SwitchPremium(3);
    client->Zones().RequestWarp(1, 5);
    client->ChatRooms().JoinChatRoom(1, "");
    client->ChatRooms().JoinChatRoom(2, "yanlış");
    ASSERT_TRUE(client.Until([&] { return refused.size() == 3; }));
    EXPECT_THAT(refused, testing::ElementsAre("premium", "warp", "room"));
    std::string heard;
    client->ChatRooms().OnChatRoomMessage.Subscribe([&](auto&, const std::string& text) { heard = text; });
    client->ChatRooms().SayInChatRoom("Buradayım");
    EXPECT_TRUE(client.Until([&] { return heard == "Buradayım"; })) << "the room that it was in";
}

// Feeds packets to the world directly, without sockets. The wrong id has to come first, because
// the right one empties the slot that both cases look at.
TEST(PracticeRealm, APetTakesNothingButWhatAMoveNames) {
    constexpr std::uint8_t move = 1, toPet = 12, place = 3;
    Realm::GameWorld world;
    Realm::Hero& hero = world.Add(Realm::MakeHero("Idler", 1, 101, 1, Realm::TownSquare));
    ZoItemSlot& item = hero.items[Realm::BagStart + place];
    item = {.Id = 389010000, .Duration = 1, .Count = 4};
    for (const std::uint32_t named : {389020000, 389010000}) {
        auto payload = ZoByteBuffer::Of(move, toPet, named, place, std::uint8_t{0});
        // Worked out before the packet is heard, since a successful move changes the item that it
        // is compared with.
        const bool right = named == item.Id;
        world.Hear(hero, WizItemMove, payload);
        EXPECT_EQ(item.IsEmpty(), right);
    }
}

// Walks the world through an hour in steps of half a second, with the time passed in as a number,
// so nothing really waits. After every step three neighbours must be more than 1 away from the
// idle hero and more than 3 from each stall.
TEST(PracticeRealm, NeighboursKeepClearOfStallsAndOfWhoStandsThere) {
    Realm::GameWorld world;
    const Vec3 spot = world.Add(Realm::MakeHero("Idler", 1, 101, 1, Realm::TownSquare)).position;
    const Vec3 stalls[] = {
        {803.5f, 4.8f, 498}, {803.5f, 4.8f, 508}, {831.5f, 4.8f, 498}, {831.5f, 4.8f, 508}};
    const Realm::Hero& korhen = *world.FindHero("Korhen");
    float walked = 0;
    for (double now = 1; now < 3600; now += 0.5) {
        const Vec3 before = korhen.position;
        world.Step(now);
        walked += glm::distance(before, korhen.position);
        for (const char* name : {"Korhen", "Bestrin", "Avelune"}) {
            const Vec3 at = world.FindHero(name)->position;
            ASSERT_GT(glm::distance(at, spot), 1) << name;
            for (const Vec3& stall : stalls) ASSERT_GT(glm::distance(at, stall), 3) << name;
        }
    }
    // Figures that stand still would pass the checks above as well, so one of them must have
    // covered a real distance.
    EXPECT_GT(walked, 1000);
}

// Both invitations are sent before anything is pumped, so the second goes out while no party is
// known to the client. The result must be one party of three, counting the inviter as its leader,
// not two parties.
TEST(PracticeRealm, WhoeverInvitesTwiceBeforeTheFirstAnswerLeadsBoth) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora"));
    for (const char* neighbour : {"Korhen", "Bestrin"}) client->Party().SendPartyInvite(neighbour);
    EXPECT_TRUE(client.Until([&] { return client->Party().PartyMembers().size() == 3; }));
    EXPECT_TRUE(client->Party().LeadsParty());
}

TEST(PracticeRealm, AHunterIsSeenCallsItsGuardAndInvitesWhoSaysItsCode) {
    PracticeRealm realm;
    Client mage(realm), other(realm);
    ASSERT_TRUE(mage.Plays("deneme3", "sahil99", "Orvane") && other.Plays("deneme", "liman42", "Selvora"));
    // The hours are told some time after the entry; the start is requested once they are known.
    ASSERT_TRUE(mage.Until([&] { return mage->Genie().GenieHours() > 0; }));
    mage->Genie().SetGeniePartyPass(true, "42");
    mage->Genie().RequestGenieStart();
    ASSERT_TRUE(mage.Until([&] { return mage->Genie().GenieActive(); }));
    const std::uint16_t id = mage->Self().OwnUserId();
    EXPECT_TRUE(other.Until([&] {
        const auto* seen = other->Nearby().FindPlayer(id);
        return seen && seen->GenieActive;
    }));

    bool guarded = false, invited = false;
    // Subscribed before the skill is cast on the caster itself, and kept true once the guard has
    // been seen, whatever spawns afterwards.
    mage->Nearby().OnNpcSpawned.Subscribe([&](const NpcSpawnInfo& npc) { guarded |= npc.ProtoId == 8850; });
    mage->Magic().RequestSkill(110'826, std::int16_t(id), SkillStep::Effect, 0, 0, 0);
    EXPECT_TRUE(mage.Until([&] { return guarded; }));

    other->Party().OnPartyPacket.Subscribe([&](ByteSpan) { invited = true; });
    // The code is the pass set above with a plus sign before it. The hunter's client is not pumped
    // until the last line, so the invitation has to come about without its doing.
    other->Chat().SendChat(1, "+42");
    ASSERT_TRUE(other.Until([&] { return invited; }));
    // The party counts two members when the hunter's client, pumped again, has heard of the
    // acceptance.
    other->Party().ReplyPartyInvite(true);
    EXPECT_TRUE(mage.Until([&] { return mage->Party().PartyMembers().size() == 2; }));
}

}  // namespace ZoMobile
