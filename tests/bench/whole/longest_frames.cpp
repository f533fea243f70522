// Prints the longest frames of an evening, without the drawing: windows that open for the first time and
// again, a crowd that appears at once, changes clothes and leaves, and the way into another zone and back. A
// busy machine stretches single frames: only what comes back in several runs counts.
#include <cxxabi.h>

#include <algorithm>
#include <cstdio>

#include "base/clock.h"
#include "catalogs/new_character_set.h"
#include "core/client_context.h"
#include "core/world_bridge.h"
#include "core/world_scenes.h"
#include "engine/scene/scene.h"
#include "login/loading/loading_screen.h"
#include "realm/realm.h"
#include "session/nearby/nearby.h"
#include "session/session.h"
#include "tests/driver/visit.h"
#include "ui/hud_parts.h"
#include "ui/window.h"

namespace ZoMobile::Driver {
namespace {

// Plays the evening as one routine. Each part does its work and then waits in Frames, which notes
// the longest frame of the wait under a label; Run sorts these notes at the end and prints at most
// 25.
class Evening {
public:
    explicit Evening(Visit& visit) : visit_(visit) {}

    Routine Run() {
        co_await visit_.Enter();
        // The note of this wait is thrown away, but the wait also brings since_ up to date.
        // Without it, the work of entering would count as the first window's.
        co_await Frames("", 90);
        longest_.clear();
        // The whole round is made twice, so that costs of a first time can be told from those that
        // return.
        for (const char* time : {" for the first time", " again"}) {
            co_await OpenWindows(time);
            co_await PressButtons(time);
            co_await MeetCrowd(time);
            co_await Travel(time, 48, {120, 5, 120});
            co_await Travel(time, 21, {817.5f, 4.8f, 496});
        }
        // Pairs compare by time first, so the longest come first and labels only decide ties.
        std::ranges::sort(longest_, std::greater());
        for (std::size_t i = 0; i < std::min<std::size_t>(longest_.size(), 25); ++i)
            std::printf("%6.1f ms  %s\n", longest_[i].first * 1e3, longest_[i].second.c_str());
    }

private:
    /// What was done right before belongs to the first of them.
    Routine Frames(std::string what, int count) {
        double longest = 0;
        while (count--) {
            co_await NextFrame();
            const double now = Clock::ThreadSeconds();
            // since_ outlives the call: the first difference reaches back to the last frame of the
            // call before, and so includes what the caller has done in between.
            longest = std::max(longest, now - since_);
            since_ = now;
        }
        longest_.emplace_back(longest, std::move(what));
    }

    Routine OpenWindows(std::string time) {
        // Gathered before the first one opens, so that opening a window can't disturb the walk
        // through the components.
        std::vector<Ref<ZoWindow>> windows;
        for (Component* part : ZoClientContext::Find<HudHost>()->Owner().Components())
            if (auto* window = dynamic_cast<ZoWindow*>(part)) windows.emplace_back(window);
        for (const Ref<ZoWindow>& window : windows) {
            // Through this reference typeid sees the class of the object itself and not ZoWindow.
            const ZoWindow& itself = *window;
            // A window that is already open is closed first, so that Open has its full work to do.
            window->Close();
            window->Open();
            // The demangled name comes from malloc, so it has to be released with free and not
            // delete.
            const std::unique_ptr<char, decltype(&std::free)> name(
                abi::__cxa_demangle(typeid(itself).name(), nullptr, nullptr, nullptr), std::free);
            co_await Frames(name.get() + time, 6);
            window->Close();
            co_await Frames("a window closes", 2);
        }
    }

    Routine PressButtons(std::string time) {
        // Not the map, whose filming in software would hide all else.
        using namespace HudAction;
        for (std::string_view action :
             {Achievements, Character, ChatRooms, Clan, DropSearch, Exit, Help, Inventory, Menu, PartyBoard,
              Performance, PrivateMessages, HudAction::Settings, Skills, Store, Vendor, WorldMap})
            for (int tap = 0; tap < 2; ++tap) {
                // The second tap undoes the first where an action works as a switch. Both are
                // noted under the same label.
                HudActions::Run(action);
                co_await Frames(std::string(action) + time, 10);
            }
    }

    Routine MeetCrowd(std::string time) {
        constexpr std::pair<std::uint8_t, std::uint16_t> kinds[] = {{1, 101}, {2, 102}, {12, 202}, {13, 203}};
        constexpr std::uint16_t first = 3000, count = 60;
        NearbyFamily& nearby = visit_.session->Nearby();
        // The second call sends the same ids, 3000 to 3059, so it meets players who are already
        // there. With dress 0 all wear the equipment of their own class; with 1 they get that of
        // the next kind, so a guest of class 101 appears in the things of 102.
        auto appear = [&](std::size_t dress) {
            for (std::uint16_t i = 0; i < count; ++i) {
                PlayerSpawnInfo info;
                info.UserId = std::uint16_t(first + i);
                info.Name = "Guest" + std::to_string(i);
                std::tie(info.Race, info.ClassId) = kinds[i % std::size(kinds)];
                // The hundreds of the class give the nation: 101 belongs to 1, 202 to 2.
                info.Nation = std::uint8_t(info.ClassId / 100);
                info.EquippedItemIds =
                    ZoNewCharSet::EquipmentFor(kinds[(i + dress) % std::size(kinds)].second);
                // Rows of eight, two metres apart, in front of the player. Guest 0 stands at x -
                // 8, z + 2 and guest 59 at x - 2, z + 16.
                info.Position = Visit::At() + Vec3(i % 8 * 2 - 8, 0, i / 8 * 2 + 2);
                nearby.OnPlayerSpawned(info);
            }
        };
        appear(0);
        co_await Frames("a crowd appears" + time, 300);
        appear(1);
        co_await Frames("a crowd in other clothes" + time, 300);
        for (std::uint16_t i = 0; i < count; ++i) nearby.OnPlayerRemoved(std::uint16_t(first + i));
        co_await Frames("a crowd leaves" + time, 60);
    }

    // The label is taken by value, since the routine keeps using it after its waits.
    Routine Travel(std::string time, std::uint8_t zone, Vec3 place) {
        visit_.realm.SendEverybody(zone, place);
        auto there = [zone] {
            // During the change there may be no bridge at all. The scene's name is compared as
            // well, because right after the sending the old zone can still be up and ready.
            const auto* bridge = ZoClientContext::Find<WorldBridge>();
            return bridge && bridge->WorldReady() && bridge->Owner().InScene().Name() == WorldSceneOf(zone) &&
                   !ZoLoadingScreen::Visible();
        };
        // The way is noted in pieces of 30 frames until the zone is there, so one journey can fill
        // several lines of the list.
        const std::string way = "the way to zone " + std::to_string(zone) + time;
        while (!there()) co_await Frames(way, 30);
        co_await Frames("after " + way, 60);
    }

    // Only borrowed: the visit has to outlive the evening.
    Visit& visit_;
    double since_ = Clock::ThreadSeconds();
    std::vector<std::pair<double, std::string>> longest_;
};

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run<ZoMobile::Driver::Evening>(count, arguments, "longest_frames");
}
