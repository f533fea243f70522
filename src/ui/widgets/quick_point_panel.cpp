/*
 * Draws a small panel of point rows by code and keeps it next to a window on the same canvas.
 * Create only stores the callbacks; the box is built in the first frame in which it should be
 * seen, and again when the unit of size changes. In each later frame the panel decides whether it
 * is shown, refreshes texts and buttons, and moves beside the window. The rows and the built
 * widgets are matched by index, so both lists must keep the same order and length.
 */
#include "ui/widgets/quick_point_panel.h"

#include <cmath>

#include "base/numbers.h"
#include "engine/canvas/seen.h"
#include "engine/scene/templates.h"
#include "ui/layout/layout_view.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/message_layout.h"

namespace ZoMobile {

/// In units of the canvas.
struct ZoQuickPointPanel::Sizes {
    // With a unit of 1 the width is 120 + 2 * 58 + 4 * 6 = 260 and the header 32.2 high. Members
    // are initialised in the order of their declaration, so row, button, label and gap must stay
    // declared before header and width.
    explicit Sizes(float unit)
        : unit(unit),
          row(46 * unit),
          button(58 * unit),
          label(120 * unit),
          gap(6 * unit),
          header(0.7f * row),
          width(label + 2 * button + 4 * gap) {}
    // Size 15 at a unit of 1.15 is 17.25 and becomes 17; at 0.6 it would be 9 and is raised to 11.
    float Font(float size) const { return std::max(11.0f, RoundEven(size * unit)); }
    // With a unit of 1, row 0 starts at 44.2 and each further one 52 lower. The index after the
    // last row gives the height of the whole box, 200.2 for three rows.
    float RowTop(std::size_t index) const {
        return 2 * gap + header + static_cast<float>(index) * (row + gap);
    }

