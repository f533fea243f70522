/*
 * Checks how the session follows the world around the own character: who is in view, vitals,
 * zones, warps, states, effects and movement. The fixture feeds server packets into a rig and
 * turns the session's events into short text lines, so a test can compare the lines heard, the
 * packets sent and the records left behind. Reading the heard lines empties them, and the checks
 * count on the sent packets being drained in the same way, so leftovers of the setup have to be
 * discarded before the step under test. Timed rules run on the rig's own clock.
 */
#include <gtest/gtest.h>

#include "realm/world/wire_records.h"
#include "session/entry/entry.h"
#include "session/items/items.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/movement.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

// Typed as 16 bits because the tests hand it straight to Receive and Packet, where the type of an
// argument decides how many bytes it takes.
constexpr std::uint16_t Self = 321;

/// A session whose own character is known, and a list of what it announced.
struct WorldTest : testing::Test {
    // The own character's record goes in before anything is subscribed, so its arrival leaves no
    // line and a test starts with an empty list.
    WorldTest() {
        rig.Receive(WizMyinfo, Realm::MyInfo(Own()).View());
        auto& nearby = rig->Nearby();
        nearby.OnPlayerSpawned.Subscribe(
            [this](const PlayerSpawnInfo& player) { Hear("player", player.UserId); });
        nearby.OnPlayerRemoved.Subscribe([this](std::uint16_t id) { Hear("gone", id); });
        nearby.OnPlayerMoved.Subscribe([this](const PlayerMoveInfo& move) { Hear("moved", move.UserId); });
        nearby.OnPlayerDied.Subscribe([this](std::uint16_t id) { Hear("died", id); });
        nearby.OnNpcSpawned.Subscribe([this](const NpcSpawnInfo& npc) { Hear("npc", npc.NpcId); });
        nearby.OnNpcRemoved.Subscribe([this](std::uint16_t id) { Hear("npc gone", id); });
        nearby.OnNpcMoved.Subscribe(
            [this](std::uint16_t id, Vec3, float speed) { Hear("npc moved", id, speed); });
        auto& self = rig->Self();
        self.OnSelfVitalsChanged.Subscribe(
            [this](int hp, int maxHp, int mp, int maxMp) { Hear("vitals", hp, maxHp, mp, maxMp); });
        self.OnSelfHpDelta.Subscribe([this](int change, std::uint16_t by) { Hear("hp", change, by); });
        self.OnSelfMpDelta.Subscribe([this](int change) { Hear("mp", change); });
        self.OnSelfExpChanged.Subscribe(
            [this](std::int64_t exp, std::int64_t max, std::uint8_t level) { Hear("exp", exp, max, level); });
        self.OnSelfStatsChanged.Subscribe([this](const SelfPlayerInfo&) { Hear("stats"); });
        self.OnSelfInfoReceived.Subscribe([this](const SelfPlayerInfo&) { Hear("self"); });
        self.OnSelfStatusChanged.Subscribe([this](std::uint8_t mask) { Hear("status", mask); });
        auto& zones = rig->Zones();
        zones.OnZoneTeleport.Subscribe([this](std::uint16_t zone) { Hear("zone", zone); });
        zones.OnSelfRegene.Subscribe([this](Vec3 at) { Hear("placed", at.x, at.y, at.z); });
        zones.OnWarpFailed.Subscribe([this](const std::string& message) { Hear(message); });
        auto& states = rig->States();
        states.OnPlayerFight.Subscribe([this] { Hear("fight"); });
        states.OnPlayerRestChanged.Subscribe(
            [this](std::uint16_t id, std::uint8_t rest) { Hear("rest", id, rest); });
        states.OnPlayerVisualStateChanged.Subscribe(
            [this](std::uint16_t id, std::uint8_t kind, std::uint32_t value) {
                Hear("look", id, kind, value);
            });
        rig->Items().OnItemStackConsumed.Subscribe(
            [this](std::uint32_t, std::uint32_t used) { Hear("used", used); });
        rig->Items().OnItemRemoveResult.Subscribe([this](bool ok) { Hear("destroyed", ok); });
    }

