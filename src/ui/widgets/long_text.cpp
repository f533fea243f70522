/*
 * Shows a label's text whole by moving the label into a scroll view that takes over its place and
 * sibling position. ViewOf builds that view on the first call and finds it again later;
 * ShowLongText then sets the text, measures it and sizes the content to match.
 */
#include "ui/widgets/long_text.h"

#include "engine/canvas/elements.h"
#include "ui/farholt_theme.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

static constexpr std::string_view ViewName = "LongText";
static constexpr float BarWidth = 5, Gap = 4;

/// Takes the label's place, the first time.
static ScrollView& ViewOf(Label& label) {
    SceneObject& object = label.Owner();
    // With the label already wrapped, its grandparent bears this name.
    if (SceneObject* content = object.Parent(); content->Parent() && content->Parent()->Name() == ViewName)
        return *content->Parent()->Get<ScrollView>();
    ScrollView& view = AddScrollView(*object.Parent(), std::string(ViewName), label.Rectangle().GetPlace());
    view.Owner().SetSiblingIndex(object.SiblingIndex());
    AddScrollBar(view, BarWidth, {.color = Rgb(0x0E100A, 0.5f)}, {.color = FarholtTheme::PrimaryBot});
    object.SetParent(&view.Content()->Owner(), Keep::Local);
    Restyle(&label, [](TextStyle& style) {
        style.wrap = true;
        style.cut = style.fits = false;
        style.smallestSize = 0;
    });
    return view;
}

void ShowLongText(Label* label, std::string text) {
    if (!label) return;
    ScrollView& view = ViewOf(*label);
    // What lies below an empty one can be touched.
    view.Owner().SetActive(!text.empty());
    const bool another = text != label->Text();
    label->SetText(std::move(text));
    const Vec2 room = view.Rectangle().Size();
    // A text that fits lies as the label aligns it.
    float height = label->HeightAt(room.x), margin = 0;
    if (height > room.y + 1) {
        margin = BarWidth + Gap;
        // The bar takes 5 + 4 units of width, so the text may wrap into more lines and is measured
        // again.
        height = label->HeightAt(room.x - margin);
    }
    label->Rectangle().SetPlace(Place::Fill(0, 0, margin, 0));
    view.SetContentHeight(std::max(room.y, height));
    // The same text set again leaves the reader where they were.
    if (another) view.SetPosition(1);
}

}  // namespace ZoMobile
