/*
 * Checks the records of players, NPCs and the own character from two sides. The Places tests
 * number the bytes of a record and compare each field with the place it must come from, and the
 * Records tests write with the realm's functions and read back with the client's parsers. A round
 * trip alone would miss a mistake that both sides share, which is why the places are checked apart
 * from it. The other tests feed batches, short records, shifted inventories and cut off packets,
 * where a parser has to stop, skip or look further without losing what is already known.
 */
#include <gtest/gtest.h>

#include <map>
#include <numeric>

#include "realm/world/wire_records.h"
#include "session/items/inventory.h"
#include "session/items/item_records.h"
#include "session/self/self.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

using namespace PlayerPacketParser;

namespace {

PlayerSpawnInfo Player(std::uint16_t id, std::string name) {
    PlayerSpawnInfo player;
    player.UserId = id;
    player.Name = std::move(name);
    player.Nation = 2;
    player.Level = 60, player.Race = 11, player.ClassId = 205;
    player.Position = {4000.5f, -12.3f, 17.2f};
    player.EquippedItemIds = AppearanceItems{1, 2, 3, 4, 5, 6, 7, 8};
    player.TattooItemId = 9;
    player.HideTavisk = true;
    player.RebirthLevel = 3;
    player.CoverTitleId = 77;
    return player;
}

ClanLook Clan() {
    ClanLook clan;
    clan.ClanId = 15000;
    clan.ClanName = "Işık";
    clan.ClanGrade = 2, clan.ClanFame = 1, clan.ClanRanking = 4, clan.ClanFlag = 5;
    clan.ClanMarkVersion = 300;
    clan.CapeId = -1, clan.CapeRed = 10;
    return clan;
}

// Each player in a batch stands behind a zero byte and its id, since the record itself does not
// hold the id.
ZoByteBuffer Batch(std::uint16_t count, const std::vector<PlayerSpawnInfo>& players) {
    auto batch = ZoByteBuffer::Of(count);
    for (const auto& player : players) {
        batch.Write(u8(0));
        batch.Write(player.UserId);
        batch.Append(Realm::PlayerRecord(player).View());
    }
    return batch;
}

// The id tells the place: 120'000'042 can only come from place 42. That lets the tests below see
// which place a value was read from.
std::vector<ZoItemSlot> FullInventory() {
    std::vector<ZoItemSlot> items(ZoInventory::Total);
    for (std::size_t i = 0; i < items.size(); ++i)
        items[i] = {
            .Id = 120'000'000 + static_cast<u32>(i), .Duration = 100, .Count = static_cast<u16>(i + 1)};
    return items;
}

SelfPlayerInfo Own() {
    SelfPlayerInfo self;
    static_cast<ClanLook&>(self) = Clan();
    self.UserId = 321;
    self.Name = "Selvora";
    self.Nation = 1, self.Race = 1, self.ClassId = 101, self.Level = 70, self.RebirthLevel = 2;
    self.CoverTitleId = 5;
    self.MaxHP = 60000, self.HP = 59999, self.MaxMP = 300, self.MP = 200;
    self.Gold = 123456;
    self.SkillPoints = {7, 0, 0, 0, 0, 20, 0, 0, 9};
    self.Premiums = {{3, 240}, {12, 1}};
    self.PremiumInUse = 3;
    self.Items = FullInventory();
    return self;
}

bool Same(const ZoByteBuffer& a, const ZoByteBuffer& b) { return std::ranges::equal(a.View(), b.View()); }

// The realm could write what the client misreads, so where the server puts each field stands here once more.
// Every byte is its own place, but for the few that have to be plausible.
struct Places : testing::Test {
    // Fills each byte with its own index, so a 16-bit field read at 28 gives 0x1D1C. The map then
    // overwrites lengths, classes and flags that a parser would otherwise reject or follow to a
    // wrong place.
    void Number(std::size_t size, const std::map<std::size_t, int>& plausible) {
        bytes.resize(size);
        std::iota(bytes.begin(), bytes.end(), u8(0));
        for (auto [place, value] : plausible) bytes[place] = static_cast<u8>(value);
    }
    /// Fields that follow one another, in the widths of their types.
    template <class... Fields>
    void Expect(std::size_t place, Fields... fields) {
        auto next = [&](auto value) {
            EXPECT_EQ(ReadAt<decltype(value)>(bytes, place), value) << "at " << place;
            place += sizeof value;
        };
        (next(fields), ...);
    }
    void ExpectClan(std::size_t id, std::size_t flag, std::size_t grade, const ClanLook& clan) {
        Expect(id, clan.ClanId, clan.ClanFame);
        Expect(flag, clan.ClanFlag);
        Expect(grade, clan.ClanGrade, clan.ClanRanking, clan.ClanMarkVersion, clan.CapeId, clan.CapeRed,
               clan.CapeGreen, clan.CapeBlue, clan.CapeFlag);
    }
    Bytes bytes;
};

}  // namespace