    // The starting point for the expected vitals lines: with HP 900 of 1000, a packet that says
    // 870 has to be told as a change of -30.
    static SelfPlayerInfo Own() {
        SelfPlayerInfo self;
        self.UserId = Self;
        self.Name = "Selvora";
        self.Nation = 1, self.ClassId = 107, self.Level = 70;
        self.MaxHP = 1000, self.HP = 900, self.MaxMP = 500, self.MP = 400;
        // SkillPoints is optional and holds nothing until this call. The level-up case further
        // down reads its first entry.
        self.SkillPoints.emplace();
        return self;
    }
    static PlayerSpawnInfo Player(std::uint16_t id) {
        PlayerSpawnInfo player;
        player.UserId = id;
        player.Name = "Marisk";
        player.Nation = 1, player.Level = 1, player.Race = 1, player.ClassId = 101;
        return player;
    }
    // Goes through the packet the server would send, so the id decides the outcome: Self updates
    // the own character, another id adds a record that FindPlayer returns.
    void Enter(const PlayerSpawnInfo& player) {
        rig.Receive(WizUserInout, u8(1), u8(0), player.UserId, Realm::PlayerRecord(player).View());
    }
    void EnterNpc(std::uint16_t id) {
        rig.Receive(WizNpcInout, u8(1), id, Realm::NpcRecord({.ProtoId = 5}).View());
    }

    // Joins the arguments with single spaces through a fold over the comma operator, which keeps
    // their order: "hp", -30 and 65535 become "hp -30 65535". fmt prints 8-bit integers as numbers
    // rather than characters, and the expected lines depend on that.
    template <class First, class... More>
    void Hear(const First& first, const More&... more) {
        std::string line = fmt::format("{}", first);
        ((line += fmt::format(" {}", more)), ...);
        heard.push_back(line);
    }
    // Hands the lines over and leaves an empty list behind. A bare call therefore serves to throw
    // away what the setup announced.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }

    SessionRig rig;
    std::vector<std::string> heard;
};

}  // namespace

// Player 7 has no record here. His moves are announced all the same, but the question for his
// record is held back for three seconds: the first move asks, the one after 2.9 s does not, the
// one at 3.0 s does.
TEST_F(WorldTest, UnknownMoversAreAskedForEveryThreeSeconds) {
    auto move = [this] { rig.Receive(WizMove, u16(7), u16(10), u16(20), u16(0), u16(45), u8(1)); };
    move();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizReqUserin, u16(1), u16(7))));
    rig.clock.Pass(2.9);
    move();
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig.clock.Pass(0.1);
    move();
    EXPECT_EQ(rig.Sent().size(), 1u);
    EXPECT_THAT(Heard(), ElementsAre("moved 7", "moved 7", "moved 7"));

    // NPCs differ from players: a move that comes before the record raises the question but no
    // event, which is why the lines below begin with the spawn.
    rig.Receive(WizNpcMove, u8(1), u16(9), u16(1), u16(1), u16(1), u16(25));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizReqNpcin, u16(1), u16(9))));
    EnterNpc(9);
    // Positions travel as unsigned tenths, so 40000 means 4000; read as signed 16 bits it would
    // turn negative. Speed is in tenths as well, 25 being 2.5.
    rig.Receive(WizNpcMove, u8(1), u16(9), u16(40000), u16(1), u16(1), u16(25));
    EXPECT_THAT(Heard(), ElementsAre("npc 9", "npc moved 9 2.5"));
    EXPECT_EQ(rig->Nearby().FindNpc(9)->Position.x, 4000);
}

