/*
 * Builds canvas elements from the nodes of a layout and lets windows reach them by id. The Builder
 * walks the nodes depth first and appends a record for each element to one flat list before it
 * goes on to the children, so a node and all below it are a run of neighbouring indices. A
 * LayoutPart is therefore just a shared pointer to that list and two indices, and its look-ups go
 * through a table of small-letter ids and are then narrowed to its run. The view owns the scene
 * objects and destroys them, while the list lives on as long as some part holds it, with its
 * references to be checked before use.
 */
#include "ui/layout/layout_view.h"

#include <fmt/format.h>

#include <unordered_map>

#include "base/numbers.h"
#include "base/text.h"
#include "engine/draw/renderers/sprite.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

using NodeType = ZoUif::NodeType;
using Node = ZoUif::Node;

// The record that a view shares with the parts taken from it. A group at index 3 with two
// children, the second of which has one child itself, takes the indices 3 to 6, and its end is 7.
struct LayoutPart::Elements {
    struct Element {
        NodeType type = NodeType::Base;
        int areaType = 0;
        // The node's `reserved`. Among the pictures of a bar 0 is the empty track, and higher
        // numbers fill it.
        std::uint32_t number = 0;
        std::string id;
        Ref<SceneObject> object;
        std::size_t end = 0;  ///< all below it stand between itself and the end
        Rect rect{};          ///< from the upper left corner of the whole, y down
    };
    // Other places keep indices into this and no pointers, because it may move in memory while the
    // Builder appends.
    std::vector<Element> all;  ///< the layout's own first, parents before children
    std::unordered_map<std::string, std::vector<std::size_t>> byId;  ///< in small letters
    std::unordered_map<std::uint64_t, Ref<Sprite>> unchecked;        ///< what buttons show that are not
};

// ---- Looking for elements

SceneObject* LayoutPart::Object() const {
    // An empty part has both indices at 0 and no list, so this comparison must come before the
    // list is touched.
    return first_ < end_ ? elements_->all[first_].object.Get() : nullptr;
}

// Gives the indices within this part whose objects still exist, in layout order or reversed, with
// ids of exactly the same case moved to the front. If "Btn_ok" stands at 2 and "btn_ok" at 5 and
// 9, asking for "Btn_ok" with the last first gives 2, 9, 5.
std::vector<std::size_t> LayoutPart::Named(std::string_view id, bool lastFirst) const {
    std::vector<std::size_t> named;
    if (first_ == end_) return named;
    const auto found = elements_->byId.find(LowerInvariant(id));
    if (found == elements_->byId.end()) return named;
    for (std::size_t i : found->second)
        if (i >= first_ && i < end_ && elements_->all[i].object) named.push_back(i);
    if (lastFirst) std::ranges::reverse(named);
    // The partition has to be stable, or the order chosen above would be lost among equals.
    if (named.size() > 1)
        std::ranges::stable_partition(named, [&](std::size_t i) { return elements_->all[i].id == id; });
    return named;
}

// An element without a fitting component is passed over for the next one of that id, so a text and
// a picture may share an id. Index 0 is the root, which has no entry in the table of ids; a part
// that was found by id thus never starts there, and `first_ == 0` tells the whole layout.
Component* LayoutPart::FindComponent(std::string_view id, Test test) const {
    for (std::size_t i : Named(id, first_ == 0))
        for (Component* component : elements_->all[i].object->Components())
            if (test(*component)) return component;
    return nullptr;
}

void LayoutPart::ThrowMissing(std::string_view id) { throw DataError("the layout lacks " + std::string(id)); }

// The stored places count from the corner of the whole layout and already contain the style's
// scale. A node at (120, 80) in a part at (100, 50) gives (20, 30). They date from the building,
// so elements moved later are not followed.
Rect LayoutPart::RectOr(std::string_view id, Rect fallback) const {
    const auto named = Named(id, first_ == 0);
    if (named.empty()) return fallback;
    const Rect own = elements_->all[first_].rect, found = elements_->all[named[0]].rect;
    return {found.x - own.x, found.y - own.y, found.width, found.height};
}