TEST_F(Places, OfAPlayer) {
    // Name and clan name are given lengths of 1 and 2 at places 0 and 10. The places checked below
    // hold for just these lengths.
    Number(178, {{0, 1}, {1, 'M'}, {2, 2}, {10, 2}, {25, 12}, {26, 205}, {27, 0}, {45, 0}, {173, 1}});
    const auto player = TryParseUserInfo(bytes, 0, 7);
    ASSERT_TRUE(player && player->EquippedItemIds);
    ExpectClan(5, 23, 13, *player);
    Expect(24, player->Level, player->Race, player->ClassId);
    // The wire has x, z, y in tenths, lowest byte first: x lies at 28 and 29, so 0x1D1C = 7452
    // gives 745.2, and y comes last, from 32.
    EXPECT_EQ(player->Position, Vec3(0x1D1C, 0x2120, 0x1F1E) / 10.0f);
    Expect(39, player->RestState, player->Abnormal);
    Expect(47, player->Invisibility);
    Expect(51, FacingToWire(player->Yaw));
    Expect(57, player->TotalNpRank, player->MonthlyNpRank);
    std::size_t place = 59;
    // The wire has its own order for worn items: the first one is entry 1 of EquippedItemIds, the
    // next entry 3. They lie 7 bytes apart, of which the id takes 4.
    for (std::size_t worn : {1, 3, 0, 4, 5, 2, 6, 7})
        Expect(place, (*player->EquippedItemIds)[worn]), place += 7;
    for (u32 item :
         {player->WingItemId, player->TaviskHelmetItemId, player->LeftPathosItemId, player->RightPathosItemId,
          player->TaviskTopItemId, player->FairyItemId, player->TattooItemId})
        Expect(place, item), place += 7;
    EXPECT_TRUE(player->IsGm && !player->HideHelmet && player->HideTavisk && !player->GenieActive);
    Expect(175, player->RebirthLevel, player->CoverTitleId);
}

TEST_F(Places, OfAnNpc) {
    Number(43, {});
    ByteReader in(bytes);
    const auto npc = TryParseNpcInfo(in, 7);
    ASSERT_TRUE(npc);
    Expect(0, npc->ProtoId, npc->Kind, npc->PictureId, npc->SellingGroup, npc->NpcType);
    Expect(14, npc->ScalePercent);
    Expect(24, npc->Nation, npc->Level);
    // Here too z comes before y: 0x1D1C lies at 28, between x at 26 and y at 30.
    EXPECT_EQ(npc->Position, Vec3(0x1B1A, 0x1F1E, 0x1D1C) / 10.0f);
    Expect(32, npc->GateState);
    Expect(36, npc->ObjectType);
    Expect(41, npc->Direction);
}

