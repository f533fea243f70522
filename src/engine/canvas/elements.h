#pragma once

#include <functional>
#include <string>

#include "engine/canvas/canvas.h"
#include "engine/canvas/control.h"
#include "engine/canvas/cover.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/image.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/slider.h"

namespace ZoMobile {
inline namespace Engine {

// Elements made by code, each in one line:
//
//   Image& panel = AddImage(canvas, "Panel", Place::At(Corner::Center, {0, 0}, {420, 300}), {.color = Dark});
//   AddLabel(panel, "Title", Place::Row(8, 24), "Friends", {.size = 18, .bold = true});
//   AddButton(panel, "Close", Place::At(Corner::TopRight, {-8, -8}, {32, 32}), {.sprite = cross},
//             [this] { Close(); });
//
// ObjectTemplate::CopyOf copies one with everything below it, but for what others listen to on it.

/// Where an element is put: an object, or that of any component.
struct Parent {
    SceneObject& object;
    Parent(SceneObject& parent) : object(parent) {}
    Parent(const Component& component) : object(component.Owner()) {}
};

UiRect& AddElement(Parent parent, std::string name, const Place& place);
Image& AddImage(Parent parent, std::string name, const Place& place, const ImageStyle& style = {});
TextureImage& AddTexture(Parent parent, std::string name, const Place& place, Ref<Texture> texture);
Label& AddLabel(Parent parent, std::string name, const Place& place, std::string text,
                const TextStyle& style = {});
/// An image that takes touches.
Button& AddButton(Parent parent, std::string name, const Place& place, const ImageStyle& style,
                  std::function<void()> click);
/// The same with a text in its middle.
Button& AddButton(Parent parent, std::string name, const Place& place, const ImageStyle& style,
                  std::string text, const TextStyle& textStyle, std::function<void()> click);
/// The mark is seen while it is on.
Toggle& AddToggle(Parent parent, std::string name, const Place& place, const ImageStyle& box,
                  const ImageStyle& mark, std::function<void(bool)> changed);
Slider& AddSlider(Parent parent, std::string name, const Place& place, const ImageStyle& track,
                  const ImageStyle& handle, float handleWidth, std::function<void(float)> changed);
/// The placeholder is shown in half the text's opacity.
InputField& AddInputField(Parent parent, std::string name, const Place& place, const ImageStyle& style,
                          const TextStyle& text, const InputField::Settings& settings = {},
                          std::string placeholder = "");
/// A list with a content element to fill, as wide as the view and of no height yet.
ScrollView& AddScrollView(Parent parent, std::string name, const Place& place,
                          const ScrollView::Settings& settings = {});
/// At the right edge of a view.
ScrollBar& AddScrollBar(ScrollView& view, float width, const ImageStyle& track, const ImageStyle& handle);

/// A canvas of its own over everything else on that canvas whose number is lower; relative to the root's.
Canvas& RaiseAbove(Parent element, int above);

}  // namespace Engine
}  // namespace ZoMobile
