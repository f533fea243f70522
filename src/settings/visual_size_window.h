#pragma once

#include <array>
#include <vector>

#include "engine/canvas/elements.h"

namespace ZoMobile {

/// The panel of settings: sizes and switches, the tilt of the phone, and the place of the stick. It owns none
/// of the values.
class ZoVisualSizeWindow final : public Component {
public:
    /// That of the current client.
    static void Toggle();
    /// A small button for it in the HUD's upper right corner.
    static void EnsureShortcutButton(Component& hud);

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    enum Page { General, Motion, Joystick, Pages };
    using Source = std::function<std::string()>;

    void EnsurePanel();
    void BuildGeneral(UiRect& page);
    void BuildMotion(UiRect& page);
    void BuildJoystick(UiRect& page);
    /// A text that RefreshLabels keeps up to date.
    Label& Value(Parent parent, const Place& place, const TextStyle& style, Source source);
    Button& MakeButton(Parent page, const Place& place, const std::string& label,
                       std::function<void()> click);
    void StepRow(UiRect& page, const char* title, float y, Source value,
                 std::function<void(int steps)> nudge);
    void Show(Page page);
    void Hide();
    void Close();
    void RefreshLabels();

    Ref<Image> panel_;
    std::array<Ref<UiRect>, Pages> pages_;
    std::vector<std::pair<Ref<Label>, Source>> values_;
    Ref<Label> autoLoot_;
    Ref<Button> motionToggle_;
    Vec2 lastCanvasSize_{0};
};

}  // namespace ZoMobile