// The packet names those who stay. With 1, 2 and 3 in view and a list of 2 and Self, 1 and 3 have
// to go. The own id is listed without being among the nearby players, and still must not be asked
// for.
TEST_F(WorldTest, ARegionNamesWhoStaysAndWhoIsStillUnknown) {
    for (std::uint16_t id : {1, 2, 3}) Enter(Player(id));
    Heard();
    std::size_t leftAtFirstNotice = 0;
    // Notes how many players are left when the first removal is told. The expected 1 means both
    // leavers are erased before the first event, so a listener sees the finished state. Zero
    // stands for "not noted yet", and later removals leave the figure alone.
    rig->Nearby().OnPlayerRemoved.Subscribe([&](std::uint16_t) {
        if (!leftAtFirstNotice) leftAtFirstNotice = rig->Nearby().NearbyPlayers().size();
    });
    rig.Receive(WizRegionchange, u8(1), u16(2), u16(2), Self);
    EXPECT_THAT(Heard(), ElementsAre("gone 1", "gone 3"));
    EXPECT_EQ(leftAtFirstNotice, 1u);
    EXPECT_THAT(rig.Sent(), IsEmpty());

    auto region = ZoByteBuffer::Of(u8(1), u16(1200));
    // These 1200 ids, 1000 to 2199, are unknown, and the questions for them are split into packets
    // of at most 500.
    for (std::uint16_t id = 1000; id < 2200; ++id) region.Write(id);
    rig.Receive(WizRegionchange, region.View());
    std::vector<std::size_t> sizes;
    // A question is a 16-bit count followed by 16-bit ids, so half the payload size less one is
    // the number of ids: 1002 / 2 - 1 = 500.
    for (const auto& packet : rig.Sent()) sizes.push_back(packet.payload.size() / 2 - 1);
    EXPECT_THAT(sizes, ElementsAre(500, 500, 200));
}

TEST_F(WorldTest, TheOwnCharacterIsNobodyInView) {
    auto own = Player(Self);
    own.Position = {10, 2, 4000};
    own.RebirthLevel = 3;
    // Makes the session take its place from the next own record. The first Enter uses this up, so
    // the second one, with the same data, announces nothing.
    rig->Nearby().AwaitOwnPosition(true);
    Enter(own);
    Enter(own);
    EXPECT_THAT(Heard(), ElementsAre("placed 10 2 4000", "self"));
    EXPECT_EQ(rig->Self().SelfInfo().RebirthLevel, 3);
    Enter(Player(5000));
    // Id 5000 counts as a bot and not as a real player, though its name is found like that of a
    // player. For Self the name comes from the own character, Selvora, and not from the record
    // just sent, which says Marisk.
    EXPECT_EQ(rig->Nearby().NearbyBotCount(), 1);
    EXPECT_EQ(rig->Nearby().NearbyRealPlayerCount(), 0);
    EXPECT_EQ(rig->Nearby().EntityName(Self), "Selvora");
    EXPECT_EQ(rig->Nearby().EntityName(5000), "Marisk");
}

/// Its end was told while nobody listened.
TEST_F(WorldTest, ATransformationMayEndWhileTheConnectionIsLost) {
    constexpr std::uint32_t Bear = 472'203;
    // State kind 3 carries a transformation, with the skill id as its value.
    rig.Receive(WizStateChange, Self, u8(3), Bear);
    auto own = Player(Self);
    own.Abnormal = Bear;
    rig->Nearby().AwaitOwnPosition(true);
    Enter(own);
    EXPECT_EQ(rig->States().OwnTransformSkillId(), Bear);
    // Abnormal 1 is the untransformed look, so a fresh own record is enough to end a
    // transformation whose end was not received. The wait for the own position is armed again
    // because the earlier record used it up.
    own.Abnormal = 1;
    rig->Nearby().AwaitOwnPosition(true);
    Enter(own);
    EXPECT_EQ(rig->States().OwnTransformSkillId(), 0u);

    rig.Receive(WizStateChange, Self, u8(3), Bear);
    rig->Entry().SelectCharacter("Tavenn");
    EXPECT_EQ(rig->States().OwnTransformSkillId(), 0u) << "another one is no bear";
}

// Slot 2 does not show, and item 0 in the visible slot 8 changes nothing while that slot is empty.
// A change that does show is told by announcing the player's spawn once more, with the updated
// record.
TEST_F(WorldTest, OnlyVisibleEquipmentChangesALook) {
    Enter(Player(7));
    Heard();
    auto look = [this](std::uint8_t slot, std::uint32_t item) {
        rig.Receive(WizUserlookChange, u16(7), slot, item);
    };
    look(2, 110'000'001);
    look(8, 0);
    EXPECT_THAT(Heard(), IsEmpty());
    look(8, 110'000'001);
    EXPECT_THAT(Heard(), ElementsAre("player 7"));
    // Slot 8 of the packet is index 7 of the record's equipment.
    EXPECT_EQ(rig->Nearby().FindPlayer(7)->EquippedItemIds->at(7), 110'000'001u);
}

