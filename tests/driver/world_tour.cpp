/*
 * Plays one fixed tour as a coroutine while the client runs its usual frames. Play owns the realm,
 * the client and the Tour, and a hook in the Draw phase moves the routine one step at a time until
 * it ends or throws. The parts of the tour depend on their order: Enter makes the session that the
 * later parts read and waits for neighbours, one of whom Select then targets. Input goes in as
 * pointer events or session requests, and the results are checked against the scene, the session
 * and what the realm has heard.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <exception>
#include <glm/geometric.hpp>
#include <optional>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "app/client.h"
#include "app/options.h"
#include "base/clock.h"
#include "base/errors.h"
#include "base/files.h"
#include "control/camera_rig.h"
#include "control/target_selector.h"
#include "core/client_context.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "engine/draw/graphics.h"
#include "engine/platform/input.h"
#include "engine/scene/frame_loop.h"
#include "login/loading_screen.h"
#include "net/opcodes.h"
#include "realm/realm.h"
#include "session/account.h"
#include "session/entry.h"
#include "session/magic.h"
#include "session/nearby.h"
#include "session/session.h"
#include "session/zones.h"
#include "tests/driver/seen.h"
#include "world/entities/remote_npcs.h"
#include "world/entities/world_sync.h"

// The real client in the world of a practice realm: it walks through the town and back, travels to another
// zone and returns, while pictures are saved. Nobody logs in by hand: that is another tour.

namespace ZoMobile {

namespace {

void Check(bool holds, const std::string& what) {
    if (!holds) throw DataError(what);
}

/// Waits until something is so; fails after some time.
Routine Await(std::string what, std::function<bool()> condition, double patience = 40) {
    // The limit is in real seconds, so a changed time scale does not stretch it.
    const double end = Clock::RealSeconds() + patience;
    while (!condition()) {
        Check(Clock::RealSeconds() < end, what + " did not happen in time");
        co_await NextFrame();
    }
}

class Tour {
public:
    // The realm is kept by reference and has to outlive the tour; Play declares it first for that
    // reason.
    Tour(Realm::PracticeRealm& realm, std::filesystem::path pictures)
        : realm_(realm), pictures_(std::move(pictures)) {}

    Routine Run() {
        co_await Enter();
        co_await LookAround();
        co_await Select();
        co_await WalkThroughTown();
        co_await Hunt();
        co_await Travel();
    }

private:
    static LocalPlayer& Player() {
        LocalPlayer* player = LocalPlayer::Find();
        Check(player, "there is no own character");
        return *player;
    }
    static Vec3 At() { return Player().Owner().Position(); }
    static ThirdPersonCameraRig& View() { return *ZoClientContext::Find<ThirdPersonCameraRig>(); }
    void Picture(const std::string& name) { Graphics::SaveScreen(pictures_ / ("world-" + name + ".png")); }

    Routine Enter() {
        session_ = MakeAsset<TarrowOnlineSession>();
        session_->Account().Login("127.0.0.1", realm_.LoginPort(), "deneme", "liman42");
        // Each test pumps the session before it looks at the stage, so the wait itself drives the
        // login forward. The stage is copied into the returned function, which outlives this call.
        auto reaches = [this](SessionStage stage) {
            return [this, stage] {
                session_->Pump();
                return session_->Stage() == stage;
            };
        };
        co_await Await("the list of characters", reaches(SessionStage::CharacterListReady));
        session_->Entry().SelectCharacter("Selvora");
        co_await Await("entering the world", reaches(SessionStage::InWorld));
        // The session is made the active one before the world scene is loaded. The callback given
        // to Load ends the login world that was begun just before.
        GameSession::Current().SetActiveSession(session_);
        ZoMultiClient::BeginLoginWorld();
        co_await ZoSceneLoader::Load(WorldSceneOf(session_->Zones().SelectedZone()), LoadMode::Single,
                                     nullptr, [] { ZoMultiClient::EndLoginWorld(); });
        co_await Await("the world", [this] {
            const ClientSlot* client = ZoMultiClient::For(session_);
            return client && client->Bridge && client->Bridge->WorldReady();
        });
        co_await Await("a clear sight", [] { return !ZoLoadingScreen::Visible(); });
        co_await Await("people around", [this] {
            const auto& players = session_->Nearby().NearbyPlayers();
            // An empty list would satisfy all_of, so it is ruled out first: Select takes the first
            // neighbour without asking whether there is one. Each neighbour must also have its
            // actor in the scene, since Select reaches for that too.
            return !players.empty() && std::all_of(players.begin(), players.end(), [](const auto& player) {
                return NetworkWorldSync::Active()->FindPlayer(player.first) != nullptr;
            });
        });
        co_await Seconds(1);
    }

    Routine LookAround() {
        for (const auto& [name, yaw] :
             {std::pair("north", 0.0f), {"east", 90.0f}, {"south", 180.0f}, {"west", 270.0f}}) {
            View().SetYaw(yaw);
            // Two frames pass between the turn and the picture, so that what is saved was drawn
            // with the new yaw.
            co_await NextFrame();
            co_await NextFrame();
            Picture(std::string("town-") + name);
        }
    }

    Routine Select() {
        const std::uint16_t neighbour = session_->Nearby().NearbyPlayers().begin()->first;
        auto* selector = TargetSelector::Current();
        selector->SetTarget(NetworkWorldSync::Active()->FindPlayer(neighbour)->Get<NetworkTarget>());
        // The target's panel is awaited through FindSeen, so it must really be on the screen and
        // not merely exist.
        co_await Await("the life of the target", [] { return Driver::FindSeen("Text_Health") != nullptr; });
        co_await Seconds(0.5f);
        Picture("target");
        selector->SetTarget(nullptr);
    }

    /// By the stick, with the camera turned to where it goes.
    Routine WalkTo(Vec3 goal, std::string pictures = "") {
        const Vec2 stick = Driver::PlaceOf("Joystick");
        // Down, move and up share pointer 0, which makes them one finger: it lands on the stick,
        // is dragged 60 upwards and stays there until the walk is over.
        Input::Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = stick});
        Input::Push({.kind = InputEvent::Kind::PointerMove, .pointer = 0, .position = stick + Vec2(0, 60)});
        const double end = Clock::RealSeconds() + 90;
        // Counts the frames of this walk. Frames 13 to 18 are saved with the numbers 1 to 6, so
        // the prefix run- gives run-1 to run-6; without a prefix nothing is saved.
        int frame = 0;
        // The distance leaves out the height, because the ground may rise or fall on the way.
        // Being within 1 of the goal is enough.
        for (Vec3 way = goal - At(); std::hypot(way.x, way.z) > 1; way = goal - At()) {
            Check(Clock::RealSeconds() < end, "the character does not get there");
            // The stick always points forward, so the camera does the steering. Its yaw is worked
            // out anew each frame from where the character now stands, which corrects any drift.
            View().SetYaw(YawTo(goal));
            co_await NextFrame();
            // A few frames in a row, once it runs.
            if (++frame > 12 && frame <= 18 && !pictures.empty())
                Picture(pictures + std::to_string(frame - 12));
        }
        Input::Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = stick});
        co_await Seconds(0.5f);
    }

    Routine WalkThroughTown() {
        const Vec3 start = At();
        // Takes away the moves heard so far, so that the count below covers this walk alone.
        realm_.TakeHeard(WizMove);
        co_await WalkTo(start + Vec3(0, 0, 25), "run-");
        Picture("walked-north");
        co_await WalkTo(start + Vec3(12, 0, 10));
        Picture("walked-east");
        co_await WalkTo(start);
        // The three legs are about 25, 19 and 16 long, some 60 in all, and at least 51 moves must
        // have reached the server.
        const std::size_t steps = realm_.TakeHeard(WizMove).size();
        Check(steps > 50, "the server heard of " + std::to_string(steps) + " steps only");
    }

    /// Out to the fields, where a monster strikes back and dies.
    Routine Hunt() {
        const auto monster =
            std::find_if(session_->Nearby().NearbyNpcs().begin(), session_->Nearby().NearbyNpcs().end(),
                         [](const auto& npc) { return IsMonster(npc.second); });
        Check(monster != session_->Nearby().NearbyNpcs().end(), "there is no monster");
        // The number is copied, and the iterator is not used again once the routine has first
        // waited: the list of those nearby can change between frames.
        const std::uint16_t id = monster->first;
        // The goal lies 2 short of the monster in z, next to it rather than on top of it.
        realm_.SendEverybody(21, monster->second.Position + Vec3(0, 0, -2));
        // Looks the actor up anew at each use, because it can appear late and vanish when the
        // monster dies.
        auto actor = [id] { return NetworkWorldSync::Active()->FindNpc(id); };
        co_await Await("the monster",
                       [&] { return actor() && glm::distance(actor()->Position(), At()) < 12; });
        co_await Seconds(1.5f);
        Picture("monsters");
        // Ends when the monster is dead or its actor is gone. At most 29 blows are struck, 1.2
        // seconds apart, which makes about 35 seconds; the first three are saved 0.4 seconds after
        // the blow.
        for (int blow = 1; actor() && actor()->Get<NetworkTarget>()->IsAlive(); ++blow) {
            Check(blow < 30, "the monster does not die");
            Player().FaceImmediately(YawTo(actor()->Position()));
            session_->Magic().RequestBasicAttack(id, 100, 10);
            co_await Seconds(0.4f);
            if (blow < 4) Picture("fight-" + std::to_string(blow));
            co_await Seconds(0.8f);
        }
        Picture("monster-dead");
    }
    // Zero is along positive z and 90 along positive x, matching north and east in LookAround. The
    // arguments of atan2 are therefore x first, then z.
    static float YawTo(Vec3 place) { return glm::degrees(std::atan2(place.x - At().x, place.z - At().z)); }

    Routine Travel() {
        co_await ChangeZone(48, {120, 5, 120});
        Picture("second-zone");
        co_await ChangeZone(21, {817, 5, 490});
        Picture("back-in-town");
        Check(session_->GameConnectionActive(), "the connection was lost on the way");
    }

    Routine ChangeZone(std::uint8_t zone, Vec3 place) {
        realm_.SendEverybody(zone, place);
        // The name of the world is compared as well, because the old world is also ready until the
        // change begins. The slot must not be suspended either.
        co_await Await("the way to zone " + std::to_string(zone), [this, zone] {
            const ClientSlot* client = ZoMultiClient::For(session_);
            return client && !client->Suspended && client->WorldName() == FindWorldScene(zone) &&
                   client->Bridge && client->Bridge->WorldReady();
        });
        co_await Await("the end of the loading screen", [] { return !ZoLoadingScreen::Visible(); });
        co_await Seconds(1);
        // Only x and z are compared, with 2 to spare; the height may differ from the one sent.
        Check(std::hypot(At().x - place.x, At().z - place.z) < 2, "the character stands elsewhere");
    }

    Realm::PracticeRealm& realm_;
    std::filesystem::path pictures_;
    Ref<TarrowOnlineSession> session_;
};

}  // namespace

/// world_tour [client options]
static void Play(int count, char** arguments) {
    Realm::PracticeRealm realm;
    Options options;
    options.Read({arguments + 1, static_cast<std::size_t>(count - 1)});
    Files::TemporaryFolder data;
    // Replaces whatever data folder the options named, so that a tour starts without leftovers and
    // leaves none.
    options.data = data.Path();
    Client client(options);
    Tour tour(realm, options.pictures);
    Routine run = tour.Run();
    std::exception_ptr failure;
    // An exception is kept here instead of passing through the frame loop. The screen is saved at
    // that moment, the client is told to quit, and the error is thrown again once the loop has
    // ended.
    FrameLoop::Hook(FramePhase::Draw, [&] {
        try {
            if (!run.Step()) Client::Quit();
        } catch (...) {
            failure = std::current_exception();
            Graphics::SaveScreen(options.pictures / "world-failed.png");
            Client::Quit();
        }
    });
    int frames = 0;
    const double start = Clock::RealSeconds();
    while (client.Frame()) ++frames;
    // Printed before the rethrow, so a failed tour reports its frame rate too.
    std::printf("%d frames, %.1f a second\n", frames, frames / (Clock::RealSeconds() - start));
    if (failure) std::rethrow_exception(failure);
}

}  // namespace ZoMobile

int main(int count, char** arguments) {
    try {
        ZoMobile::Play(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "world_tour: %s\n", error.what());
        return 1;
    }
}
