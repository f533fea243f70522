/*
 * Small helpers for layout trees before they are built and for the widgets made from them
 * afterwards; none keeps any state.
 */
#include "windows/character/pages/page_parts.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/text.h"

namespace ZoMobile {

using Node = ZoUif::Node;

void ForEachNode(Node& root, const std::function<void(Node&)>& change) {
    change(root);
    for (Node& child : root.children) ForEachNode(child, change);
}

// Looks at each child before what is below it, and never takes the root itself. The erase
// invalidates the iterator, so the search has to end there.
std::optional<Node> TakeNode(Node& root, std::string_view id) {
    for (auto child = root.children.begin(); child != root.children.end(); ++child) {
        if (SameIgnoringCase(child->id, id)) {
            Node taken = std::move(*child);
            root.children.erase(child);
            return taken;
        }
        if (auto taken = TakeNode(*child, id)) return taken;
    }
    return {};
}

void CenterCaptions(Node& button) {
    // Only text nodes change, and their style is replaced whole, so other style bits are lost.
    ForEachNode(button, [&](Node& node) {
        if (node.type != ZoUif::NodeType::String) return;
        node.rect = button.rect;
        node.style = ZoUif::StyleTextCenter | ZoUif::StyleTextMiddle;
    });
}

void SetAlign(Label* label, Vec2 align) {
    if (label) label->SetAlign(align);
}

void WireScrollButtons(const LayoutPart& bar, const std::function<void(int)>& step) {
    const auto buttons = bar.Object() ? bar.Object()->AllBelow<Button>(Among::All) : std::vector<Button*>();
    // A bar without two buttons has no clear top and bottom and stays unwired. With more than two,
    // those between are left alone.
    if (buttons.size() < 2) return;
    // Heights are compared within the bar, where a larger y is higher, so the order of the buttons
    // in the layout does not matter.
    const auto [lowest, highest] = std::ranges::minmax(buttons, {}, [&](const Button* button) {
        return UiRect::Of(*bar.Object())->AreaOf(button->Rectangle()).y;
    });
    highest->SetClick([step] { step(-1); });
    lowest->SetClick([step] { step(1); });
}

void ShowFaintly(Image* image, bool shown) {
    if (image) image->SetColor({1, 1, 1, shown ? 1 : 0});
}

// Pages count from zero inside and from one on screen.
std::string PageOf(int page, int pages) { return std::to_string(page + 1) + "/" + std::to_string(pages); }
std::string Thousands(std::int64_t value) { return Grouped(value, NumberStyle::Turkish); }

}  // namespace ZoMobile
