/*
 * Checks the hub's protocol in both directions: the frames built for requests, byte by byte, and
 * the events made from the server's replies. The build functions need no session; sending does,
 * and only in the world. Replies all come under one opcode, and the byte after 0x93 decides which
 * event they become. A reply that cannot be read to its end is logged and tells nobody anything.
 */
#include "session/social/social_hub.h"

#include "tests/session/session_rig.h"

namespace ZoMobile {

using namespace SocialHubProtocol;

// Copies the bytes out, because the view belongs to a frame that is often a temporary and gone
// after the comparison.
static Bytes Wire(const ZoByteBuffer& frame) { return {frame.View().begin(), frame.View().end()}; }

// Numbers go low byte first: 0x103 is 3, 1, 0, 0. Texts take one byte a letter, so ğ is F0, and €
// has no place there and becomes a question mark. The search text is trimmed before its length is
// written.
TEST(SocialHub, RequestsHaveTheirBytes) {
    EXPECT_EQ(Wire(BuildPing()), (Bytes{0x93, 5}));
    EXPECT_EQ(Wire(BuildHello(2, 0x103)), (Bytes{0x93, 1, 2, 0, 0, 0, 3, 1, 0, 0}));
    EXPECT_EQ(Wire(BuildSay(9, "ğ€")), (Bytes{0x93, 3, 9, 0, 2, 0, 0xF0, '?'}));
    EXPECT_EQ(Wire(BuildList(7, 60, 30, 2, "  ab  ")), (Bytes{0x93, 4, 7, 0, 0x3C, 0, 0x1E, 2, 2, 'a', 'b'}));
    const Bytes lookup = Wire(BuildLookup(1, std::vector<std::string>(12, std::string(25, 'x'))));
    EXPECT_EQ(Bytes(lookup.begin(), lookup.begin() + 6), (Bytes{0x93, 6, 1, 0, 8, 20}));
    // Twelve names of 25 letters are cut to eight of 20: five bytes of header, then 21 for each
    // name with its length, 173 in all.
    EXPECT_EQ(lookup.size(), 5u + 8 * 21);
}

// The stage is checked before anything is sent, and the caller learns of it by the result.
TEST(SocialHub, OnlyThoseInTheWorldSend) {
    EXPECT_FALSE(SessionRig(SessionStage::Idle)->SocialHub().SendSocialHub(BuildPing()));
    SessionRig rig;
    EXPECT_TRUE(rig->SocialHub().SendSocialHub(BuildPing()));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0x93), u8(5))));
}

TEST(SocialHub, RepliesAreReadFieldByField) {
    SessionRig rig;
    SocialHubFamily& hub = rig->SocialHub();
    // All events write into one list, so the check covers their order as well as their content.
    std::vector<std::string> heard;
    auto players = [&](const std::vector<SocialHubPlayer>& list) {
        for (const auto& p : list)
            heard.push_back(fmt::format("{} [{}] n{} l{} c{} z{} {} {} {}", p.Name, p.Clan, p.Nation, p.Level,
                                        p.ClassId, p.Zone, p.InHub(), p.IsGm(), p.Online));
    };
    hub.OnSocialHubState.Subscribe([&](const SocialHubStatus& s) {
        heard.push_back(fmt::format("{} e{} s{} o{} l{} t{} i{}", s.Joined, s.Epoch, s.LastSeq, s.Online,
                                    s.MinLevel, s.TextMax, s.SayIntervalMs));
    });
    hub.OnSocialHubLines.Subscribe([&](const std::vector<SocialHubLine>& lines, int online) {
        for (const auto& l : lines)
            heard.push_back(fmt::format("s{} t{} n{} {} l{} {}: {}", l.Seq, l.Time, l.Nation, l.FromGm(),
                                        l.Level, l.Name, l.Text));
        heard.push_back(std::to_string(online));
    });
    hub.OnSocialHubSayResult.Subscribe([&](const SocialHubSayResult& r) {
        heard.push_back(fmt::format("t{} c{} w{}", r.Tag, r.Code, r.WaitSeconds));
    });
    hub.OnSocialHubPage.Subscribe([&](const SocialHubPage& p) {
        heard.push_back(fmt::format("r{} t{} o{} at{}", p.Request, p.Total, p.Online, p.Offset));
        players(p.Players);
    });
    hub.OnSocialHubLookup.Subscribe([&](u16, const auto& list) { players(list); });

    const u8 op = 0x93;
    rig.Receive(Varlock, op, u8(1), u8(2), u32(3), u32(4), u16(5), u8(6), u8(7), u16(8));
    // A reply without lines and without a number of players online: the listener gets -1, not 0.
    rig.Receive(Varlock, op, u8(2), u8(0));
    // The line break in the text becomes a space, so one message cannot pass for two.
    rig.Receive(Varlock, op, u8(3), u32(1), u32(9), u8(1), u8(2), u8(60), ShortGameText{"Marisk"},
                GameText{"a\nb"}, u16(4));
    rig.Receive(Varlock, op, u8(4), u16(3), u8(9), u16(30));
    rig.Receive(Varlock, op, u8(5), u16(1), u16(45), u16(9), u16(30), u8(1), ShortGameText{"Tavenn"}, u8(2),
                u8(50), u16(205), u8(21), u8(1));
    // Yok was not found: after the 0 comes the next name at once, and his fields stay empty. In
    // the byte before the clan, bit 0 means in the hub and bit 1 a game master, so 2 is only the
    // latter.
    rig.Receive(Varlock, op, u8(6), u16(2), u8(2), ShortGameText{"Yok"}, u8(0), ShortGameText{"Marisk"},
                u8(1), u8(1), u8(60), u16(103), u8(48), u8(2), ShortGameText{"Liman"});
    EXPECT_THAT(heard, ElementsAre("true e3 s4 o5 l6 t7 i8", "-1", "s1 t9 n1 true l60 Marisk: a b", "4",
                                   "t3 c9 w30", "r1 t45 o9 at30", "Tavenn [] n2 l50 c205 z21 true false true",
                                   "Yok [] n0 l0 c0 z0 false false false",
                                   "Marisk [Liman] n1 l60 c103 z48 false true true"));

    heard.clear();
    Log::Capture log;
    // The line is whole, but the number online after it is missing, so the line is not told
    // either.
    rig.Receive(Varlock, op, u8(3), u32(2), u32(9), u8(1), u8(0), u8(60), ShortGameText{"Marisk"},
                GameText{"kesik"});
    rig.Receive(Varlock, op, u8(7));
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_TRUE(log.Has("ZOMOBILE_SOCIALHUB: paket okunamadı: "));
}

}  // namespace ZoMobile
