/*
 * Turns a parsed layout tree into the widgets of the taskbar. BuildAll puts the backdrop on the
 * root, sets up three groups anchored at the left, middle and right of the screen, and hands each
 * remaining top-level node to one of them; Build then walks down that node and calls the creator
 * for its type. Coordinates in the layout are absolute, so the origin of a group is passed down
 * unchanged and subtracted where a widget is placed. Widgets needed after the build are caught by
 * id on the way and kept in fields, and AddNpLabel relies on that, so it has to come after
 * BuildAll.
 */
#include <algorithm>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "hud/classic/layout_taskbar.h"
#include "ui/hud_actions.h"
#include "ui/layout/layout_style.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

using Type = ZoUif::NodeType;

// Matched without regard to case. Skipping a node drops everything beneath it as well.
constexpr std::string_view SkippedIds[] = {"base_state01", "base_Exp",      "btn_option2",  "btn_01",
                                           "btn_question", "progress_Rexp", "progress_Sexp"};

// An empty label leaves the button without a caption, and an empty action makes it do no more than
// hide the menu. Unlike the skipped ids, these must match the layout's spelling exactly.
constexpr struct Binding {
    std::string_view id, label, action;
    bool hidesMenu = false;
} Bindings[] = {{"btn_00", "Otur (C)", HudAction::Sit},
                {"btn_02", "Parti", HudAction::PartyBoard},
                {"btn_03", "Pazar", HudAction::Vendor},
                {"btn_04", "Skill (K)", HudAction::Skills},
                {"btn_05", "Karakter (U)", HudAction::Character},
                {"btn_06", "Envanter (I)", HudAction::Inventory},
                {"btn_07", "Town", HudAction::Town},
                {"btn_menu", "Menü", HudAction::Menu, true},
                {"btn_close", "", "", true},
                {"btn_change", "", HudAction::Settings, true},
                {"btn_changer", "", HudAction::Settings, true},
                {"btn_option", "Ayarlar", HudAction::Help, true},
                {"btn_option1", "Ayarlar", HudAction::Help, true},
                {"btn_achieve", "Başarım", HudAction::Achievements, true},
                {"btn_daily_quest", "Görev", HudAction::DailyQuests, true},
                {"btn_powerup", "Power-Up", HudAction::Store}};

bool Skipped(const ZoUif::Node& node) {
    return std::ranges::any_of(SkippedIds,
                               [&](std::string_view id) { return SameIgnoringCase(id, node.id); });
}

// Looks at direct children only. The pictures of a control are told apart by their `reserved`
// number; the result is null if none has it, which CreateSprite accepts.
const ZoUif::Node* FirstPicture(const ZoUif::Node& node, std::uint32_t number) {
    for (const ZoUif::Node& child : node.children)
        if (child.type == Type::Image && child.reserved == number) return &child;
    return nullptr;
}

std::string NameOf(const ZoUif::Node& node) { return node.id.empty() ? "img" : node.id; }

}  // namespace

