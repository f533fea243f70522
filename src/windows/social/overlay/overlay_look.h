#pragma once

#include "engine/canvas/elements.h"

/// The plain parts that the panels of the social overlay are made of.
namespace ZoMobile::OverlayLook {

inline constexpr Color FieldColor = Rgb(0x11171F);

TextStyle Text(float size, Vec2 align = Corner::Center, Color color = Color(1));
/// White with a sprite, else in that colour.
ImageStyle Face(Ref<Sprite> sprite, Color plain, bool touch = false);
/// Its caption is the label "Caption".
Button& AddPush(Parent parent, std::string name, const Place& place, std::string caption,
                std::function<void()> click, Ref<Sprite> sprite = nullptr, float captionSize = 14);
InputField& AddField(Parent parent, std::string name, const Place& place, std::string hint,
                     InputField::Settings settings = {.limit = 130}, float size = 15);

}  // namespace ZoMobile::OverlayLook
