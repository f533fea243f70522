/*
 * Runs the patch downloader against a real web server on loopback and looks at what ends up on the
 * device. Publish builds a manifest from the files map, Answer serves that map, and spoil lets a
 * test change an answer just before it goes out. Run drives one check to its end and gives the
 * outcome as "+code" or "-reason". The list of requests is emptied at the start of each Run, so
 * afterwards it shows what that run alone has asked for.
 */
#include "content/patch_downloader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "base/clock.h"
#include "base/crypto.h"
#include "base/deployment.h"
#include "base/files.h"
#include "base/log.h"
#include "base/settings.h"
#include "base/text.h"
#include "content/apk_version.h"
#include "content/patch_config.h"
#include "realm/servers/web_server.h"

namespace ZoMobile {

namespace {

/// A patch server on loopback and a fresh device.
struct PatchServer : testing::Test {
    PatchServer() {
        Files::SetPersistentFolder(folder.Path());
        Settings::Reset();
        // Port 0 lets the system pick a free one, which then goes into the deployed address. The
        // loop already exists here, because members are built before the constructor's body runs.
        port = Realm::ServeWeb(loop, 0, [this](const Realm::WebRequest& request) { return Answer(request); });
        Deployment::Use(R"({"patch": {"patchBaseUrl": "http://127.0.0.1:)" + std::to_string(port) +
                        R"(/m"}})");
        Publish(7);
    }
    ~PatchServer() override { Deployment::Use("{}"); }

    Realm::WebAnswer Answer(const Realm::WebRequest& request) {
        // Drops the leading "/m/" of three characters and restores spaces, so
        // "/m/Android/world%20map.bundle" becomes the key "Android/world map.bundle".
        std::string path = Replaced(request.path.substr(3), "%20", " ");
        // A range request is noted with its header after a space, as in "version.json bytes=10-",
        // so tests can see where a download was taken up again.
        asked.push_back(path + (request.headers.contains("range") ? " " + request.headers.at("range") : ""));
        Realm::WebAnswer answer;
        if (!files.contains(path)) answer.status = 404;
        if (answer.status == 404)
            answer.body = std::string(400, '!');
        else
            answer.body = files.at(path);
        // Comes last, so a test can overrule status, headers and body, even those of a 404.
        if (spoil) spoil(path, answer);
        return answer;
    }
    // Hashes the files as they are at this moment. A test that changes the map afterwards serves
    // content that no longer fits the manifest. The two standard files are set anew, while others
    // that a test has added stay and are listed too.
    void Publish(int version) {
        files["catalog/content.json"] = "{}";
        files["Android/world map.bundle"] = std::string(100'000, 'w');
        std::string list;
        for (const auto& [path, content] : files) {
            // The manifest cannot list itself: its own text would change its hash.
            if (path == "version.json") continue;
            ZoPatchFileEntry entry{path, static_cast<std::int64_t>(content.size()),
                                   LowerHex(Sha256::Of(AsBytes(content)))};
            list += (list.empty() ? "" : ",") + WriteJson(entry);
        }
        // The manifest starts with a UTF-8 byte order mark, which the client has to accept.
        files["version.json"] =
            "\xEF\xBB\xBF{\"contentVersion\":" + std::to_string(version) + ",\"files\":[" + list + "]}";
    }
    /// Runs a check to its end; what it ended with.
    std::string Run() {
        // Stays empty until Finished fires, and the sign in front makes it non-empty even when the
        // code is empty. The loop below relies on that to know when to stop.
        std::string result;
        auto listening = patch.Finished.Subscribe(
            [&](bool ok, const std::string& code) { result = (ok ? "+" : "-") + code; });
        {
            std::vector<std::string> none;
            // Answer fills the list on the server's loop, so it is swapped there too.
            loop.Do([&] { asked.swap(none); });
        }
        patch.BeginCheckAndPatch();
        // Sleeps for real, because the server answers in real time. After 20,000 rounds, at least
        // 20 seconds, it gives up and returns an empty result.
        for (int i = 0; result.empty() && i < 20'000; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Clock::BeginFrame();
            patch.Step();
        }
        listening.End();
        return result;
    }
    std::string Installed(const std::string& path) {
        return Files::ReadText(ZoPatchLocalState::RootDir() / path).value_or("(none)");
    }

    Files::TemporaryFolder folder;
    std::map<std::string, std::string> files;
    std::function<void(const std::string&, Realm::WebAnswer&)> spoil;
    std::vector<std::string> asked;
    int port = 0;
    ZoPatchDownloader patch;
    // Declared last and so destroyed first, while the map, the list and the function that Answer
    // uses still exist.
    Realm::ServerLoop loop;
};

const std::string Map = "Android/world map.bundle";

}  // namespace