void LayoutTaskbar::BuildAll(const Node& layout, UiRect& root) {
    constexpr int Middle = ZoScreenWidth / 2;
    const Node* backboard = layout.Find("img_backboard");
    // Hangs on the root itself, hence origin 0, and is made before the groups so that they draw
    // over it. Without such a node the pointer is null and CreateImage returns null.
    backboard_ = CreateImage(backboard, root, 0);
    if (backboard) backboardRect_ = backboard->rect;
    // A group has no size: it is a point on the lower edge at 0, half or all of the screen's
    // width, so its nodes keep their distance to that point on a screen of another width.
    auto group = [&](const char* name, float anchor) {
        return &AddElement(root, name, {{anchor, 0}, {anchor, 0}, Corner::BottomLeft, Vec2(0), Vec2(0)});
    };
    left_.rect = group("Left", 0);
    center_.rect = group("Center", 0.5f);
    right_.rect = group("Right", 1);

    for (const Node& node : layout.children) {
        if (&node == backboard || Skipped(node)) continue;
        // A width may be negative, so the edges are sorted first: x 100 with width -40 reaches
        // from 60 to 100.
        const int from = std::min(node.rect.x, node.rect.x + node.rect.width),
                  to = from + std::abs(node.rect.width);
        auto put = [&](Group& into, int origin, int reach) {
            into.extent = std::max(into.extent, reach);
            Build(node, *into.rect, origin);
        };
        // The reach is measured from the anchor of the group, and the group keeps the largest. In
        // the middle the farther side counts: a node from 500 to 800 lies 140 and 160 away from
        // 640, so it reaches 160. At the right, a node that starts at 1100 reaches 180.
        if (node.id == "base_menu" || node.id == "str_exp")
            put(left_, 0, to);
        else if (node.id.starts_with("base_state"))
            put(center_, Middle, std::max(std::abs(from - Middle), std::abs(to - Middle)));
        else
            put(right_, ZoScreenWidth, ZoScreenWidth - from);
    }
}

void LayoutTaskbar::Build(const Node& node, Parent parent, int origin) {
    // Needed again here because BuildAll tests only the top level, while this method calls itself
    // for nested nodes.
    if (Skipped(node)) return;
    if (node.type == Type::Base || node.type == Type::Static) {
        // The container has no size and stands at its parent's lower left corner, so it shifts
        // nothing and its children can use the same origin.
        UiRect& container = AddElement(parent, NameOf(node), Place::At(Corner::BottomLeft, Vec2(0), Vec2(0)));
        for (const Node& child : node.children) Build(child, container, origin);
        if (node.id == "base_uimenu") uiMenu_ = &container.Owner();
    } else if (node.type == Type::Button) {
        BindButton(node, CreateButton(node, parent, origin));
    } else if (node.type == Type::Progress) {
        Image* fill = CreateProgress(node, parent, origin);
        // May be null, when the layout lacks a usable picture for the fill.
        if (node.id == "progress_exp") expBar_ = fill;
    } else if (node.type == Type::Image) {
        CreateImage(&node, parent, origin);
    } else if (node.type == Type::ScrollBar) {
        CreateAlphaScroll(node, parent, origin);
    } else if (node.type == Type::String) {
        Label& text = CreateText(node, parent, origin);
        if (node.id == "str_exp") expText_ = &text;
        if (node.id == "str_usernotice") line_ = &text;
    }
}

// The layout counts y downwards and ends at 108, the canvas counts upwards from the lower edge. A
// node at x 1200, y 20 in the right group (origin 1280) gets (-80, 88): its upper left corner lies
// 80 left of the anchor and 88 above the edge.
Place LayoutTaskbar::PlaceOf(const Node& node, int origin) {
    const auto [x, y, width, height] = node.rect;
    return {Corner::BottomLeft, Corner::BottomLeft, Corner::TopLeft, Vec2(x - origin, ZoBottom - y),
            Vec2(width, height)};
}

// Null stands for "nothing to draw": no node, a side shorter than 1, or a picture that cannot be
// cut. The callers test for it.
Ref<Sprite> LayoutTaskbar::CreateSprite(const Node* node) {
    if (!node || node->rect.width < 1 || node->rect.height < 1) return nullptr;
    LayoutStyle style{.cut = SpriteCut::Exact};
    style.picture = [this](const std::string& name) {
        // The name is entered before loading, so a texture that is missing is remembered too, and
        // is looked for and warned about once instead of for every node that uses it.
        const auto [known, first] = textures_.try_emplace(name);
        if (first) known->second = ZoContentResources::Load<Texture>("UI/ZO/" + name);
        if (first && !known->second) Log::Warn("ZOMOBILE_TASKBAR: doku yok UI/ZO/{}", name);
        return known->second;
    };
    try {
        // Bad data costs this one picture; the rest of the taskbar is still built.
        return CutSprite(*node, style);
    } catch (const DataError&) {
        return nullptr;
    }
}

