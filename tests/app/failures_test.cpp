/*
 * Lets the server of a PlayedClient fail at a chosen packet and plays on by script until the
 * player has read the reason and reached a usable screen. The table holds failures with a fixed
 * outcome, and one parameterized test runs them all. The tests after it cover what depends on
 * timing: a loss while the world loads, a change of zone, a zone without a map and a broken
 * bundle.
 */
#include "core/world_scenes.h"
#include "engine/canvas/elements.h"
#include "engine/scene/scene.h"
#include "net/opcodes.h"
#include "session/session.h"
#include "tests/app/played_client.h"
#include "tests/driver/seen.h"

// Whenever a session fails, the player reads what happened and has a button that works.

namespace ZoMobile {

namespace {

using Realm::Mishap;

// The scripts build on each other, so each ends with a line break. Their order matters as well:
// objects at namespace scope are initialized from top to bottom, and one used too early would
// still be empty.
const std::string ToServers =
    "wait Edit_ID\ntap Edit_ID\ntype \"deneme\"\nkey Tab\ntype \"liman42\"\nkey Return\nwait \"SUNUCULAR\"\n";
const std::string Connect = ToServers + "tap Server_0\ntap Channel_0\ntap ServerControls/Connect\n",
                  ToCharacters = Connect + "wait \"Karakterin hazır\"\n";
// Start stops at the tap, while the world is still to load; ToWorld also waits until the loading
// screen is gone.
const std::string Start = ToCharacters + "tap btn_start\n",
                  ToWorld = Start + "wait 60 BasicAttack\ngone \"HARİTA\"\n";
std::string Create() {
    std::string script =
        ToCharacters + "tap \"Yeni Karakter\"\nwait edit_name\ntap edit_name\ntype \"Yenisi\"\n";
    // Spends ten points by ten taps before the character is created.
    for (int point = 0; point < 10; ++point) script += "tap btn_sta_right\n";
    return script + "tap btn_create\n";
}

// The way leads up to the mishap, read is the text that must appear, and wayOn proves that the
// player can leave the spot.
struct Failure {
    const char* name;
    Mishap mishap;
    std::string way;
    std::string read, wayOn;
};
// Three ways on: asking for the servers again, going back from the characters, and leaving by the
// button to the login. The last two wait until the loading screen is gone.
const std::string Again = "tap Refresh\nwait Server_0", Back = "gone \"HARİTA\"\ntap btn_back\nwait Edit_ID",
                  Leave = "gone \"HARİTA\"\ntap \"Giriş ekranı\"\nwait Edit_ID";
// The two silences at the creation differ. After Silence the player is told to try again and a
// second tap creates the character; after Unsaid the character exists already, so the window
// closes without another tap.
const Failure failures[] = {
    {"DropAtTheGameServer", {WizLogin, Mishap::Drop}, Connect, "Bağlantı testi (", Again},
    {"SilenceAtTheList", {WizAllcharInfoReq, Mishap::Silence}, Connect, "yanıt vermiyor", Again},
    {"DropAtTheCreation",
     {WizNewChar, Mishap::Drop},
     Create(),
     "Hata: GameServer",
     "tap \"Vazgeç\"\n" + Back},
    {"SilenceAtTheCreation",
     {WizNewChar, Mishap::Silence},
     Create(),
     "Karakter oluşturulmadı. Tekrar dene.",
     "tap btn_create\nwait \"Karakterin hazır\"\ntap btn_left\ntap btn_left\nwait \"Yenisi\""},
    {"SilenceAfterTheCreation",
     {WizNewChar, Mishap::Unsaid},
     Create(),
     "Karakter oluşturuldu.",
     "gone edit_name\ntap btn_left\ntap btn_left\nwait \"Yenisi\""},
    {"DropAtTheSelection", {WizSelChar, Mishap::Drop}, Start, "bağlantısı kesildi", Back},
    {"SilenceAtTheSelection", {WizSelChar, Mishap::Silence}, Start, "yanit bekliyor", Back},
    {"SilenceAtTheStart", {WizGamestart, Mishap::Silence}, Start, "yanıt vermiyor", Leave},
    {"GarbageInTheWorld", {WizHome, Mishap::Garbage}, ToWorld + "tap town\n", "protokol hatası", Leave},
};

struct SessionFails : testing::TestWithParam<Failure> {};

TEST_P(SessionFails, AndThePlayerCanGoOn) {
    PlayedClient played;
    // Set before the script starts, since the packet comes somewhere on its way.
    played.realm.Befall(GetParam().mishap);
    played.Do(GetParam().way);
    // A silence shows only when the client's patience ends. The pause lets the request go out
    // first; then the clock jumps 30 seconds ahead.
    if (GetParam().mishap.kind == Mishap::Silence || GetParam().mishap.kind == Mishap::Unsaid) {
        played.Do("pause 4");
        played.clock.Pass(30);
    }
    played.Do("wait \"" + GetParam().read + "\"\n" + GetParam().wayOn);
}

// The row's name becomes the test's name, so it has to be unique and without spaces.
INSTANTIATE_TEST_SUITE_P(, SessionFails, testing::ValuesIn(failures),
                         [](const auto& row) { return row.param.name; });

/// A world that has begun to load comes and tells it; else the characters come back.
void GoOnAfterTheStart(PlayedClient& played) {
    const auto inWorld = [] { return Driver::FindSeen("\"Giriş ekranı") != nullptr; };
    // The characters tell of it also while the world loads; but then there is no way back.
    const auto atCharacters = [] {
        // The button alone does not do: it must be usable and the error must be on the screen, or
        // the wait would end too early.
        const SceneObject* back = Driver::FindSeen("btn_back");
        return back && back->Get<Button>()->Usable() && Driver::FindSeen("\"HATA: GameServer");
    };
    // Which of the two comes depends on how far the load was at the loss, so either ends the wait,
    // and the way on is chosen after it.
    played.Play(Driver::Await("a way on", [&] { return inWorld() || atCharacters(); }));
    played.Do("wait \"bağlantısı kesildi\"\n" + (inWorld() ? Leave : Back));
}

TEST(SessionFailsAtTheStart, AndThePlayerCanGoOn) {
    PlayedClient played;
    played.realm.Befall({WizGamestart, Mishap::Drop});
    played.Do(Start);
    GoOnAfterTheStart(played);
}

TEST(SessionFailsAtTheStart, WhileTheWorldLoads) {
    PlayedClient played;
    // Without an answer to the start the client stays in the load, which gives time to drop the
    // connection in the middle of it.
    played.realm.Befall({WizGamestart, Mishap::Silence});
    played.Do(Start + "wait \"Havelmere\"\nwait \"Tarafsız şehir\"");
    played.realm.DropEverybody();
    GoOnAfterTheStart(played);
}

TEST(ZoneChange, DuringTheFirstLoadIsFollowed) {
    PlayedClient played;
    // Goes only as far as the tap, so that the server's order to move arrives during the first
    // load.
    played.Do(Start);
    played.Play(Driver::Await("the game to start", [&] {
        bool there = false;
        // The question is put to the realm's world through Do; the answer is read right after it,
        // so Do must have run by then.
        played.realm.Do([&](Realm::GameWorld& world) { there = world.FindHero("Selvora") != nullptr; });
        return there;
    }));
    played.realm.SendEverybody(48, {120, 5, 120});
    played.Play(Driver::Await("the arena", [] { return Scenes::Named(WorldSceneOf(48)) != nullptr; }));
    // Having loaded the arena is half of it; the server must also be told.
    played.Play(Driver::Await("the server to hear of it",
                              [&] { return !played.realm.TakeHeard(WizZoneChange).empty(); }));
}

TEST(ZoneChange, AClientWithoutItsMapFollowsTheServerOn) {
    PlayedClient played;
    played.Do(ToWorld);
    const int withoutMap = 32;
    played.realm.SendEverybody(withoutMap, {100, 5, 100});
    played.Do("wait \"Harita hazırlanamadı\"");
    // Empties what was heard up to here, so that the last check counts only the second move.
    played.realm.TakeHeard(WizZoneChange);
    played.realm.SendEverybody(48, {120, 5, 120});
    played.Do("gone \"Harita hazırlanamadı\"\ngone \"HARİTA\"");
    EXPECT_TRUE(Scenes::Named(WorldSceneOf(48)));
    EXPECT_FALSE(played.realm.TakeHeard(WizZoneChange).empty());
}

TEST(DeliveredContent, AWorldWhoseBundleIsCutShortLeadsBack) {
    PlayedClient played("");
    // The full delivery comes first and the two bytes published after it take the place of one
    // bundle. The patch itself goes through, and the mistake appears only when the world is
    // opened.
    played.realm.Patches().Deliver();
    played.realm.Patches().Publish("Android/scene_world_havelmere_mobile.bundle", "PK");
    played.Do("wait 120 \"Sarvenn'e hoş\"\ngone \"HAZIR / TOPLAM\"\n" + Start +
              "wait \"Paket açılamadı\"\nwait \"Dunya sahnesi acilamadi\"\n" + Back);
}

}  // namespace

}  // namespace ZoMobile
