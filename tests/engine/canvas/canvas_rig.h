/*
 * Gives canvas tests a device, a canvas and short calls that act as a player's finger and keys.
 * They all end in Push, which hands one event to Input and runs a frame of a sixtieth of a second,
 * so a test can check the effect right after the call.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/canvas/elements.h"
#include "engine/draw/overlay.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "tests/engine/scene/scene_rig.h"

namespace ZoMobile {

/// A canvas on a screen of 1280 by 720 that nobody sees, and a finger on it.
class CanvasTest : public SceneTest {
protected:
    CanvasTest() : canvas(MakeCanvas()) {}
    ~CanvasTest() override {
        // The body runs before the members are destroyed, so the device is no longer in use when
        // it goes.
        Device::Use(nullptr);
        Input::Reset();
    }

    void Press(Vec2 at, int finger = 0) {
        Push({.kind = InputEvent::Kind::PointerDown, .pointer = finger, .position = at});
    }
    void Move(Vec2 to, int finger = 0) {
        Push({.kind = InputEvent::Kind::PointerMove, .pointer = finger, .position = to});
    }
    void Lift(Vec2 at, int finger = 0) {
        Push({.kind = InputEvent::Kind::PointerUp, .pointer = finger, .position = at});
    }
    void Tap(Vec2 at) {
        Press(at);
        Lift(at);
    }
    void Tap(const Component& element) { Tap(UiRect::Of(element.Owner())->ScreenArea().Center()); }
    void Hit(Key key, bool repeated = false) {
        Push({.kind = InputEvent::Kind::KeyDown, .key = key, .repeated = repeated});
    }
    void Type(std::string text) { Push({.kind = InputEvent::Kind::Text, .text = std::move(text)}); }
    void Push(InputEvent event) {
        Input::Push(std::move(event));
        Frame(1.0 / 60);
    }

    // Must stay above canvas: members are built in this order, and MakeCanvas already passes on
    // the device's address.
    Device device;
    Canvas& canvas;

private:
    Canvas& MakeCanvas() {
        Device::Use(&device);
        StartCanvases();
        return Canvas::Make("Canvas", 0);
    }
};

}  // namespace ZoMobile