    float unit, row, button, label, gap, header, width;
};

static Label& AddText(Parent parent, Vec2 position, Vec2 size, float fontSize, const Color& color, Vec2 align,
                      std::string text = "") {
    return AddLabel(parent, "Text", Place::TopLeft(position, size), std::move(text),
                    {.size = fontSize, .color = color, .align = align, .bold = true, .wrap = false});
}

ZoQuickPointPanel::ZoQuickPointPanel() = default;
ZoQuickPointPanel::~ZoQuickPointPanel() = default;

ZoQuickPointPanel* ZoQuickPointPanel::Create(UiRect& window, std::function<std::string()> header,
                                             std::vector<Row> rows, std::function<bool()> visible) {
    Canvas* canvas = window.Owner().GetAbove<Canvas>(Among::All);
    if (!canvas) return nullptr;
    canvas = &canvas->Root();
    // The panel goes under the root canvas and not under the window, so hiding the window does not
    // hide the panel's own object. The place has no size and sits in the lower left corner, which
    // makes the box's position count from there.
    UiRect& place = AddElement(*canvas, "ZoQuickPoints_" + window.Owner().Name(),
                               Place::At(Corner::BottomLeft, {0, 0}, {0, 0}));
    auto& panel = place.Owner().Add<ZoQuickPointPanel>();
    panel.window_ = &window;
    panel.canvas_ = canvas;
    panel.header_ = std::move(header);
    panel.rows_ = std::move(rows);
    panel.visible_ = std::move(visible);
    return &panel;
}

float ZoQuickPointPanel::Unit() const {
    constexpr float WithoutTouch = 1.15f;
    return ZoTouchUi::Active() ? ZoTouchUi::Dp(1, canvas_.Get()) : WithoutTouch;
}

// ---- Building

void ZoQuickPointPanel::FindButtonStyle() {
    // The model hangs on the panel and not on the box, so a rebuild keeps it. If none could be
    // made, the next build tries again.
    if (buttonTemplate_) return;
    buttonStyle_ = MessageLayout::MakeModelButton(*this, "ZOMOBILE_POINT_STYLE");
    if (buttonStyle_) buttonTemplate_ = buttonStyle_->Element("btn_yes");
}

void ZoQuickPointPanel::Build() {
    // Everything inside the box goes with it, including the widgets that the entries of shown_
    // refer to. That list is therefore emptied and filled anew below.
    if (box_) box_->Owner().Destroy();
    builtUnit_ = Unit();
    const Sizes sizes(builtUnit_);
    float height = sizes.RowTop(rows_.size());

    Place place{
        .anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = Corner::TopLeft, .size = {sizes.width, height}};
    Image& box = AddImage(*this, "Box", place, {.color = {0.07f, 0.06f, 0.04f, 0.95f}, .touch = true});
    box.Owner().Add<Outline>().Set({0.78f, 0.6f, 0.28f, 1}, {2, -2});
    box_ = &box.Rectangle();
    ZoUiCanvas::PlaceWindowAboveHotbar(*box_);
    FindButtonStyle();

    float gap = sizes.gap, header = sizes.header, width = sizes.width;
    AddImage(*box_, "Header", Place::TopLeft({gap / 2, gap / 2}, {width - gap, gap + header}),
             {.color = {0.3f, 0.22f, 0.08f, 0.9f}});
    headerText_ = &AddText(*box_, {gap, gap}, {width - 3 * gap - header, header}, sizes.Font(15),
                           {1, 0.84f, 0.45f, 1}, Corner::Left);
    AddButton(*box_, "BtnX", Place::TopLeft({width - gap - header, gap}, {header, header}),
              {.color = {0.55f, 0.12f, 0.1f, 1}}, "X", {.size = sizes.Font(17), .bold = true, .wrap = false},
              [this] {
                  // The flag keeps the box hidden in the following frames, until the window is
                  // seen to be closed.
                  dismissed_ = true;
                  box_->Owner().SetActive(false);
              });
    shown_.clear();
    for (std::size_t i = 0; i < rows_.size(); ++i) BuildRow(i, sizes);
    // Raised last, so that listeners get a box with all its rows. It is raised again after each
    // rebuild, with a new rectangle.
    OnBuilt(*box_);
}

void ZoQuickPointPanel::BuildRow(std::size_t index, const Sizes& sizes) {
    float top = sizes.RowTop(index), gap = sizes.gap;
    const Row& row = rows_[index];
    // The stripe reaches half a gap beyond the row on both sides, so neighbours touch: at a unit
    // of 1, row 0 covers 41.2 to 93.2 and row 1 starts at 93.2.
    AddImage(*box_, "Line", Place::TopLeft({gap / 2, top - gap / 2}, {sizes.width - gap, sizes.row + gap}),
             {.color = index % 2 == 0 ? Color(1, 0.85f, 0.5f, 0.06f) : Color(0)});
    Shown shown;
    shown.label = &AddText(*box_, {gap, top}, {sizes.label, sizes.row}, sizes.Font(15), {1, 0.93f, 0.75f, 1},
                           Corner::Left);
    // At a unit of 1 the label covers 6 to 126, "+1" 132 to 190 and "+10" 196 to 254, which leaves
    // a gap of 6 at the right edge.
    shown.plus1 = &AddPlus("+1", {sizes.label + 2 * gap, top}, sizes, row.Plus1);
    shown.plus10 = &AddPlus("+10", {sizes.label + 3 * gap + sizes.button, top}, sizes, row.Plus10);
    // The button is made even without a handler and merely hidden, so Refresh can treat both
    // buttons alike.
    shown.plus10->Owner().SetActive(row.Plus10 != nullptr);
    shown_.push_back(shown);
}

Button& ZoQuickPointPanel::AddPlus(std::string caption, Vec2 at, const Sizes& sizes,
                                   std::function<void()> add) {
    Place place = Place::TopLeft(at, {sizes.button, sizes.row});
    // Without a model the button is drawn plainly and needs its own colour for the disabled state.
    if (!buttonTemplate_) {
        Button& button =
            AddButton(*box_, "Btn" + caption, place, {.color = {0.62f, 0.46f, 0.12f, 1}}, caption,
                      {.size = sizes.Font(17), .bold = true, .wrap = false}, std::move(add));
        button.SetLook(ControlColors{.disabled = {0.35f, 0.35f, 0.35f, 0.6f}});
        return button;
    }
    SceneObject& copy = ObjectTemplate::CopyOf(*buttonTemplate_, &box_->Owner());
    copy.SetName("Btn" + caption);
    copy.SetActive(true);
    UiRect::Of(copy)->SetPlace(place);
    for (Label* label : copy.AllBelow<Label>(Among::All)) {
        label->Rectangle().SetPlace(Place::Fill());
        label->SetText(caption);
        TextStyle style = label->Style();
        style.size = sizes.Font(16);
        style.smallestSize = 0;
        style.bold = true;
        style.wrap = false;
        style.align = Corner::Center;
        label->SetStyle(style);
    }
    // The model is taken only from a node of the button type, so the copy is expected to carry a
    // Button.
    Button& button = *copy.Get<Button>();
    button.SetClick(std::move(add));
    return button;
}

// ---- Each frame

void ZoQuickPointPanel::OnAfterAnimation() {
    bool open = window_ && IsSeen(window_->Owner());
    // Closing the window forgets the dismissal, so the panel is back when the window opens again.
    if (!open) dismissed_ = false;
    bool shown = open && !dismissed_ && (!visible_ || visible_());
    // A change of unit rebuilds the box only while it is shown; a hidden one waits. The tolerance
    // is relative, so rounding noise does not cause a rebuild in each frame.
    if (shown && (!box_ || std::abs(Unit() - builtUnit_) > builtUnit_ * 1e-6f)) Build();
    if (!box_) return;
    if (box_->Owner().Active() != shown) box_->Owner().SetActive(shown);
    if (!shown) return;
    Refresh();
    StandBeside();
}

void ZoQuickPointPanel::Refresh() {
    headerText_->SetText(header_ ? header_() : "");
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        const Row& row = rows_[i];
        // One test serves both buttons of a row: "+10" is usable whenever CanAdd holds, without a
        // check for ten points.
        bool usable = !row.CanAdd || row.CanAdd();
        shown_[i].label->SetText(row.Label ? row.Label() : "");
        for (const Ref<Button>& button : {shown_[i].plus1, shown_[i].plus10})
            if (button->Usable() != usable) button->SetUsable(usable);
    }
}

void ZoQuickPointPanel::StandBeside() {
    // Measured from the lower left corner of the canvas.
    Rect window = canvas_->Rectangle().AreaOf(*window_);
    // The window's area counts from the canvas centre, so half the canvas size is added: a centre
    // of (-300, 40) on 1280 by 720 becomes (340, 400).
    Vec2 room = canvas_->Size(), size = box_->Size(), middle = window.Center() + room * 0.5f;
    float away = 8 * builtUnit_, half = window.width / 2;
    // A window left of the middle gets the panel on its right, any other on its left. With the
    // centre at 340, a width of 400 and a unit of 1.15, x is 340 + 200 + 9.2 = 549.2.
    float x = middle.x < room.x / 2 ? middle.x + half + away : middle.x - half - away - size.x;
    float y = middle.y + size.y / 2;
    // The pivot is the top left corner, so y is the upper edge. Raising it to at least the box
    // height keeps the lower edge on the canvas.
    box_->SetPosition(
        {Clamp(x, 0.0f, std::max(0.0f, room.x - size.x)), y < size.y ? size.y : std::min(y, room.y)});
}

}  // namespace ZoMobile
