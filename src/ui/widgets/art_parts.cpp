/*
 * Makes and updates the small elements that lie on a window's picture: icons, upgrade marks, clear
 * buttons and list rows. ShowItemIcon sets the picture through ShowIcon and the mark through
 * ShowLevel, which keeps its label as a named child of the slot, so that drawing again reuses it.
 */
#include "ui/widgets/art_parts.h"

#include "base/numbers.h"
#include "catalogs/items/item_upgrades.h"
#include "ui/items/item_colors.h"
#include "ui/touch_ui.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

Image& AddIcon(Parent parent, std::string name, const Place& place) {
    Image& icon = AddImage(parent, std::move(name), place, {.keepAspect = true});
    // ShowIcon enables it as soon as there is a sprite.
    icon.SetEnabled(false);
    return icon;
}

void ShowIcon(Image* icon, Ref<Sprite> sprite, Color tint) {
    if (!icon) return;
    // Has to come before the next line, which moves the sprite away.
    icon->SetEnabled(sprite != nullptr);
    icon->SetSprite(std::move(sprite));
    icon->SetColor(tint);
}

void ShowItemIcon(Image* icon, std::uint32_t itemId, Color tint) {
    if (!icon) return;
    ShowIcon(icon, ZoItemIcons::Get(itemId), tint);
    ShowLevel(icon->Owner(), itemId);
}

// Goes in quarter steps, rounded down and never below 1: a width of 60 gives 5.33 quarters and so
// 1.25, while 40 gives 1.
float SlotTextScale(const UiRect& slot) {
    constexpr float PictureSize = 45;
    return std::max(1.0f, std::floor(slot.Width() / PictureSize * 4) / 4);
}

// The label is made only for a level of 1 or more; later a level of 0 empties it but leaves it in
// place. Its size is set when it is made and does not follow a slot that grows afterwards. A slot
// without a UiRect must not get here with a level, since the rectangle is read unchecked.
void ShowLevel(SceneObject& slot, std::uint32_t itemId) {
    constexpr const char* Name = "UpgradeLevel";
    constexpr int Upgraded = 5, Reversed = 11, FirstReversedLevel = 11;
    const int level = ZoItemUpgradeCatalog::PlusOf(itemId);
    SceneObject* shown = slot.Child(Name);
    if (!shown && level < 1) return;
    if (!shown) {
        const float scale = SlotTextScale(*UiRect::Of(slot));
        const TextStyle style{
            .size = RoundEven(10 * scale), .align = Corner::TopLeft, .bold = true, .wrap = false};
        Label& label = AddLabel(slot, Name, Place::Fill(2 * scale, 0, 0, 0), "", style);
        shown = &Outlined(label, {0, 0, 0, 0.95f}).Owner();
    }
    const int type = ZoItemTooltipCatalog::ItemTypeOf(itemId);
    auto& label = *shown->Get<Label>();
    label.SetText(level >= 1 ? "+" + std::to_string(level) : "");
    // Where the catalog gives type 0 the level decides: +7 takes the colour of type 5, +12 that of
    // type 11.
    label.SetColor(ColorOfItemType(type != 0 ? type : level < FirstReversedLevel ? Upgraded : Reversed));
}

Button& AddClearButton(Parent parent, std::string name, const Place& place, std::function<void()> click) {
    Button& button = AddButton(parent, std::move(name), place, {}, std::move(click));
    button.SetLook(ControlColors{.normal = Color(0),
                                 .highlighted = {1, 0.9f, 0.6f, 0.08f},
                                 .pressed = {0, 0, 0, 0.35f},
                                 .chosen = Color(0),
                                 .disabled = Color(0)});
    return button;
}

// Rows do not know each other: each finds its place from `index` times the height, so all rows of
// a list need the same `first` and `count`.
Label& AddListRow(UiRect& list, int index, std::size_t count, Rect first, std::string text, TextStyle style,
                  bool chosen, std::function<void()> click) {
    if (ZoTouchUi::Active()) {
        constexpr float HighestRow = 30, LargestText = 1.3f;
        // With `first` 16 high at the top of a list of 200, 5 rows would get 40 each and are held
        // to 30; 20 rows would get 10 and stay at 16. A count of 0 is taken as 1 to avoid dividing
        // by zero.
        const float height = std::max(
            first.height,
            std::min(HighestRow, (list.Height() - first.y) / float(std::max<std::size_t>(count, 1))));
        // Must be read before the size grows, so that the original size remains the lower bound.
        // Size 12 in a row grown from 16 to 30 becomes 15.6, rounded to 16.
        style.smallestSize = static_cast<int>(style.size);
        style.size = RoundEven(style.size * std::min(LargestText, height / first.height));
        first.height = height;
    }
    // A row that is not chosen has alpha 0 and shows up only while it is pressed.
    const Color rest{1, 0.8f, 0.3f, chosen ? 0.3f : 0};
    Button& row =
        AddButton(list, "Row" + std::to_string(index),
                  Place::TopLeft(first.x, first.y + first.height * float(index), first.width, first.height),
                  {}, std::move(click));
    row.SetLook(ControlColors{.normal = rest,
                              .highlighted = rest,
                              .pressed = {1, 0.8f, 0.3f, 0.6f},
                              .chosen = rest,
                              .disabled = rest,
                              .fadeSeconds = 0.06f});
    return AddLabel(row, "Text", Place::Fill(3, 0, 0, 0), std::move(text), style);
}

void Restyle(Label* label, const std::function<void(TextStyle&)>& change) {
    if (!label) return;
    TextStyle style = label->Style();
    change(style);
    label->SetStyle(style);
}

}  // namespace ZoMobile
