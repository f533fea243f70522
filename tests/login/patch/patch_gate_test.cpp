/*
 * Runs the content update in front of the login against a local patch server, which a test can
 * make answer wrongly or announce a newer app. Start brings up the gate, frames then carry the
 * download, and the tests follow it by the panel's title and by LoginReady. A finished update
 * removes the panel; a failed one keeps it and offers a retry. The last test feeds the panel
 * directly and checks only its texts.
 */
#include "login/patch/patch_gate.h"

#include "base/deployment.h"
#include "base/settings.h"
#include "content/content_resources.h"
#include "content/patch_config.h"
#include "login/patch/patch_view.h"
#include "realm/servers/patch_server.h"
#include "tests/login/selection_rig.h"

namespace ZoMobile {

/// A device without content, and its patch server.
struct PatchGate : SelectionTest {
    // The server has to be open before its address is written into the deployment, and the gate
    // reads that only in Start.
    PatchGate() {
        Settings::Reset();
        Files::SetPersistentFolder(folder.Path());
        server.Open(loop, 0);
        server.Publish("Android/town.bundle", std::string(3 << 19, 't'));
        Deployment::Use(R"({"patch": {"patchBaseUrl": ")" + server.Address() + R"("}})");
    }
    // Content, app version and deployment are shared by the whole process and would otherwise
    // reach the next test.
    ~PatchGate() override {
        ZoContentResources::Reset();
        ZoApkVersion::Set(0);
        Deployment::Use("{}");
    }
    void Start() { ZoPatchGate::Bootstrap(); }
    // Counts a hidden panel too, since an update may run without showing itself.
    static bool HasScreen() { return World::Shared().FindNamed("Update panel", Among::All) != nullptr; }
    /// Until the screen says so.
    void Shows(const std::string& title) {
        // HasScreen is asked first because TextOf throws when there is no such element.
        WaitFor([&] { return HasScreen() && TextOf("Title") == title; });
    }

    Files::TemporaryFolder folder;
    Realm::PatchServer server;
    Realm::ServerLoop loop;
};

TEST_F(PatchGate, OpensTheLoginOnceTheContentIsThere) {
    Start();
    Frame();
    EXPECT_TRUE(HasScreen());
    EXPECT_FALSE(ZoPatchGate::LoginReady());
    WaitFor([] { return !HasScreen(); });
    EXPECT_TRUE(ZoPatchGate::LoginReady());
}

TEST_F(PatchGate, AMissingFileCanBeTriedAgain) {
    // Only the bundles fail; the version and the catalog still arrive, so the message can name the
    // file.
    server.SetFault([](const std::string& path, Realm::WebAnswer& answer) {
        if (path.ends_with(".bundle")) answer = {.status = 404};
    });
    Start();
    Shows("Güncelleme tamamlanamadı");
    EXPECT_EQ(TextOf("Downloaded this session"),
              "İndirme tamamlanamadı: Android/town.bundle. Tekrar dene; indirilen bölüm korunur.");
    server.SetFault(nullptr);
    Click("Retry");
    WaitFor([] { return !HasScreen(); });
    EXPECT_TRUE(ZoPatchGate::LoginReady());
}

TEST_F(PatchGate, ACatalogThatWasDamagedIsFetchedAgain) {
    Start();
    WaitFor([] { return ZoPatchGate::LoginReady(); });
    // Acts like a restart of the app: the running state goes, while the downloaded files stay in
    // the folder.
    FrameLoop::Reset();
    ZoContentResources::Reset();
    StartCanvases();
    const auto catalog = ZoPatchLocalState::LocalPathFor("catalog/content.json");
    // Zeros of the same length, so the size alone does not give the damage away.
    Files::Replace(catalog, std::string(std::filesystem::file_size(catalog), '\0'));
    Start();
    Shows("Oyun dosyaları açılamadı");
    Click("Retry");
    WaitFor([] { return !HasScreen(); });
    EXPECT_TRUE(ZoPatchGate::LoginReady());
}

TEST_F(PatchGate, AHiddenScreenComesOutWhenThePlayerIsNeeded) {
    Deployment::Use(R"({"patch": {"blockLoginUntilPatched": false, "patchBaseUrl": ")" + server.Address() +
                    R"("}})");
    server.SetFault([](const std::string& path, Realm::WebAnswer& answer) {
        if (path.ends_with(".bundle")) answer = {.status = 404};
    });
    Start();
    Frame();
    // The panel exists but is hidden, as Seen would throw if it did not. The failure must then
    // bring it out, because only the player can press Retry.
    EXPECT_FALSE(Seen("Title"));
    Shows("Güncelleme tamamlanamadı");
    EXPECT_TRUE(Seen("Retry"));
}