// May be another element than Get finds for the same id, since Get passes over those that lack its
// component.
SceneObject* LayoutPart::Element(std::string_view id) const {
    Component* rect = FindComponent(id, kinds::IsA<UiRect>);
    return rect ? &rect->Owner() : nullptr;
}

// Unlike Get, this goes through a whole layout from the front as well, though an id of exactly the
// same case still comes first.
SceneObject* LayoutPart::Find(NodeType type, std::string_view id, int areaType) const {
    for (std::size_t i : Named(id, false)) {
        const auto& element = elements_->all[i];
        if (element.type == type && (areaType < 0 || element.areaType == areaType))
            return element.object.Get();
    }
    return nullptr;
}

// The check of the parent keeps out pictures of bars and groups nested deeper. On an empty part
// the loop does not run at all.
Image* LayoutPart::Picture(std::uint32_t number) const {
    for (std::size_t i = first_ + 1; i < end_; ++i) {
        const auto& element = elements_->all[i];
        if (element.type == NodeType::Image && element.number == number && element.object &&
            element.object->Parent() == Object())
            return element.object->Get<Image>();
    }
    return nullptr;
}

// The new part covers the element itself and its run, and shares the list, so it may be kept
// longer than the part it came from. If nothing is found it stays empty, and calls on it do
// nothing.
LayoutPart LayoutPart::Part(std::string_view id) const {
    LayoutPart part;
    if (const auto named = Named(id, first_ == 0); !named.empty()) {
        part.elements_ = elements_;
        part.first_ = named[0];
        part.end_ = elements_->all[named[0]].end;
    }
    return part;
}

// "row" with 3 gives "row3", and "group_mail{:02}_line" gives "group_mail03_line". The pattern is
// checked when it runs, so a malformed one throws there.
std::string LayoutPart::Numbered(std::string_view ids, int number) {
    if (ids.find('{') == std::string_view::npos) return std::string(ids) + std::to_string(number);
    return fmt::format(fmt::runtime(ids), number);
}

// ---- Using them

void LayoutPart::Active(std::string_view id, bool active) const {
    if (SceneObject* element = Element(id)) element->SetActive(active);
}

void LayoutPart::Text(std::string_view id, std::string value) const {
    if (auto* label = Get<Label>(id)) label->SetText(std::move(value));
}

void LayoutPart::Enable(std::string_view id, bool enabled) const {
    if (auto* button = Get<Button>(id)) button->SetUsable(enabled);
}

void LayoutPart::Check(std::string_view id, bool on) const {
    auto* button = Get<Button>(id);
    auto* image = button ? button->Owner().Get<Image>() : nullptr;
    if (!image) return;
    // The first call for a button remembers what its image shows, and later calls get that same
    // sprite back, even while the pressed one is on. A window that gives the button a picture of
    // its own must do so before the first Check.
    const Ref<Sprite>& normal =
        elements_->unchecked.try_emplace(button->InstanceId(), image->GetSprite()).first->second;
    const auto* sprites = std::get_if<ControlSprites>(&button->Look());
    image->SetSprite(on && sprites && sprites->pressed ? sprites->pressed : normal);
    if (!sprites || !sprites->chosen) return;
    // It has a state of its own to show once it is let go.
    ControlSprites look = *sprites;
    // Otherwise the button would go on showing its chosen sprite after a tap, whatever was set
    // here. Once that is gone, later calls return above.
    look.chosen = nullptr;
    button->SetLook(look);
}

void LayoutPart::Click(std::string_view id, std::function<void()> handler) const {
    auto* button = Get<Button>(id);
    if (!button) {
        SceneObject* element = Element(id);
        if (!element) return;
        // A touch needs some graphic to land on; an image with all channels at zero takes it
        // without being seen.
        if (!element->Get<Graphic>()) element->Add<Image>().SetColor(Color(0));
        element->Get<Graphic>()->SetTakesTouches(true);
        button = &element->Add<Button>();
        button->SetLook(PlainLook{});
    }
    // Each tab or dialog of a layout may have its own copy.
    if (first_ == 0)
        for (std::size_t i : Named(id, false))
            if (auto* copy = elements_->all[i].object->Get<Button>();
                copy && copy->Owner().Name() == button->Owner().Name())
                copy->SetClick(handler);
    // The handler is moved only now because the loop above still copies it.
    button->SetClick(std::move(handler));
}

