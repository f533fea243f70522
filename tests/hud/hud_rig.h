/*
 * Lays a HUD canvas over the test world and gives tests the means to drive it: find an element by
 * name, read its label, tap it, add others to the world and select them. The constructor sets up
 * device, assets, character and vitals before it makes the canvas, and the destructor resets the
 * global state behind them. HUD parts are left to the tests, which create what they need and then
 * let frames pass.
 */
#pragma once

#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "control/targets/target_selector.h"
#include "engine/assets/asset_store.h"
#include "engine/canvas/elements.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "quality/player_focus.h"
#include "session/self/self.h"
#include "tests/folders.h"
#include "tests/world/entities/world_rig.h"
#include "ui/hud_parts.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

struct TestHud final : HudHost {};

/// "Selvora" in her world, with the HUD's canvas over it and a finger on the screen.
struct HudTest : WorldTest {
    // A density above 0 makes the device a phone; the default of 0 makes it a desktop.
    explicit HudTest(Vec2 screen = {1280, 720}, float density = 0) {
        device.screenSize = screen;
        device.density = density;
        device.phone = density > 0;
        Device::Use(&device);
        ZoUifAtlas::Reset();
        AssetStore::Mount(Tests::Assets());
        GameSession::Current().CharacterName = "Selvora";
        stats = &player->Owner().Add<CharacterStats>();
        stats->SetServerVitals(1000, 1000, 500, 500);
        canvas = &Canvas::Make("HUD", 0, {.reference = {1920, 1080}});
        hud = &AddElement(*canvas, "HUD", Place::Fill()).Owner().Add<TestHud>();
    }
    ~HudTest() override {
        GameSession::PutInFront(nullptr);
        FrameLoop::Reset();
        AssetStore::Reset();
        // `Device::Use` was given the address of a member, so it must be let go before the fixture
        // dies.
        Device::Use(nullptr);
        Input::Reset();
    }

    // Throws when the name is missing, so callers need no null check. A test that expects an
    // element to be absent asks `FindBelow` itself.
    SceneObject& Named(std::string_view name) const {
        SceneObject* found = canvas->Owner().FindBelow(name);
        if (!found) throw ArgumentError("there is no " + std::string(name));
        return *found;
    }
    std::string Text(std::string_view name) const {
        const auto* label = Named(name).GetBelow<Label>(Among::All);
        return label ? label->Text() : "";
    }
    // The finger goes to a place on the screen and not to the element, so whatever lies in front
    // takes the tap. The place is worked out once, before the press, and each event gets a frame
    // of its own.
    void Tap(const SceneObject& element) {
        const Vec2 at = UiRect::Of(element)->ScreenArea().Center();
        for (auto kind : {InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
            Input::Push({.kind = kind, .pointer = 0, .position = at});
            Frames(1);
        }
    }
    // Null clears the selection.
    void Select(SceneObject* target) {
        player->Owner().GetOrAdd<TargetSelector>().SetTarget(target ? target->Get<IDamageable>() : nullptr);
    }
    /// Stands in the world without a figure.
    static NetworkTarget& AddTarget(std::uint16_t id, std::string name, bool monster = false) {
        auto& target = SceneObject::Make(name).Add<NetworkTarget>();
        target.Id = id;
        target.IsNpc = target.IsMonster = monster;
        target.Nation = monster ? 0 : 1;
        target.Init(std::move(name), 1.8f, 1);
        return target;
    }

    Device device;
    Ref<CharacterStats> stats;
    Ref<Canvas> canvas;
    Ref<TestHud> hud;
};

}  // namespace ZoMobile