// Rest state 2 is sitting and 1 is standing. A move packet with speed 0 leaves a sitting player
// seated, one with speed 45 gets him up. The record itself must change, since a new look announces
// that record again.
TEST_F(WorldTest, WhoWalksOffDoesNotSitWhenItsClothesChange) {
    Enter(Player(7));
    rig.Receive(WizStateChange, u16(7), u8(1), u32(2));
    rig.Receive(WizMove, u16(7), u16(1080), u16(1000), u16(100), i16(0), u8(0));
    EXPECT_EQ(rig->Nearby().FindPlayer(7)->RestState, 2);
    rig.Receive(WizMove, u16(7), u16(1080), u16(1000), u16(100), i16(45), u8(1));
    EXPECT_EQ(rig->Nearby().FindPlayer(7)->RestState, 1);
}

TEST_F(WorldTest, AZoneChangeForgetsTheOldZone) {
    Enter(Player(7));
    EnterNpc(9);
    Heard();
    // Zone 21 is the current one, so those in view stay. The wire order is x, z and then a signed
    // height, in tenths: 40000, 20 and -5 become (4000, -0.5, 2).
    rig.Receive(WizZoneChange, u8(3), u16(21), u16(40000), u16(20), i16(-5));
    EXPECT_THAT(Heard(), ElementsAre("zone 21"));  // the same one
    EXPECT_EQ(rig->Zones().ServerSpawnPosition(), Vec3(4000, -0.5, 2));
    // A different zone removes players and NPCs first and is announced last, so whoever listens
    // for the zone finds the old surroundings gone. Nothing is sent until SendZoneChangeAck is
    // called.
    rig.Receive(WizZoneChange, u8(3), u16(30), u16(10), u16(20), i16(5));
    EXPECT_THAT(Heard(), ElementsAre("gone 7", "npc gone 9", "zone 30"));
    EXPECT_THAT(rig.Sent(), IsEmpty());

    rig->Zones().SendZoneChangeAck(1);
    // Before the server asks about that move, it announces the next one, which waits for its world.
    rig.Receive(WizZoneChange, u8(3), u16(21), u16(10), u16(20), i16(5));
    // The server's step 2 belongs to the move to zone 30 and is answered at once. The move to 21,
    // announced in between, keeps its own acknowledgement open, as AwaitsAck shows.
    rig.Receive(WizZoneChange, u8(2));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizZoneChange, u8(1)), Packet(WizZoneChange, u8(2))));
    EXPECT_TRUE(rig->Zones().AwaitsAck());
}

TEST_F(WorldTest, WarpsAreRefusedWithAReason) {
    struct Case {
        std::vector<std::uint8_t> reply;
        bool zoneChangedFirst;
        std::vector<std::string> message;
    };
    const std::string hint = "Isinlanma reddedildi.\nKapiya yakin dur, Gildra ve irk kontrolu yap.";
    // A leading 2 marks the answer to a warp, followed by a code and perhaps a level. {2, 2, 35}
    // names level 35, {2, 2} can only say the level is too low, 44 has no text of its own and is
    // quoted, and code 1 is success and stays silent. A bare {2} gives the general hint, unless a
    // zone change has already settled the request.
    for (const Case& c : {Case{{2, 1}, false, {}},
                          {{2, 2, 35}, false, {"En az 35. seviye olmalisin."}},
                          {{2, 2}, false, {"Seviyen yetersiz."}},
                          {{2}, false, {hint}},
                          {{2}, true, {}},
                          {{2, 44}, false, {"Isinlanma basarisiz (kod 44)."}},
                          {{5}, false, {}}}) {
        rig->Zones().RequestWarp(3, 4);
        EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizWarpList, u16(3), u16(4))));
        if (c.zoneChangedFirst) rig.Receive(WizZoneChange, u8(3), u16(21), u16(0), u16(0), i16(0));
        // Drops the zone line of the case that changes zone first, leaving the answer's message
        // alone to compare.
        Heard();
        rig.Receive(WizWarpList, ByteSpan(c.reply));
        EXPECT_EQ(Heard(), c.message);
        // A second bare refusal would bring the hint if the request were still open. {5} is not an
        // answer to a warp, so that case skips the check.
        rig.Receive(WizWarpList, u8(2));
        if (c.reply[0] == 2) EXPECT_THAT(Heard(), IsEmpty());  // nothing waits for an answer any more
    }
}

