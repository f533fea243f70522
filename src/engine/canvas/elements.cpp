/*
 * Builds ready-made canvas elements in layers. AddElement makes the object with its rectangle,
 * AddImage and AddLabel put a graphic on it, and AddControl adds a control to an image that takes
 * touches. Sliders, input fields, scroll views and the like then make child elements and hand them
 * to the control, which works on them from there.
 */
#include "engine/canvas/elements.h"

namespace ZoMobile {
inline namespace Engine {

UiRect& AddElement(Parent parent, std::string name, const Place& place) {
    SceneObject& object = SceneObject::Make(std::move(name), &parent.object);
    object.SetLayer(parent.object.Layer());
    // Added before any graphic, because CanvasPart::Rectangle makes one that fills the parent if
    // it finds none.
    auto& rect = object.Add<UiRect>();
    rect.SetPlace(place);
    return rect;
}

Image& AddImage(Parent parent, std::string name, const Place& place, const ImageStyle& style) {
    auto& image = AddElement(parent, std::move(name), place).Owner().Add<Image>();
    image.SetStyle(style);
    return image;
}

TextureImage& AddTexture(Parent parent, std::string name, const Place& place, Ref<Texture> texture) {
    auto& image = AddElement(parent, std::move(name), place).Owner().Add<TextureImage>();
    image.SetTexture(std::move(texture));
    return image;
}

/// It fits its place, unless it scrolls or leaves out lines instead.
Label& AddLabel(Parent parent, std::string name, const Place& place, std::string text,
                const TextStyle& style) {
    auto& label = AddElement(parent, std::move(name), place).Owner().Add<Label>();
    TextStyle fitting = style;
    // This can only switch fitting on. A style that already asks for it keeps it, even with cut
    // set or inside a scroll view.
    fitting.fits |= !style.cut && !parent.object.GetAbove<ScrollView>();
    label.SetStyle(fitting);
    label.SetText(std::move(text));
    return label;
}

/// An image that takes touches and carries a control.
template <class T>
static T& AddControl(Parent parent, std::string name, const Place& place, const ImageStyle& style) {
    // The image has to be there for the control: without a target of its own, a control shows its
    // state on the graphic of the same object.
    Image& image = AddImage(parent, std::move(name), place, style);
    image.SetTakesTouches(true);
    return image.Owner().Add<T>();
}

Button& AddButton(Parent parent, std::string name, const Place& place, const ImageStyle& style,
                  std::function<void()> click) {
    auto& button = AddControl<Button>(parent, std::move(name), place, style);
    button.SetClick(std::move(click));
    return button;
}

Button& AddButton(Parent parent, std::string name, const Place& place, const ImageStyle& style,
                  std::string text, const TextStyle& textStyle, std::function<void()> click) {
    Button& button = AddButton(parent, std::move(name), place, style, std::move(click));
    AddLabel(button, "Text", Place::Fill(), std::move(text), textStyle);
    return button;
}

Toggle& AddToggle(Parent parent, std::string name, const Place& place, const ImageStyle& box,
                  const ImageStyle& mark, std::function<void(bool)> changed) {
    auto& toggle = AddControl<Toggle>(parent, std::move(name), place, box);
    // A new toggle is off, so SetMark hides the mark straight away. It raises no event.
    toggle.SetMark(&AddImage(toggle, "Mark", Place::Fill(), mark));
    if (changed) toggle.OnChanged.Subscribe(std::move(changed));
    return toggle;
}

Slider& AddSlider(Parent parent, std::string name, const Place& place, const ImageStyle& track,
                  const ImageStyle& handle, float handleWidth, std::function<void(float)> changed) {
    auto& slider = AddControl<Slider>(parent, std::move(name), place, track);
    // The handle's middle goes from end to end without leaving the track.
    float half = handleWidth / 2;
    // With a handle 20 wide on a track of 200, the way runs from 10 to 190, and the handle's edges
    // just reach 0 and 200.
    UiRect& way = AddElement(slider, "Way", Place::Fill(half, 0, half, 0));
    Image& knob =
        AddImage(way, "Handle", {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .size = {handleWidth, 0}}, handle);
    knob.SetTakesTouches(true);
    // Without this the state would show on the track, which is the graphic beside the control.
    slider.SetTarget(&knob);
    slider.SetHandle(&knob.Rectangle());
    if (changed) slider.OnChanged.Subscribe(std::move(changed));
    return slider;
}

InputField& AddInputField(Parent parent, std::string name, const Place& place, const ImageStyle& style,
                          const TextStyle& text, const InputField::Settings& settings,
                          std::string placeholder) {
    constexpr float Margin = 6;
    auto& field = AddControl<InputField>(parent, std::move(name), place, style);
    UiRect& area = AddElement(field, "Area", Place::Fill(Margin, 0, Margin, 0));
    // The clip sits on the inner area and not on the field, so that long text ends at the margins
    // while the frame stays whole.
    area.Owner().Add<Clip>();

    TextStyle shown = text;
    // The field's settings decide about wrapping; what the given style says about it is
    // overwritten.
    shown.wrap = settings.lines;
    Label& hint = AddLabel(area, "Placeholder", Place::Fill(), std::move(placeholder), shown);
    hint.SetAlpha(text.color.a / 2);
    field.SetSettings(settings);
    field.SetPlaceholder(&hint);
    Label& typed = AddLabel(area, "Text", Place::Fill(), "", shown);
    // AddLabel may have switched fitting on, and setting the style again brings back the caller's
    // value. The placeholder keeps what AddLabel chose.
    typed.SetStyle(shown);  // it follows the caret instead
    field.SetLabel(&typed);
    return field;
}

ScrollView& AddScrollView(Parent parent, std::string name, const Place& place,
                          const ScrollView::Settings& settings) {
    // The image shows nothing; it is there to take touches, also where the content leaves gaps.
    auto& view = AddControl<ScrollView>(parent, std::move(name), place, {.color = Color(0)});
    view.Owner().Add<Clip>();
    view.settings = settings;
    view.SetContent(&AddElement(view, "Content", Place::Row(0, 0)));
    return view;
}

ScrollBar& AddScrollBar(ScrollView& view, float width, const ImageStyle& track, const ImageStyle& handle) {
    // Anchored to both ends of the right edge, the bar is as tall as the view. The pivot keeps its
    // width inside, where the view's clip does not cut it off.
    Place right{.anchorMin = {1, 0}, .anchorMax = {1, 1}, .pivot = Corner::Right, .size = {width, 0}};
    // A child of the view and not of its content, so it does not move along when the content
    // scrolls.
    auto& bar = AddControl<ScrollBar>(view, "Bar", right, track);
    Image& knob = AddImage(bar, "Handle", Place::Fill(), handle);
    knob.SetTakesTouches(true);
    bar.SetTarget(&knob);
    bar.SetHandle(&knob.Rectangle());
    view.SetBar(&bar);
    return bar;
}

Canvas& RaiseAbove(Parent element, int above) {
    auto& canvas = element.object.GetOrAdd<Canvas>();
    // Counted from the root and not from the canvas's former order: below a root at 10, an above
    // of 2 gives 12, also when called again.
    canvas.SetOrder(canvas.Root().Order() + above);
    element.object.GetOrAdd<InputReceiver>();
    return canvas;
}

}  // namespace Engine
}  // namespace ZoMobile
