/*
 * Checks the chat room window against a made-up server: List and the raw packets play the server's
 * part, and presses play the user's. The fixture opens the window before each test, and List
 * replaces the rooms shown and then empties the record of sent packets, so that later checks see
 * only what the user's own taps caused.
 */
#include "social_rig.h"
#include "ui/hud_parts.h"
#include "windows/social/room_window.h"

namespace ZoMobile {

struct RoomsTest : SocialTest {
    RoomsTest() {
        HudParts::Current<ZoChatRoomWindow>()->Open();
        Frames(2);
    }
    /// Room 3 is locked, room 4 of the other nation.
    void List(u16 first, u16 last) {
        auto list = ZoByteBuffer::Of(u8(11), u8(4), u16(last - first + 1));
        for (u16 i = first; i <= last; ++i)
            list.Append(ZoByteBuffer::Of(i, GameText{fmt::format("Oda{}", i)}, i == 3, u8(i == 4 ? 2 : 0),
                                         u8(0), u16(1), u16(10))
                            .View());
        rig.Receive(WizNationChat, list.View());
        rig.Sent();
    }
    // The flag before the password follows from the text: an empty one means that none is sent.
    static WirePacket Join(u16 room, const std::string& password = "") {
        return Packet(WizNationChat, u8(11), u8(6), room, !password.empty(), GameText{password});
    }
};

TEST_F(RoomsTest, TheChoiceStaysWithItsRoom) {
    List(1, 25);
    for (int i = 0; i < 7; ++i) Press("btn_down");
    // Seven taps move the first row by only five, from Oda1 to Oda6: scrolling stops with the last
    // 20 of the 25 rooms left.
    EXPECT_EQ(Text("Room0"), "Oda6(1/10)");
    Press("Room1");
    // Row 1 held Oda7 when it was pressed and holds Oda6 now. The join must still ask for 7, so
    // the choice is kept by room, not by row.
    List(5, 9);
    EXPECT_EQ(Text("Room0"), "Oda5(1/10)");
    Press("btn_join");
    EXPECT_THAT(Sent(WizNationChat), ElementsAre(Join(7)));
    // Room 7 is missing here, so the choice is dropped and no join leaves.
    List(8, 12);
    Press("btn_join");
    EXPECT_EQ(Told(), "Önce bir oda seç.");
    Wait(10);
    EXPECT_THAT(Sent(WizNationChat), ElementsAre(Packet(WizNationChat, u8(11), u8(4))));
}

TEST_F(RoomsTest, LockedAndForeignRooms) {
    List(3, 4);
    Press("Room1");
    Press("btn_join");
    EXPECT_EQ(Told(), "Başka ulusun odasına giremezsin.");
    Press("Room0");
    Press("btn_join");
    // The first tap only leads to the password field; the second finds it empty. Neither sends a
    // packet, as the single join below shows.
    Press("btn_join");
    EXPECT_EQ(Told(), "Şifreyi yaz.");
    Field("edit_password").SetText("liman");
    Press("btn_join");
    EXPECT_THAT(Sent(WizNationChat), ElementsAre(Join(3, "liman")));
    rig.Receive(WizNationChat, u8(11), u8(6), u8(4), u16(3));
    EXPECT_EQ(Told(), "Şifre yanlış.");
}

TEST_F(RoomsTest, ADoubleTapDoesNotLeaveTheRoomAgain) {
    List(1, 2);
    Press("Room1");
    // Uses Tap, not Press, so that no frames run between the two taps.
    for (int tap = 0; tap < 2; ++tap) Tap(Named("btn_join"));
    EXPECT_THAT(Sent(WizNationChat), ElementsAre(Join(2)));
    rig.Receive(WizNationChat, u8(11), u8(6), u8(0), u16(2));
    rig.Sent();
    Tap(Named("btn_exit"));
    EXPECT_THAT(Sent(WizNationChat), IsEmpty());
    Wait(0.6);
    Tap(Named("btn_exit"));
    EXPECT_THAT(Sent(WizNationChat), ElementsAre(Packet(WizNationChat, u8(11), u8(7), u16(2))));
}

TEST_F(RoomsTest, MembersThatComeLateStayAwayWithTheList) {
    rig.Receive(WizNationChat, u8(11), u8(6), u8(0), u16(3));
    const WirePacket members = Packet(WizNationChat, u8(11), u8(12), u8(1), u16(0), GameText{"Liman"}, u16(0),
                                      u16(10), u16(1), u8(0), u8(2), GameText{"Marisk"});
    Press("btn_persons");
    rig.Receive(members);
    EXPECT_THAT(Screen(), HasSubstr("Marisk (yönetici)"));
    Press("btn_persons");
    HudParts::Current<ZoChatRoomWindow>()->Close();
    rig.Receive(members);
    EXPECT_THAT(Screen(), Not(HasSubstr("Marisk (yönetici)")));
}

TEST_F(RoomsTest, ANewRoomHasWhatTheFormSays) {
    rig.Sent();
    Press("btn_make");
    // The spaces around the title are cut off before it is sent.
    Field("edit_title").SetText(" Liman ");
    for (const char* id : {"btn_option", "str_option_1", "btn_persons", "str_persons_5", "btn_ok"}) Press(id);
    EXPECT_EQ(Told(), "Şifreli oda için şifre yaz.");
    Field("edit_password").SetText("abc");
    Press("btn_ok");
    EXPECT_THAT(Sent(WizNationChat), ElementsAre(Packet(WizNationChat, u8(11), u8(5), GameText{"Liman"}, true,
                                                        GameText{"abc"}, u16(200))));
}

}  // namespace ZoMobile
