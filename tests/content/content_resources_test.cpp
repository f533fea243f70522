/*
 * Checks how resources are found across built-in files, a catalog and patched bundles. The fixture
 * writes both kinds of content into a temporary folder and mounts the built-in part. Mount then
 * writes a catalog and runs the mounting routine to its end. The tests compare the short texts
 * that come back, which differ by source, so a text tells where it came from. Several tests also
 * watch the local content version, which falls to 0 once a damaged bundle is noticed.
 */
#include "content/content_resources.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "base/clock.h"
#include "base/files.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/async_cache.h"
#include "content/patch_config.h"
#include "tools/pack/pack.h"

namespace ZoMobile {

namespace {

/// Built-in resources, and a patched folder with bundles and a catalog.
struct Content : testing::Test {
    Content() {
        Files::SetPersistentFolder(folder.Path() / "data");
        // Loading has two stages: the outer function sees the file, and the one it returns makes
        // the asset later. The inner one holds the bytes itself, because the reference to the file
        // need not outlive the outer call.
        AssetStore::Register<DataAsset>({".txt"}, [](const AssetFile& file) {
            return [bytes = file.bytes] { return MakeAsset<DataAsset>(bytes); };
        });
        Files::Replace(folder.Path() / "built/UI/ZO/page.txt", "built page");
        Files::Replace(folder.Path() / "built/Items/sword.txt", "built sword");
        AssetStore::Mount(folder.Path() / "built");
        // The sword is both here and among the built-in files, with different text, so a test can
        // tell which of the two won.
        Bundle("first.bundle", {{"a/sword.txt", "patched sword"}, {"a/axe.txt", "axe"}});
        Bundle("scene_world_ford.bundle", {{"Scenes/World_Ford.txt", "ford"}});
    }
    ~Content() override {
        ZoContentResources::Reset();
        ZoAsyncResourceCache::Reset();
        AssetStore::Reset();
    }

    void Bundle(const std::string& name, const std::vector<std::pair<std::string, std::string>>& files) {
        Tools::Pack pack;
        for (const auto& [path, text] : files) pack.Add(path, Bytes(text.begin(), text.end()));
        pack.Write(ZoPatchLocalState::LocalPathFor("Android/" + name));
    }
    // Replaces the catalog on disk and then steps the routine until it ends, with one manual frame
    // between steps. It may be called again in the same test, also after a refusal.
    bool Mount(const std::string& catalog) {
        Files::Replace(ZoPatchLocalState::LocalPathFor("catalog/content.json"), catalog);
        for (Routine mount = ZoContentResources::Mount(); mount.Step();) clock.Frame();
        return ZoContentResources::Ready();
    }
    static std::string Text(const Ref<DataAsset>& asset) {
        return asset ? std::string(asset->Text()) : "(none)";
    }
    static std::string Load(std::string_view path) { return Text(ZoContentResources::Load<DataAsset>(path)); }

    Files::TemporaryFolder folder;
    Clock::Manual clock;
};

// Holds awkward entries on purpose: a key in other case, an axe listed first with a bundle that is
// not there and then with a good one, a null entry, and an asset named with its extension.
const std::string Catalog = R"({"format": 1, "vantorVersion": "vantor-1", "platform": "Android",
    "bundles": ["first.bundle", "scene_world_ford.bundle"],
    "resources": [{"key": "items/SWORD", "asset": "a/sword", "bundle": "first.bundle"},
                  {"key": "Items/Axe", "asset": "a/axe", "bundle": "missing.bundle"},
                  {"key": "Items/Axe", "asset": "a/axe", "bundle": "first.bundle"}, null,
                  {"key": "Tools/Axe", "asset": "a/axe.txt", "bundle": "first.bundle"}]})";

}  // namespace

TEST_F(Content, ComesFromTheAppFirstAndThenFromTheCatalog) {
    EXPECT_EQ(Load("Items/axe"), "(none)");
    ASSERT_TRUE(Mount(Catalog)) << ZoContentResources::Error();
    EXPECT_EQ(Load("Items/sword"), "built sword");
    EXPECT_EQ(Load("Items/axe"), "axe");
    EXPECT_EQ(Load("Tools/Axe"), "axe") << "a catalog may name the whole file";
    // The two are the sword and the axe. The sword counts once although the app and the catalog
    // both have it, and Tools/Axe lies outside the folder. "Item" is merely the start of a folder
    // name and matches nothing.
    EXPECT_EQ(ZoContentResources::LoadAll<DataAsset>("items/").size(), 2u);
    EXPECT_EQ(ZoContentResources::LoadAll<DataAsset>("Item").size(), 0u);

    Ref<DataAsset> sword;
    // Waits in real time, since the manual clock does not drive background work. It gives up after
    // 2000 tries of about a millisecond each.
    for (int i = 0; i < 2000 && !ZoAsyncResourceCache::TryLoad("Items/sword", sword); ++i) usleep(1000);
    EXPECT_EQ(Text(sword), "patched sword") << "loads in the background ask the catalog first";
}

