/*
 * Follows an account from the character list into the world, and the creation of characters on the
 * way. The fixture connects, logs in without a nation and delivers one list, so tests start at the
 * selection. A creation may need the nation settled first, runs one at a time and has a time
 * limit. Answers do not say which request they belong to, so several tests deliver them late or
 * twice.
 */
#include "session/entry/entry.h"
#include "session/entry/account.h"
#include "session/self/zones.h"

#include <gtest/gtest.h>

#include "session/entry/device_id.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

/// A session at the character selection of an account without characters.
struct EntryTest : testing::Test {
    EntryTest() {
        // Outcomes are kept in order, marked + for done and - for refused, so a test can check
        // both the text and that nothing else was said.
        rig->Entry().OnCharacterCreated.Subscribe(
            [this](bool done, const std::string& text) { created.push_back((done ? "+" : "-") + text); });
        rig->Entry().ConnectToGameServer({.Name = "Tarrow", .Ip = "192.0.2.2"});
        rig.Pump();
        Enter(0);
    }
    // Nation 0 stands for an account that has not chosen yet. The last Sent drops whatever the
    // login caused.
    void Enter(i8 nation) {
        rig.Receive(WizLogin, nation, u8(0));
        ReceiveList();
        rig.Sent();
    }
    void ReceiveList() {
        ZoByteBuffer list = ZoByteBuffer::Of(u16(0));
        for (int slot = 0; slot < 4; ++slot) {
            // All four slots carry the same body and differ only in the name, so the empty name
            // alone must make the last three count as empty.
            bool first = slot == 0;
            list.Write(LatinText{first ? "Selvora" : ""});
            list.Append(Packet(0, u8(1), u16(101), u8(70), u8(2), u32(3), u8(21)).payload);
            for (u32 item = 1; item <= 8; ++item) list.Append(Packet(0, item, u16(9)).payload);
        }
        rig.Receive(WizAllcharInfoReq, list.View());
    }
    // Five values of 60 add up to 300, a total that is accepted; tests move str and cha away from
    // it.
    static NewCharacter Hero(u8 race, u8 str = 60, u8 cha = 60) {
        return {.slot = 1,
                .name = "Tavenn",
                .race = race,
                .characterClass = 101,
                .str = str,
                .sta = 60,
                .dex = 60,
                .intel = 60,
                .cha = cha};
    }

    SessionRig rig{SessionStage::Idle};
    std::vector<std::string> created;
};

}  // namespace

TEST_F(EntryTest, SlotsKeepTheirEquipmentInTheOrderOfLooks) {
    const auto& slots = rig->Entry().Characters();
    ASSERT_EQ(slots.size(), 4u);
    EXPECT_EQ(slots[0].CharId, "Selvora");
    EXPECT_EQ(slots[0].Level, 70);
    // The items arrive as 1 to 8; the fourth and fifth move behind the other six.
    EXPECT_THAT(slots[0].EquippedItemIds, ElementsAre(1, 2, 3, 6, 7, 8, 4, 5));
    EXPECT_TRUE(slots[3].IsEmpty);
    EXPECT_EQ(rig->Stage(), SessionStage::CharacterListReady);
}

