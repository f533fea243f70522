/*
 * Checks how encoded pictures become textures, and how textures and sprites treat areas that do
 * not fit. Pixels are written as PNG or taken from an embedded JPEG and read back, with rows
 * running from the bottom up. Broken variants are made from a valid file by cutting it or changing
 * a few bytes, and reading them directly has to throw a DataError. Through the asset store the
 * container is checked on loading, while a failure to unpack comes to light later and goes to the
 * log.
 */
#include <gmock/gmock.h>
#include <zlib.h>

#include "base/crypto.h"
#include "base/errors.h"
#include "base/files.h"
#include "base/log.h"
#include "engine/draw/drawing.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/sprite.h"
#include "engine/draw/texture_array.h"

namespace ZoMobile {
namespace {

// 2 x 2: red and green above blue and half-transparent white.
const Bytes Corners = {0, 0, 255, 255, 255, 255, 255, 128, 255, 0, 0, 255, 0, 255, 0, 255};

TEST(Pictures, PngComesBackWithItsRowsFromTheBottomUp) {
    auto read = ReadPicture(WritePng(2, 2, Corners));
    EXPECT_EQ(read->Pixels(), Corners);
    // Corners begins with the bottom row, so (0, 0) is blue and the top right pixel (1, 1) is
    // green.
    EXPECT_EQ(read->Pixel(0, 0), Color(0, 0, 1, 1));
    EXPECT_EQ(read->Pixel(1, 1), Color(0, 1, 0, 1));
}

// 8 x 16: red above blue.
constexpr auto Jpeg =
    "/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAAMCAgMCAgMDAwMEAwMEBQgFBQQEBQoHBwYIDAoMDAsKCwsNDhIQDQ4RDg"
    "sLEBYQERMUFRUVDA8XGBYUGBIUFRT/2wBDAQMEBAUEBQkFBQkUDQsNFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQU"
    "FBQUFBQUFBQUFBQUFBQUFBQUFBQUFBT/wAARCAAQAAgDAREAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAABwj/xA"
    "AUEAEAAAAAAAAAAAAAAAAAAAAA/8QAFQEBAQAAAAAAAAAAAAAAAAAACQf/xAAUEQEAAAAAAAAAAAAAAAAAAAAA/9oA"
    "DAMBAAIRAxEAPwCdEMKmAjjB0f/Z";

TEST(Pictures, JpegToo) {
    const Bytes file = *FromBase64(Jpeg);
    auto read = ReadPicture(file);
    EXPECT_EQ(read->Size(), Vec2(8, 16));
    // JPEG is lossy, so the colours only have to come close. Row 14 of 16 is near the top and red,
    // row 1 near the bottom and blue.
    EXPECT_GT(read->Pixel(3, 14).r, 0.95f);
    EXPECT_GT(read->Pixel(3, 1).b, 0.95f);
    EXPECT_EQ(read->Pixel(3, 1).a, 1);
    EXPECT_THROW(ReadPicture(ByteSpan(file).first(150)), DataError);
}

TEST(Pictures, AJpegOfEndlessScansIsRefused) {
    // Turns the baseline JPEG into a progressive one by changing its frame marker from C0 to C2,
    // then replaces its scans with the wanted number of empty ones and closes it with the end
    // marker.
    auto progressive = [](int scans) {
        Bytes file = *FromBase64(Jpeg);
        auto marker = [&](std::uint8_t kind) { return std::ranges::search(file, Bytes{0xFF, kind}).begin(); };
        marker(0xC0)[1] = 0xC2;
        // Each scan added below is a bare header of 10 bytes with no data after it. 5000 of them
        // take only 50 kB, yet they ask the decoder for 5000 passes over the picture.
        file.erase(marker(0xDA), file.end());
        while (scans--) file.insert(file.end(), {0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 0, 0});
        file.insert(file.end(), {0xFF, 0xD9});
        return file;
    };
    EXPECT_EQ(DecodePicture(progressive(10)).height, 16);
    EXPECT_THROW(DecodePicture(progressive(5000)), DataError);
}

TEST(Pictures, BrokenOnesAreRefused) {
    const Bytes file = WritePng(2, 2, Corners);
    // Removes the 12 bytes of the end chunk, the 4 of the data's checksum and 14 bytes before
    // them.
    EXPECT_THROW(ReadPicture(ByteSpan(file).first(file.size() - 30)), DataError);
    Bytes huge = file;
    huge[16] = huge[20] = 0x7F;  // width and height of two thousand million
    EXPECT_THROW(ReadPicture(huge), DataError);
    EXPECT_THROW(ReadPicture(AsBytes("GIF89a is another kind")), DataError);
    EXPECT_THROW(ReadPicture({}), DataError);
    EXPECT_THROW(ReadPicture(Bytes{0xFF, 0xD8, 0xFF, 0xE0, 0, 16, 'J', 'F', 'I', 'F'}), DataError);
}

TEST(Pictures, OnesThatAreAwaitedHaveTheirSizeAtOnceAndTheirPixelsWhenTheyAreRead) {
    Drawing::Register();
    AssetStore::Reset();
    Files::TemporaryFolder folder;
    AssetStore::Mount(folder.Path());
    const Bytes file = WritePng(2, 2, Corners);
    Files::Replace(folder.Path() / "whole.png", file);
    Files::Replace(folder.Path() / "cut.png", ByteSpan(file).first(file.size() - 30));
    Bytes damaged = file;
    // The last 16 bytes are the data's checksum and the end chunk, so this flips a bit in the data
    // while its checksum stays as it was.
    damaged[file.size() - 20] ^= 1;
    Files::Replace(folder.Path() / "damaged.png", damaged);
    // All its sums fit, but its pixels are no packed data.
    Bytes lying = file;
    // A PNG checksum covers a chunk's name and data but not its length, so the range starts at the
    // letters IDAT. The data follows 4 bytes later, and a 0 there is no valid zlib header.
    const std::size_t data = std::size_t(std::ranges::search(lying, AsBytes("IDAT")).begin() - lying.begin());
    lying[data + 4] = 0;
    const std::size_t end = lying.size() - 16;
    const auto sum = crc32(0, &lying[data], uInt(end - data));
    // PNG stores numbers with the highest byte first, hence shifts of 24, 16, 8 and 0.
    for (int i = 0; i < 4; ++i) lying[end + i] = std::uint8_t(sum >> (24 - 8 * i));
    Files::Replace(folder.Path() / "lying.png", lying);

    Log::Capture log;
    EXPECT_FALSE(AssetStore::Load<Texture>("cut") || AssetStore::Load<Texture>("damaged"));
    EXPECT_TRUE(log.Has("damaged.png"));
    // The file named lying passes the checks that stop the other two, so it loads. Unpacking fails
    // later and leaves 2 * 2 * 4 = 16 zero bytes.
    const auto whole = AssetStore::Load<Texture>("whole"), blank = AssetStore::Load<Texture>("lying");
    EXPECT_EQ(whole->Size(), Vec2(2));
    EXPECT_EQ(whole->Pixels(), Corners);
    EXPECT_TRUE(whole->Complete());
    ASSERT_TRUE(blank);
    EXPECT_EQ(blank->Pixels(), Bytes(16, 0));
    EXPECT_TRUE(log.Has("lying: PNG"));

    // The same 16 bytes as a strip 1 wide and 4 high make four slices. The name to load leaves out
    // the whole ending .slices.png.
    Files::Replace(folder.Path() / "stack.slices.png", WritePng(1, 4, Corners));
    const auto stack = AssetStore::Load<TextureArray>("stack");
    ASSERT_TRUE(stack);
    EXPECT_EQ(stack->Slices(), 4);
    // Resets the store while the mounted folder still exists; the folder goes at the end of the
    // scope.
    AssetStore::Reset();
}

TEST(Textures, UpdateWritesAPartAndRefusesWhatDoesNotFit) {
    auto texture = Texture::Make(3, 2, Bytes(6, 0), TextureFormat::Alpha8);
    // The arguments are x, y, width and height: 10 goes to (1, 1) and 255 to (2, 1), while (0, 1)
    // keeps its 0.
    texture->Update(1, 1, 2, 1, Bytes{10, 255});
    EXPECT_EQ(texture->Pixel(2, 1), Color(1, 1, 1, 1));
    EXPECT_EQ(texture->Pixel(0, 1).a, 0);
    // x 2 plus width 2 is 4, past the texture's width of 3. The next call fits but brings two
    // bytes for one pixel.
    EXPECT_THROW(texture->Update(2, 0, 2, 1, Bytes{1, 2}), ArgumentError);
    EXPECT_THROW(texture->Update(0, 0, 1, 1, Bytes{1, 2}), ArgumentError);
    texture->ReleasePixels();
    EXPECT_THROW(texture->Pixel(0, 0), ArgumentError);
}

TEST(Sprites, AreCutOffAtTheirTexture) {
    auto texture = Texture::Make(4, 4, Bytes(64));
    auto sprite = Sprite::Make(texture, {2.5f, -1, 10, 3});
    // x would run from 2.5 to 12.5 and ends at 4, which leaves 1.5; y would run from -1 to 2 and
    // starts at 0, which leaves 2. Divided by the texture's size of 4 this gives the Uv below.
    EXPECT_EQ(sprite->Pixels(), (Rect{2.5f, 0, 1.5f, 2}));
    EXPECT_EQ(sprite->Uv(), (Rect{0.625f, 0, 0.375f, 0.5f}));
}

}  // namespace
}  // namespace ZoMobile