TEST_F(Content, ACatalogForAnotherAppIsRefused) {
    // Each catalog has its own flaw: a format of 2, a version that merely begins like the right
    // one, no list of bundles, or another platform. They must all end in the same message.
    for (const char* catalog :
         {R"({"format": 2, "vantorVersion": "vantor-1", "bundles": [], "resources": []})",
          R"({"vantorVersion": "vantor-12", "bundles": [], "resources": []})",
          R"({"vantorVersion": "vantor-1", "resources": []})",
          R"({"vantorVersion": "vantor-1", "platform": "Pad", "bundles": [], "resources": []})"}) {
        EXPECT_FALSE(Mount(catalog));
        EXPECT_EQ(ZoContentResources::Error(), "İçerik platformu veya Vantor sürümü uygulamayla uyumsuz.");
    }
    EXPECT_FALSE(Mount("{"));
    EXPECT_TRUE(Mount(Catalog));
}

TEST_F(Content, ScenesAreFoundInTheirBundles) {
    Mount(Catalog);
    EXPECT_EQ(ZoContentResources::FindSceneBundle("World_Ford"), "scene_world_ford.bundle");
    // A part of a scene's name must not be enough to find its bundle.
    EXPECT_FALSE(ZoContentResources::FindSceneBundle("World_Fo"));
    auto open = [&](const std::string& name) {
        for (Routine opening = ZoContentResources::EnsureBundleAsync(name); opening.Step();) usleep(1000);
        return ZoContentResources::Error();
    };
    EXPECT_EQ(open("scene_world_ford.bundle"), "");
    EXPECT_EQ(Load("Scenes/World_Ford"), "ford");
    EXPECT_EQ(open("scene_nowhere.bundle"), "Paket yok: scene_nowhere.bundle");
    Files::Replace(ZoPatchLocalState::LocalPathFor("Android/torn.bundle"), "torn");
    // A version other than 0 is set first, so that the fall to 0 below can be seen.
    ZoPatchLocalState::SetLocalContentVersion(7);
    EXPECT_EQ(open("torn.bundle"), "Paket açılamadı: torn.bundle");
    EXPECT_EQ(ZoPatchLocalState::LocalContentVersion(), 0) << "the next start has to look closer";
}

TEST_F(Content, DamageWithinABundleIsFoundToo) {
    ASSERT_TRUE(Mount(Catalog));
    ZoPatchLocalState::SetLocalContentVersion(7);
    EXPECT_EQ(Load("Items/Shield"), "(none)");
    EXPECT_EQ(ZoPatchLocalState::LocalContentVersion(), 7) << "what never was there is no damage";

    const auto file = ZoPatchLocalState::LocalPathFor("Android/first.bundle");
    Bytes bytes = *Files::Read(file);
    // Zeroes the first quarter and leaves the length as it was, so the size of the file gives no
    // hint of the damage.
    std::fill_n(bytes.begin(), bytes.size() / 4, std::uint8_t(0));
    Files::Replace(file, bytes);
    EXPECT_EQ(Load("Items/Axe"), "(none)");
    EXPECT_EQ(ZoPatchLocalState::LocalContentVersion(), 0);
}

TEST_F(Content, PathsInsideAssetsTakeTheSameWayAndNoneLeavesTheContent) {
    // The null entry makes way for one whose bundle path climbs out of the folder.
    ASSERT_TRUE(Mount(Replaced(Catalog, "null", R"({"key": "Out", "asset": "a", "bundle": "../a"})")));
    EXPECT_EQ(Text(AssetStore::Load<DataAsset>("Items/Axe")), "axe");
    // No bundle of that name exists here; the resource is found by what follows the bundle's name.
    EXPECT_EQ(Text(AssetStore::Load<DataAsset>("bundles/other.bundle/Items/Axe")), "axe")
        << "as a model names it";
    EXPECT_EQ(Load("Out"), "(none)");
    // Seen from the mounted folder, this path leads back to a file that does exist, so it must be
    // the path itself that is refused.
    EXPECT_EQ(Load("../built/Items/sword"), "(none)");

    // The catalog does not list this bundle. Once opened, it adds its files by their own paths,
    // but the built-in sword still goes first.
    Bundle("Scene_World_Late.bundle", {{"Items/sword.txt", "late sword"}, {"Late.txt", "late"}});
    ASSERT_TRUE(ZoContentResources::EnsureBundle("Scene_World_Late.bundle"));
    EXPECT_EQ(Load("Late"), "late");
    EXPECT_EQ(Load("Items/sword"), "built sword");
}

TEST_F(Content, ATableThatWasMissingIsReadAgainOnceThereIsACatalog) {
    // Static, so that the lambda can count without capturing anything.
    static int reads = 0;
    static LazyTable<std::string> axe{[] { return Load("Items/Axe"); }},
        sword{[] { return ++reads, Load("Items/sword"); }};
    EXPECT_EQ(*axe + *sword, "(none)built sword");
    ASSERT_TRUE(Mount(Catalog));
    EXPECT_EQ(*axe + *sword, "axebuilt sword");
    // The sword was found the first time and is not read again; the axe was missing, so mounting
    // the catalog makes its table read anew.
    EXPECT_EQ(reads, 1);
    LazyTables::ResetAll();
    EXPECT_FALSE(axe.IsRead());
}

}  // namespace ZoMobile
