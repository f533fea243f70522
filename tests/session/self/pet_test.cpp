/*
 * Follows a pet from its egg to its dismissal: the server's packets fill one pet state, and
 * requests are checked against that state and the bag before anything is sent. Most tests begin
 * with Summon, since a pet that is not there obeys nothing. Moving items is the delicate part: the
 * answer comes under the same opcode as for the inventory's own moves and does not say which move
 * it means, so the session has to remember what it asked for and forget it in time.
 */
#include "session/self/pet.h"
#include "session/nearby/states.h"

#include "tests/session/self/character_test.h"
#include "tests/session/self/pet_record.h"

namespace ZoMobile {

namespace {

constexpr u32 Food = 389570000, BestFood = 389590000, Egg = 610001000, Potion = 389010000;

struct PetTest : CharacterTest {
    void Summon() { rig.Receive(WizPet, PetRecord("Minik").View()); }

    // The order matters: the two members below are initialised from this one. The state is held by
    // reference, so a check after a packet sees the new values.
    PetFamily& pets = rig->Pet();
    const ZoPetState& pet = pets.Pet();
    Heard<const std::string&> said{pets.OnPetMessage};
};

}  // namespace

TEST_F(PetTest, ReadsBothLengthsOfTheName) {
    Summon();
    EXPECT_EQ(pet.Name, "Minik");
    EXPECT_EQ(pet.ExpPercent, 75);
    EXPECT_EQ(pet.SatisfactionPercent(), 50);
    EXPECT_EQ(pet.Items[2].Id, Potion);
    EXPECT_EQ(pet.Items[2].Count, 4);
    // The same record with a name length of one byte instead of two. Its experience of 5000 counts
    // in hundredths and gives 50 percent, while the plain 75 above stays 75.
    rig.Receive(WizPet, PetRecord<u8>("Boncu", 5000).View());
    EXPECT_EQ(pet.Name, "Boncu");
    EXPECT_EQ(pet.ExpPercent, 50);
    EXPECT_THAT(said.Take(), ElementsAre("Minik çağrıldı (Lv.7).", "Boncu çağrıldı (Lv.7)."));
}

/// Or it could not be called again.
TEST_F(PetTest, GoesWithALostConnection) {
    constexpr u8 reconnect = 0xF6, accepted = 1;
    Summon();
    // Starts as true, so the test also fails if the event is never raised.
    bool seen = true;
    pets.OnPetChanged.Subscribe([&] { seen = pet.Active; });
    rig.servers.back()->Drop("read_failed");
    // The first pump notices the drop, and 10.1 seconds then pass before the session is answered
    // on its newest connection.
    for (double seconds : {0.0, 10.1, 0.0}) rig.Pump(seconds);
    rig.Say(Varlock, reconnect, accepted, u16(444));
    EXPECT_FALSE(pet.Active || seen);
    EXPECT_EQ(pet.Name, "Minik");
}

TEST_F(PetTest, ObeysOnlyWhenItIsThere) {
    EXPECT_FALSE(pets.RequestPetMode(PetMode::Looting));
    Summon();
    EXPECT_FALSE(pets.RequestPetMode(5));
    EXPECT_TRUE(pets.RequestPetMode(PetMode::Looting));
    EXPECT_TRUE(pets.RequestPetUnsummon());
    EXPECT_EQ(rig.Sent().size(), 2u);
    rig.Receive(WizPet, u8(1), u8(5), u8(2));
    EXPECT_FALSE(pet.Active);
}

TEST_F(PetTest, TellsHowItIsAndWhatItDoes) {
    Summon();
    said.Take();
    rig.Receive(WizPet, u8(1), u8(7), u16(700), u16(650));
    rig.Receive(WizPet, u8(1), u8(13), u16(70), u16(65));
    rig.Receive(WizPet, u8(1), u8(10), u64(0), u16(1250), u8(8), i16(4000));
    EXPECT_EQ(std::tuple(pet.MaxHP, pet.HP, pet.MaxMP, pet.MP), std::tuple(700, 650, 70, 65));
    EXPECT_EQ(std::tuple(pet.ExpPercent, pet.Level, pet.Satisfaction), std::tuple(12.5f, 8, 4000));
    EXPECT_FALSE(pets.RequestPetSkill(123, -1));  // its body in the world is not known yet
    // This packet brings the id of the pet's body, 20001, which a skill request has to carry;
    // hence the refusal just before and the success further down.
    rig.Receive(WizPet, u8(1), u8(15), i16(3000), u16(20001));
    EXPECT_EQ(pet.Satisfaction, 3000);
    rig.Receive(WizPet, u8(1), u8(11), u16(20002));  // another one's
    rig.Receive(WizPet, u8(1), u8(11), u16(20001));
    rig.Receive(WizPet, u8(1), u8(5), PetMode::Looting);
    EXPECT_EQ(pet.Mode, PetMode::Looting);
    // The 0 before the text is not its length, for the whole of "Selam" is still read.
    rig.Receive(WizPet, u8(1), u8(5), u8(9), u16(0), AsBytes("Selam"));
    EXPECT_THAT(said.Take(), ElementsAre("Pemmul seviye atladı!", "Minik: Selam"));

    EXPECT_TRUE(pets.RequestPetSkill(123, -1));
    // The two letters become one byte each, 0xFD and 0xF0, and the length of 2 counts those bytes,
    // not the four of UTF-8.
    EXPECT_TRUE(pets.RequestPetChat("ığ"));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizPet, u8(2), u8(3), u32(123), u16(20001), i16(-1)),
                                        Packet(WizPet, u8(1), u8(5), u8(9), u16(2), u8(0xFD), u8(0xF0))));
}

