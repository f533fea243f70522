/*
 * Checks how AssetStore finds, shares and decodes assets, working on real files in a temporary
 * folder. The fixture resets the store, registers a decoder for Word and mounts only the folder
 * inner, which leaves secret.txt on disk but outside every mount. A decoder works in two steps: it
 * reads the file's bytes and returns a function that makes the asset afterwards. The tests load
 * directly at first and later through LoadAsync, polling until Done.
 */
#include "engine/assets/asset_store.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/files.h"
#include "base/log.h"

namespace ZoMobile {

namespace {
struct Word : Object {
    explicit Word(std::string text) : text(std::move(text)) {}
    std::string text;
};

struct Assets : testing::Test {
    Assets() {
        AssetStore::Reset();
        // The text is copied into the returned function, which therefore doesn't rely on the
        // file's bytes when it runs.
        AssetStore::Register<Word>({".word", ".txt"}, [](const AssetFile& file) {
            if (file.bytes.empty()) throw DataError("an empty word");
            return [text = std::string(AsText(file.bytes))] { return MakeAsset<Word>(text); };
        });
        Write("inner/a.word", "A");
        // The file starts with a UTF-8 byte order mark. DataAsset::Text leaves it out, while Word
        // keeps it. The literal is split because B would otherwise count as a hex digit of the
        // escape before it.
        Write("inner/b.txt",
              "\xEF\xBB\xBF"
              "B");
        Write("inner/deep/c.word", "C");
        Write("inner/broken.word", "");
        Write("secret.txt", "secret");
        AssetStore::Mount(folder.Path() / "inner");
    }
    ~Assets() override { AssetStore::Reset(); }
    void Write(const char* name, std::string_view text) { Files::Replace(folder.Path() / name, text); }

    Files::TemporaryFolder folder;
};
}  // namespace

TEST_F(Assets, AreSharedAndFoundByPathAndKind) {
    auto word = AssetStore::Load<Word>("b");
    auto data = AssetStore::Load<DataAsset>("b");
    ASSERT_TRUE(word && data);
    EXPECT_EQ(data->Text(), "B");
    EXPECT_EQ(AssetStore::Load<Word>("b"), word);
    EXPECT_FALSE(AssetStore::Load<DataAsset>("a"));
    EXPECT_FALSE(AssetStore::Load<Word>("missing"));
    Log::Capture log;
    EXPECT_FALSE(AssetStore::Load<Word>("broken"));
    EXPECT_TRUE(log.Has("broken.word: an empty word"));

    // The id outlives the asset. Once the last reference to the word is gone, ReleaseUnused drops
    // it and the next Load makes one with another id, while data is still held here and stays the
    // same.
    auto id = word.Id();
    word = nullptr;
    AssetStore::ReleaseUnused();
    EXPECT_EQ(AssetStore::Load<DataAsset>("b"), data);
    EXPECT_NE(AssetStore::Load<Word>("b").Id(), id);
}

TEST_F(Assets, PathsCannotLeaveTheMountedFolders) {
    // The link itself lies in the mounted folder, but its target doesn't, so checking the path's
    // text alone would let it through.
    std::filesystem::create_symlink(folder.Path() / "secret.txt", folder.Path() / "inner/link.txt");
    for (std::string path : {"../secret", "deep/../../secret", "/../secret", "..\\secret", "link"}) {
        EXPECT_FALSE(AssetStore::Load<DataAsset>(path)) << path;
        EXPECT_FALSE(AssetStore::ReadFile(path + ".txt")) << path;
    }
    EXPECT_FALSE(AssetStore::ReadFile((folder.Path() / "secret.txt").string()));
}

TEST_F(Assets, BelowAFolderComeInOrderAndLaterMountsFirst) {
    Write("patch/deep/c.word", "new C");
    Write("patch/a/z.word", "Z");
    AssetStore::Mount(folder.Path() / "patch");
    std::string all;
    for (auto& word : AssetStore::LoadAll<Word>("")) all += word->text + ",";
    // Sorted by path: a, a/z, b, deep/c. The later mount's deep/c replaces the one in inner, and
    // broken is left out.
    EXPECT_EQ(all,
              "A,Z,\xEF\xBB\xBF"
              "B,new C,");
    EXPECT_EQ(AssetStore::LoadAll<Word>("a").size(), 2u) << "the path itself and below it";
    AssetStore::Mount(folder.Path() / "patch/a", "elsewhere");
    EXPECT_TRUE(AssetStore::Has<Word>("elsewhere/z"));
}

TEST_F(Assets, LoadInTheBackground) {
    auto first = AssetStore::LoadAsync<Word>("a");
    auto second = AssetStore::LoadAsync<Word>("a");
    auto broken = AssetStore::LoadAsync<Word>("broken");
    auto missing = AssetStore::LoadAsync<Word>("missing");
    EXPECT_TRUE(missing.Done());
    while (!first.Done() || !second.Done() || !broken.Done()) std::this_thread::yield();
    EXPECT_EQ(first.Result()->text, "A");
    EXPECT_EQ(first.Result(), second.Result());
    EXPECT_EQ(first.Result(), AssetStore::Load<Word>("a"));
    EXPECT_FALSE(broken.Result() || missing.Result());
}

TEST_F(Assets, WhatOneNeedsIsDecodedInTheBackgroundToo) {
    static std::thread::id decoder;
    AssetStore::Register<Word>({".word"}, [](const AssetFile&) {
        decoder = std::this_thread::get_id();
        return [] { return MakeAsset<Word>("A"); };
    });
    AssetStore::Register<Word>({".phrase"}, [](const AssetFile& file) {
        // A need that can't be found, like the second one, doesn't keep the phrase from loading.
        file.Needs<Word>("a");
        file.Needs<Word>("missing");
        return [] { return MakeAsset<Word>(AssetStore::Load<Word>("a")->text + "!"); };
    });
    Write("inner/call.phrase", "-");
    auto call = AssetStore::LoadAsync<Word>("call");
    while (!call.Done()) std::this_thread::yield();
    EXPECT_EQ(call.Result()->text, "A!");
    EXPECT_NE(decoder, std::this_thread::get_id());
}

}  // namespace ZoMobile