TEST_F(PatchServer, BringsAFreshDeviceUpToDateAndThenLeavesItAlone) {
    // A partial file is named after its target, a hash and ".partial". The first is a leftover of
    // the map itself and has to go. The second belongs to a file called "world map.bundle.list",
    // which merely begins alike, and has to stay.
    const std::string ofOldVersion = Map + "." + std::string(64, 'a') + ".partial";
    const std::string ofAnother = Map + ".list." + std::string(64, 'a') + ".partial";
    for (const std::string& file : {ofOldVersion, ofAnother, Map + ".list"})
        Files::Replace(ZoPatchLocalState::LocalPathFor(file), "half");
    EXPECT_EQ(Run(), "+patched");
    // Compared inside EXPECT_TRUE, so that a failure does not print 100,000 characters.
    EXPECT_TRUE(Installed(Map) == files[Map]);
    EXPECT_EQ(Installed(ofOldVersion), "(none)");
    for (const std::string& other : {ofAnother, Map + ".list"}) EXPECT_EQ(Installed(other), "half");
    EXPECT_EQ(patch.Progress().FilesDone, 2);
    EXPECT_EQ(patch.Progress().Stage, ZoPatchStage::Completed);
    EXPECT_EQ(Run(), "+cached");
    EXPECT_EQ(asked, std::vector<std::string>{"version.json"});

    Publish(8);  // the same files under a new version: hashed, not fetched
    EXPECT_EQ(Run(), "+patched");
    EXPECT_EQ(asked, std::vector<std::string>{"version.json"});
    EXPECT_EQ(ZoPatchLocalState::LocalContentVersion(), 8);

    // The version still matches, so the client must notice the missing file by itself.
    std::filesystem::remove(ZoPatchLocalState::RootDir() / Map);
    EXPECT_EQ(Run(), "+patched");
    EXPECT_TRUE(Installed(Map) == files[Map]);
}

TEST_F(PatchServer, TakesBackWhatAWithdrawnUpdateHasLeft) {
    const std::string prices = "Android/prices.bundle", shops = "Android/shops.bundle";
    files[prices] = "price 40";
    files[shops] = "shops";
    Publish(8);
    const auto before = files;
    ASSERT_EQ(Run(), "+patched");

    files[prices] = "price 60";
    files[shops] = "other shops";
    Publish(9);
    // As long as "other shops", which the manifest promised, so only the hash can tell them apart.
    // The prices are already installed when this failure ends the run.
    files[shops] = "wrong shops";
    EXPECT_THAT(Run(), testing::StartsWith("-İndirme tamamlanamadı: " + shops));
    EXPECT_EQ(Installed(prices), "price 60");

    // Brings back the manifest of version 8 as well. The device once completed that version, yet
    // now holds the prices of version 9, so the number alone must not pass for "cached". Both
    // prices have eight characters, which leaves the hash to show the difference.
    files = before;
    EXPECT_EQ(Run(), "+patched");
    EXPECT_EQ(Installed(prices), "price 40");
    EXPECT_EQ(asked, (std::vector<std::string>{"version.json", prices})) << "all else is right";
    EXPECT_EQ(Run(), "+cached");
}

