#pragma once

#include "engine/canvas/elements.h"
#include "windows/social/hub/skin.h"

/// The parts that the hub's screen is made of, each in one line.
namespace ZoMobile::SocialHubUi {

/// Takes touches without being seen.
inline constexpr Color Unseen{1, 1, 1, 0.004f};

/// Bands at the parent's upper and lower edge, so far from it.
Place Top(float y, float height, float left, float right);
Place Bottom(float y, float height, float left, float right);

struct Writing {
    float size;
    Color color;
    Vec2 align = Corner::Left;
    bool bold = false, wrap = false;
    bool tags = false;  ///< then all that others wrote goes through Clean
};

Image& Box(Parent parent, std::string name, const Place& place, Ref<Sprite> sprite, Color color,
           bool touch = false);
Label& Text(Parent parent, std::string name, const Place& place, std::string text, const Writing& writing);
/// Of a list that has nothing to show.
Label& Hint(Parent parent, std::string text);
Button& Press(Parent parent, std::string name, const Place& place, Ref<Sprite> sprite, Color color,
              std::function<void()> action);
/// A rounded one with a caption, and one with an icon.
Button& Press(Parent parent, std::string name, const Place& place, Color color, std::string caption,
              float size, std::function<void()> action);
Button& Press(Parent parent, std::string name, const Place& place, SocialGlyph icon, float size, Color color,
              std::function<void()> action);
Image& Icon(Parent parent, SocialGlyph icon, float size, Color color, Vec2 position = Vec2(0),
            Vec2 corner = Corner::Center);
/// A red disc; the answer is its number.
Label& Badge(Parent parent, const Place& place);
/// Hidden at 0, and "9+" above `most`.
void ShowBadge(Label& badge, int count, int most);
InputField& Field(Parent parent, std::string name, const Place& place, std::string hint, int limit,
                  float inset = 20);
Label& HintOf(const InputField& field);

/// Can be no tag.
std::string Clean(std::string text);

}  // namespace ZoMobile::SocialHubUi
