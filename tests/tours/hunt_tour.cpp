/*
 * Works the automatic hunt from two sides: the realm's world is edited directly through
 * visit.realm.Do, while the client is driven by scripted taps and watched through its own panels.
 * Play places the wolves before the player enters, selects the near one, and then lets SetUp fill
 * the genie window. After the start it waits in turn for kill counts, the player's position and
 * the booty, so the order of these waits is the order in which the hunt has to go.
 */
#include "autohunt/genie_window.h"
#include "autohunt/stats_panel.h"
#include "control/targets/target_selector.h"
#include "control/walking/camera_rig.h"
#include "tests/driver/seen.h"
#include "tests/tours/townsfolk.h"
#include "ui/hud_parts.h"
#include "world/objects/loot_reward.h"

// Sets the automatic hunt up by taps, starts it, and watches it fight a wolf behind a fence and come back.

namespace ZoMobile::Driver {
namespace {

/// On the road before the south gate; the fence on its right ends a few steps behind.
constexpr Vec3 Post{818, 5, 422}, Beside{817, 5, 428}, BehindTheFence{830, 5, 421};
constexpr std::int16_t BlackWolf = 103;

ZoGenieWindow& Genie() { return *HudParts::Current<ZoGenieWindow>(); }

Routine SetUp(Visit& visit) {
    co_await visit.Do(R"(
        wait "Time Left : 96 Hour"
        tap btn_genie_open
        tap GenieSlot_0
        wait "Yaran Darbe"
        picture hunt-1-picker
        tap "Yaran Darbe"
        tap GenieSlot_1
        tap "Sert Vuruş"
        tap GenieSlot_12
        tap "Taş Deri"
        tap GenieSlot_24
        tap "Can İksiri ×"
        tap btn_hp_recoveryCheck
        tap HpMore
        tap btn_auto_attackOn
        tap btn_auto_r_attackOn
        tap btn_assistOn
        tap TAdd
        wait "listeye eklendi"
        tap PtCode
        type "4711"
        tap btn_auto_partyCheck
        wait "Auto Party açık"
        picture hunt-2-main
        tap TabMisc)");
    for (int i = 0; i < 9; ++i) {
        // The button is looked up again before each of the nine taps, its place cut to whole
        // pixels for the script. Together they must bring the range to the 15 m awaited next.
        const Vec2 less = PlaceOf("Area Range-");
        co_await visit.Do(fmt::format("tap {},{}", int(less.x), int(less.y)));
    }
    co_await visit.Do(R"(
        wait "15 m"
        picture hunt-3-misc
        tap GenieMain_re_genie/Close
        tap btn_TargetOneAdd
        wait btn_TargetTwoOn)");
}

Routine Play(Visit& visit) {
    std::uint16_t near = 0, far = 0;
    visit.realm.Do([&](Realm::GameWorld& world) {
        for (const auto& [id, being] : world.Everybody())
            if (auto* monster = dynamic_cast<Realm::Creature*>(being);
                monster && monster->prototype == BlackWolf) {
                (near ? far : near) = id;
                // The first wolf found becomes near and, with far still 0, goes Beside; the second
                // becomes far and goes BehindTheFence. Zero means "none yet", so neither id may be
                // 0.
                monster->position = monster->home = far ? BehindTheFence : Beside;
                monster->walksAround = 0;
                monster->hp = 120;
            }
        // They would be too far from here for a phone to show them.
        for (const auto& [id, being] : world.Everybody())
            if (dynamic_cast<Realm::Hero*>(being)) being->zone = 0;
    });
    visit.StandAt("Selvora", Post);
    co_await visit.Enter();
    ZoLootRewardComet::SetAutoLootEnabled(true);
    visit.View().SetYaw(0);
    auto wolf = [near] { return FirstTarget([near](const NetworkTarget& each) { return each.Id == near; }); };
    co_await Await("a wolf", wolf);
    // The wolf has to be the current target before SetUp taps btn_TargetOneAdd.
    TargetSelector::Current()->SetTarget(wolf());
    co_await SetUp(visit);

    co_await visit.Do("tap btn_genie_start\nwait btn_genie_stop\nwait ZoGenieStats");
    // The waits below read live counts through this reference, so the panel must exist by now,
    // hence the wait for ZoGenieStats, and last until the stop button is tapped.
    const auto& run = HudParts::Current<ZoGenieStatsPanel>()->Run();
    co_await Await("the first kill", [&] { return run.kills >= 1; });
    // With its return put off this far, the second kill has to be the wolf behind the fence.
    visit.realm.Do([&](Realm::GameWorld& world) { world.Find(near)->backAt = 1e12; });
    // 824 is halfway between Post at 818 and the far wolf at 830.
    co_await Await("the way round the fence", [] { return Visit::At().x > 824; });
    co_await Await("the second kill", [&] { return run.kills >= 2; });
    visit.realm.Do([&](Realm::GameWorld& world) { world.Find(far)->backAt = 1e12; });
    co_await Await("the way back",
                   [] { return glm::distance(Visit::At(), Genie().Hunter().Origin()) < 1.5f; });
    co_await Await("the booty", [&] { return run.coins > 0 && run.experience > 0 && !run.drops.empty(); });
    co_await visit.Do(R"(
        picture hunt-4-running
        tap Fold
        gone "Kesilen"
        tap btn_genie_stop
        wait btn_genie_start
        gone ZoGenieStats)");
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "hunt_tour", ZoMobile::Driver::Play);
}
