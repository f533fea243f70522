/*
 * Spells out social messages as rows of bytes and the text that listeners should make of them,
 * then compares the requests that the session sends. Tell gives an event a label, Check feeds the
 * rows in order, and an empty expectation means that nobody is told. In a row, a and t are texts
 * with a short and a long length, w and d are numbers of two and four bytes, and bare pairs are
 * single bytes in hex. State carries over from row to row, so their order matters.
 */
#include "tests/session/messages.h"

#include "session/social/chat.h"
#include "session/social/chat_rooms.h"
#include "session/social/friends.h"
#include "session/social/letters.h"

namespace ZoMobile {

using SocialMessages = MessagesTest;

// Rows may end early: where the last two bytes are missing, they count as 0. A whisper is told
// only if it has a sender, and type 7 skips the full event.
TEST_F(SocialMessages, Chat) {
    ChatFamily& chat = rig->Chat();
    Tell("line", chat.OnChatReceived);
    Tell("full", chat.OnChatReceivedEx);
    Tell("whisper", chat.OnPrivateMessageReceived);
    // Six hex digits let the rows show the colour as red, green and blue.
    Tell("info", chat.OnInfoMessage, [](const std::string& text, u32 color, InfoChannel channel) {
        return fmt::format("{},{:06X},{}", text, color, int(channel));
    });
    Tell("streak", chat.OnKillStreak);
    Tell("partner", chat.OnPrivateTargetSelected);
    Tell("box", chat.OnMessageBox);
    Check({
        {0x10, "00 02 w-5 a'\xF0' t'\xF0' 07 04", "line 0,ğ,ğ; full 0,2,-5,ğ,ğ,4"},
        {0x10, "02 01 w5 a'Av' t'hey' C8 03", "line 2,Av,hey; full 2,1,5,Av,hey,3; whisper Av,hey,200,3"},
        {0x10, "02 01 w5 a'' t'hey'", "line 2,,hey; full 2,1,5,,hey,0"},
        {0x10, "06 01 w5 a'' t'hey'", "line 6,,hey; full 6,1,5,,hey,0; info hey,8CFF6E,0"},
        {0x10, "07 01 w5 a'' t'hey'", "line 7,,hey; info hey,C8FFC8,0"},
        {0x10, "0E 01 w5 a'Av' t'hey'", "line 14,Av,hey; full 14,1,5,Av,hey,0; info Av : hey,C8A0FF,1"},
        {0x10, "23 01 w5 a'' t'hey'", "line 35,,hey; full 35,1,5,,hey,0; info hey,FFFF64,0"},
        {0x10, "15 01 w5 a'' t'hey'", "line 21,,hey; full 21,1,5,,hey,0; info hey,64C8FF,0"},
        {0x10, "1B 01 w5 a'' t'hey'", "line 27,,hey; full 27,1,5,,hey,0; info hey,FF7070,0"},
        {0xC8, "01 03 d9 t'\xF0' 07 d70000", "streak 3,70000,ğ,7"},
        {0xC8, "01 01 d9 t'Av' 07 d12", "streak 1,12,Av,0"},
        {0xC8, "02 02", "streak 2,0,,0"},
        {0xC8, "02 01 w1 02 w300 04", "streak 2,300,Selvora,4"},
        {0xC8, "01 02 d9 t'Av' 07 d12", ""},
        {0x35, "01 w2 t'\xF0' 05 06", "partner false,ğ,5,6"},
        {0x35, "01 w0 05", "partner false,,0,0"},
        {0x35, "02 w1 t'Av'", ""},
        {0xE9, "E4 01 t'\xF0' t'\xF0' 05", "box ğ,ğ,5"},
        {0xE9, "BE t'Av' t'Son'", "box Av,Son,0"},
    });
    // Two requests share one opcode and differ in the byte after it: 02 for blocking, 01 for the
    // choice of a partner.
    chat.SetPrivateChatBlocked(true);
    chat.SelectChatTarget("ğ");
    ExpectSent({"35 02 01", "35 01 t'\xF0'"});
}

// Listens to OnTold alone. Notices and refusals arrive there as finished sentences, with codes
// such as -3 already turned into words and the colour left out. The rows with nothing expected are
// good messages too, but not meant for this event.
TEST_F(SocialMessages, AnswersAndNoticesAreToldAtOnceAndTheRestIsListed) {
    Tell("told", rig->Chat().OnTold);
    Check({
        {0xE9, "BC t'Av'", "told Av"},
        {0xE9, "E4 00 t'Av' d255", "told Av"},
        {0xE9, "E3 02 w0", "told Perk puanları sıfırlandı."},
        {0x68, "01 w-3", "told Ticaret sırasında pazar kurulamaz."},
        {0x68, "06 w-18", "told Unable to trade at the moment. Please try again later"},
        {0x68, "09 d1 t'Av'", ""},
        {0xE9, "C3 01 a'' t'Av' 01 02", ""},
        {0x10, "07 01 w5 a'' t'hey'", ""},
        {0x10, "21 09 w9 t'Av' t'hey'", ""},
    });
}

// The nines are bytes that must be read past: none of them may turn up in a text. A result of 1
// makes the room, while for joining 0 would be the success, so 04 reports a failure.
TEST_F(SocialMessages, Rooms) {
    ChatRoomsFamily& rooms = rig->ChatRooms();
    Tell("made", rooms.OnChatRoomCreated);
    Tell("joined", rooms.OnChatRoomJoined);
    Tell("left", rooms.OnChatRoomLeft);
    Tell("said", rooms.OnChatRoomMessage);
    Tell("list", rooms.OnChatRoomList, [](const std::vector<ChatRoomInfo>& list) {
        // Throws on an empty list, so a row that lost its room fails instead of passing unnoticed.
        const ChatRoomInfo& room = list.at(0);
        return Fields(room.Index, room.Name, room.Password, room.Nation, room.Current, room.Max);
    });
    Tell("members", rooms.OnChatRoomMembers,
         [](const std::string& title, u16 now, u16 most, const std::vector<ChatRoomMember>& members) {
             std::string text = Fields(title, now, most);
             for (const ChatRoomMember& member : members) text += "," + Fields(member.Name, member.Manager);
             return text;
         });
    Check({
        {0x19, "0B 04 w1 w300 t'\xF0' 02 01 09 w3 w30", "list 300,ğ,true,1,3,30"},
        {0x19, "0B 0C 09 w9 t'\xF0' 09 09 w30 w2 09 02 t'\xF0' 09 01 t'Av' 00",
         "members ğ,2,30,ğ,true,Av,false"},
        {0x19, "0B 05 02", "made false,0"},
        {0x19, "0B 05 01 w300", "made true,300"},
        {0x19, "0B 06 04 w301", "joined 4,301"},
        {0x10, "21 09 w9 t'\xF0' t'\xF0'", "said ğ,ğ"},
    });
    // Names room 300, the one created in the rows above. The failed attempt to join 301 has not
    // taken its place.
    rooms.LeaveChatRoom();
    rooms.RequestChatRooms();
    rooms.RequestChatRoomMembers();
    rooms.CreateChatRoom("ğ", "ğ", 300);
    rooms.JoinChatRoom(300, "ğ");
    ExpectSent({"19 0B 07 w300", "19 0B 04", "19 0B 0C 01", "19 0B 05 t'\xF0' 01 t'\xF0' w300",
                "19 0B 06 w300 01 t'\xF0'"});
    // The same code that asked to leave comes back as the server's word, and only that is told as
    // left.
    Check({{0x19, "0B 07", "left"}});
}

// Letters are stateful. A count of 5 is taken as it is, the 0 after it means one more and gives 6,
// and after an empty list the same 0 gives 1. Result codes are signed bytes: FE is -2.
TEST_F(SocialMessages, LettersAndFriends) {
    LettersFamily& letters = rig->Letters();
    Tell("unread", letters.OnLetterUnread);
    Tell("read", letters.OnLetterRead);
    Tell("sent", letters.OnLetterSent);
    Tell("taken", letters.OnLetterItemTaken);
    Tell("error", letters.OnLetterError);
    Tell("deleted", letters.OnLettersDeleted, [](const auto& ids) { return fmt::format("{}", ids); });
    // Prints each field of each letter, so that a field read at the wrong place shows. Only a
    // letter of type 2 has item, number and coins on the wire; for type 1 they stay 0 and the date
    // follows at once.
    Tell("list", letters.OnLetterList, [](bool history, const std::vector<Letter>& list) {
        std::string text = Fields(history);
        for (const Letter& l : list)
            text += " | " + Fields(l.Id, l.Status, l.Subject, l.Sender, l.Type, l.ItemId, l.Count, l.Coins,
                                   l.Date, l.DaysLeft, l.History);
        return text;
    });
    // Friends' names are read in another alphabet than the rest: the byte F0 is ð here and ğ
    // everywhere else. For the same reason adding ğ sends a question mark.
    Tell("friend", rig->Friends().OnFriendResult);
    letters.RequestLetterUnread();
    Check({
        {0x6A, "06 01 05", "unread 5,false"},
        {0x6A, "06 01 00", "unread 6,true"},
        {0x6A,
         "06 02 01 02 d70000 01 a'\xF0' a'\xF0' 01 d260131 w30 d5 01 a'' a'Av' 02 d9 w300 d7 d260201 w1",
         "list false | 70000,1,ğ,ğ,1,0,0,0,260131,30,false | 5,1,,Av,2,9,300,7,260201,1,false"},
        {0x6A, "06 03 01 01 d7 01 a'' a'' 01 d1 w2", "list true | 7,1,,,1,0,0,0,1,2,true"},
        {0x6A, "06 02 00", "list false"},
        {0x6A, "06 01 00", "unread 1,true"},
        {0x6A, "06 04 FE", "taken -2"},
        {0x6A, "06 05 01 d70000 a'\xF0'", "read 70000,ğ"},
        {0x6A, "06 05 02", "error -1"},
        {0x6A, "06 06 FF", "sent -1"},
        {0x6A, "06 07 02 d7 d8", "deleted [7, 8]"},
        {0x6A, "06 07 FD", "error -3"},
        {0x6A, "05 06 01", ""},
        {0x49, "03 05 t'\xF0' w6 00", "friend 3,5,ð"},
    });
    letters.RequestLetterList(false);
    letters.RequestLetterList(true);
    letters.RequestLetterRead(70000);
    letters.RequestLetterItem(70000);
    // Six at once are refused and send nothing, so the packet below holds only the two ids of the
    // next call.
    letters.DeleteLetters({1, 2, 3, 4, 5, 6});
    letters.DeleteLetters({1, 2});
    // The 300 does not fit into one byte and goes out as FF, the highest value, instead of
    // wrapping round to 2C.
    letters.SendLetter("ğ", "ğ", "ğ", 300, 9);
    rig->Friends().SendFriendAdd("ğ");
    rig->Friends().SendFriendRemove("Av");
    ExpectSent({"6A 06 01", "6A 06 02", "6A 06 03", "6A 06 05 d70000", "6A 06 04 d70000", "6A 06 07 02 d1 d2",
                "6A 06 06 a'\xF0' a'\xF0' 02 d9 FF d0 a'\xF0'", "49 03 t'?'", "49 04 t'Av'"});
}

}  // namespace ZoMobile
