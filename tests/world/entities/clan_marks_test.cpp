/*
 * Checks clan marks from the file's bytes to the picture that is shown. Small helpers build image
 * files byte by byte, so the decoder can be tried with odd and broken ones. The other tests follow
 * the store: it asks the server once for a clan, keeps and shrinks a usable answer, tells its
 * listeners, and lets another session ask when the first has gone. The store is static, so tests
 * boot it anew and end their subscriptions.
 */
#include "world/entities/plates/clan_marks.h"

#include "tests/session/session_rig.h"
#include "world/entities/plates/clan_mark_pictures.h"

namespace ZoMobile {

namespace {

// Uses the packet writer for its field layout and leaves out the opcode.
template <class... Fields>
Bytes File(const Fields&... fields) {
    return Packet(0, fields...).payload;
}
// The headers take 14 and 40 bytes, so the pixels start at 54 plus the length of the table.
Bytes Bmp(i32 width, i32 height, i16 bits, i32 compression, const Bytes& table, const Bytes& rows) {
    return File(AsBytes("BM"), u64(0), i32(54 + table.size()), i32(40), width, height, i16(1), bits,
                compression, ByteSpan(Bytes(20)), ByteSpan(table), ByteSpan(rows));
}
Bytes Tga(u8 type, u16 width, u16 height, u8 bits, u8 descriptor, const Bytes& pixels) {
    return File(u16(0), type, ByteSpan(Bytes(9)), width, height, bits, descriptor, ByteSpan(pixels));
}
Bytes Container(i32 width, i32 height, u32 format, const Bytes& rest) {
    return File(i32(1), AsBytes("nNTF3"), width, height, format, u32(0), ByteSpan(rest));
}
Bytes Png(int width, int height) { return WritePng(width, height, Bytes(width * height * 4, 200)); }

}  // namespace

TEST(ClanMarks, EveryFormatGivesItsPixelsAndBrokenOnesNothing) {
    // Pixels come out as RGBA from the bottom row up, so the blue one is first. In an image of one
    // row the same bytes mean blue on the left.
    const Bytes redOverBlue{0, 0, 255, 255, 255, 0, 0, 255}, none;
    Bytes huge = Png(1, 1);
    // Bytes 16 to 19 of a PNG hold the width, highest first, so this turns 1 into 65,537.
    huge[17] = 1;
    // BMP rows are filled up to four bytes, so a 2 by 2 image of 24 bits needs 16 and 15 are too
    // few. A negative height means rows from the top; INT32_MIN has no positive counterpart. When
    // each alpha byte is 0 the image counts as opaque, but a single other value makes them all
    // count. In a TGA run, 0x81 repeats the next pixel twice and 0x82 three times, too many for a
    // row of two.
    const struct {
        const char* what;
        // In the block formats, colours are mixed from two ends. Plain alpha: code 2 is two thirds
        // of red 255, so 170, and alpha 2 of 15 is 34. Mixed alpha: the ends are 70 and 0, and
        // code 2 gives 6/7 of 70, so 60. Three colours: with equal ends, code 3 is see-through. In
        // the longer header eight bytes are skipped, and 0x1234 holds alpha 1, red 2, green 3 and
        // blue 4, each times 17.
        Bytes file, pixels;
    } cases[] = {
        {"from the bottom", Bmp(1, 2, 24, 0, {}, {255, 0, 0, 0, 0, 0, 255, 0}), redOverBlue},
        {"from the top, no alpha", Bmp(1, -2, 32, 0, {}, {0, 0, 255, 0, 255, 0, 0, 0}), redOverBlue},
        {"some alpha", Bmp(2, 1, 32, 0, {}, {1, 2, 3, 0, 1, 2, 3, 9}), {3, 2, 1, 0, 3, 2, 1, 9}},
        {"16 bits", Bmp(2, 1, 16, 0, {}, {0x1F, 0, 0, 0x7C}), redOverBlue},
        {"masks", Bmp(2, 1, 16, 3, File(u32(0xF800), u32(0x7E0), u32(0x1F)), {0x1F, 0, 0, 0xF8}),
         redOverBlue},
        {"palette", Bmp(2, 1, 8, 0, {255, 0, 0, 0, 0, 0, 255, 0}, {0, 1, 0, 0}), redOverBlue},
        {"beyond the palette", Bmp(1, 1, 8, 0, {255, 0, 0, 0}, {1, 0, 0, 0}), none},
        {"too wide", Bmp(300, 1, 24, 0, {}, Bytes(900)), none},
        {"lowest height", Bmp(1, INT32_MIN, 24, 0, {}, Bytes(4)), none},
        {"cut short", Bmp(2, 2, 24, 0, {}, Bytes(15)), none},
        {"mirrored", Tga(2, 2, 1, 24, 0x10, {0, 0, 255, 255, 0, 0}), redOverBlue},
        {"a run", Tga(10, 2, 1, 32, 8, {0x81, 1, 2, 3, 4}), {3, 2, 1, 4, 3, 2, 1, 4}},
        {"a run too long", Tga(10, 2, 1, 24, 0, {0x82, 1, 2, 3}), none},
        {"5-6-5", Container(1, 2, 23, {0, 0xF8, 0x1F, 0}), redOverBlue},
        {"longer header", Container(1, 1, 26, {9, 9, 9, 9, 9, 9, 9, 9, 0x34, 0x12}), {34, 51, 68, 17}},
        {"three colours",
         Container(2, 1, 0x31545844, {0x1F, 0, 0x1F, 0, 0x0C, 0, 0, 0}),
         {0, 0, 255, 255, 0, 0, 0, 0}},
        {"plain alpha",
         Container(1, 1, 0x33545844, File(u64(2), u16(0xF800), u16(0), u32(2))),
         {170, 0, 0, 34}},
        {"mixed alpha",
         Container(1, 1, 0x35545844, File(u64(0x020046), u16(0x1F), u16(0), u32(0))),
         {0, 0, 255, 60}},
        {"unknown format", Container(1, 1, 27, Bytes(16)), none},
        {"a PNG that would be huge", huge, none},
    };
    // A refused file becomes an empty picture, which matches the cases that expect none.
    for (const auto& c : cases)
        EXPECT_EQ(DecodeClanMark(c.file).value_or(Picture()).pixels, c.pixels) << c.what;
}

TEST(ClanMarks, AreAskedForOnceReducedAndAskedForAgainAfterAClear) {
    SessionRig rig;
    ZoClanMarkStore::Boot();
    std::vector<u16> told;
    Subscription listening = ZoClanMarkStore::OnMarkReady.Subscribe([&](u16 clan) { told.push_back(clan); });
    auto answer = [&](const Bytes& image) {
        rig.Receive(0x3C, u8(35), u16(1), u16(0), u16(7), u16(2), u16(image.size()), ByteSpan(image));
    };
    // The first picture is too wide and is not kept, so the second round has to ask again. Within
    // a round the second request sends nothing.
    for (const Bytes& image : {Png(257, 1), Png(100, 30)}) {
        ZoClanMarkStore::RequestIfNeeded(*rig, 7, 2);
        ZoClanMarkStore::RequestIfNeeded(*rig, 7, 2);
        EXPECT_THAT(rig.Sent(), ElementsAre(WirePacket{0x3C, {35, 7, 0}}));
        answer(image);
    }
    const Ref<Sprite> shown = ZoClanMarkStore::Resolve(7, 0);
    // 100 by 30 is shrunk to a width of 64, and the height of 19.2 becomes 19.
    EXPECT_EQ(shown->Picture()->Size(), Vec2(64, 19));
    // The stored mark has number 2. Asking with 0 accepts it, asking with 3 does not.
    EXPECT_FALSE(ZoClanMarkStore::Resolve(7, 3));
    ZoClanMarkStore::Clear();
    EXPECT_THAT(told, ElementsAre(7, 7));
    // The Ref held here keeps the picture alive after the store has dropped it.
    EXPECT_TRUE(shown->Picture());
    EXPECT_FALSE(ZoClanMarkStore::Resolve(7, 2));
    listening.End();
}

TEST(ClanMarks, AnotherClientAsksWhenTheFirstHasGoneWithoutAnAnswer) {
    for (const bool closed : {true, false}) {
        SessionRig first, second;
        ZoClanMarkStore::Boot();
        // The listener lets both sessions ask, as plates of several clients would. The one that
        // has gone must not take the request.
        Subscription listening = ZoClanMarkStore::OnMarkReady.Subscribe([&](u16 clan) {
            for (SessionRig* rig : {&first, &second}) ZoClanMarkStore::RequestIfNeeded(**rig, clan, 2);
        });
        ZoClanMarkStore::RequestIfNeeded(*first, 7, 2);
        ZoClanMarkStore::RequestIfNeeded(*second, 7, 2);
        EXPECT_THAT(second.Sent(), IsEmpty());
        // Both ways of losing a session have to free the open request, otherwise clan 7 would stay
        // without a mark.
        closed ? first->Disconnect() : first->Fail("the server has gone");
        EXPECT_THAT(second.Sent(), ElementsAre(WirePacket{0x3C, {35, 7, 0}}));
        listening.End();
    }
}

}  // namespace ZoMobile
