/*
 * Runs a visit: a coroutine that steers the real client against a practice realm in the same
 * process. Run catches what goes wrong and makes an exit code of it, while Go sets up realm,
 * options and client and hands the routine to PlayOn. The visit itself is built from Await, which
 * looks at a condition once a frame, and Check, whose DataError ends it. A visit gets into the
 * world either by Enter, which speaks to the session directly, or by LogIn, which taps through the
 * pages.
 */
#include "tests/driver/visit.h"

#include <algorithm>
#include <cstdio>
#include <exception>

#include "actors/local_player.h"
#include "app/client.h"
#include "app/options.h"
#include "base/clock.h"
#include "base/errors.h"
#include "base/files.h"
#include "control/walking/camera_rig.h"
#include "core/client_context.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "login/loading/loading_screen.h"
#include "login/patch/patch_gate.h"
#include "realm/realm.h"
#include "realm/world/game_world.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/nearby/nearby.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "tests/driver/patience.h"
#include "tests/driver/script.h"
#include "world/entities/world_sync.h"

namespace ZoMobile::Driver {

void Check(bool holds, const std::string& what) {
    if (!holds) throw DataError(what);
}

Routine Await(std::string what, std::function<bool()> condition, double patience) {
    const Patience left(patience);
    // The condition is asked before the clock, so one that holds at the last moment still
    // succeeds, and one that already holds costs no frame.
    while (!condition()) {
        Check(!left.Over(), what + " did not happen in time");
        co_await NextFrame();
    }
}

LocalPlayer& Visit::Player() {
    LocalPlayer* player = LocalPlayer::Find();
    Check(player, "there is no own character");
    return *player;
}
Vec3 Visit::At() { return Player().Owner().Position(); }
ThirdPersonCameraRig& Visit::View() { return *ZoClientContext::Find<ThirdPersonCameraRig>(); }

void Visit::Picture(const std::string& name) const { TakePicture(pictures_ / (name + ".png")); }

Routine Visit::Pictures(std::string name, int count, float every) {
    // Drawing without a graphics card takes longer than what is to be seen.
    Clock::SetTimeScale(0.2f);
    for (int i = 1; i <= count; ++i) {
        // Numbers start at 1: Pictures("run", 3, 0.1f) saves run-1, run-2 and run-3.
        Picture(name + "-" + std::to_string(i));
        co_await Seconds(every);
    }
    Clock::SetTimeScale(1);
}

Routine Visit::Do(std::string_view script) const { return Driver::Play(ReadScript(script), pictures_); }

void Visit::StandAt(const std::string& character, Vec3 place) {
    realm.Change(character, [&](Realm::Hero& hero) { hero.position = place; });
}

Routine Visit::Enter(std::string character, std::string account, std::string password) {
    co_await Await("the content", ZoPatchGate::LoginReady);
    session = MakeAsset<TarrowOnlineSession>();
    session->Account().Login("127.0.0.1", realm.LoginPort(), account, password);
    // Makes a condition that pumps the session before it reads the stage, so waiting also moves
    // the login along. The inner function copies the stage, because Await keeps it after this call
    // has returned.
    auto reaches = [this](SessionStage stage) {
        return [this, stage] {
            session->Pump();
            return session->Stage() == stage;
        };
    };
    co_await Await("the list of characters", reaches(SessionStage::CharacterListReady));
    session->Entry().SelectCharacter(character);
    co_await Await("entering the world", reaches(SessionStage::InWorld));
    // The session becomes the active one before the scene loads. EndLoginWorld goes along as a
    // callback, to close what BeginLoginWorld opened.
    GameSession::Current().SetActiveSession(session);
    ZoMultiClient::BeginLoginWorld();
    co_await ZoSceneLoader::Load(WorldSceneOf(session->Zones().SelectedZone()), LoadMode::Single, nullptr,
                                 [] { ZoMultiClient::EndLoginWorld(); });
    co_await Await("the world", [this] {
        // The slot and its bridge may both still be null here, so they are tested before
        // WorldReady is asked.
        const ClientSlot* client = ZoMultiClient::For(session);
        return client && client->Bridge && client->Bridge->WorldReady();
    });
    co_await Await("a clear sight", [] { return !ZoLoadingScreen::Visible(); });
    co_await Await("people around", [this] {
        const auto& players = session->Nearby().NearbyPlayers();
        // With nobody nearby, all_of is true and the wait ends at once; a visit that needs a
        // neighbour has to check for one itself.
        return std::all_of(players.begin(), players.end(), [](const auto& player) {
            return NetworkWorldSync::Active()->FindPlayer(player.first) != nullptr;
        });
    });
    co_await Seconds(1);
}

Routine Visit::LogIn(std::string account, std::string password) const {
    // The raw string begins with the quote that closes the password.
    const std::string steps = "tap Edit_ID\ntype \"" + account + "\"\ntap Edit_PW\ntype \"" + password + R"("
        tap btn_ok
        wait "SUNUCULAR"
        tap Server_0
        tap Channel_0
        tap ServerControls/Connect
        wait 60 "Karakterin hazır"
        tap btn_start
        wait 60 ZoStateBar)";
    co_await Do(steps);
}

/// One who strolls by would catch a tap that is meant for somebody else.
static void LetNeighboursRest(Realm::GameWorld& world) {
    for (const auto& [id, being] : world.Everybody())
        if (being->walksAround > 0 && dynamic_cast<Realm::Hero*>(being)) {
            being->walksAround = 0;
            // Position and goal are both set to home, so no half-finished walk is left over.
            being->position = being->goal = being->home;
        }
}

static void Go(int count, char** arguments, bool tour, const std::function<Routine(Visit&)>& visit) {
    Realm::PracticeRealm realm;
    // The neighbours are stilled before the client exists, so it does not meet them on the move.
    if (tour) realm.Do(LetNeighboursRest);
    realm.Patches().Deliver();
    Options options;
    options.Read({arguments + 1, static_cast<std::size_t>(count - 1)});
    Files::TemporaryFolder data;
    // Set after Read, so the temporary folder wins over a data folder from the command line. It is
    // declared before the client and is therefore removed after the client is gone.
    options.data = data.Path();
    Client client(options);
    Visit guest(realm, options.pictures);
    PlayOn(client, visit(guest), options);
}

int Run(int count, char** arguments, const char* name, std::function<Routine(Visit&)> visit) {
    try {
        // The ending of the name decides: world_tour would keep the neighbours at rest, while a
        // name such as walk_test lets them stroll.
        Go(count, arguments, std::string_view(name).ends_with("_tour"), visit);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", name, error.what());
        return 1;
    }
}

}  // namespace ZoMobile::Driver
