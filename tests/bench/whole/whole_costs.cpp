// Prints what a quiet frame and entering the town cost with all windows and with the HUD alone, and how much
// memory is in use after each of ten zone changes and ten logins.
#include <malloc.h>

#include <cstdio>

#include "app/hud_list.h"
#include "base/clock.h"
#include "core/client_context.h"
#include "core/multi_client.h"
#include "core/world_bridge.h"
#include "core/world_scenes.h"
#include "engine/draw/graphics.h"
#include "engine/scene/scene.h"
#include "hud/minimap.h"
#include "hud/state/state_bar.h"
#include "hud/target/target_bar.h"
#include "hud/taskbar/taskbar_choice.h"
#include "login/loading/loading_screen.h"
#include "realm/realm.h"
#include "tests/driver/visit.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "windows/chat/chat_window.h"
#include "windows/hotbar/hotbar.h"

namespace ZoMobile::Driver {
namespace {

constexpr Vec3 Square{817.5f, 4.8f, 496}, Arena{120, 5, 120};

// Large blocks are mapped on their own and missing from uordblks, so hblkhd is added. A megabyte
// is a million bytes here.
double Megabytes() { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; }
// Works on a copy, so the caller's order stays. The list must not be empty; of an even number it
// gives the upper of the two middle values.
double Median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

// Replaces the list of HUD parts by the few that count as the HUD alone. Measure calls this before
// a journey, so that the list is in place when the town is entered.
void ListHudAlone() {
    HudParts::Clear();
    HudParts::Add<TaskbarChoice>();
    HudParts::Add<ZoStateBar>();
    HudParts::Add<ZoTargetBar>();
    HudParts::Add<ZoMiniMapWindow>();
    HudParts::Add<ZoInformationBox>();
    HudParts::Add<ZoChatWindow>();
    HudParts::Add<ZoHotbar>();
}

// Sends the player off and waits for the world of the new zone. The scene's name has to match too,
// because the bridge may still report the old world as ready at first.
Routine Travel(Visit& visit, std::uint8_t zone, Vec3 place) {
    visit.realm.SendEverybody(zone, place);
    co_await Await("the next zone", [zone] {
        const auto* bridge = ZoClientContext::Find<WorldBridge>();
        return bridge && bridge->WorldReady() && bridge->Owner().InScene().Name() == WorldSceneOf(zone);
    });
}
// Lets the loading screen go and two more seconds pass, so that work left from the arrival doesn't
// fall into the next measurement.
Routine Rest() {
    co_await Await("a clear sight", [] { return !ZoLoadingScreen::Visible(); });
    co_await Seconds(2);
}

// All times are in milliseconds, one for each return to the town and 60 quiet frames after it.
struct Costs {
    std::vector<double> entering, frames;
};

// Only the way back into the town is timed; the way out merely leads away from it. The time ends
// when the world is ready, before the loading screen has to be gone.
Routine ThereAndBack(Visit& visit, Costs& costs) {
    co_await Travel(visit, 48, Arena);
    co_await Rest();
    const double start = Clock::ThreadSeconds();
    co_await Travel(visit, 21, Square);
    costs.entering.push_back((Clock::ThreadSeconds() - start) * 1e3);
    co_await Rest();
    for (int frame = 0; frame < 60; ++frame) {
        const double before = Clock::ThreadSeconds();
        co_await NextFrame();
        costs.frames.push_back((Clock::ThreadSeconds() - before) * 1e3);
    }
}

Routine Measure(Visit& visit) {
    co_await visit.Enter();
    Graphics::Watched = Graphics::DrawsEmpty = true;
    Costs all, alone;
    std::string memory;
    // Both lists take turns, so that a slow drift of the machine touches them alike. A round makes
    // four zone changes and ends with all windows listed, so the memory readings compare the same
    // state, and the logins below start with the full list.
    for (int round = 0; round < 5; ++round) {
        ListHudAlone();
        co_await ThereAndBack(visit, alone);
        HudParts::Clear();
        ListHudParts();
        co_await ThereAndBack(visit, all);
        memory += fmt::format(" {:.1f}", Megabytes());
    }
    std::printf("a quiet frame: %.2f ms, with the HUD alone %.2f\n", Median(all.frames),
                Median(alone.frames));
    std::printf("entering the town: %.0f ms, with the HUD alone %.0f\n", Median(all.entering),
                Median(alone.entering));
    std::printf("MB in use after every fourth zone change:%s\n", memory.c_str());

    memory.clear();
    for (int login = 0; login < 10; ++login) {
        // The client is closed and the visit's pointer to its session cleared. Once Edit_ID is
        // there again, Enter can start anew.
        ZoMultiClient::CloseForeground();
        visit.session = nullptr;
        co_await visit.Do("wait Edit_ID\npause 0.5");
        co_await visit.Enter();
        memory += fmt::format(" {:.1f}", Megabytes());
    }
    std::printf("MB in use after each login:%s\n", memory.c_str());
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "whole_costs", ZoMobile::Driver::Measure);
}
