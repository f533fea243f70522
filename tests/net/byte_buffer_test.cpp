#include "net/byte_buffer.h"

#include <gtest/gtest.h>

namespace ZoMobile {

TEST(ByteBuffer, WritesTextsByTheLengthInForce) {
    ZoByteBuffer buffer;
    buffer.WriteZoString("abc");
    buffer.SByte();
    buffer.WriteZoText("ğış漢");
    EXPECT_EQ(AsText(buffer.View()), std::string_view("\3\0abc\4\xF0\xFD\xFE?", 10));
    buffer.DByte();
    EXPECT_EQ(buffer.ReadZoString(), "abc");
    buffer.SByte();
    EXPECT_EQ(buffer.ReadZoText(), "ğış?");
}

TEST(ByteBuffer, AShortReadSaysWhatWasAskedAndReadsNothing) {
    ZoByteBuffer buffer = ZoByteBuffer::Of(std::uint8_t{1}, std::uint16_t{0x0302});
    try {
        buffer.ReadUInt32();
        FAIL();
    } catch (const ShortRead& error) {
        EXPECT_STREQ(error.what(),
                     "ZoByteBuffer: 4 bayt okunmak istendi ama yalniz 3 bayt kaldi (rpos=0, size=3).");
    }
    EXPECT_EQ(buffer.ReadUInt8(), 1);
}

}  // namespace ZoMobile
