/*
 * Small helpers for event windows: time and zone texts, a layout that leaves fitting to its panel,
 * the back key, and two holders for parts of a layout. The holders remember what the layout came
 * with when they are constructed, so that Show can put it back later.
 */
#include "windows/events/event_parts.h"

#include "base/log.h"
#include "catalogs/npc_tables.h"
#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

// 125 gives "02:05" and 3725 gives "62:05"; a caller that wants hours splits them off first.
std::string MinutesAndSeconds(std::int64_t seconds) {
    return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60);
}

const char* EventZoneName(int zone) {
    constexpr std::pair<int, const char*> Names[] = {
        {0, "All Zones"},        {1, "Brackwold Castle"},   {2, "Aurenth Castle"},     {11, "Dorvak Ulvenor"},
        {12, "Aurenth Ulvenor"}, {21, "Havelmere"},         {30, "Cairnhold"},         {71, "Grestan Land"},
        {72, "Selvora"},         {73, "Grestan Land Base"}, {84, "Border Defence War"}};
    for (const auto& [number, name] : Names)
        if (number == zone) return name;
    return nullptr;
}

const std::string* HuntedName(int prototype) { return ZoNpcNameTable::Find(prototype, true); }

WindowLayout FreePanel(std::string resource, std::string_view tag) {
    // The empty fit leaves scale and position as the panel itself sets them.
    return {.resource = std::move(resource),
            .tag = tag,
            .style = LayoutStyle{},
            .inSafeArea = false,
            .fit = [](UiRect&, Vec2) {}};
}

void SetShown(const LayoutView* panel, bool shown) {
    if (panel && panel->Object()) panel->Object()->SetActive(shown);
}

// The panel must have a parent with a rectangle, as both are dereferenced unchecked.
Vec2 RoomAround(const UiRect& panel) { return UiRect::Of(*panel.Owner().Parent())->Size(); }

bool BackPressed(const Component& window) {
    return Input::KeyPressed(Key::Escape) && window.InWorld().TakesInput();
}

Label& AddShadowed(Parent parent, std::string name, const Place& place, std::string text, TextStyle style) {
    // Overrides whatever weight the caller's style asks for.
    style.bold = true;
    Label& label = AddLabel(parent, std::move(name), place, std::move(text), style);
    label.Owner().Add<Shadow>().Set({0, 0, 0, 0.9f}, {1, -1});
    return label;
}

GroupIcon::GroupIcon(const LayoutPart& group) : image_(group.Get<Image>("icon")) {
    // Has to be read before the first Show, which replaces the sprite. A group without an "icon"
    // leaves image_ null, and Show then does nothing.
    if (image_) own_ = image_->GetSprite();
}

void GroupIcon::Show(std::uint32_t item) const {
    if (!image_) return;
    const Ref<Sprite> icon = ZoItemIcons::Get(item);
    // Falling back to own_ also clears away the picture of an item shown earlier.
    image_->SetSprite(icon ? icon : own_);
}

MarkedText::MarkedText(const LayoutPart& group, std::string_view id) : label_(group.Get<Label>(id)) {
    // The layout's colour is kept here because a marked Show overwrites it; a later Show without a
    // mark restores it.
    if (label_) own_ = label_->GetColor();
}

void MarkedText::Show(std::string text, std::optional<Color> mark) const {
    if (!label_) return;
    label_->SetText(std::move(text));
    label_->SetColor(mark.value_or(own_));
}

}  // namespace ZoMobile