TEST_F(PetTest, EatsTheBestFoodFirst) {
    Summon();
    EXPECT_EQ(pets.FindPetFood(), -1);
    Bag(2) = {.Id = Food, .Count = 1};
    Bag(20) = {.Id = BestFood, .Count = 5};
    EXPECT_EQ(pets.FindPetFood(), 20);
    EXPECT_FALSE(pets.RequestPetFeed(3));
    EXPECT_TRUE(pets.RequestPetFeed(20));
    // The 4 is what remains in slot 20, while the 2500 is a gain: 5000 from the summons becomes
    // 7500.
    rig.Receive(WizPet, u8(1), u8(16), u8(1), u8(20), BestFood, u16(4), u32(0), u16(0), u16(2500));
    EXPECT_EQ(Bag(20).Count, 4);
    EXPECT_EQ(pet.Satisfaction, 7500);
}

TEST_F(PetTest, SharesMovesWithTheInventory) {
    Summon();
    Bag(0) = {.Id = Potion, .Count = 3};
    EXPECT_TRUE(pets.RequestPetItemMove(true, 0, 2));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemMove, u8(1), u8(12), Potion, u8(0), u8(2))));
    EXPECT_FALSE(pets.RequestPetItemMove(true, 0, 2));
    // The answer says yes without naming item or place, so the remembered move is carried out: 3
    // potions join the 4 already at place 2. That is also why a second move was refused while this
    // one was open.
    rig.Receive(WizItemMove, u8(1), u8(1));
    EXPECT_EQ(pet.Items[2].Count, 7);
    EXPECT_TRUE(Bag(0).IsEmpty());
    EXPECT_TRUE(pets.RequestPetItemMove(false, 0, 2));
    rig.Receive(WizItemMove, u8(1), u8(0));
    EXPECT_EQ(pet.Items[2].Count, 7);
    EXPECT_EQ(said.Take().back(), "Eşya taşınamadı.");
}