// The settings are passed on as they are: the typing limit and the mask that the style gave in
// AddField are not merged in, so a caller that wants them must name them again. The label was set
// to a single line there, hence the new wrapping and corner.
void LayoutPart::Edit(std::string_view id, const InputField::Settings& settings) const {
    auto* field = Get<InputField>(id);
    if (!field) return;
    field->SetSettings(settings);
    if (auto* label = field->Owner().GetBelow<Label>(Among::All)) {
        TextStyle style = label->Style();
        style.wrap = settings.lines;
        style.align = settings.lines ? Corner::TopLeft : Corner::Left;
        label->SetStyle(style);
    }
}

MerchantSlot* LayoutPart::Slot(std::string_view id) const {
    SceneObject* area = Element(id);
    return area ? &MerchantSlot::Attach(*area) : nullptr;
}

// Without a `tap` an earlier handler of the area stays in place.
Image* LayoutPart::Icon(std::string_view id, std::function<void()> tap) const {
    if (tap) Click(id, std::move(tap));
    SceneObject* area = Element(id);
    return area ? &AddIcon(*area, "Icon") : nullptr;
}

void LayoutPart::Translate(
    std::initializer_list<std::pair<std::string_view, std::string_view>> wordings) const {
    SceneObject* object = Object();
    if (!object) return;
    for (Label* label : object->AllBelow<Label>(Among::All))
        for (auto [from, to] : wordings)
            if (label->Text() == from) {
                // Stops at the first match, so the pairs A to B and B to C turn A into B and not
                // into C.
                label->SetText(std::string(to));
                break;
            }
}

// ---- Building

static constexpr std::string_view TypeNames[] = {
    "Base", "Button", "Static", "Progress", "Image", "ScrollBar", "String", "TrackBar", "Edit",
    "Area", "",       "",       "",         "",      "List",      "Tree",   "TreeItem", "HpLayer"};

/// An image without a sprite is a plain box; one that shows nothing until a window gives it a picture has
/// this.
static const Ref<Sprite>& NoPicture() {
    // A single pixel of four zero bytes, made on first use and then shared by the images that need
    // it.
    static Ref<Sprite> sprite;
    if (!sprite) sprite = Sprite::Whole(Texture::Make(1, 1, Bytes(4, 0)));
    return sprite;
}

// Lives for one build and holds references to the view, the style and the list. Build handles one
// node and calls itself for those below through BuildChildren; for a button the way leads through
// AddButton.
struct LayoutView::Builder {
    LayoutView& view;
    const LayoutStyle& style;
    std::vector<Elements::Element>& all;
    Vec2 whole;  ///< the corner of the layout

    /// In whole layout units, as the parent's own corner.
    using Origin = Vec2;
    // Nodes give their places within the whole layout, not within their parent, so a parent's
    // corner is taken off before an element is placed.
    static Origin CornerOf(const Node& node) { return Vec2(node.rect.x, node.rect.y); }

    // `pictures` is false for a button, whose own pictures are states of one image and not
    // elements.
    void BuildChildren(const Node& node, SceneObject& parent, Origin origin, bool pictures = true) {
        // AddField then makes the text itself, so the layout's text and other parts of the field
        // are left out.
        const bool onlyPictures = node.type == NodeType::Edit && style.typedMargins;
        for (const Node& child : node.children)
            if ((child.type == NodeType::Image ? pictures : !onlyPictures) &&
                !(style.skip && style.skip(child)))
                Build(child, parent, origin);
    }