TEST_F(WorldTest, AWarpListIsTakenWholeOrNotAtAll) {
    std::vector<WarpDestination> places;
    rig->Zones().OnWarpListReceived.Subscribe(
        [&](const std::vector<WarpDestination>& list) { places = list; });
    // LatinText writes þ, ý and ð as the bytes that the Turkish code page uses for ş, ı and ğ, and
    // the session reads warp texts in that code page.
    auto place = ZoByteBuffer::Of(u16(4), LatinText{"Iþýk"}, LatinText{"Doðu"}, u16(21), u16(300), u32(5000));
    // The count promises two places and one follows, so no list is announced, not even with the
    // place that was readable.
    rig.Receive(WizWarpList, u8(1), u16(2), place.View());
    EXPECT_TRUE(places.empty());
    rig.Receive(WizWarpList, u8(1), u16(1), place.View());
    ASSERT_EQ(places.size(), 1u);
    EXPECT_EQ(places[0].Name, "Işık");
    EXPECT_EQ(places[0].Description, "Doğu");
    EXPECT_EQ(places[0].Cost, 5000u);
}

TEST_F(WorldTest, OwnUpdatesAreToldInOrder) {
    struct Case {
        WirePacket packet;
        std::vector<std::string> heard;
    };
    // The cases run on one session and build on each other, so their order matters. An HP packet
    // without a source reports 65535, and unchanged HP gives no "hp" line. HP tells the vitals
    // before the difference, MP the other way round. Status number 3 becomes the mask 1 << 3 = 8,
    // while number 8 would not fit into 8 bits and is ignored. The own death sets HP to 0 before
    // it is told.
    for (const Case& c : {
             Case{Packet(WizHpChange, u16(1000), u16(870)), {"vitals 870 1000 400 500", "hp -30 65535"}},
             {Packet(WizHpChange, u16(1000), u16(880), u16(7)), {"vitals 880 1000 400 500", "hp 10 7"}},
             {Packet(WizHpChange, u16(1000), u16(880)), {"vitals 880 1000 400 500"}},
             {Packet(WizMspChange, u16(500), u16(390)), {"mp -10", "vitals 880 1000 390 500"}},
             {Packet(WizExpChange, u8(2), i64(5)), {}},
             {Packet(WizExpChange, u8(1), i64(5)), {"exp 5 0 70"}},
             {Packet(WizLevelChange, u16(7), u8(71), i16(3), u8(2), i64(9), i64(8), u16(4), u16(3), u16(2),
                     u16(1)),
              {}},
             {Packet(WizLevelChange, Self, u8(71), i16(3), u8(2), i64(9), i64(8), u16(40000), u16(3), u16(2),
                     u16(1)),
              {"exp 8 9 71", "vitals 3 40000 1 2", "stats"}},
             {Packet(WizZoneability, u8(2), u8(8), u8(1)), {}},
             {Packet(WizZoneability, u8(2), u8(3), u8(1)), {"status 8"}},
             {Packet(WizDead, u16(7)), {"died 7"}},
             {Packet(WizDead, Self), {"vitals 0 40000 1 2", "died 321"}},
         }) {
        rig.Receive(c.packet);
        EXPECT_EQ(Heard(), c.heard) << testing::PrintToString(c.packet);
    }
    // This is the u8(2) that follows the i16(3) in the own level packet.
    EXPECT_EQ(rig->Self().SelfInfo().SkillPoints->front(), 2);
}

