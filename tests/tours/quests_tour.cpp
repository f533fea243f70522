/*
 * Drives the game by scripted taps and checks the session's quests, gold and zone between them.
 * Tour is a coroutine whose steps follow one another in a single visit, so a step relies on the
 * open window, the quest state and the character's place that the step before it left. Scripts
 * wait for words on the screen, while Check and Await read the session itself.
 */
#include "control/walking/camera_rig.h"
#include "login/loading/loading_screen.h"
#include "realm/realm.h"
#include "realm/world/game_world.h"
#include "session/items/items.h"
#include "session/quests/quests.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "tests/tours/townsfolk.h"

// Takes a quest, follows it in tracker and journal, hands it in, gives up the next one, and goes to the arena
// and back by gates.

namespace ZoMobile::Driver {

static Routine Tour(Visit& visit) {
    constexpr std::int16_t Ranger = 1181, GreyWolf = 101;
    visit.StandAt("Selvora", {806, 4.8f, 515});
    co_await visit.Enter();
    // TapAt projects world points through the camera, so the yaw is fixed before the first tap on
    // a figure.
    visit.View().SetYaw(0);
    const auto& quests = visit.session->Quests().Quests();

    co_await TapNpc(visit, Ranger);
    co_await visit.Do(
        "wait \"Kapıdaki Kurtlar\"\npicture quests-1-list\ntap btn_0\nwait \"Kabul\"\npause 0.8\ntap btn_0\n"
        "wait \"Görevlerim\"\npause 0.8\ntap btn_0\nwait btn_giveup\nwait \"[Under way]\"\npicture "
        "quests-2-journal\n"
        "tap btn_change\ngone btn_giveup");
    // Two kills fill the objective, which the next step awaits as 2/2.
    Slay(visit, GreyWolf, 2);
    co_await visit.Do("wait \"[Complete]\"\nwait \"Gri Kurt : 2/2\"");
    // Read just before the hand-in, so that nothing but the reward lies between the two readings:
    // 5,000 gold here has to be 6,500 at the check.
    const std::uint32_t gold = visit.session->Items().Inventory().Gold();
    co_await TapNpc(visit, Ranger);
    co_await visit.Do(
        "wait \"(tamamlanmaya hazır)\"\ntap btn_0\nwait \"Ödülümü\"\npause 0.8\ntap btn_0\nwait "
        "\"Görevlerim\"\ntap "
        "btn_1\ngone \"[Complete]\"");
    Check(visit.session->Items().Inventory().Gold() == gold + 1500, "the reward");

    co_await TapNpc(visit, Ranger);
    co_await visit.Do(
        "wait \"Kolcunun Heybesi\"\ntap btn_0\nwait \"Kabul\"\npause 0.8\ntap btn_0\nwait "
        "\"Görevlerim\"\ntap btn_1\n"
        "wait btn_change\ntap btn_change\ntap btn_giveup\nwait \"vazgeçilsin\"\ntap btn_yes\ngone "
        "btn_giveup");
    // A quest given up leaves the list altogether, while a finished one stays in it with state 2.
    Check(!quests.contains(2) && quests.at(1).State == 2, "one quest done and one given up");

    co_await TapAt(visit, {799, 6, 526.9f});
    co_await visit.Do("wait \"Işınlan\"\ntap str_warp1\npicture quests-3-warp\ntap Btn_Ok");
    // The zone number alone is not enough: the loading screen may still cover the view, and the
    // character, who started at x 806, must have been set down at the arena's low x before the
    // next tap is aimed.
    co_await Await("the arena", [&] {
        return visit.session->Zones().SelectedZone() == 48 && !ZoLoadingScreen::Visible() &&
               Visit::At().x < 200;
    });
    // Turned before TapAt works out its pixel, since the gate back has to be in view.
    visit.View().SetYaw(180);
    co_await TapAt(visit, {120, 7, 92});
    co_await visit.Do("wait \"Işınlan\"\ntap \"Merkez\"\ntap Btn_Ok");
    co_await Await("the town", [&] { return visit.session->Zones().SelectedZone() == 21; });
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "quests_tour", ZoMobile::Driver::Tour);
}