    // A node at (300, 200) in a parent at (280, 150) lies at (20, 50), or at (40, 100) with a
    // scale of 2. Sizes are scaled likewise.
    void Build(const Node& node, SceneObject& parent, Origin origin) {
        std::string name(node.id.empty() ? TypeNames[static_cast<std::size_t>(node.type)] : node.id);
        Vec2 corner = CornerOf(node) - origin, size(node.rect.width, node.rect.height);
        Place place = Place::TopLeft(corner * style.scale, size * style.scale);
        SceneObject& object = AddElement(parent, std::move(name), place).Owner();
        std::size_t index = all.size();
        // Must come before the children are built, since their records have to follow this one.
        all.push_back({node.type, node.areaType, node.reserved, node.id, &object});
        const Vec2 inWhole = (CornerOf(node) - whole) * style.scale;
        all[index].rect = {inWhole.x, inWhole.y, place.size.x, place.size.y};
        if (!node.id.empty()) view.elements_->byId[LowerInvariant(node.id)].push_back(index);

        switch (node.type) {
            case NodeType::Image:
                AddPicture(object, &node);
                break;
            case NodeType::Button:
                AddButton(node, object);
                break;
            case NodeType::String:
                AddText(node, object);
                break;
            default:
                break;
        }
        // AddButton has built the children of a button already. The two steps after this look for
        // labels and pictures below the element, so they need the children to be there.
        if (node.type != NodeType::Button) BuildChildren(node, object, CornerOf(node));
        if (node.type == NodeType::Edit) AddField(node, object);
        if (node.type == NodeType::Progress) LetFill(node, index);

        // The list is indexed afresh here, because the children may have made it move.
        all[index].end = all.size();
        if (style.finish) style.finish(node, object);
    }

    // Without a sprite the image becomes a box in the style's bare colour if it has one, else it
    // shows nothing.
    Image& AddPicture(SceneObject& object, const Node* node) {
        Image& image = object.Add<Image>();
        auto sprite = node ? CutSprite(*node, style) : nullptr;
        if (!sprite && style.bare)
            image.SetColor(style.bare->image);
        else
            image.SetSprite(sprite ? sprite : NoPicture());
        return image;
    }

    /// Its pictures are children that say which state they are for.
    void AddButton(const Node& node, SceneObject& object) {
        // State 0 is the normal look, 1 pressed, 2 highlighted and 3 disabled; the first picture
        // of a state counts.
        auto frame = [&](std::uint32_t state) -> const Node* {
            for (const Node& child : node.children)
                if (child.type == NodeType::Image && child.reserved == state) return &child;
            return nullptr;
        };
        auto sprite = [&](std::uint32_t state) {
            const Node* picture = frame(state);
            return picture ? CutSprite(*picture, style) : nullptr;
        };
        const Node* normal = frame(0);
        const auto any = std::ranges::find(node.children, NodeType::Image, &Node::type);
        // With a bare style a button that lacks a normal picture takes its first one of any state.
        // If it has none, its own node stands in, and an empty texture there leads to the bare
        // colour. Without a bare style the button shows nothing but can still be tapped.
        const Node* face = normal || !style.bare ? normal : any != node.children.end() ? &*any : &node;
        Image& picture = AddPicture(object, face);
        picture.SetTakesTouches(true);
        // AddPicture has given it the colour meant for images.
        if (style.bare && !picture.GetSprite()) picture.SetColor(style.bare->button);
        Button& button = object.Add<Button>();
        button.SetLook(ControlSprites{.highlighted = sprite(2),
                                      .pressed = sprite(1),
                                      .chosen = style.staysPressed ? sprite(1) : nullptr,
                                      .disabled = sprite(3)});
        // The handler points to the view, which may not be copied and destroys its buttons when it
        // ends. Click puts another handler in its place, and OnClick is then no longer raised for
        // this button.
        button.SetClick([view = &view, id = LowerInvariant(node.id)] { view->OnClick(id); });

        // The normal picture is the button's own image and no element, so what lies below it is
        // hung on the button and placed from the button's corner.
        if (normal) BuildChildren(*normal, object, CornerOf(node));
        BuildChildren(node, object, CornerOf(node), false);
    }

    void AddText(const Node& node, SceneObject& object) {
        TextStyle text{.size = FontSize(node, style), .color = node.color, .fits = true, .font = style.font};
        if (style.ownBounds) {
            auto has = [&](std::uint32_t bit) { return (node.style & bit) != 0; };
            // Upwards is positive: no bits at all give (0, 1), the upper left corner. Centre wins
            // over right and middle over bottom if both are set.
            text.align = {has(ZoUif::StyleTextCenter)  ? 0.5f
                          : has(ZoUif::StyleTextRight) ? 1.0f
                                                       : 0.0f,
                          has(ZoUif::StyleTextMiddle)   ? 0.5f
                          : has(ZoUif::StyleTextBottom) ? 0.0f
                                                        : 1.0f};
        }
        Label& label = object.Add<Label>();
        label.SetStyle(text);
        label.SetText(node.text);
        if (style.textShadow) object.Add<Shadow>().Set(*style.textShadow, {1, -1});
    }