TEST_F(Places, OfTheOwnCharacter) {
    // The two 255 are the high bytes of the greatest HP and MP. Plain numbering would give 0x4A49
    // for the greatest HP, below the 0x4C4B of the current HP.
    Number(144, {{2, 1},
                 {10, 2},
                 {12, 205},
                 {13, 0},
                 {56, 2},
                 {74, 255},
                 {78, 255},
                 {136, 0},
                 {137, 0},
                 {138, 0},
                 {139, 0}});
    // An item takes 19 bytes from 125 on. The first is numbered up to 143, and the resize fills
    // the others and the two bytes after them with zeros.
    bytes.resize(125 + 19 * ZoInventory::Total + 2);  // no more items, and no premium
    // The tail is counted from the end of the packet, so its fields are checked that way below. It
    // has 41 bytes, and the first of them holds 1.
    for (u8 byte = 1; byte <= 41; ++byte) bytes.push_back(byte);
    const auto self = TryParseMyInfo(bytes);
    ASSERT_TRUE(self && self->SkillPoints && !self->Items.empty());
    Expect(0, self->UserId);
    Expect(10, self->Nation, self->Race, self->ClassId);
    Expect(23, self->Level, self->BonusPoints, self->MaxExp, self->Exp, self->Loyalty, self->MonthlyLoyalty);
    ExpectClan(50, 55, 59, *self);
    // Points are cast to 16 bits because that is their width in the packet, whatever type the
    // record keeps them in.
    Expect(73, u16(self->MaxHP), u16(self->HP), u16(self->MaxMP), u16(self->MP), self->MaxWeight,
           self->ItemWeight, self->Strength, self->StrengthBonus, self->Stamina, self->StaminaBonus,
           self->Dexterity, self->DexterityBonus, self->Intelligence, self->IntelligenceBonus,
           self->MagicAttack, self->MagicAttackBonus, u16(self->Attack), u16(self->Defense), self->FireResist,
           self->IceResist, self->LightningResist, self->MagicResist, self->CurseResist, self->PoisonResist,
           self->Gold);
    Expect(114, self->TotalNpRank, self->MonthlyNpRank, self->SkillPoints->front());
    // The item's fields take 4 + 2 + 2 + 1 + 2 = 11 bytes, then four zeros follow at 136, and the
    // expiration at 140 ends the 19.
    const ZoItemSlot& item = self->Items.front();
    Expect(125, item.Id, item.Duration, item.Count, item.Flag, item.RentalMinutes);
    Expect(140, item.Expiration);
    Expect(bytes.size() - 41, self->PremiumInUse);
    Expect(bytes.size() - 27, self->RebirthLevel);
    Expect(bytes.size() - 13, self->CoverTitleId);
}

TEST(Records, APlayerReadsAsItWasWritten) {
    PlayerSpawnInfo player = Player(77, "Marisk");
    static_cast<ClanLook&>(player) = Clan();
    auto record = Realm::PlayerRecord(player);
    // The places that the server's own description names, behind names of 6 and 4 bytes.
    ByteSpan bytes = record.View();
    // A length byte, the name, 9 bytes up to and including the length of the clan name, that name,
    // and 11 bytes up to the level: 31 in all. With names of 1 and 2 bytes the same sum gives the
    // 24 of the test above.
    std::size_t level = 1 + 6 + 9 + 4 + 11;
    EXPECT_EQ(bytes.size(), level + 154);
    EXPECT_EQ(ReadAt<u16>(bytes, level + 4), 40005);
    EXPECT_EQ(ReadAt<i16>(bytes, level + 8), -123);
    EXPECT_EQ(ReadAt<u16>(bytes, level + 152), 77);

    auto read = TryParseUserInfo(bytes, 0, 77);
    ASSERT_TRUE(read);
    // The comparison is made on bytes written again, so a field that the reader drops or changes
    // shows up without being named here.
    EXPECT_TRUE(Same(Realm::PlayerRecord(*read), record));
    EXPECT_EQ(read->Position, player.Position);
    EXPECT_EQ(read->ClanName, "I??k");  // clans have plain names

    // A short record says nothing about equipment.
    auto brief = TryParseUserInfo(bytes.first(level + 35), 0, 77);
    ASSERT_TRUE(brief);
    EXPECT_FALSE(brief->EquippedItemIds);
    EXPECT_EQ(brief->CoverTitleId, 0);
    EXPECT_FALSE(TryParseUserInfo(bytes.first(level + 34), 0, 77));
}

TEST(Records, ABatchIsSearchedForPlausiblePlayers) {
    auto wrongClass = Player(3, "Wrong");
    wrongClass.ClassId = 500;
    // Of the two with id 1 the first is kept. The one with class 500 is passed over, and the
    // search must still find the player behind it.
    auto batch = Batch(4, {Player(1, "First"), Player(1, "Again"), wrongClass, Player(2, "Second")});
    std::vector<std::string> names;
    for (const auto& player : ParseNearby(batch.View())) names.push_back(player.Name);
    EXPECT_THAT(names, ElementsAre("First", "Second"));
}

TEST(Records, SpeedsOfBotsAreFloats) {
    // The id chooses the layout: 5000 is read as a bot with a speed of 4 bytes, 4999 below as a
    // player with one of 2. The 12.5 becomes 12, and 10, 20, -30 in tenths are x, z and y.
    auto bot = TryParseMove(ZoByteBuffer::Of(u16(5000), u16(10), u16(20), i16(-30), 12.5f, u8(3)).View());
    ASSERT_TRUE(bot);
    EXPECT_EQ(bot->Speed, 12);
    EXPECT_EQ(bot->Flag, 3);
    EXPECT_EQ(bot->Position, Vec3(1, -3, 2));
    // An infinite speed has no whole number to become, so the whole move is refused.
    EXPECT_FALSE(TryParseMove(ZoByteBuffer::Of(u16(5000), u16(1), u16(2), i16(3), INFINITY, u8(3)).View()));
    auto player =
        TryParseMove(ZoByteBuffer::Of(u16(4999), u16(1), u16(2), i16(3), i16(45), u8(1), u16(0)).View());
    ASSERT_TRUE(player);
    EXPECT_EQ(player->Speed, 45);
}

