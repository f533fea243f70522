/*
 * Builds a one-line text prompt by code on the current canvas, with a field and two buttons. At
 * most one is open: a marker component on the panel lets the next call find and destroy it, and
 * its callback is then not run. Either button destroys the panel, but only the first passes the
 * text on.
 */
#include "ui/widgets/text_prompt.h"

#include "core/client_instance.h"
#include "engine/canvas/elements.h"
#include "engine/platform/device.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

struct OpenPrompt final : Component {};

constexpr Vec2 Size{420, 150};
/// In front of the windows that ask, and of their dialogs.
constexpr int AboveWindows = 4;

}  // namespace

void ZoTextPrompt::AskText(std::string title, std::function<void(const std::string&)> done,
                           const InputField::Settings& settings) {
    Canvas* canvas = ZoUiCanvas::Find();
    // Without a canvas nothing is asked and the callback is dropped.
    if (!canvas) return;
    World::Scope scope(canvas->InWorld());
    if (auto* open = ZoClientInstance<OpenPrompt>::Current()) open->Owner().Destroy();

    // Positions count from the centre of the panel. The title covers 33 to 63 upwards, the field
    // -12 to 24 and the buttons -65 to -31, inside a half height of 75.
    auto at = [](float x, float y, Vec2 size) { return Place::At(Corner::Center, {x, y}, size); };
    Image& panel = AddImage(*canvas, "ZoCmdPrompt", at(0, 0, Size),
                            {.color = {0.06f, 0.05f, 0.04f, 0.97f}, .touch = true});
    ZoClientInstance<OpenPrompt>::Set(&panel.Owner().Add<OpenPrompt>());
    ZoUiCanvas::PlaceWindowAboveHotbar(panel.Rectangle(), AboveWindows);
    panel.Owner().Add<Outline>().Set(Rgb(0xC8A050), {1, -1});
    AddLabel(panel, "Text", at(0, 48, {400, 30}), std::move(title), {.size = 18, .color = Rgb(0xFFDC78)});
    InputField& field = AddInputField(panel, "Box", at(0, 6, {380, 36}), {.color = {1, 1, 1, 0.12f}},
                                      {.size = 16, .align = Corner::Left}, settings);

    auto answer = [&](float x, std::uint32_t color, const char* caption, std::function<void()> click) {
        AddButton(panel, caption, at(x, -48, {120, 34}), {.color = Rgb(color)}, caption, {.size = 16},
                  std::move(click))
            .Target()
            ->SetTouchMargin({8, 10, 8, 6});
    };
    answer(-70, 0x785A1E, "Tamam", [&panel, &field, done = std::move(done)] {
        const std::string text = field.Text();
        // Text and callback are copied first, because destroying the panel may also destroy this
        // handler and its captures. With the panel gone before the call, the callback can open
        // another prompt.
        const auto call = done;
        panel.Owner().Destroy();
        if (call) call(text);
    });
    answer(70, 0x50281E, "Vazgeç", [&panel] { panel.Owner().Destroy(); });

    panel.Rectangle().SetScale(std::max(1.0f, ZoTouchUi::ScaleBoost()));
    field.StartEditing();
    // Its buttons stay above a phone's keyboard.
    const float overKeyboard =
        (Device::Current().keyboardShare - 0.5f) * canvas->Size().y + Size.y * ZoTouchUi::ScaleBoost();
    panel.Rectangle().SetPosition({0, std::max(0.0f, overKeyboard)});
}

}  // namespace ZoMobile