    /// The pictures above its empty track show how far it has come, in whatever order the layout has them.
    void LetFill(const Node& node, std::size_t index) {
        // The list ends with this bar's own run as yet, so its end serves as the end of the
        // search.
        const auto track = std::ranges::find_if(all.begin() + index + 1, all.end(), [&](const auto& part) {
            return part.type == NodeType::Image && part.number == 0 &&
                   part.object->Parent() == all[index].object;
        });
        // Siblings are drawn in order, so the track goes first and the filling pictures lie above
        // it.
        if (track != all.end()) track->object->SetSiblingIndex(0);
        for (std::size_t i = index + 1; i < all.size(); ++i) {
            auto* image = all[i].number > 0 ? all[i].object->Get<Image>() : nullptr;
            if (!image) continue;
            ImageStyle look = image->Style();
            // Set here so that a window needs to give just the amount, as with
            // `Picture(1)->SetAmount(0.5f)`.
            look.reveal = (node.style & ZoUif::StyleFillFromRight) ? Reveal::FromRight : Reveal::FromLeft;
            image->SetStyle(look);
        }
    }

    void AddField(const Node& node, SceneObject& object) {
        Label* label = object.GetBelow<Label>();
        // With margins the field gets a new label, whatever label was found; without them a
        // missing one ends the build.
        if (const auto& gap = style.typedMargins)
            label = &AddLabel(object, "Text", Place::Fill(gap->x, gap->y, gap->x, gap->y), "");
        if (!label) throw DataError("a text field without a text: " + node.id);
        // Asked before the touch area is added, so that it can only be a picture of the layout.
        Image* background = object.GetBelow<Image>();
        // Its picture may be in pieces, but a finger may come down anywhere.
        Image& area = object.Add<Image>();
        area.SetColor(Color(0));
        area.SetTakesTouches(true);
        object.GetOrAdd<Clip>();

        InputField& field = object.Add<InputField>();
        field.SetTarget(background ? background : &area);
        field.SetLabel(label);
        bool masked = style.maskPasswords && (node.style & ZoUif::StyleEditPassword) != 0;
        field.SetSettings({.limit = style.typedLimit, .masked = masked});
        // Typed text starts as a single line at the left, neither wrapped nor shrunk to fit. Edit
        // changes this for several lines.
        TextStyle text = label->Style();
        text.wrap = text.fits = false;
        text.align = Corner::Left;
        label->SetStyle(text);
    }
};

// The root is record 0 with an end of 1, so even a view filled by code finds its own object.
LayoutView::LayoutView(Vec2 size, Parent parent)
    : root_(&AddElement(parent, "NativeUIF", Place::At(Corner::Center, {0, 0}, size))) {
    elements_ = std::make_shared<Elements>();
    elements_->all.push_back({.object = &root_->Owner(), .end = 1});
    end_ = 1;
}

// A root of 400 by 300 with a scale of 2 makes a view of 800 by 600; without own bounds the root's
// size and corner are disregarded.
LayoutView::LayoutView(const Node& root, Parent parent, const LayoutStyle& style)
    : LayoutView((style.ownBounds ? Vec2(root.rect.width, root.rect.height) : Vec2(1024, 768)) * style.scale,
                 parent) {
    // From here on a failure ends what was built, since the view itself is complete.
    Builder builder{*this, style, elements_->all, style.ownBounds ? Builder::CornerOf(root) : Vec2(0)};
    builder.BuildChildren(root, root_->Owner(), builder.whole);
    // Until this line the view's run holds the root alone, so look-ups by id find nothing during
    // the build.
    end_ = elements_->all[0].end = elements_->all.size();
}

LayoutView::LayoutView(const std::string& resource, Parent parent, const LayoutStyle& style)
    : LayoutView(ZoUif::Open(resource), parent, style) {}

LayoutView::~LayoutView() {
    // The root may have gone already, together with its parent.
    if (root_) root_->Owner().Destroy();
}

}  // namespace ZoMobile