// The installed app is 5. A newest version of 6 is only an offer and can be put off; with a
// minimum of 6 the app is too old and Later is gone.
TEST_F(PatchGate, AnOldAppIsOfferedANewerOneOrHasToGetIt) {
    ZoApkVersion::Set(5);
    server.SetNewestApp(R"({"versionCode": 6})");
    Start();
    Shows("Yeni uygulama sürümü yayında");
    Click("Later");
    WaitFor([] { return !HasScreen(); });

    FrameLoop::Reset();
    ZoContentResources::Reset();
    StartCanvases();
    server.SetNewestApp(R"({"versionCode": 7, "minVersionCode": 6})");
    Start();
    Shows("Yeni uygulama sürümünü yüklemelisin");
    EXPECT_FALSE(Seen("Later"));
    // More frames must neither remove the demand nor let the update run past it.
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_EQ(TextOf("Title"), "Yeni uygulama sürümünü yüklemelisin");
}

TEST_F(PatchGate, AnAppTooOldForTheContentGetsNoFurther) {
    ZoApkVersion::Set(5);
    server.SetFault([](const std::string& path, Realm::WebAnswer& answer) {
        // Position 1 is just behind the opening brace, so the field becomes the first of the
        // object. The content then asks for 6 where the app is 5.
        if (path.ends_with("version.json")) answer.body.insert(1, R"("minApkVersion": 6,)");
    });
    Start();
    Shows("Yeni uygulama sürümünü yüklemelisin");
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_FALSE(Seen("Later"));
    EXPECT_EQ(Named("Retry").GetBelow<Label>()->Text(), "Yeni sürümü indir");
    EXPECT_FALSE(ZoPatchGate::LoginReady());
}

TEST_F(PatchGate, ScreenTellsHowFarItIs) {
    ZoPatchView view(SceneObject::Make("Gate"), nullptr);
    auto shown = [] {
        std::string texts = TextOf("Real percentage") + "|" + TextOf("Current operation");
        for (const char* cell : {"HAZIR / TOPLAM", "İNDİRME HIZI", "TAHMİNİ KALAN"})
            texts += "|" + Named(cell).Child("Value")->Get<Label>()->Text();
        return texts;
    };
    // 3 << 19 bytes are 1.5 MB, half of the 3.0 in total, and 1 << 19 a second are 0.50 MB/s. Two
    // files are done, so the third is being loaded, and 59.2 seconds are rounded up to a full
    // minute.
    view.Present({.Stage = ZoPatchStage::Downloading,
                  .CurrentFile = "Android/town.bundle",
                  .FilesDone = 2,
                  .FilesTotal = 10,
                  .BytesDone = 3 << 19,
                  .BytesTotal = 3 << 20,
                  .BytesPerSecond = 1 << 19,
                  .RemainingSeconds = 59.2});
    EXPECT_EQ(shown(), "50,0%|Dosya 3/10 · town.bundle|1,5 / 3,0 MB|0,50 MB/s|1 dk 0 sn");
    view.Present({.Stage = ZoPatchStage::Completed, .Completed = true});
    EXPECT_EQ(shown(), "100%|Güncel sürüm kullanıma hazır.|—|— MB/s|Tamamlandı");
    // The three texts are joined without a gap. A million seconds are over 277 hours and stop at
    // 99 hours 59 minutes, and a negative time means that it is still being measured.
    EXPECT_EQ(DurationText(3600) + DurationText(1e6) + DurationText(-1), "1 sa 0 dk99 sa 59 dkÖlçülüyor...");
}

}  // namespace ZoMobile
