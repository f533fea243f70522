/*
 * Supplies the text and image styles of the social overlay, and builds its buttons and input
 * fields from them so that panels share one look.
 */
#include "windows/social/overlay/overlay_look.h"

#include "ui/farholt_theme.h"

namespace ZoMobile::OverlayLook {

TextStyle Text(float size, Vec2 align, Color color) {
    return {.size = size, .color = color, .align = align, .font = FarholtTheme::Inter()};
}

// The colour is chosen before the sprite is moved away; afterwards the test could find it empty.
// White leaves the sprite's own colours as they are.
ImageStyle Face(Ref<Sprite> sprite, Color plain, bool touch) {
    const Color color = sprite ? Color(1) : plain;
    return {.sprite = std::move(sprite), .color = color, .touch = touch};
}

Button& AddPush(Parent parent, std::string name, const Place& place, std::string caption,
                std::function<void()> click, Ref<Sprite> sprite, float captionSize) {
    Button& button =
        AddButton(parent, std::move(name), place, Face(std::move(sprite), Rgb(0x313741)), std::move(click));
    AddLabel(button, "Caption", Place::Fill(), std::move(caption),
             Text(captionSize, Corner::Center, Rgb(0xF5E4C5)));
    return button;
}

InputField& AddField(Parent parent, std::string name, const Place& place, std::string hint,
                     InputField::Settings settings, float size) {
    InputField& field = AddInputField(parent, std::move(name), place, {.color = FieldColor},
                                      Text(size, Corner::Left), settings, std::move(hint));
    // The hint is greyer and one size smaller than typed text, 14 beside 15 by default. A field
    // without a placeholder is left alone.
    if (SceneObject* placeholder = field.Owner().FindBelow("Placeholder")) {
        placeholder->Get<Label>()->SetFontSize(size - 1);
        placeholder->Get<Label>()->SetColor(Rgb(0x8E959A));
    }
    return field;
}

}  // namespace ZoMobile::OverlayLook
