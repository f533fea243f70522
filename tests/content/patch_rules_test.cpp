/*
 * Checks the rules that need no server: which paths and manifests are accepted, how addresses are
 * completed, when layouts are redirected and how a transfer is measured. Manifest tests start from
 * GoodManifest, spoil one thing and compare the text that Refusal returns. Validation and path
 * lookup also create folders on disk, so tests of these use the PatchFolder fixture with its
 * temporary folder. Tests that deploy a configuration set it back to an empty one at the end, as
 * it is shared.
 */
#include <gtest/gtest.h>

#include "base/deployment.h"
#include "base/files.h"
#include "content/client_profile.h"
#include "content/patch_config.h"
#include "content/patch_manifest.h"
#include "content/patch_progress.h"

namespace ZoMobile {

namespace {

struct PatchFolder : testing::Test {
    PatchFolder() { Files::SetPersistentFolder(folder.Path()); }
    Files::TemporaryFolder folder;
};

ZoPatchVersion GoodManifest() {
    ZoPatchVersion manifest;
    manifest.contentVersion = 3;
    // The tests below count on this order: entry 0 is the catalog and entry 1 the bundle. The
    // second hash is in capitals, which must be accepted as well.
    manifest.files = {{"catalog/content.json", 5, std::string(64, 'a')},
                      {"Android/world.bundle", 9, std::string(64, 'B')}};
    return manifest;
}

// Turns the refusal into its text, and acceptance into an empty one. Just DataError is caught;
// another exception fails the test.
std::string Refusal(const ZoPatchVersion& manifest, int installed = 10) {
    try {
        manifest.Validate(installed);
        return "";
    } catch (const DataError& error) {
        return error.what();
    }
}

}  // namespace

TEST_F(PatchFolder, ManifestPathsNeverLeaveTheFolder) {
    auto root = ZoPatchLocalState::RootDir();
    // Backslashes count as separators. Paths are compared element by element, so the doubled slash
    // makes no difference. The lookup also creates the parent folder, as the next line shows.
    EXPECT_EQ(ZoPatchLocalState::LocalPathFor("Android\\maps//a.bundle"), root / "Android/maps//a.bundle");
    EXPECT_TRUE(std::filesystem::is_directory(root / "Android/maps"));
    // Among these are absolute paths, a drive letter, steps upwards with either slash, and paths
    // that end without a file name.
    for (std::string_view path :
         {"", " ", "/etc/passwd", "\\x", "C:/x", "a/../../x", "..", "a/.", "a\\..\\b", "a/"})
        EXPECT_THROW(ZoPatchLocalState::LocalPathFor(path), DataError) << path;
}

TEST_F(PatchFolder, AManifestIsRefusedWithItsReason) {
    EXPECT_EQ(Refusal(GoodManifest()), "");
    EXPECT_EQ(Refusal({}), "Patch manifesti boş veya geçersiz.");
    struct Case {
        const char* reason;
        std::function<void(ZoPatchVersion&)> spoil;
    };
    // Each case spoils a fresh copy of the good manifest, so the reason can only come from that
    // one change. A minimum app version of 11 is just above the 10 that Refusal assumes to be
    // installed.
    for (const Case& spoilt : {
             Case{"Patch bu cihazın platformuna ait değil.", [](auto& m) { m.platform = "android"; }},
             Case{"Yeni uygulama sürümünü yüklemelisin.", [](auto& m) { m.minApkVersion = 11; }},
             Case{"Dosya boyutu/hash eksik.", [](auto& m) { m.files[0].size = 0; }},
             Case{"Dosya boyutu/hash eksik.", [](auto& m) { m.files[1].sha256[3] = 'g'; }},
             Case{"Geçersiz patch yolu", [](auto& m) { m.files[1].path = "Android/../../x"; }},
             Case{"Geçersiz veya yinelenen dosya yolu.", [](auto& m) { m.files[1].path = "android/x"; }},
             Case{"Geçersiz veya yinelenen dosya yolu.",
                  [](auto& m) {
                      // Differs from the bundle already listed only in case, so it counts as a
                      // duplicate.
                      m.files.push_back({"Android/WORLD.bundle", 1, std::string(64, '0')});
                  }},
             Case{"Geçersiz veya yinelenen dosya yolu.",
                  [](auto& m) {
                      // With slashes and case evened out, this file lies inside
                      // "Android/world.bundle", which would then have to be a file and a folder at
                      // once.
                      m.files.push_back({"Android//World.bundle\\x", 1, std::string(64, '0')});
                  }},
             Case{"Oyun içerik kataloğu yok. Örnek patch ile giriş açılamaz.",
                  [](auto& m) { m.files.erase(m.files.begin()); }},
         }) {
        auto manifest = GoodManifest();
        spoilt.spoil(manifest);
        EXPECT_EQ(Refusal(manifest), spoilt.reason);
    }
}

TEST_F(PatchFolder, AFileThatAMistakenManifestLeftMakesWayForAFolder) {
    // A plain file stands where the manifest needs a folder. Validation has to replace it, not
    // just accept the path.
    Files::Replace(ZoPatchLocalState::RootDir() / "Android/maps", "x");
    auto manifest = GoodManifest();
    manifest.files[1].path = "Android/maps/north/a.bundle";
    EXPECT_EQ(Refusal(manifest), "");
    EXPECT_TRUE(std::filesystem::is_directory(ZoPatchLocalState::RootDir() / "Android/maps/north"));
}

TEST(PatchManifest, OnDemandFilesWaitUntilTheyAreAskedFor) {
    // The prefix counts in any case, but only at the start of the file's own name: in the third
    // entry it is the folder that has it. The fourth field can put off a file with an ordinary
    // name.
    EXPECT_TRUE((ZoPatchFileEntry{"Android/RES_gmpanel_1.bundle", 1, ""}.IsOnDemand()));
    EXPECT_TRUE((ZoPatchFileEntry{"Android/a.bundle", 1, "", false}.IsOnDemand()));
    EXPECT_FALSE((ZoPatchFileEntry{"Android/res_gmpanel_/a.bundle", 1, ""}.IsOnDemand()));
}

TEST(PatchConfig, AddressesAreCompletedAndLimitsKept) {
    ZoPatchConfig config;
    // Blanks are trimmed and the missing slash is added. The timeout of 5 seconds is raised to the
    // lower limit of 10.
    config.patchBaseUrl = " http://patch.example/mobilpach ";
    config.requestTimeoutSeconds = 5;
    EXPECT_EQ(config.VersionUrl(), "http://patch.example/mobilpach/version.json");
    EXPECT_EQ(config.RequestTimeoutSeconds(), 10);
    // An address from the deployment goes before the one in the config.
    Deployment::Use(R"({"profile": {"patchBaseUrl": "https://own.example/"}})");
    EXPECT_EQ(config.PatchBaseUrl(), "https://own.example/");
    Deployment::Use("{}");
}

TEST(PatchPlatform, AnIosAddressIsSecureOrTheKnownHost) {
    // The host deployed here is the one that may be reached without encryption; a port or another
    // host loses that exception.
    Deployment::Use(R"({"patch": {"patchBaseUrl": "http://patch.example/m/"}})");
    EXPECT_EQ(ZoPatchPlatform::ValidateIosBaseUrl(" HTTPS://Other.example/x// "), "https://other.example/x/");
    EXPECT_EQ(ZoPatchPlatform::ValidateIosBaseUrl("http://PATCH.example"), "http://patch.example/");
    for (const char* url :
         {"http://other.example/", "http://patch.example:8080/", "https://me@other.example/",
          "https://other.example/?a", "https://other.example/#a", "ftp://other.example/", ""})
        EXPECT_THROW(ZoPatchPlatform::ValidateIosBaseUrl(url), DataError) << url;
    Deployment::Use("{}");
}

TEST(ClientProfile, ClassicScopesRedirectLayoutsWhileOneIsOpen) {
    EXPECT_FALSE(ZoClientProfile::OverridePath("UI/ZO/co_login_us"));
    // Scopes nest: the end of the inner one must not close the outer, so the redirect below still
    // holds.
    auto outer = ZoClientProfile::ClassicUi();
    { auto inner = ZoClientProfile::ClassicUi(); }
    EXPECT_EQ(ZoClientProfile::OverridePath("ui/zo/Co_Login"), "UI/ZO1098/Co_Login");
    EXPECT_FALSE(ZoClientProfile::OverridePath("UI/Loading/x"));
}

TEST(TransferMeter, SmoothsTheRateAndNoticesAStall) {
    ZoPatchTransferMeter meter;
    meter.Reset(10);
    meter.BeginRequest(10);
    // The first 1000 bytes come after 0.1 seconds, too soon for a rate. At 11 there are 2000 bytes
    // in one second, so 2000 per second, and by 14 three silent seconds have brought it to 0.
    meter.Observe(1000, 10.1);
    EXPECT_EQ(meter.BytesPerSecond(10.1), 0) << "no sample yet";
    meter.Observe(2000, 11);
    EXPECT_DOUBLE_EQ(meter.BytesPerSecond(11), 2000);
    EXPECT_EQ(meter.BytesPerSecond(14), 0);
    meter.BeginRequest(15);
    // Counts from zero within the new request, so the total is 2000 + 500 = 2500.
    meter.Observe(500, 15.5);
    EXPECT_EQ(meter.DownloadedBytes(), 2500);
    // 20 bytes are left at 10 per second, which takes 2 seconds. Without a rate the answer is -1.
    EXPECT_DOUBLE_EQ(ZoPatchTransferMeter::RemainingSeconds(10, 30, 10), 2);
    EXPECT_EQ(ZoPatchTransferMeter::RemainingSeconds(10, 30, 0), -1);
}

}  // namespace ZoMobile
