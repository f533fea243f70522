#include "net/frames.h"

#include <gmock/gmock.h>

#include "net/crc32.h"
#include "net/lzf.h"

namespace ZoMobile {

using testing::ElementsAre;
using testing::ElementsAreArray;

/// What a framer makes of bytes that arrive in these pieces: "opcode payload" or an error.
static std::vector<std::string> Framed(const std::vector<std::string_view>& pieces) {
    std::vector<std::string> seen;
    ZoPacketFramer framer;
    framer.PacketParsed = [&](ZoPacket packet) {
        seen.push_back(std::to_string(packet.Opcode) + " " + std::string(AsText(packet.Payload.View())));
    };
    framer.ProtocolError = [&](std::string error) { seen.push_back(std::move(error)); };
    for (auto piece : pieces) framer.Feed(AsBytes(piece));
    return seen;
}

TEST(Frames, AreWrittenAsBothServersExpectThem) {
    ZoPacketWriter writer;
    Bytes out;
    EXPECT_TRUE(writer.Encode(0x10, Bytes{1, 2}, out));
    EXPECT_TRUE(writer.Encode(0x11, {}, out));
    EXPECT_FALSE(writer.Encode(0x12, Bytes(MaxPacketSize), out)) << "no room for the opcode";
    EXPECT_THAT(out, ElementsAreArray({0xAA, 0x55, 3, 0, 0x10, 1, 2, 0x55, 0xAA,  //
                                       0xAA, 0x55, 1, 0, 0x11, 0x55, 0xAA}));
}

TEST(Frames, AreCutFromPiecesOfAnySize) {
    using namespace std::string_literals;
    std::string two = "\xAA\x55\x03\0!ab\x55\xAA\xAA\x55\x01\0A\x55\xAA"s;
    std::vector<std::string_view> singleBytes;
    for (std::size_t i = 0; i < two.size(); ++i) singleBytes.push_back(std::string_view(two).substr(i, 1));
    EXPECT_THAT(Framed({two}), ElementsAre("33 ab", "65 "));
    EXPECT_THAT(Framed(singleBytes), ElementsAre("33 ab", "65 "));
}

TEST(Frames, ReportDefectsAndGoOn) {
    using namespace std::string_view_literals;
    std::string_view good = "\xAA\x55\x01\0A\x55\xAA"sv;
    struct Case {
        std::string_view bad;
        const char* error;
    } cases[] = {
        {"\x55\xAA\x01\0A\x55\xAA"sv, "Gecersiz baslik: 0xAA55 (beklenen 0x55AA)"},
        {"\xAA\x55\0\0\x55\xAA"sv, "Opcode'suz paket (uzunluk=0)"},
        {"\xAA\x55\x01\x80"sv, "Paket cok buyuk: 32769 > 32768"},
        {"\xAA\x55\x01\0A\x55\xAB"sv, "Gecersiz sonek: 0xAB55 (beklenen 0xAA55)"},
    };
    for (const auto& [bad, error] : cases) EXPECT_THAT(Framed({bad, good}), ElementsAre(error, "65 "));
    std::string together = std::string(cases[3].bad) + std::string(good);
    EXPECT_EQ(Framed({together}).size(), 2u) << "a wrong tail costs one frame only";
}

TEST(LoginCipher, WrapsEachSideInItsOwnWay) {
    CipherSettings settings{"0123456789ABCDEF", 0x1234, 0x4567, 157, 0xBEEF};
    TqCryption cipher(settings, 0x1122334455667788);
    Bytes sent = cipher.BuildOutgoingEncryptedBody(0xF3, Bytes{7}, 1);
    EXPECT_NE(sent[4], 0xF3);
    cipher.EncryptOrDecrypt(sent);
    ByteReader reader(sent);
    EXPECT_EQ(reader.U32(), 1u);
    EXPECT_THAT(reader.Take(2), ElementsAre(0xF3, 7));
    EXPECT_EQ(reader.U32(), Crc32::Compute(ByteSpan(sent).first(6), 0xFFFFFFFF));

    Bytes answer{0xEF, 0xBE, 9, 9, 9, 0xF3, 1, 2};
    cipher.EncryptOrDecrypt(answer);
    ZoPacket packet = cipher.DecodeIncomingEncryptedBody(answer);
    EXPECT_EQ(packet.Opcode, 0xF3);
    EXPECT_THAT(packet.Payload.View(), ElementsAre(1, 2));
    EXPECT_THROW(cipher.DecodeIncomingEncryptedBody(ByteSpan(answer).first(5)), DataError);
    EXPECT_THROW(TqCryption(settings, 1).DecodeIncomingEncryptedBody(answer), DataError);
}

TEST(LoginCipher, SumsAsTheServersDo) {
    EXPECT_EQ(Crc32::Compute(AsBytes("123456789"), 0xFFFFFFFF), 0x340BC6D9u);
    EXPECT_EQ(Crc32::Compute(AsBytes("123456789"), 0), 0x2DFD2D88u);
}

TEST(Lzf, DecodesToExactlyTheExpectedSize) {
    EXPECT_THAT(LzfDecompress::Decompress(Bytes{2, 'a', 'b', 'c'}, 3), ElementsAre('a', 'b', 'c'));
    EXPECT_EQ(LzfDecompress::Decompress(Bytes{0, 'a', 0xE0, 0, 0}, 10), Bytes(10, 'a'));
    struct Case {
        Bytes input;
        std::size_t expected;
        const char* error;
    } cases[] = {
        {{2, 'a', 'b', 'c'}, 4, "LZF: cozulen boyut beklenenle uyusmuyor (op=3 expected=4)"},
        {{2, 'a', 'b', 'c'}, 2, "LZF: cikis tamponu yetersiz (literal)"},
        {{2, 'a', 'b'}, 3, "LZF: girdi tamponu yetersiz (literal)"},
        {{0, 'a', 0x20, 1}, 4, "LZF: gecersiz geri-referans"},
        {{0, 'a', 0x20}, 4, "LZF: girdi tamponu yetersiz (ref len)"},
        {{0, 'a', 0xE0, 0}, 10, "LZF: girdi tamponu yetersiz (ref len uzatma)"},
        {{0, 'a', 0xE0, 0, 0}, 9, "LZF: cikis tamponu yetersiz (ref)"},
    };
    for (const auto& [input, expected, error] : cases) {
        try {
            LzfDecompress::Decompress(input, expected);
            ADD_FAILURE() << error;
        } catch (const DataError& thrown) {
            EXPECT_STREQ(thrown.what(), error);
        }
    }
}

}  // namespace ZoMobile