TEST(Records, NpcsFollowOneAnotherInABatch) {
    // Leaves out the picture and gives a scale of 0. They come back as the NPC's own 900 and as
    // 100 percent.
    NpcSpawnInfo guard{.ProtoId = 900, .ScalePercent = 0, .Position = Vec3(3500, 1, 2), .Direction = -5};
    NpcSpawnInfo statue{.ProtoId = 7, .PictureId = 8, .ScalePercent = 150, .Name = "Selvora", .NpcType = 15};
    auto batch = Realm::NpcRecord(guard);
    EXPECT_EQ(batch.Size(), 43);
    batch.Append(Realm::NpcRecord(statue).View());
    ByteReader in(batch.View());
    // Both calls move the same reader on, and declarations in one line are run from left to right.
    // The second succeeds only if the first stops exactly at the end of the guard's 43 bytes.
    auto first = TryParseNpcInfo(in, 1), second = TryParseNpcInfo(in, 2);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->PictureId, 900);
    EXPECT_EQ(first->ScalePercent, 100);
    EXPECT_EQ(first->Position, guard.Position);
    EXPECT_EQ(first->Direction, -5);
    EXPECT_EQ(second->Name, "Selvora");
    EXPECT_EQ(second->PictureId, 8);
    EXPECT_TRUE(in.AtEnd());
}

TEST(Records, TheOwnCharacterReadsAsItWasWritten) {
    SelfPlayerInfo self = Own();
    auto record = Realm::MyInfo(self);
    // The 7 bytes of the name, 56 fixed ones, the 4 of the clan name, and 10 from the clan's grade
    // on.
    std::size_t afterClan = 7 + 56 + 4 + 10;
    EXPECT_EQ(ReadAt<u32>(record.View(), afterClan + 40), 123456u);
    EXPECT_EQ(ReadAt<u32>(record.View(), afterClan + 56), 120'000'000u);
    auto read = TryParseMyInfo(record.View());
    ASSERT_TRUE(read);
    EXPECT_TRUE(Same(Realm::MyInfo(*read), record));
    EXPECT_EQ(read->InventoryNote, "standard");
    // Place 42 of the full inventory, as its id tells.
    EXPECT_EQ(read->WingItemId, 120'000'042u);
    EXPECT_EQ(read->LeftPathosItemId, 0u);

    // Grade, ranking, flag and mark version are still set in self. Without a clan they must come
    // back as 0, and the cape as -1.
    self.ClanId = 0, self.ClanName.clear();
    read = TryParseMyInfo(Realm::MyInfo(self).View());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ClanGrade + read->ClanRanking + read->ClanFlag + read->ClanMarkVersion, 0);
    EXPECT_EQ(read->CapeId, -1);

    auto brief = Realm::MyInfoHead(Own());
    // 77 + 12 = 89 bytes end right behind the current MP. That is enough for a character, but
    // ranks and items keep their defaults, and the note gives the length.
    read = TryParseMyInfo(brief.View().first(afterClan + 12));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->HP, 59999);
    EXPECT_TRUE(read->Items.empty());
    EXPECT_EQ(read->TotalNpRank, 255);
    EXPECT_EQ(read->InventoryNote, "MYINFO 89 bayt: MP sonrasi blok kisa");
}

TEST(Records, ADisplacedInventoryMustMatchTheKnownEquipment) {
    SelfPlayerInfo self = Own();
    auto record = Realm::MyInfoHead(self);
    // Three bytes too many push the inventory away from its usual place, so the reader has to look
    // for it.
    Realm::WriteZeros(record, 3);
    for (const auto& item : self.Items) Realm::WriteItem(record, item);
    Realm::WriteMyInfoTail(record, self);

    AppearanceItems known{};
    // Entry 6 of the known equipment is compared with place 6 of the inventory, where the id is
    // 120'000'006. Only this match makes the displaced list believable.
    known[6] = 120'000'006;
    auto read = TryParseMyInfo(record.View(), known);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->InventoryNote, "fallback delta=3 record=19");
    EXPECT_EQ(read->Items, self.Items);

    // With a wrong id the items are left out rather than guessed, yet the rest of the character is
    // still read.
    known[6] = 1;
    read = TryParseMyInfo(record.View(), known);
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->Items.empty());
    EXPECT_TRUE(read->InventoryNote.starts_with("MYINFO "));
}

