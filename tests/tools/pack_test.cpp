/*
 * Tests the packing of asset folders from the outside: sources go into a temporary folder, are
 * packed, and are read back from the finished archive. The first test mounts the archive through
 * PhysicsFS, the second expects broken sources to throw a DataError with the file's name, and the
 * third joins ready archives and checks which copy of a path wins. Each case has its own temporary
 * folder, so nothing carries over between them.
 */
#include "tools/pack/pack.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <physfs.h>

#include "base/files.h"

using namespace ZoMobile;
using namespace ZoMobile::Tools;
using testing::HasSubstr;

// Needs PhysicsFS to be initialised and the archive mounted. An absent path gives the word
// "missing" instead of an error, so that presence and content can be checked with the same
// comparison.
static std::string ReadMounted(const char* path) {
    PHYSFS_File* file = PHYSFS_openRead(path);
    if (!file) return "missing";
    std::string content(static_cast<std::size_t>(PHYSFS_fileLength(file)), ' ');
    PHYSFS_readBytes(file, content.data(), content.size());
    PHYSFS_close(file);
    return content;
}

/// A second of silence.
static Bytes Wave() {
    // The sizes depend on each other: 8000 samples a second at 2 bytes each make 16000 bytes,
    // which is both the byte rate and the data length. The RIFF size adds the 36 header bytes that
    // follow it.
    ByteWriter wave;
    wave.Append(AsBytes("RIFF")).Put<std::uint32_t>(36 + 16000).Append(AsBytes("WAVEfmt "));
    wave.Put<std::uint32_t>(16).Put<std::uint16_t>(1).Put<std::uint16_t>(1).Put<std::uint32_t>(8000);
    wave.Put<std::uint32_t>(16000).Put<std::uint16_t>(2).Put<std::uint16_t>(16);
    wave.Append(AsBytes("data")).Put<std::uint32_t>(16000).Append(Bytes(16000));
    return wave.Release();
}

TEST(Pack, SourcesBecomeWhatTheClientMounts) {
    Files::TemporaryFolder folder;
    auto source = folder.Path() / "assets", archive = folder.Path() / "assets.zip";
    Files::Replace(source / "UI/login.json", "{ \"a\": [1,\n 2] }");
    Files::Replace(source / "Tables/zones.txt", "Z 21\r\n");
    Files::Replace(source / "Audio/click.wav", Wave());
    Files::Replace(source / "Audio/.note", "hidden");
    Pack pack;
    pack.AddFolder(source);
    pack.Write(archive);

    PHYSFS_init(nullptr);
    // A null mount point puts the archive at the root, so the paths below are relative to the
    // packed folder.
    ASSERT_TRUE(PHYSFS_mount(archive.c_str(), nullptr, 1));
    // JSON loses its whitespace, while the text table must keep even its CRLF.
    EXPECT_EQ(ReadMounted("UI/login.json"), R"({"a":[1,2]})");
    EXPECT_EQ(ReadMounted("Tables/zones.txt"), "Z 21\r\n");
    EXPECT_THAT(ReadMounted("Audio/click.ogg"), testing::StartsWith("OggS"));
    EXPECT_EQ(ReadMounted("Audio/.note"), "missing");
    PHYSFS_deinit();
}

TEST(Pack, BrokenSourcesAreNamed) {
    const std::string misspelt = R"({"upgrades": {}, "items": [{"id": 5000, "prize": 60}]})";
    // Here the wrong key sits in a shared block that the item takes in through "like". The message
    // must still name the item.
    const std::string shared =
        R"({"upgrades": {}, "shared": {"ring": {"prize": 60}}, "items": [{"id": 5000, "like": "ring"}]})";
    // Rows of two entries leave the fault empty, so for them just the file name and the colon are
    // required.
    for (const auto& [name, content, fault] : std::vector<std::array<std::string, 3>>{
             {"bad.json", "{ what"},
             {"bad.png", "{ what"},
             {"bad.glb", "{ what"},
             {"bad.wav", "{ what"},
             {"bad.items.json", misspelt, "item 5000: there is no value prize"},
             {"bad.items.json", shared, "item 5000: there is no value prize"},
         }) {
        Files::TemporaryFolder folder;
        Files::Replace(folder.Path() / name, content);
        try {
            Pack().AddFolder(folder.Path());
            // Reached only if the broken source was accepted.
            ADD_FAILURE() << content;
        } catch (const DataError& error) {
            EXPECT_THAT(error.what(), HasSubstr(name + ": " + fault));
        }
    }
}

TEST(Pack, WhatIsWrittenByHandTakesThePlaceOfWhatIsMade) {
    Files::TemporaryFolder folder;
    auto write = [&](const char* name, std::map<std::string, std::string> files) {
        Pack pack;
        for (const auto& [path, text] : files) pack.Add(path, Bytes(text.begin(), text.end()));
        pack.Write(folder.Path() / name);
        return folder.Path() / name;
    };
    const auto own = write("own", {{"harbour.ogg", "own"}}), joined = folder.Path() / "joined";
    const auto music = write("music", {{"harbour.ogg", "made"}, {"hill.ogg", "made"}});
    // Groups are ranked from first to last: harbour.ogg comes from "own" and hill.ogg from the
    // group behind it. Within one group there is no rank, so a path that occurs twice there is an
    // error, as the last line shows.
    JoinArchives({{own}, {music}}, joined);
    EXPECT_EQ(AsText(ReadFromArchive(joined, "harbour.ogg")), "own");
    EXPECT_EQ(AsText(ReadFromArchive(joined, "hill.ogg")), "made");
    EXPECT_THROW(JoinArchives({{own}, {music, music}}, joined), DataError);
}
