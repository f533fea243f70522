/*
 * Turns a target from a script into a scene object or a point to touch. FindSeen goes through the
 * canvases from last to first and lets FindText or FindNamed search below each; both accept an
 * object if OnScreen finds part of its rectangle on the screen. PlaceOf builds on that search,
 * then asks CanvasInput what a touch at the centre would meet.
 */
#include "tests/driver/seen.h"

#include <ranges>

#include "base/errors.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/input_field.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/platform/device.h"

namespace ZoMobile::Driver {

static bool OnScreen(const SceneObject& object) {
    const UiRect* rectangle = UiRect::Of(object);
    if (!rectangle) return false;
    Rect seen = Overlap(rectangle->ScreenArea(),
                        {0, 0, Device::Current().screenSize.x, Device::Current().screenSize.y});
    return seen.width > 0 && seen.height > 0;
}

static SceneObject* FindText(const SceneObject& below, std::string_view text) {
    for (Label* label : below.AllBelow<Label>())
        if (label->Running() && label->Text().find(text) != std::string::npos && OnScreen(label->Owner()))
            return &label->Owner();
    return nullptr;
}

static SceneObject* FindNamed(SceneObject& below, const std::string& path) {
    std::size_t slash = path.find('/');
    // Without a slash, substr gets npos as its length and takes the whole target. For
    // Panel/Row/Button the search is for Panel, and Row/Button is followed from its first match.
    std::string name = path.substr(0, slash);
    SceneObject* first = below.Name() == name ? &below : below.FindBelow(name, Among::Active);
    if (first && slash != std::string::npos) first = first->Path(path.substr(slash + 1));
    return first && first->ActiveInHierarchy() && OnScreen(*first) ? first : nullptr;
}

SceneObject* FindSeen(const std::string& target) {
    for (Canvas* canvas : Canvas::InOrder() | std::views::reverse) {
        SceneObject* found = target.starts_with('"')
                                 ? FindText(canvas->Owner(), std::string_view(target).substr(1))
                                 : FindNamed(canvas->Owner(), target);
        if (found) return found;
    }
    return nullptr;
}

Vec2 PlaceOf(const std::string& target) {
    // Two numbers such as 120,45 skip both the search and the touch test below.
    if (auto parts = Split(target, ','); parts.size() == 2)
        if (auto x = ParseNumber(parts[0]), y = ParseNumber(parts[1]); x && y) return {*x, *y};
    SceneObject* element = FindSeen(target);
    if (!element) throw DataError(target + " is not on the screen");
    // OnScreen has already found a rectangle for this object, so Of does not give null here.
    Vec2 place = UiRect::Of(*element)->ScreenArea().Center();
    auto under = CanvasInput::At(place);
    if (under.empty()) throw DataError(target + " takes no touches");
    SceneObject& top = *under.front();
    // A touch may land on a part of the element or on something that contains it, such as a button
    // around its label; anything else on top counts as a cover.
    if (&top != element && !top.IsBelow(*element) && !element->IsBelow(top))
        throw DataError(target + " lies below " + top.Name());
    return place;
}

}  // namespace ZoMobile::Driver