TEST(Records, OnlyTheItemsThatFollowTellHowLongAnItemIs) {
    std::array<ZoItemSlot, 3> items{
        {{.Id = 110'000'001, .Expiration = 5}, {.Id = 110'000'002}, {.Id = 110'000'003}}};
    // The items before the last carry extra data, with either 7 or 6 bytes of gap. Both forms have
    // to be read correctly, and the returned end must be the end of the block.
    for (std::size_t gap : {7, 6}) {
        ZoByteBuffer block;
        Realm::WriteItem(block, items[0], 99, "abc", gap);
        Realm::WriteItem(block, items[1], 98, "", gap);
        Realm::WriteItem(block, items[2]);
        std::array<ZoItemSlot, 3> read;
        EXPECT_EQ(TryParseItems(block.View(), 0, read), block.View().size());
        EXPECT_EQ(read, items);
    }
}

TEST(Records, AHostileInventoryIsReadInNoTime) {
    // Every record can be read in two ways, both of which lead on to the next one; the last is missing.
    Bytes record(28, 7);
    record[14] = 1, record[15] = record[16] = 0;
    Bytes block;
    // One record less than the inventory needs, so each path through the block fails at its end.
    // Trying them all would double the work with each record: ten already allow 2^10 = 1024.
    for (int i = 0; i < ZoInventory::Total - 1; ++i) block.insert(block.end(), record.begin(), record.end());
    std::array<ZoItemSlot, ZoInventory::Total> slots;
    EXPECT_FALSE(TryParseItems(block, 0, slots));
    // The same block is good when 70 slots are asked for, so it is the missing end that spoils it
    // above.
    EXPECT_TRUE(TryParseItems(block, 0, std::span(slots).first(70)));
}

TEST(Records, CutOffPacketsHarmNothing) {
    SessionRig rig;
    // Must come first, as the last line checks that this character outlived the packets.
    rig.Receive(WizMyinfo, Realm::MyInfo(Own()).View());
    auto player = Realm::PlayerRecord(Player(9, "Marisk"));
    auto npc = Realm::NpcRecord({.ProtoId = 5, .Name = "Statue", .NpcType = 15});
    // In parentheses this means 70 bytes of value 2. The leading 1 is meant for the handlers that
    // begin with a success flag or a kind.
    Bytes any(70, 2);
    any[0] = 1;
    std::vector<WirePacket> packets = {
        Packet(WizUserInout, u8(1), u8(0), u16(9), player.View()),
        Packet(WizReqUserin, Batch(2, {Player(4, "One"), Player(5, "Two")}).View()),
        Packet(WizNpcInout, u8(1), u16(3), npc.View()),
        Packet(WizReqNpcin, u16(1), u16(3), npc.View()),
        Packet(WizZoneChange, u8(3), u16(21), u16(1), u16(1), i16(1)),
        Packet(WizWarpList, u8(1), u16(65535), u16(1), LatinText{"Gate"}),
        Packet(WizItemCountChange, u16(65535), ByteSpan(any)),
    };
    for (std::uint8_t opcode :
         {WizMove,        WizRotate,   WizRegionchange, WizNpcRegion,     WizUserlookChange,
          WizNpcMove,     WizAttack,   WizStateChange,  WizStealthDetect, WizEffect,
          WizDead,        WizHpChange, WizMspChange,    WizExpChange,     WizLevelChange,
          WizZoneability, WizItemMove, WizItemRemove,   WizGoldChange,    WizWeightChange})
        packets.push_back(Packet(opcode, ByteSpan(any)));
    Log::SetLowestLevel(LogLevel::Error);
    // Each packet arrives at every length from empty to whole, so a cut falls within each field
    // once. Counts of 65535 promise far more than the packet holds.
    for (const WirePacket& packet : packets)
        for (std::size_t size = 0; size <= packet.payload.size(); ++size)
            rig.Receive(packet.opcode, ByteSpan(packet.payload).first(size));
    // The level belongs to the whole program, so it is put back for the tests that follow.
    Log::SetLowestLevel(LogLevel::Info);
    EXPECT_EQ(rig->Self().SelfInfo().Name, "Selvora");
}

}  // namespace ZoMobile