Image* LayoutTaskbar::CreateImage(const Node* node, Parent parent, int origin) {
    const auto sprite = CreateSprite(node);
    // The sprite is tested first, so `node` is dereferenced only when it is not null.
    return sprite ? &AddImage(parent, NameOf(*node), PlaceOf(*node, origin), {.sprite = sprite}) : nullptr;
}

Label& LayoutTaskbar::CreateText(const Node& node, Parent parent, int origin) {
    auto has = [&](std::uint32_t bit) { return (node.style & bit) != 0; };
    // Without any of these bits the text stands at the upper left, (0, 1). Centre wins over right,
    // and middle over bottom, if both are set.
    const Vec2 align(has(ZoUif::StyleTextCenter)  ? 0.5f
                     : has(ZoUif::StyleTextRight) ? 1
                                                  : 0,
                     has(ZoUif::StyleTextMiddle)   ? 0.5f
                     : has(ZoUif::StyleTextBottom) ? 0
                                                   : 1);
    // One and a quarter times the font height, rounded to halves: a height of 10 gives 25, then
    // 12.5. Heights below 7 count as 7.
    const float size = RoundEven(float(std::max(node.fontHeight, 7)) * 2.5f) / 2;
    return Outlined(AddLabel(parent, NameOf(node), PlaceOf(node, origin), node.text,
                             {.size = size, .color = node.color, .align = align, .wrap = false}),
                    {0, 0, 0, 0.85f});
}

// Picture 0 is the background and is placed by its own rectangle; picture 1 is the fill, which
// takes the rectangle of the whole node and starts empty. The background stays even when null is
// returned for want of a fill.
Image* LayoutTaskbar::CreateProgress(const Node& node, Parent parent, int origin) {
    CreateImage(FirstPicture(node, 0), parent, origin);
    const auto fill = CreateSprite(FirstPicture(node, 1));
    if (!fill) return nullptr;
    return &AddImage(parent, NameOf(node), PlaceOf(node, origin),
                     {.sprite = fill, .reveal = Reveal::FromLeft, .amount = 0});
}

Button& LayoutTaskbar::CreateButton(const Node& node, Parent parent, int origin) {
    constexpr float TouchHitPadding = 10;
    Ref<Sprite> states[4];
    // The number of a picture is its state: 0 normal, 1 pressed, 2 highlighted, 3 disabled. If a
    // number occurs twice, the later child wins.
    for (const Node& child : node.children)
        if (child.type == Type::Image && child.reserved < 4) states[child.reserved] = CreateSprite(&child);
    // Without a normal picture the button still exists at its place, but gets no look for its
    // other states.
    Button& button = AddButton(parent, NameOf(node), PlaceOf(node, origin),
                               {.sprite = states[0], .color = Color(states[0] ? 1 : 0)}, [] {});
    button.Target()->SetTouchMargin(TouchHitPadding);
    if (states[0])
        button.SetLook(ControlSprites{.highlighted = states[2], .pressed = states[1], .disabled = states[3]});
    buttonHeights_.push_back(node.rect.height);
    return button;
}

