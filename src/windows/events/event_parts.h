#pragma once

#include <string>

#include "ui/window_frame.h"

namespace ZoMobile {

// What the windows of events and daily quests have in common.

/// "02:05"; minutes go beyond 59.
std::string MinutesAndSeconds(std::int64_t seconds);
/// Null for a zone that is known by its number only.
const char* EventZoneName(int zone);
/// Of the monster, or null.
const std::string* HuntedName(int prototype);

/// For a panel that scales, places and shows itself.
WindowLayout FreePanel(std::string resource, std::string_view tag);
/// Such a panel is shown or hidden, if it was made.
void SetShown(const LayoutView* panel, bool shown);
/// Of the canvas that an element stands right on.
Vec2 RoomAround(const UiRect& panel);
/// The back key went down, and is meant for this client.
bool BackPressed(const Component& window);

/// Bold, with a shadow.
Label& AddShadowed(Parent parent, std::string name, const Place& place, std::string text, TextStyle style);

/// The picture "icon" of a layout's group: an item's where there is one, else the layout's own.
class GroupIcon {
public:
    GroupIcon() = default;
    explicit GroupIcon(const LayoutPart& group);
    void Show(std::uint32_t item) const;

private:
    Ref<Image> image_;
    Ref<Sprite> own_;
};

/// A text of a layout that is marked by a colour now and then.
class MarkedText {
public:
    MarkedText() = default;
    MarkedText(const LayoutPart& group, std::string_view id);
    void Show(std::string text, std::optional<Color> mark) const;

private:
    Ref<Label> label_;
    Color own_{1};
};

}  // namespace ZoMobile