TEST_F(WorldTest, StatesReachTheRecordsOfPlayersInView) {
    Enter(Player(7));
    Heard();
    auto state = [this](std::uint16_t id, std::uint8_t kind, std::uint32_t value) {
        rig.Receive(WizStateChange, id, kind, value);
    };
    // Rest value 3 is ignored, so the single rest line below comes from the 2.
    state(7, 1, 3);
    state(7, 1, 2);
    state(7, 7, 1);
    state(Self, 3, 500001);
    // Told as a look, but 5 is not taken for a transformation: the skill id stays 500001 until
    // value 1 clears it.
    state(Self, 3, 5);
    EXPECT_THAT(Heard(), ElementsAre("rest 7 2", "look 7 7 1", "look 321 3 500001", "look 321 3 5"));
    EXPECT_EQ(rig->Nearby().FindPlayer(7)->RestState, 2);
    EXPECT_EQ(rig->States().OwnTransformSkillId(), 500001u);
    state(Self, 3, 1);
    EXPECT_EQ(rig->States().OwnTransformSkillId(), 0u);
    Heard();

    // With the own id in first place and 6000 in second no fight is told; the own id in second
    // place, behind player 7, does tell one.
    rig.Receive(WizAttack, u8(1), u8(0), Self, u16(6000));
    EXPECT_THAT(Heard(), IsEmpty());
    rig.Receive(WizAttack, u8(1), u8(0), u16(7), Self);
    EXPECT_THAT(Heard(), ElementsAre("fight"));
}

TEST_F(WorldTest, TheNewestWorldEffectsAreKeptForHalfAMinute) {
    // Of 70 effects 64 are kept. The six oldest drop out, so skill 7 is now in front.
    for (std::uint32_t i = 1; i <= 70; ++i) rig.Receive(WizEffect, u16(7), i);
    EXPECT_EQ(rig->States().RecentWorldEffects().size(), 64u);
    EXPECT_EQ(rig->States().RecentWorldEffects().front().SkillId, 7u);
    rig.clock.Pass(31);
    // The 31 seconds have outdated the earlier effects, and only the new one is left. Serial
    // numbers go on counting regardless, hence 71.
    rig.Receive(WizEffect, u16(7), u32(1));
    ASSERT_EQ(rig->States().RecentWorldEffects().size(), 1u);
    EXPECT_EQ(rig->States().RecentWorldEffects().front().Serial, 71u);
}

TEST_F(WorldTest, MovementIsReportedAsTheServerAcceptsIt) {
    auto& movement = rig->Movement();
    // Positions go out in tenths, x and z before the height. The height is a plain 0 because -5
    // has no unsigned form and is raised to 0.
    auto report = [](u16 x, i16 speed, u8 state, u16 previousX) {
        return Packet(WizMove, x, u16(20), u16(0), speed, state, previousX, u16(20), u16(0));
    };
    // 13.25 goes out as 132. One unit in 0.1 s would be speed 100 but is held at 90; the next
    // step, 0.25 in 0.1 s, is 25. State 1 starts a walk and 3 continues it. The last call covers
    // no distance in no time, so speed and state are 0, and x 7000 is held at 65535 instead of
    // wrapping around.
    movement.SendMovement({13.25, -5, 2}, {12.25, -5, 2}, 0.1f);
    movement.SendMovement({13.5, -5, 2}, {13.25, -5, 2}, 0.1f);
    movement.SendMovement({7000, -5, 2}, {7000, -5, 2}, 0);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(report(132, 90, 1, 122), report(135, 25, 3, 132), report(65535, 0, 0, 65535)));
    // Degrees are sent as radians times 100: 180 is 3.1416, so 314.
    movement.SendRotation(180);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizRotate, i16(314))));
    rig->SetStage(SessionStage::Reconnecting);
    movement.SendMovement({1, 0, 0}, {0, 0, 0}, 1);
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(WorldTest, RequestsKnowWhatASuspendedConnectionTakes) {
    // Emotes and resting share an opcode and differ in the kind byte, 4 and 1. Sitting is sent as
    // value 2, the same value that incoming state packets use.
    EXPECT_TRUE(rig->States().SendEmote(5));
    rig->States().SendRestState(true);
    EXPECT_TRUE(rig->States().RequestNpcEvent(9));
    EXPECT_TRUE(rig->States().RequestObjectEvent(3, 4));
    EXPECT_THAT(
        rig.Sent(),
        ElementsAre(Packet(WizStateChange, u8(4), u32(5)), Packet(WizStateChange, u8(1), u32(2)),
                    Packet(WizNpcEvent, u8(0), u16(9), i32(0)), Packet(WizObjectEvent, u16(3), u16(4))));
    EXPECT_EQ(rig->States().LastClickedNpcId(), 9);
}

}  // namespace ZoMobile
