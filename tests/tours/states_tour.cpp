/*
 * Puts a character through several changes of figure and looks for each in the scene's objects,
 * not only in pictures. Play hands the items one by one to Use, which goes through bag and hotbar
 * until the realm has heard the request, and then waits for the mark the item leaves on the figure
 * or the renderer. At the end the realm sends everybody to the scarecrow, whose costume is read
 * from its material.
 */
#include "actors/local_player.h"
#include "control/walking/camera_rig.h"
#include "engine/scene/world.h"
#include "net/opcodes.h"
#include "realm/realm.h"
#include "session/items/items.h"
#include "session/session.h"
#include "tests/tours/bag_steps.h"
#include "world/entities/states/ghost_renderer.h"
#include "world/entities/states/transform_visual.h"

// Looks at the town's statues and flags, reads a scroll of transformation, and drinks what changes a figure.

namespace ZoMobile::Driver {

namespace {

// Asked for on each call, so the waits below look at the player's object as it is then and keep
// none from before a change.
SceneObject& Self() { return Visit::Player().Owner(); }

/// By the hotbar, which takes no tap while the item before still cools down.
Routine Use(Visit& visit, std::uint32_t item) {
    const std::string slot = BagSlotOf(visit.session->Items().Inventory(), item);
    // The bag is open only for the drag and is gone again before the hotbar is tapped. Items share
    // SkillSlot_2, so a new one takes the place of the last.
    co_await visit.Do(fmt::format("key I\nwait {0}\ndrag {0} SkillSlot_2\nkey I\ngone {0}", slot));
    // Empties what was heard so far; a request left from the item before would end the loop
    // without a tap.
    visit.realm.TakeHeard(WizMagicProcess);
    // A tap during the cooldown sends nothing, so it is repeated until the realm hears a request.
    // With 0.4 seconds after each of 60 taps, it gives up after some 24 seconds.
    for (int taps = 0; visit.realm.TakeHeard(WizMagicProcess).empty(); ++taps) {
        Check(taps < 60, "the item is not used");
        co_await visit.Do("tap SkillSlot_2\npause 0.4");
    }
}

Routine Play(Visit& visit) {
    constexpr std::uint32_t scroll = 381001000, giant = 381002000, shadow = 381005000;
    visit.StandAt("Yelvara", {792, 4.8f, 545});
    co_await visit.Enter("Yelvara", "deneme3", "sahil99");
    World& world = Self().InWorld();
    co_await Await("statues and flags",
                   [&] { return world.FindNamed("Statue_Perrold") && world.FindNamed("ClanFlag_1"); });
    Visit::View().SetYaw(5);
    // The second drag takes back the first, so the later pictures have the same tilt as before.
    co_await visit.Do("drag 640,450 0,150\npause 0.3\npicture states-town\ndrag 640,600 0,-150");

    co_await Use(visit, scroll);
    co_await visit.Do("wait \"Boz Kurt\"\ntap \"Boz Kurt\"\ntap btn_ok");
    co_await Await("a wolf", [] { return Self().Get<ZoTransformVisual>(); });
    co_await visit.Do("picture states-wolf");

    co_await Use(visit, giant);
    co_await Await("a giant", [] { return Self().LocalScale().y > 1.9f; });
    co_await Use(visit, shadow);
    co_await Await("a ghost", [] { return ZoGhostRenderer::LastVeiled() > 0; });
    co_await visit.Do("picture states-ghost");

    visit.realm.SendEverybody(21, {875, 4.8f, 416});
    // Being there is not enough: the lines below dereference the brim, its renderer and its first
    // material without a test, so the object must exist first.
    co_await Await("the scarecrow", [&] { return Visit::At().z < 420 && world.FindNamed("Head brim"); });
    const auto straw = world.FindNamed("Head brim")->Get<Renderer>()->Materials()[0]->MainPicture();
    // The picture itself may be missing, so it is tested before its name is read.
    Check(straw && straw->name == "scarecrow_head", "the scarecrow lacks its costume");
    co_await visit.Do("pause 0.3\npicture states-scarecrow");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "states_tour", ZoMobile::Driver::Play);
}