TEST_F(PetTest, WhatItWasGivenLeavesTheBagThoughItIsCalledBack) {
    Summon();
    Bag(0) = {.Id = Potion, .Count = 3};
    EXPECT_TRUE(pets.RequestPetItemMove(true, 0, 0));
    // The pet leaves before the answer arrives. The move must still be completed, or the bag would
    // go on showing potions that the server has already taken.
    rig.Receive(WizPet, u8(1), u8(5), u8(2));
    rig.Receive(WizItemMove, u8(1), u8(1));
    EXPECT_TRUE(Bag(0).IsEmpty());
    EXPECT_EQ(pet.Items[0].Id, Potion);
}

TEST_F(PetTest, AMoveIsForgottenWithTheConnection) {
    Summon();
    Bag(0) = {.Id = Potion, .Count = 3};
    EXPECT_TRUE(pets.RequestPetItemMove(true, 0, 0));
    rig.servers.back()->Drop("read_failed");
    rig.Pump();
    rig.Pump(10.1);
    rig.Pump();
    rig.Say(Varlock, u8(0xF6), u8(1), u16(321));
    rig.Pump(3.1);

    EXPECT_TRUE(rig->Items().RequestItemMove(ZoInventory::DirInvenInven, 0, 5));
    // This answer belongs to the inventory. Had the pet's move outlived the connection, the
    // potions would have gone to the pet instead of slot 5.
    rig.Receive(WizItemMove, u8(1), u8(1));
    EXPECT_EQ(Bag(5).Count, 3);
    EXPECT_TRUE(pet.Items[0].IsEmpty());
}

TEST_F(PetTest, AMoveThatGetsNoAnswerDoesNotTakeThatOfTheInventory) {
    Summon();
    Bag(0) = {.Id = Potion, .Count = 3};
    EXPECT_TRUE(pets.RequestPetItemMove(true, 0, 0));
    // For 9.3 seconds the server is heard from, but never about the move, so the connection lasts
    // and just the move is given up.
    for (int ping = 0; ping < 3; ++ping) {
        rig.Pump(3.1);
        rig.Receive(WizPing);
    }
    EXPECT_TRUE(rig->Items().RequestItemMove(ZoInventory::DirInvenInven, 0, 5));
    rig.Receive(WizItemMove, u8(1), u8(1));
    EXPECT_EQ(Bag(5).Count, 3);
    EXPECT_TRUE(pet.Items[0].IsEmpty());
}

TEST_F(PetTest, HatchesAtTheNpcThatWasTalkedTo) {
    Bag(1) = {.Id = Egg, .Count = 1};
    EXPECT_FALSE(pets.RequestPetHatch(1, "Minik"));
    rig->States().RequestNpcEvent(900);
    rig.Sent();
    // Sixteen letters are too many for a name.
    EXPECT_FALSE(pets.RequestPetHatch(1, "AltiMiniminik123"));
    EXPECT_TRUE(pets.RequestPetHatch(1, "Minik"));
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(WizItemUpgrade, u8(6), u16(900), Egg, u8(1), GameText{"Minik"})));
    // Success with a record id of 0 is treated as a failure, so the egg must stay as it is; the
    // answer with id 44 below is the one that hatches it.
    rig.Receive(WizItemUpgrade, u8(6), u8(1), Egg + 1, u8(1), u32(0));
    EXPECT_EQ(Bag(1).Id, Egg);
    rig.Receive(WizItemUpgrade, u8(6), u8(0), u8(7));
    rig.Receive(WizItemUpgrade, u8(6), u8(1), Egg + 1, u8(1), u32(44), GameText{"Minik"}, u8(0), u8(3),
                u16(0), u16(9000));
    EXPECT_EQ(Bag(1).Id, Egg + 1);
    EXPECT_EQ(pet.Level, 3);
    EXPECT_THAT(said.Take(),
                ElementsAre("Kuluçka başarısız: sunucu Pemmul kaydını açamadı. Yumurta çantanda duruyor.",
                            "Kuluçka başarısız (kod 7).",
                            "Minik doğdu (Lv.3). Omuz yuvasına tak, çantanda Familiar Summon varken Çağır."));
}

}  // namespace ZoMobile
