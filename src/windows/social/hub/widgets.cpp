/*
 * Builds the hub's controls from the engine's elements, with the skin's shapes and colours and one
 * font. The simple builders, Box, Text and the first Press, carry the others: a captioned button
 * is a Press with a Text in it, a badge is a Box with a Text. The functions keep no state; what
 * they return belongs to the scene under the given parent.
 */
#include "windows/social/hub/widgets.h"

#include "base/text.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::SocialHubUi {

namespace Skin = SocialHubSkin;

// y counts downwards from the upper edge while the canvas counts upwards, hence the minus signs.
// Top(10, 40, 20, 20) reaches from 50 to 10 below the edge, 20 in from either side.
Place Top(float y, float height, float left, float right) {
    return Place::Between(Corner::TopLeft, Corner::TopRight, {left, -y - height}, {-right, -y});
}

// Here y counts upwards, so Bottom(10, 40, 20, 20) reaches from 10 to 50 above the lower edge.
Place Bottom(float y, float height, float left, float right) {
    return Place::Between(Corner::BottomLeft, Corner::BottomRight, {left, y}, {-right, y + height});
}

Image& Box(Parent parent, std::string name, const Place& place, Ref<Sprite> sprite, Color color, bool touch) {
    return AddImage(parent, std::move(name), place,
                    {.sprite = std::move(sprite), .color = color, .touch = touch});
}

Label& Text(Parent parent, std::string name, const Place& place, std::string text, const Writing& writing) {
    return AddLabel(parent, std::move(name), place, std::move(text),
                    {.size = writing.size,
                     .color = writing.color,
                     .align = writing.align,
                     .bold = writing.bold,
                     .wrap = writing.wrap,
                     .tags = writing.tags,
                     .font = FarholtTheme::Inter()});
}

Label& Hint(Parent parent, std::string text) {
    return Text(parent, "Hint", Place::Fill(40, 0, 40, 0), std::move(text),
                {.size = 24, .color = Skin::Faint, .align = Corner::Center, .wrap = true});
}

Button& Press(Parent parent, std::string name, const Place& place, Ref<Sprite> sprite, Color color,
              std::function<void()> action) {
    Button& button = AddButton(parent, std::move(name), place, {.sprite = std::move(sprite), .color = color},
                               std::move(action));
    // The base of the two other forms, so a change here reaches all three. Pressed is a darker
    // grey; disabled is darker still and partly transparent.
    button.SetLook(ControlColors{.highlighted = Color(1),
                                 .pressed = {0.72f, 0.72f, 0.72f, 1},
                                 .disabled = {0.55f, 0.55f, 0.55f, 0.6f},
                                 .fadeSeconds = 0.06f});
    return button;
}

Button& Press(Parent parent, std::string name, const Place& place, Color color, std::string caption,
              float size, std::function<void()> action) {
    Button& button = Press(parent, std::move(name), place, Skin::Round(12), color, std::move(action));
    Text(button, "Label", Place::Fill(), std::move(caption), {size, Color(1), Corner::Center, true});
    return button;
}

Button& Press(Parent parent, std::string name, const Place& place, SocialGlyph icon, float size, Color color,
              std::function<void()> action) {
    Button& button = Press(parent, std::move(name), place, Skin::Round(12), Skin::Field, std::move(action));
    button.Target()->SetTouchMargin({5, 10, 5, 10});
    Icon(button, icon, size, color);
    return button;
}

Image& Icon(Parent parent, SocialGlyph icon, float size, Color color, Vec2 position, Vec2 corner) {
    return Box(parent, "Icon", Place::At(corner, position, Vec2(size)), Skin::Glyph(icon), color);
}

// The disc starts hidden and is the parent of the label that is returned. ShowBadge depends on
// this nesting.
Label& Badge(Parent parent, const Place& place) {
    Image& disc = Box(parent, "Badge", place, Skin::Disc(), Skin::Bad);
    disc.Owner().SetActive(false);
    return Text(disc, "Count", Place::Fill(), "", {18, Color(1), Corner::Center, true});
}

// Takes a label made by Badge, since it shows or hides the label's parent. With most = 9, a count
// of 9 gives "9" and 12 gives "9+".
void ShowBadge(Label& badge, int count, int most) {
    badge.Owner().Parent()->SetActive(count > 0);
    badge.SetText(count > most ? std::to_string(most) + "+" : std::to_string(count));
}

InputField& Field(Parent parent, std::string name, const Place& place, std::string hint, int limit,
                  float inset) {
    TextStyle style{.size = 26, .color = Skin::Body, .align = Corner::Left, .font = FarholtTheme::Inter()};
    InputField& field =
        AddInputField(parent, std::move(name), place, {.sprite = Skin::Round(12), .color = Skin::Field},
                      style, {.limit = limit}, std::move(hint));
    // The field already has its style by now; the same variable is changed into the fainter,
    // slanted one for the hint.
    style.color = Skin::Faint;
    style.italic = true;
    style.wrap = false;
    HintOf(field).SetStyle(style);
    // The inset goes to the hint's parent, not to the hint itself.
    UiRect::Of(*HintOf(field).Owner().Parent())->SetPlace(Place::Fill(inset, 6, inset, 6));
    return field;
}

// Works for fields from AddInputField, which keep their hint in an object named "Placeholder".
Label& HintOf(const InputField& field) { return *field.Owner().FindBelow("Placeholder")->Get<Label>(); }

// "<b>" becomes "‹b›", which looks much the same but is not read as a tag. Each replaced sign
// takes three bytes instead of one.
std::string Clean(std::string text) { return Replaced(Replaced(std::move(text), "<", "‹"), ">", "›"); }

}  // namespace ZoMobile::SocialHubUi
