/*
 * Builds a window with a scrolling list of timed items over a clear layer that covers the canvas.
 * Make sets up the layer, window, list and scroll controls, and the owner then adds its buttons
 * and calls Fill for each new list. A tap on a row moves the green mark there and hands the item
 * and the mark's rectangle to Selected. The window's size is fitted to the canvas on each frame.
 */
#include "windows/items/timed/temp_item_panel.h"

#include <fmt/core.h>

#include <glm/geometric.hpp>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/draw/painted_texture.h"
#include "session/items/timed_items.h"
#include "ui/farholt_theme.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"
#include "windows/items/loot/item_name.h"

namespace ZoMobile {

namespace {

constexpr Vec2 WindowSize{540, 520};
// A step is the row's 103 units and a gap of 8.
constexpr float RowHeight = 103, RowStep = 111, ListHeight = 325;
constexpr Color Cyan = Rgb(0x00ECBE), Grey = Rgb(0xAAAAA8), ButtonText = Rgb(0xF5D985);

/// The pictures have two pixels a unit.
Ref<Sprite> Art(const std::string& name, Vec4 border = Vec4(0)) {
    // The border is given in units, so 14 becomes 28 pixels. A missing picture gives null, which
    // callers pass on as an image without a sprite or test first.
    const auto texture = ZoContentResources::Load<Texture>("UI/TempItems/" + name);
    return texture ? Sprite::Make(texture, {0, 0, texture->Size().x, texture->Size().y}, border * 2.0f, 200)
                   : nullptr;
}

Ref<Sprite> GreenFrame() {
    static Ref<Sprite> sprite;
    if (sprite) return sprite;
    const auto texture = PaintTexture(16, 16, [](Vec2 at) {
        constexpr Color rings[] = {Rgb(0x44DC11), Rgb(0x36D206), Rgb(0x59F028), Rgb(0x59F028, 0)};
        // The distance to the nearest edge picks the colour: 0, 1 and 2 are the green rings, and 3
        // or more is the clear middle. The border of 4 pixels keeps the rings from being stretched
        // with the frame.
        return rings[int(std::min({at.x, at.y, 15 - at.x, 15 - at.y, 3.0f}))];
    });
    return sprite = Sprite::Make(texture, {0, 0, 16, 16}, Vec4(4));
}

Color TickPixel(Vec2 pixel) {
    // Tells whether the pixel's centre lies within 1.5 of a stroke. The clamp holds the nearest
    // point between the ends, so that a stroke does not run on as an endless line. Pixel (6, 3)
    // has its centre at (6.5, 3.5), where both strokes meet, and is painted.
    auto near = [at = pixel + 0.5f](Vec2 from, Vec2 to) {
        const Vec2 way = to - from;
        return glm::distance(at, from + way * Clamp01(glm::dot(at - from, way) / glm::dot(way, way))) <= 1.5f;
    };
    return Rgb(0xE8C440, near({2.5f, 8.5f}, {6.5f, 3.5f}) || near({6.5f, 3.5f}, {13.5f, 13}));
}

void Write(Parent parent, const Place& place, std::string text, float size, Color color,
           Vec2 align = Corner::Left) {
    Shadowed(AddLabel(parent, "Text", place, std::move(text),
                      {.size = size, .color = color, .align = align, .wrap = false}),
             0.9f, 1);
}

}  // namespace

std::string TempItemPanel::Remaining(std::uint32_t expiration) {
    constexpr std::int64_t TicksASecond = 10'000'000, SecondsTo1970 = 62'135'596'800, Hour = 3600,
                           Day = 24 * Hour;
    // Expiration counts seconds since 1970, while the clock's ticks begin at year 1, hence the
    // shift. The difference is signed with 64 bits, so a time in the past comes out negative and
    // not as a huge number.
    const std::int64_t left = expiration - (Clock::UtcTicks() / TicksASecond - SecondsTo1970);
    auto counted = [](std::int64_t count, const char* unit) {
        return fmt::format("{} {}{}", count, unit, count == 1 ? "" : "s");
    };
    if (left < 1) return "Expired";
    // Units are cut, not rounded: 90000 seconds are "1 Day" and 7200 are "2 Hours". Below a minute
    // the count is held at 1, since 0 would look like expired.
    if (left >= Hour) return left >= Day ? counted(left / Day, "Day") : counted(left / Hour, "Hour");
    return fmt::format("{} Minutes", std::max<std::int64_t>(left / 60, 1));
}

TempItemPanel& TempItemPanel::Make(Canvas& canvas, const char* name, const char* art) {
    Image& layer = AddImage(canvas, name, Place::Fill(), {.color = Color(0), .touch = true});
    ZoUiCanvas::PlaceWindowAboveHotbar(layer.Rectangle(), 1);
    // The layer is hidden before the component is added. OnEnabled leads to OnFrame, which uses
    // window_, and that is set only further down.
    layer.Owner().SetActive(false);
    auto& panel = layer.Owner().Add<TempItemPanel>();
    UiRect& window = AddImage(layer, "Window", {.size = WindowSize}, {.sprite = Art(art)}).Rectangle();
    panel.window_ = &window;
    Write(window, Place::Row(20, 38), "Temporary Item List", 22, FarholtTheme::Gold, Corner::Center);
    Write(window, Place::Row(68, 26), "Show all temporary items in the inventory and Magic Bag", 14, Grey,
          Corner::Center);

    ScrollView& list =
        AddScrollView(window, "Viewport", Place::TopLeft(48, 107, 416, ListHeight), {.barAlwaysShown = true});
    panel.list_ = &list;
    ScrollBar& bar = AddScrollBar(list, 18, {.color = Color(0)}, {.sprite = Art("Thumb", {0, 5, 0, 5})});
    // The bar moves from the list to the window, because it stands at 471 and the list ends at 48
    // + 416 = 464.
    bar.Owner().SetParent(&window.Owner(), Keep::Local);
    bar.Rectangle().SetPlace(Place::TopLeft(471, 140, 18, 259));
    bar.SetLook(PlainLook{});
    auto step = [list = panel.list_](float by) {
        // One tap moves by a whole row, held between the top and the furthest offset.
        list->SetOffset(Clamp(list->Offset() + by, 0.0f, list->MostOffset()));
    };
    panel.AddHit("Up", {466, 102, 28, 30}, [step] { step(-RowStep); });
    panel.AddHit("Down", {466, 406, 28, 30}, [step] { step(RowStep); });
    return panel;
}

void TempItemPanel::AddHit(const char* name, Rect area, std::function<void()> tap) {
    AddButton(*window_, name, Place::TopLeft(area.Min(), area.Size()), {.color = Color(0)}, std::move(tap));
}

void TempItemPanel::AddCaptioned(const char* caption, float x, float width, std::function<void()> tap) {
    Button& button = AddButton(*window_, caption, Place::TopLeft(x, 445, width, 34),
                               {.sprite = Art("Button", {14, 0, 14, 0})}, std::move(tap));
    button.SetLook(ControlColors{.highlighted = {1.1f, 1.1f, 1.1f, 1}, .pressed = {0.72f, 0.72f, 0.72f, 1}});
    button.Target()->SetTouchMargin({2, 16, 2, 8});
    Write(button, Place::Fill(), caption, 13, ButtonText, Corner::Center);
}

SceneObject& TempItemPanel::AddMark(Vec2 at) {
    // The text ends 16 units left of the tick: for a mark at 457 it runs from 241 to 441. It stays
    // visible when the mark is hidden, as only the mark is returned.
    Write(*window_, Place::TopLeft(at.x - 216, at.y - 4, 200, 24), "Do not show today.", 14, Grey,
          Corner::Right);
    SceneObject& mark = AddImage(*window_, "Mark", Place::TopLeft(at, Vec2(16)),
                                 {.sprite = Sprite::Whole(PaintTexture(16, 16, TickPixel))})
                            .Owner();
    mark.SetActive(false);
    return mark;
}

void TempItemPanel::Fill(const std::vector<TempItem>& items) {
    // Each mark is a child of its row, so destroying the parent removes the whole row. The vector
    // is emptied as well, because AddRow takes the next row number from its size.
    for (const auto& mark : std::exchange(marks_, {})) mark->Owner().Parent()->Destroy();
    // The last row has no gap after it: 3 rows need 3 * 111 - 8 = 325, just the height of the
    // list, and 4 need 436. A shorter list still fills the view.
    list_->SetContentHeight(std::max(ListHeight, float(items.size()) * RowStep - (RowStep - RowHeight)));
    for (const TempItem& item : items) AddRow(item);
    list_->SetPosition(1);
}

void TempItemPanel::AddRow(const TempItem& item) {
    constexpr const char* Places[] = {"Inventory", "Celvane", "Magic Bag", "Warehouse", "VIP Warehouse"};
    constexpr Place IconPlace = Place::TopLeft(28, 29, 45, 45);
    const std::size_t index = marks_.size();
    // The tap keeps its own copy of the item, so it does not depend on the vector given to Fill.
    // The index stays valid because rows and marks are replaced together.
    Button& row = AddButton(*list_->Content(), fmt::format("Row{}", index),
                            Place::Row(RowStep * float(index), RowHeight),
                            {.sprite = Art("Row", {26, 0, 26, 0})}, [this, index, item] {
                                for (const auto& mark : marks_)
                                    mark->Owner().SetActive(mark == marks_[index]);
                                Selected(item, marks_[index]->Rectangle());
                            });
    row.SetLook(PlainLook{});
    const auto icon = ZoItemIcons::Get(item.ItemId);
    AddImage(row, "Icon", IconPlace, {.sprite = icon, .color = icon ? Color(1) : Rgb(0)});
    if (auto frame = Art("IconFrame"))
        AddImage(row, "Frame", Place::TopLeft(2, 3, 96, 96), {.sprite = frame});
    marks_.emplace_back(&AddImage(row, "Selected", IconPlace, {.sprite = GreenFrame()}))
        ->Owner()
        .SetActive(false);
    Write(row, Place::TopLeft(108, 14, 300, 20), NameOrNumber(item.ItemId), 16, Cyan);
    // A place beyond the table leaves the line empty.
    Write(row, Place::TopLeft(108, 43, 300, 18), item.Place < std::size(Places) ? Places[item.Place] : "", 14,
          Grey);
    // The time is worked out once; it changes with the next Fill, not while the row is shown.
    Write(row, Place::TopLeft(108, 70, 300, 20), Remaining(item.Expiration), 15, Color(1));
}

void TempItemPanel::OnFrame() {
    const Vec2 most = (UiRect::Of(Owner())->Size() - 16.0f) / WindowSize;
    // The smallest limit wins. A canvas of 1280 by 720 allows 704 / 520 = 1.35 in height, so touch
    // gets 1.35 and other input 1.1. A canvas of 16 units or less keeps the old scale, as zero or
    // a negative one would spoil the window.
    if (most.x > 0 && most.y > 0)
        window_->SetScale(std::min({ZoTouchUi::Active() ? 1.5f : 1.1f, most.x, most.y}));
}

}  // namespace ZoMobile
