/*
 * Builds a persistent object with a canvas of its own that darkens the share of the screen a
 * phone's keyboard would take, and shows it only while the device says that the keyboard is up.
 * With a share of 0 nothing is made.
 */
#include "app/keyboard_area.h"

#include "engine/canvas/elements.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

namespace {

struct KeyboardShade final : Component {
    void OnCreated() override {
        constexpr int OverEverything = 32000;
        canvas = &Canvas::Make("Shade", OverEverything, {.reference = {1920, 1080}});
        canvas->Owner().SetParent(&Owner());
        // Spans the full width and the device's share of the height, which is 0.45 after --phone.
        Image& shade =
            AddImage(*canvas, "Keyboard", Place::Between({0, 0}, {1, Device::Current().keyboardShare}),
                     {.color = Rgb(0x30343C, 0.6f)});
        AddLabel(shade, "Caption", Place::Fill(), "Klavye", {.size = 48, .color = {1, 1, 1, 0.35f}});
        // Sets the right state at once, so that the shade does not show before the first frame.
        OnFrame();
    }
    // Switches the canvas and not the owner, so this component stays active and can bring the
    // shade back.
    void OnFrame() override { canvas->Owner().SetActive(Device::Current().KeyboardShown()); }

    Ref<Canvas> canvas;
};

}  // namespace

void ShowKeyboardArea() {
    if (Device::Current().keyboardShare > 0) Scenes::MakePersistent("Keyboard Area").Add<KeyboardShade>();
}

}  // namespace ZoMobile
