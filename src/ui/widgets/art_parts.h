#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

// For windows that code puts together on a picture.

/// A picture in its own proportions, unseen until it is given one.
Image& AddIcon(Parent parent, std::string name, const Place& place = Place::Fill());
/// Without a sprite, or for item 0, nothing is seen. No image is no error.
void ShowIcon(Image* icon, Ref<Sprite> sprite, Color tint = Color(1));
/// With its upgrade level.
void ShowItemIcon(Image* icon, std::uint32_t itemId, Color tint = Color(1));
/// "+7" in the upper left corner of whatever shows the item.
void ShowLevel(SceneObject& slot, std::uint32_t itemId);
/// Texts are made for a slot of the pictures' own size, and grow with a larger one.
float SlotTextScale(const UiRect& slot);

/// Over a button that the window's picture shows; it is only seen while it is pressed.
Button& AddClearButton(Parent parent, std::string name, const Place& place, std::function<void()> click);
/// One of `count` lines of a list, from the list's upper left corner. The chosen one is lit. On touch screens
/// few lines share the list's height, so that a finger hits the right one.
Label& AddListRow(UiRect& list, int index, std::size_t count, Rect first, std::string text, TextStyle style,
                  bool chosen, std::function<void()> click);

/// Changes how a text is set, if there is one: Restyle(label, [](TextStyle& style) { style.wrap = false; });
void Restyle(Label* label, const std::function<void(TextStyle&)>& change);

}  // namespace ZoMobile