TEST_F(PatchServer, GoesOnWhereTheLineBrokeAndKeepsErrorPagesOut) {
    int attempt = 0;
    spoil = [&](const std::string& path, Realm::WebAnswer& answer) {
        if (!path.starts_with("Android")) return;
        ++attempt;
        // The first request breaks off after 40,000 bytes and the second gets an error page. The
        // third must ask from byte 40,000 again: had the 500 bytes of the page been kept, it would
        // ask from 40,500.
        if (attempt == 1) answer.breakAfter = 40'000;
        if (attempt == 2) answer = {.status = 503, .body = std::string(500, '!')};
    };
    EXPECT_EQ(Run(), "+patched");
    EXPECT_TRUE(Installed(Map) == files[Map]);
    EXPECT_THAT(asked, testing::ElementsAre("version.json", Map, Map + " bytes=40000-", Map + " bytes=40000-",
                                            "catalog/content.json"));
}

TEST_F(PatchServer, RefusesContentThatIsNotWhatTheManifestPromised) {
    spoil = [](const std::string& path, Realm::WebAnswer& answer) {
        // Changes one byte and keeps the length, so the size check alone would let it through.
        if (path.starts_with("Android")) answer.body[5] = 'x';
    };
    EXPECT_EQ(Run(), "-İndirme tamamlanamadı: " + Map + ". Tekrar dene; indirilen bölüm korunur.");
    EXPECT_EQ(Installed(Map), "(none)");
    EXPECT_EQ(ZoPatchLocalState::LocalContentVersion(), 0);
    spoil = nullptr;
    EXPECT_EQ(Run(), "+patched");
}

TEST_F(PatchServer, TellsHowMuchRoomIsMissing) {
    const std::string size = "\"size\":100000";
    // Only the manifest lies about the size; the file stays as it was. Publish(8) below writes a
    // true manifest again.
    files["version.json"].replace(files["version.json"].find(size), size.size(), "\"size\":9000000000000000");
    Log::Capture log;
    EXPECT_THAT(Run(), testing::MatchesRegex("-Cihazda yeterli yer yok: [0-9]+,[0-9] MB daha gerekli\\."));
    EXPECT_TRUE(patch.Progress().OutOfRoom);
    EXPECT_THAT(log.Lines(), testing::Contains(testing::HasSubstr(Map + ": "))) << "and why it failed";
    Publish(8);
    // A folder that is not empty now stands where the file belongs, and the download has to clear
    // it away.
    std::filesystem::create_directories(ZoPatchLocalState::RootDir() / Map / "of a mistaken manifest");
    EXPECT_EQ(Run(), "+patched");
    EXPECT_TRUE(Installed(Map) == files[Map]);
}

TEST_F(PatchServer, SaysWhyThereIsNoManifest) {
    files.erase("version.json");
    EXPECT_EQ(Run(), "-Sürüm alınamadı: HTTP 404");
    files["version.json"] = "";
    EXPECT_EQ(Run(), "-Patch manifesti boş veya geçersiz.");
    files["version.json"] = "{";
    // Only the start is compared, as the rest is the parser's own wording.
    EXPECT_EQ(Run().substr(0, 2), "-[");
    EXPECT_TRUE(patch.Progress().Failed);
}

TEST_F(PatchServer, GivesUpOnOneThatSaysNothing) {
    spoil = [](const std::string&, Realm::WebAnswer& answer) { answer.stallAfter = 0; };
    std::vector<std::string> said;
    auto listening = patch.ProgressChanged.Subscribe(
        [&](const ZoPatchProgress& progress) { said.push_back(progress.Message); });
    Clock::Manual clock;
    patch.BeginCheckAndPatch();
    // These 300 seconds pass at rest and must not count towards the timeout. The seconds shown
    // therefore start at 0 in said[1] and reach 59 in said[60], one message for each step.
    clock.Pass(300);
    Clock::EndRest();  // no answer can come while the app rests
    clock.Frame();
    for (int second = 0; second < 60; ++second) {
        clock.Frame(1);
        patch.Step();
    }
    EXPECT_EQ(said[1], "Sürüm kontrol ediliyor (0s)");
    EXPECT_EQ(said[60], "Sürüm kontrol ediliyor (59s)");
    EXPECT_EQ(said.back(), "Patch sunucusuna ulaşılamıyor (zaman aşımı). VPS Apache/disk kontrol et.");
}