TEST_F(EntryTest, OnlyCompleteCharactersAreCreated) {
    // 49 and 71 still add up to 300, so the right total alone is not enough. The next hero is one
    // point short, at 299.
    rig->Entry().CreateCharacter(Hero(1, 49, 71));
    rig->Entry().CreateCharacter(Hero(1, 60, 59));
    EXPECT_THAT(created, testing::Each("-Karakter bilgilerini ve 10 bonus puanı kontrol et."));
    // Each also holds for an empty list, so the count is what shows that both were refused.
    EXPECT_EQ(created.size(), 2u);
    Enter(2);
    // Race 9 does not go with nation 2, while race 10 does, as the next test shows. The refusal
    // comes before anything is sent.
    rig->Entry().CreateCharacter(Hero(9));
    EXPECT_EQ(created.back(), "-Bu hesap diger ulusta; ayni ulustan irk secin");
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

TEST_F(EntryTest, TheFirstCharacterChoosesTheNation) {
    auto request = Packet(WizNewChar, u8(1), LatinText{"Tavenn"}, u8(10), u16(101), u8(0), u32(0), u8(60),
                          u8(60), u8(60), u8(60), u8(60));
    rig->Entry().CreateCharacter(Hero(10));
    // With nation 0 the creation is held back: the nation goes out first, and the character
    // follows once the server has confirmed it.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSelNation, u8(2))));
    rig->Entry().CreateCharacter(Hero(10));  // one at a time, without a word
    rig.Receive(WizSelNation, u8(2));
    EXPECT_THAT(rig.Sent(), ElementsAre(request));
    EXPECT_THAT(created, IsEmpty());
    rig.Receive(WizNewChar, u8(0));
    EXPECT_THAT(created, ElementsAre("+Karakter oluşturuldu."));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizAllcharInfoReq, u8(1))));
}

TEST_F(EntryTest, ACreationEndsWithTheServersAnswerOrAfterTwentySeconds) {
    Enter(1);
    rig->Entry().CreateCharacter(Hero(1));
    rig.Receive(WizNewChar, u8(3));
    rig->Entry().CreateCharacter(Hero(1));
    // An answer must be exactly one byte long: the second byte makes even a 0 invalid.
    rig.Receive(WizNewChar, u8(0), u8(0));
    rig->Entry().CreateCharacter(Hero(1));
    // At 19.9 seconds the creation is still open, and 0.2 more ends it. The list is then asked
    // for, as the server may have made the character all the same.
    rig.Pump(19.9);
    EXPECT_THAT(created,
                ElementsAre("-Bu karakter adı kullanılıyor.", "-Geçersiz karakter oluşturma yanıtı."));
    rig.Sent();
    rig.Pump(0.2);
    EXPECT_EQ(created.back(), "-Sunucu yanıtı alınamadı. Karakter listesi kontrol ediliyor.");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizAllcharInfoReq, u8(1))));
}

TEST_F(EntryTest, ALateWordOnOneCreationIsNotTakenForTheNext) {
    Enter(1);
    // Leaves a creation behind that ran out of time, with the list received and the records
    // emptied, so what follows comes from the late answer alone.
    auto giveUp = [&] {
        rig->Entry().CreateCharacter(Hero(1));
        rig.Pump(20.1);
        ReceiveList();
        created.clear();
        rig.Sent();
    };
    giveUp();
    // No creation is open, so a late refusal has nothing to tell.
    rig.Receive(WizNewChar, u8(3));
    EXPECT_THAT(created, IsEmpty());
    giveUp();
    // A late success does matter: the character exists, so the player is told and the list is
    // fetched again.
    rig.Receive(WizNewChar, u8(0));
    EXPECT_THAT(created, ElementsAre("+Karakter oluşturuldu."));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizAllcharInfoReq, u8(1))));
    ReceiveList();
    giveUp();
    rig->Entry().CreateCharacter(Hero(1));
    rig.Sent();
    // This 3 may belong to the abandoned creation or to the new one. The client cannot tell, so it
    // does not report the name as taken but says that no answer came, and asks for the list.
    rig.Receive(WizNewChar, u8(3));
    EXPECT_THAT(created, ElementsAre("-Sunucu yanıtı alınamadı. Karakter listesi kontrol ediliyor."));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizAllcharInfoReq, u8(1))));
}

TEST_F(EntryTest, ANationThatIsToldLateIsKept) {
    rig->Entry().CreateCharacter(Hero(10));
    rig.Pump(20.1);
    ReceiveList();
    // The creation that asked for the nation has ended, yet the answer counts: the next creation
    // skips WizSelNation.
    rig.Receive(WizSelNation, u8(2));
    rig.Sent();
    rig->Entry().CreateCharacter(Hero(10));
    EXPECT_EQ(rig.Sent().at(0).opcode, WizNewChar);
}