void LayoutTaskbar::BindButton(const Node& node, Button& button) {
    if (node.id == "btn_seed_aurenth") seedAurenth_ = &button.Owner();
    if (node.id == "btn_seed_dorvak") seedDorvak_ = &button.Owner();
    // Points into a table that lives as long as the program, so the click handler below may keep
    // the pointer.
    const Binding* binding = std::ranges::find(Bindings, node.id, &Binding::id);
    // A button that has no row in the table answers with a notice that its menu has not been added
    // yet.
    if (binding == std::end(Bindings))
        return button.SetClick([] { Notify("Bu menü henüz eklenmedi"); });
    if (!binding->label.empty()) {
        // Three tenths of the button's height, at least 7. A button 40 high gets a caption 12 high
        // with font size 11.5. The box is twice as wide as the button because the text does not
        // wrap.
        const float height = std::max(7.0f, float(node.rect.height) * 0.3f);
        Outlined(
            AddLabel(
                button, "Label", Place::At(Corner::Bottom, {0, -1}, {float(node.rect.width) * 2, height}),
                std::string(binding->label),
                {.size = RoundEven(height * 1.9f) / 2, .align = Corner::Bottom, .bold = true, .wrap = false}),
            {0, 0, 0, 0.95f});
    }
    button.SetClick([this, binding] {
        // Hiding comes first, since both branches below may end the handler.
        if (binding->hidesMenu) HideUiMenu();
        if (binding->action == HudAction::Menu) return menu_.Toggle(*left_.rect);
        if (!binding->action.empty()) HudActions::Run(binding->action);
    });
}

// Builds the control that fades the whole canvas: a track with a thumb, and buttons that move it
// by a tenth. The button with number 0 lowers the value, any other raises it.
void LayoutTaskbar::CreateAlphaScroll(const Node& node, Parent parent, int origin) {
    constexpr float MinUiAlpha = 0.3f, AlphaStep = 0.1f;
    for (const Node& child : node.children) {
        if (child.type == Type::Button)
            CreateButton(child, parent, origin)
                .SetClick([this, step = child.reserved == 0 ? -AlphaStep : AlphaStep] {
                    // The slider is looked up at the press, not at creation, so the buttons may
                    // come before the track in the layout.
                    if (alphaSlider_) alphaSlider_->Set(alphaSlider_->Value() + step);
                });
        if (child.type != Type::TrackBar) continue;
        Image* track = CreateImage(FirstPicture(child, 0), parent, origin);
        const Node* thumb = FirstPicture(child, 1);
        if (!track || !thumb) continue;
        track->SetTakesTouches(true);
        const Vec2 size(thumb->rect.width, thumb->rect.height);
        // Half a thumb narrower at either end, so that the thumb does not stick out of the track
        // at its extremes.
        UiRect& area = AddElement(*track, "SlideArea", Place::Fill(size.x / 2, 0, size.x / 2, 0));
        // The thumb is stretched over the height of the area, so its size there is only the
        // difference: a thumb of 20 in an area of 8 gets 12, which makes 20 again.
        Image& handle =
            AddImage(area, "Thumb",
                     {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .size = {size.x, size.y - area.Height()}},
                     {.sprite = CreateSprite(thumb), .touch = true});
        alphaSlider_ = &track->Owner().Add<Slider>();
        alphaSlider_->SetLook(PlainLook{});
        alphaSlider_->SetHandle(&handle.Rectangle());
        // The lower end stays above zero, since the slider fades along with the canvas and must
        // remain visible to be moved back.
        alphaSlider_->SetRange(MinUiAlpha, 1);
        alphaSlider_->SetQuietly(1);
        // Connected after the starting value is set, so building the slider does not touch the
        // alpha of the canvas.
        Listen(alphaSlider_->OnChanged,
               [this](float alpha) { canvas_->Owner().GetOrAdd<UiGroup>().SetAlpha(alpha); });
    }
}

// Without the experience text the fixed place and size above are used. With it, a font of 7 gives
// 13, and a width of 100 gives 200.
void LayoutTaskbar::AddNpLabel() {
    Place place = Place::At(Corner::BottomLeft, {8, 22}, {180, 18});
    float size = 13;
    if (expText_) {
        // Twice as large as the experience, above it.
        place.position = expText_->Rectangle().Position() + Vec2(0, 18);
        place.size.x = std::max(160.0f, 2 * expText_->Rectangle().Width());
        size = std::max(12.0f, 2 * expText_->Style().size - 1);
    }
    npText_ = &AddLabel(*left_.rect, "str_np", place, "NP:0",
                        {.size = size, .color = {1, 0.86f, 0.45f, 1}, .align = Corner::Left});
}

}  // namespace ZoMobile