TEST_F(PatchServer, OffersNewerAppsOnlyWhereTheyAreNewer) {
    struct Case {
        int installed;
        const char* record;
        bool newer, required;
    };
    // An offer needs a higher version than the installed one, and it is required only if the
    // minimum is higher too: with 5 installed, a minimum of 6 forces it and a minimum of 5 does
    // not. An installed version of 0 gets no offer, nor does a broken record. An address that is
    // not a web address comes out empty.
    for (auto [installed, record, newer, required] : {
             Case{5, R"({"versionCode": 6})", true, false},
             Case{5, R"({"versionCode": 7, "minVersionCode": 6, "url": "javascript:x"})", true, true},
             Case{5, R"({"versionCode": 7, "minVersionCode": 5})", true, false},
             Case{6, R"({"versionCode": 6})", false, false},
             Case{0, R"({"versionCode": 99})", false, false},
             Case{5, "{", false, false},
         }) {
        files["apk.json"] = record;
        ZoApkVersion::Set(installed);
        ZoApkOffer offer;
        Routine check = CheckApk(offer);
        while (check.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(offer.newer, newer) << record;
        EXPECT_EQ(offer.required, required) << record;
        EXPECT_EQ(offer.url, "");
    }
    // The version is shared by the process, so it is set back for later tests.
    ZoApkVersion::Set(0);
}

TEST_F(PatchServer, StoresNoMoreThanTheManifestPromised) {
    spoil = [](const std::string& path, Realm::WebAnswer& answer) {
        // Sends 4,000,000 bytes where the manifest promised 100,000. The three attempts together
        // may take in no more than 300,000.
        if (path.starts_with("Android")) answer.body.resize(4'000'000, 'w');
    };
    EXPECT_THAT(Run(), testing::StartsWith("-İndirme tamamlanamadı"));
    EXPECT_LE(patch.Progress().DownloadedBytes, 3 * std::int64_t(files[Map].size())) << "in three attempts";
}

TEST_F(PatchServer, FollowsAHostThatHasMoved) {
    spoil = [&](const std::string& path, Realm::WebAnswer& answer) {
        // A redirected request comes back under "new/", which is cut off to find the file. The
        // whole answer is replaced, since Answer has already made it a 404 for the unknown path.
        if (path.starts_with("new/"))
            answer = {.body = files.at(path.substr(4))};
        else
            answer = {.status = 301, .headers = {{"Location", "/m/new/" + Replaced(path, " ", "%20")}}};
    };
    EXPECT_EQ(Run(), "+patched");
    EXPECT_TRUE(Installed(Map) == files[Map]);
}

TEST_F(PatchServer, FetchesFilesOnDemandOnceAndOnlyThoseAskedFor) {
    float progress = 0;
    auto demand = [&](const char* prefix) {
        std::string result;
        Routine fetch = patch.EnsureOnDemand(
            prefix, [&](float share) { progress = share; },
            [&](bool done, const std::string& why) { result = (done ? "+" : "-") + why; });
        for (; fetch.Step(); Clock::BeginFrame()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return result;
    };
    // Without a manifest from an earlier run there is nothing to search for the prefix.
    EXPECT_EQ(demand("res_gmpanel_"), "-Patch bilgisi yok.");
    // One name is in capitals, so the match has to ignore case.
    const std::string wanted = "Android/RES_gmpanel_a.bundle", other = "Android/res_gmpanel_b.bundle";
    files[wanted] = files[other] = "panel";
    Publish(8);
    ASSERT_EQ(Run(), "+patched");
    EXPECT_EQ(Installed(wanted), "(none)");

    EXPECT_EQ(demand("res_gmpanel_a"), "+");
    EXPECT_EQ(progress, 1);
    EXPECT_EQ(Installed(wanted) + Installed(other), "panel(none)");
    // Now the server would give wrong content for both. The first file is installed and is not
    // fetched again, while the second is still missing and fails its check.
    loop.Do([&] { files[wanted] = files[other] = "wrong"; });
    EXPECT_EQ(demand("res_gmpanel_a"), "+") << "it is there already";
    EXPECT_THAT(demand("res_gmpanel_"), testing::StartsWith("-İndirme tamamlanamadı: " + other));
}

}  // namespace ZoMobile
