/*
 * The common ground of the login tests: it mounts the client's assets, lets a test lay its own
 * files over them, and finds, reads and presses elements by name. Work done by routines or in the
 * background is awaited by running frames until a condition holds.
 */
#pragma once

#include <chrono>
#include <string>
#include <thread>

#include "base/files.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "login/characters/hall_air.h"
#include "login/characters/starting_stats.h"
#include "session/entry/entry.h"
#include "tests/engine/canvas/canvas_rig.h"
#include "tests/folders.h"
#include "ui/layout/layout_view.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

/// The client's own assets, and files that a test puts over them.
class SelectionTest : public CanvasTest {
protected:
    // Atlas and starting values are kept between tests, so they are dropped before the assets are
    // mounted afresh.
    SelectionTest() {
        Drawing::Register();
        RegisterHallAir();
        ZoUifAtlas::Reset();
        ZoNewChrValue::Reset();
        AssetStore::Mount(Tests::Assets());
    }
    // The frame loop goes first, while the assets that its objects use are still mounted.
    ~SelectionTest() override {
        FrameLoop::Reset();
        AssetStore::Reset();
    }

    void PutFile(const std::string& path, std::string_view text) {
        Files::Replace(folder_.Path() / path, text);
        AssetStore::ReleaseUnused();
        // Unmounting first keeps the folder mounted once, however many files a test puts there.
        AssetStore::Unmount(folder_.Path());
        AssetStore::Mount(folder_.Path());
    }

    /// For what is read in the background.
    template <class Test>
    void WaitFor(Test test) {
        // Gives up after 5000 rounds, which is 100 seconds of frame time and at least 5 real ones;
        // the sleep leaves background threads time to work. The condition is asked again after the
        // loop, so it must still hold then. A failure ends only this function, not the calling
        // test.
        for (int i = 0; i < 5000 && !test(); ++i) {
            Frame(0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(test());
    }
    void Finish(const RoutineRunner::Handle& routine) {
        WaitFor([&routine] { return !routine.Active(); });
    }

    /// An element of the screens by its name, whether it is seen or not.
    static SceneObject& Named(const std::string& name) {
        SceneObject* found = World::Current().FindNamed(name, Among::All);
        // Throwing makes a misspelt name fail the test with that name, instead of passing as
        // something not seen.
        if (!found) throw ArgumentError("no element is called " + name);
        return *found;
    }
    static bool Seen(const std::string& name) { return Named(name).ActiveInHierarchy(); }
    static bool Usable(const std::string& name) { return Named(name).Get<Button>()->Usable(); }
    static const std::string& TextOf(const std::string& name) { return Named(name).Get<Label>()->Text(); }
    /// As a player can: not on what is hidden or switched off.
    static void Click(const std::string& name) {
        // An unusable button is passed over silently, but an unknown name still throws.
        if (Seen(name) && Usable(name)) Named(name).Get<Button>()->Click();
    }

    static CharacterSlot Character(std::string name, int race, int classId, int level,
                                   std::array<std::uint32_t, 8> worn = {}) {
        return {.IsEmpty = false,
                .CharId = std::move(name),
                .Race = std::uint8_t(race),
                .Class = std::uint16_t(classId),
                .Level = std::uint8_t(level),
                .EquippedItemIds = worn};
    }

private:
    Files::TemporaryFolder folder_;
};

}  // namespace ZoMobile
