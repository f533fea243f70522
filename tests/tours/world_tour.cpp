/*
 * Plays the basics of the world in one sitting: looking round, selecting a player, walking by the
 * stick, fighting a monster and changing zones. Run awaits these in order, and each begins where
 * the one before left the character. Movement goes through input events, as from a finger, while
 * long distances are covered by letting the realm send everybody. Besides saving pictures, the
 * steps compare the client's state with what the realm knows.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "control/targets/target_selector.h"
#include "control/walking/camera_rig.h"
#include "core/multi_client.h"
#include "core/world_scenes.h"
#include "engine/platform/input.h"
#include "login/loading/loading_screen.h"
#include "net/opcodes.h"
#include "realm/realm.h"
#include "session/nearby/nearby.h"
#include "session/self/magic.h"
#include "session/session.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"
#include "world/entities/npcs/remote_npcs.h"
#include "world/entities/world_sync.h"

// Walks through the town and back, travels to another zone and returns, while pictures are saved.

namespace ZoMobile::Driver {

namespace {

class Tour {
public:
    explicit Tour(Visit& visit) : visit_(visit) {}

    Routine Run() {
        co_await visit_.Enter();
        co_await LookAround();
        co_await Select();
        co_await WalkThroughTown();
        co_await Hunt();
        co_await Travel();
    }

private:
    Routine LookAround() {
        for (const auto& [name, yaw] :
             {std::pair("north", 0.0f), {"east", 90.0f}, {"south", 180.0f}, {"west", 270.0f}}) {
            Visit::View().SetYaw(yaw);
            // Two frames pass so that the picture shows the new direction and not the one before.
            co_await NextFrame();
            co_await NextFrame();
            visit_.Picture(std::string("world-town-") + name);
        }
    }

    Routine Select() {
        // Takes the first player listed nearby, so the town must have at least one besides the
        // character.
        const std::uint16_t neighbour = visit_.session->Nearby().NearbyPlayers().begin()->first;
        auto* selector = TargetSelector::Current();
        selector->SetTarget(NetworkWorldSync::Active()->FindPlayer(neighbour)->Get<NetworkTarget>());
        co_await Await("the life of the target", [] { return FindSeen("Text_Health") != nullptr; });
        co_await Seconds(0.5f);
        visit_.Picture("world-target");
        // Clears the selection so that the walk and the hunt start without a target.
        selector->SetTarget(nullptr);
    }

    /// By the stick, with the camera turned to where it goes.
    Routine WalkTo(Vec3 goal, std::string pictures = "") {
        // The stick is pushed once and held; steering is done by turning the camera, since the
        // character runs where it looks. The walk ends within 1 of the goal, with height left out.
        const Vec2 stick = PlaceOf("Joystick");
        Input::Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = stick});
        Input::Push({.kind = InputEvent::Kind::PointerMove, .pointer = 0, .position = stick + Vec2(0, 60)});
        // Real time is used, so a character held up by something fails the tour after 90 seconds.
        const double end = Clock::RealSeconds() + 90;
        // Counts the frames of the walk. Frames 13 to 18 are saved under the numbers 1 to 6, so
        // frame 13 of the first walk becomes world-run-1.
        int frame = 0;
        for (Vec3 way = goal - Visit::At(); std::hypot(way.x, way.z) > 1; way = goal - Visit::At()) {
            Check(Clock::RealSeconds() < end, "the character does not get there");
            // Worked out anew each frame, so a small drift off the line is corrected on the way.
            Visit::View().SetYaw(YawTo(goal));
            co_await NextFrame();
            // A few frames in a row, once it runs.
            if (++frame > 12 && frame <= 18 && !pictures.empty())
                visit_.Picture("world-" + pictures + std::to_string(frame - 12));
        }
        // Lets the stick go; without this the character would run on past the goal.
        Input::Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = stick});
        co_await Seconds(0.5f);
    }

    Routine WalkThroughTown() {
        const Vec3 start = Visit::At();
        // Throws away the moves heard so far, so that the count below covers only the three walks.
        visit_.realm.TakeHeard(WizMove);
        co_await WalkTo(start + Vec3(0, 0, 25), "run-");
        visit_.Picture("world-walked-north");
        co_await WalkTo(start + Vec3(12, 0, 10));
        visit_.Picture("world-walked-east");
        co_await WalkTo(start);
        // One a frame at most, and drawing in software may manage only two frames a second.
        const std::size_t steps = visit_.realm.TakeHeard(WizMove).size();
        Check(steps > 15, "the server heard of " + std::to_string(steps) + " steps only");
        float told = 0;
        visit_.realm.Do([&](Realm::GameWorld& world) { told = world.FindHero("Selvora")->facing; });
        // The realm keeps the facing in radians. Comparing rotations instead of numbers keeps the
        // turn's end harmless: 359.5 and 0.5 degrees are 1 apart, not 359.
        const Quat toldTurn = FromEuler({0, glm::degrees(told), 0});
        Check(AngleBetween(toldTurn, Visit::Player().Owner().Rotation()) < 2,
              "who comes now sees the character turned round");
    }

    /// Out to the fields, where a monster strikes back and dies.
    Routine Hunt() {
        const auto monster = std::find_if(visit_.session->Nearby().NearbyNpcs().begin(),
                                          visit_.session->Nearby().NearbyNpcs().end(),
                                          [](const auto& npc) { return IsMonster(npc.second); });
        Check(monster != visit_.session->Nearby().NearbyNpcs().end(), "there is no monster");
        // The id is copied because the list of those nearby changes once the character is moved,
        // and the iterator cannot be relied on after that.
        const std::uint16_t id = monster->first;
        visit_.realm.SendEverybody(21, monster->second.Position + Vec3(0, 0, -2));
        // Looked up at each use, since the monster may be missing before it appears and again once
        // it is gone. A missing one ends the fight just like a dead one.
        auto actor = [id] { return NetworkWorldSync::Active()->FindNpc(id); };
        co_await Await("the monster",
                       [&] { return actor() && glm::distance(actor()->Position(), Visit::At()) < 12; });
        co_await Seconds(1.5f);
        visit_.Picture("world-monsters");
        // Each round takes about 1.2 seconds and at most 29 blows are struck, so a monster that
        // will not die stops the tour after some 35 seconds. The turn comes before each blow
        // because the monster may have moved.
        for (int blow = 1; actor() && actor()->Get<NetworkTarget>()->IsAlive(); ++blow) {
            Check(blow < 30, "the monster does not die");
            Visit::Player().FaceImmediately(YawTo(actor()->Position()));
            visit_.session->Magic().RequestBasicAttack(id, 100, 10);
            co_await Seconds(0.4f);
            if (blow < 4) visit_.Picture("world-fight-" + std::to_string(blow));
            co_await Seconds(0.8f);
        }
        visit_.Picture("world-monster-dead");
    }
    static float YawTo(Vec3 place) {
        // With x before z, 0 degrees points along z and 90 along x. From 0,25 to 12,10 the way is
        // 12,-15, which gives about 141 degrees.
        return glm::degrees(std::atan2(place.x - Visit::At().x, place.z - Visit::At().z));
    }

    Routine Travel() {
        co_await ChangeZone(48, {120, 5, 120});
        visit_.Picture("world-second-zone");
        co_await ChangeZone(21, {817, 5, 490});
        visit_.Picture("world-back-in-town");
        Check(visit_.session->GameConnectionActive(), "the connection was lost on the way");
    }

    Routine ChangeZone(std::uint8_t zone, Vec3 place) {
        visit_.realm.SendEverybody(zone, place);
        // The name of the world is compared too, as a ready world could still be the one being
        // left. The loading screen is awaited separately, because it may stay a little longer.
        co_await Await("the way to zone " + std::to_string(zone), [this, zone] {
            const ClientSlot* client = ZoMultiClient::For(visit_.session);
            return client && !client->Suspended && client->WorldName() == FindWorldScene(zone) &&
                   client->Bridge && client->Bridge->WorldReady();
        });
        co_await Await("the end of the loading screen", [] { return !ZoLoadingScreen::Visible(); });
        co_await Seconds(1);
        Check(std::hypot(Visit::At().x - place.x, Visit::At().z - place.z) < 2,
              "the character stands elsewhere");
    }

    Visit& visit_;
};

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run<ZoMobile::Driver::Tour>(count, arguments, "world_tour");
}