TEST_F(EntryTest, TheSelectedCharacterStartsTheGameInTwoSteps) {
    std::vector<SessionStage> stages;
    rig->OnStageChanged.Subscribe([&](SessionStage stage) { stages.push_back(stage); });
    rig->Entry().SelectCharacter("Selvora");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSelChar, LatinText{""}, LatinText{"Selvora"}, u8(0))));
    // 45,000 is 4,500 units to the east, not a negative place.
    rig.Receive(WizSelChar, u8(1), u8(21), u16(45000), u16(2000), i16(-50), u8(1));
    // Places come in tenths, in the order x, z, height. Read as signed, 45000 would be -20536; the
    // height is signed, so -50 gives -5.
    EXPECT_EQ(rig->Zones().ServerSpawnPosition(), Vec3(4500, -5, 200));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizGamestart, u8(1), ShortLatinText{"Selvora"},
                                               u32(0x31424F4D), u8(1), MobileDeviceId())));
    rig.Receive(WizGamestart);
    EXPECT_EQ(rig.Sent().front(), Packet(WizGamestart, u8(2), ShortLatinText{"Selvora"}));
    EXPECT_THAT(stages, ElementsAre(SessionStage::SelectingCharacter, SessionStage::CharacterSelected,
                                    SessionStage::EnteringWorld, SessionStage::InWorld));
    rig.Receive(WizGamestart);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    // What is said once more changes nothing for whoever plays.
    rig.Receive(WizSelChar, u8(1), u8(1), u16(1), u16(1), i16(1), u8(1));
    rig.Receive(WizSelChar, u8(0));
    Enter(2);
    EXPECT_EQ(rig->Stage(), SessionStage::InWorld);
    // The repeated answer named zone 1, so 21 shows that it was not taken over.
    EXPECT_EQ(rig->Zones().SelectedZone(), 21);
    // Its world could not be shown, and the player takes another one.
    rig->Entry().SelectCharacter("Marisk");
    rig.Receive(WizSelChar, u8(1));
    rig.Receive(WizGamestart);
    EXPECT_EQ(rig->Stage(), SessionStage::InWorld);
}

TEST_F(EntryTest, ARefusedSelectionIsNoFailureOfTheSession) {
    std::string answer, error;
    rig->OnError.Subscribe([&](const std::string& text) { error = text; });
    rig->Entry().OnCharacterSelected.Subscribe([&](bool, const std::string& text) { answer = text; });
    rig->Entry().SelectCharacter("Selvora");
    // An empty answer has no result byte to read and is reported as 255.
    rig.Receive(WizSelChar);
    EXPECT_EQ(answer, "resultByte=255");
    EXPECT_EQ(rig->StatusMessage(), "Failed");
    EXPECT_EQ(error, "");
    // The player may as well make another one.
    rig->Entry().CreateCharacter(Hero(1));
    rig.Receive(WizSelNation, u8(1));
    rig.Receive(WizNewChar, u8(0));
    EXPECT_THAT(created, ElementsAre("+Karakter oluşturuldu."));
    // The refusal left the connection in use, so losing it now is an error, which the refusal was
    // not.
    rig.servers.back()->Drop("closed");
    rig.Pump();
    EXPECT_EQ(error, "GameServer bağlantısı kesildi: closed");
}

TEST(DeviceId, IsOneAndTheSamePositiveNumber) {
    EXPECT_EQ(MobileDeviceId("n/a"), 0);
    // The expected number is fixed, so a change in how the id is derived shows up here. Its top
    // hex digit is 6, which leaves the sign bit of 64 clear.
    EXPECT_EQ(MobileDeviceId("a"), 0x6F63DC4C8601EC8C);
    EXPECT_EQ(MobileDeviceId(), MobileDeviceId());
}

}  // namespace ZoMobile
