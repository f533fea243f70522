/*
 * Builds the tooltip window of an item and places it beside the slot. Show makes a model of the
 * item, creates the Panel if there is none with a living root, and lets it write header,
 * durability and lines in that order, since each part starts at the shared `y` where the one
 * before ended. Fit comes after them because it turns the final `y` into the window's height. Row
 * labels and separators are pooled from one item to the next. A pinned tooltip gets a footer with
 * buttons; a preview gets none and doesn't return to a slot whose tooltip the player has just
 * closed.
 */
#include "ui/items/item_tooltip.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/item_upgrades.h"
#include "engine/canvas/elements.h"
#include "engine/draw/painted_texture.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/farholt_theme.h"
#include "ui/items/tooltip_model.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skin_style.h"

namespace ZoMobile {

namespace {

using Model = ItemTooltipModel;
constexpr float FooterHeight = 50, Pad = 12, RowH = 21;
constexpr Color Sep = Rgb(0x7C6E4E);

Ref<Sprite> OrangeFrame() {
    // Painted on the first call and shared by later panels.
    static Ref<Sprite> sprite;
    if (sprite) return sprite;
    const Ref<Texture> picture = PaintTexture(16, 16, [](Vec2 pixel) {
        // Distance to the nearest edge: 0 is the dark line, 1 and 2 are orange, and from 3 on the
        // picture is transparent. These three rings match the border of 3 given to the sprite, so
        // change them together.
        const float edge = std::min({pixel.x, pixel.y, 15 - pixel.x, 15 - pixel.y});
        return edge == 0 ? Rgb(0x783C00) : Rgb(0xFF8C00, edge < 3 ? 1 : 0);
    });
    picture->filter = TextureFilter::Point;
    sprite = Sprite::Make(picture, {0, 0, 16, 16}, Vec4(3));
    return sprite;
}

// Tags are switched on because the type line and the description carry colour tags.
Label& NewText(Parent parent, std::string name, const Place& place, float size, Vec2 align,
               bool bold = false) {
    return AddLabel(parent, std::move(name), place, "",
                    {.size = size,
                     .color = Model::White,
                     .align = align,
                     .bold = bold,
                     .tags = true,
                     .font = FarholtTheme::Inter()});
}

Color BadgeColor(std::uint32_t itemId) {
    const int type = ZoItemTooltipCatalog::ItemTypeOf(itemId);
    return Rgb(type == 4 ? 0xFFF2A0 : type == 11 || type == 12 ? 0xE98BA6 : 0xE59BFF);
}

}  // namespace

struct ZoItemTooltipWindow::Panel {
    Ref<UiRect> root, footer, content, durabilityRow;
    Ref<ScrollView> scroll;
    Ref<Image> icon, gradeBar;
    Ref<Label> title, plus, name, grade, type, durability, gradeFooter, description;
    std::array<Ref<Button>, 3> buttons;
    std::vector<Ref<Label>> rows;
    std::vector<Ref<Image>> separators;
    std::size_t rowsUsed = 0, separatorsUsed = 0;
    float width = 0;  ///< of the content
    float y = 0;      ///< where its next part begins

    explicit Panel(Canvas& hud) {
        const float room = hud.Rectangle().Width();
        // Three tenths of the canvas, between 300 and 420, yet at least 20 narrower than the
        // canvas. A canvas of 1280 gives a panel of 384 and, less both pads, a content width of
        // 360.
        const float panelWidth = std::min(Clamp(0.3f * room, 300.0f, 420.0f), room - 20);
        width = panelWidth - 2 * Pad;
        Place place = Place::At(Corner::BottomLeft, {0, 0}, {panelWidth, 160});
        // Anchored at the canvas's bottom left but held by its own top left corner, so the
        // position that Fit sets is that of the top edge, measured from below.
        place.pivot = Corner::TopLeft;
        root = &AddImage(hud, "ZoItemTooltip", place, {.color = Rgb(0x0E0D0A, 222 / 255.0f), .touch = true})
                    .Rectangle();
        ZoUiCanvas::PlaceWindowAboveHotbar(*root, 2);
        AddImage(*root, "Frame", Place::Fill(), {.sprite = OrangeFrame()});
        title = &NewText(*root, "Title", Place::Row(6, 26, Pad), 17, Corner::Center);
        title->SetColor(Rgb(0xDDDDD8));
        BuildFooter();
        scroll = &AddScrollView(*root, "Viewport", Place::Fill(Pad, Pad, Pad, 36), {.wheelStep = 35});
        content = scroll->Content();

        Image& frame = AddImage(*content, "Icon", Place::TopLeft(2, 2, 46, 46), {.color = Rgb(0x06080C)});
        frame.Owner().Add<Outline>().Set(Rgb(0x5A5A60), {1, -1});
        icon = &AddImage(frame, "ItemIcon", Place::Fill(2), {.keepAspect = true});
        plus = &NewText(frame, "Plus", Place::Fill(2, 0, 0, 1), 12, Corner::TopLeft, true);
        plus->Owner().Add<Outline>().Set({0, 0, 0, 0.9f}, {1, -1});
        name = &NewText(*content, "Name", {}, 20, Corner::TopLeft, true);
        grade = &NewText(*content, "Grade", {}, 16, Corner::TopRight);
        type = &NewText(*content, "Type", {}, 16, Corner::TopRight);
        durabilityRow = &AddElement(*content, "Durability", {});
        durability = &NewText(*durabilityRow, "Text", Place::Fill(2, 0, 90, 0), 16, Corner::Left);
        gradeBar = &AddImage(*durabilityRow, "Bar", Place::At(Corner::Right, {-2, 0}, {70, 8}));
        gradeFooter = &NewText(*content, "GradeFooter", {}, 16, Corner::Top);
        gradeFooter->SetColor(Model::Gold);
        description = &NewText(*content, "Description", {}, 16, Corner::Top);
    }
    ~Panel() {
        if (root) root->Owner().Destroy();
    }

    void BuildFooter() {
        footer = &AddElement(*root, "Footer", Place::Between({0, 0}, {1, 0}, {Pad, 10}, {-Pad, 52}));
        AddImage(*footer, "FooterDivider", Place::Row(-5, 2), {.color = Sep});
        // The order is a contract: LayoutFooter's captions and the click handlers in Show go by
        // the same indices.
        const std::pair<const char*, std::uint32_t> kinds[] = {
            {"btn_equip", 0xE1E4E8}, {"btn_lock", 0x96C8FF}, {"btn_close", 0xEC7878}};
        for (std::size_t i = 0; i < buttons.size(); ++i) {
            buttons[i] =
                &AddButton(*footer, kinds[i].first, {}, {.sprite = ZoSkinStyle::ActionButton()}, nullptr);
            Label& text = NewText(*buttons[i], "Text", Place::Fill(), 16, Corner::Center, true);
            text.SetColor(Rgb(kinds[i].second));
            text.Owner().Add<Outline>().Set({0, 0, 0, 0.7f}, {1, -1});
        }
    }

    /// A button without a caption is not there.
    void LayoutFooter(const std::array<std::string, 3>& captions) {
        constexpr float Gap = 8;
        const auto count = float(std::ranges::count_if(captions, [](auto& text) { return !text.empty(); }));
        // Show always passes a close caption, so count is at least 1. With a width of 360, three
        // buttons get 344 / 3 = 114.7 each, while two are capped at 150.
        const float each = std::min(150.0f, (width - Gap * (count - 1)) / count);
        // Centre of the first button, chosen so that the whole row is centred: two buttons of 150
        // stand at -79 and 79.
        float x = each / 2 - (count * each + Gap * (count - 1)) / 2;
        for (std::size_t i = 0; i < buttons.size(); ++i) {
            SceneObject& button = buttons[i]->Owner();
            button.SetActive(!captions[i].empty());
            if (captions[i].empty()) continue;
            button.GetBelow<Label>(Among::All)->SetText(captions[i]);
            UiRect::Of(button)->SetPlace(Place::At(Corner::Center, {x, -3}, {each, 36}));
            x += each + Gap;
        }
    }

    /// At `y`, as high as its text needs; gives that height.
    float Put(Label& label, const std::string& text, float x, float labelWidth, float least) {
        // An empty text hides the label, but the height returned is still at least `least`.
        // Callers must decide themselves whether `y` moves on.
        label.Owner().SetActive(!text.empty());
        label.SetText(text);
        const float height = std::max(label.HeightAt(labelWidth) + 2, least);
        label.Rectangle().SetPlace(Place::TopLeft(x, y, labelWidth, height));
        return height;
    }

    // Takes the next line of the pool, which grows when it runs out, and uses up 8 units of
    // height: 3 above the line, 2 for it and 3 below.
    void Separator() {
        if (separatorsUsed == separators.size())
            separators.push_back(
                &AddImage(*content, fmt::format("sep_{}", separatorsUsed), {}, {.color = Sep}));
        Image& line = *separators[separatorsUsed++];
        line.Owner().SetActive(true);
        line.Rectangle().SetPlace(Place::TopLeft(0, y + 3, width, 2));
        y += 8;
    }

    void Row(const Model::Line& line, float size = 16, bool bold = false) {
        if (rowsUsed == rows.size())
            rows.push_back(&NewText(*content, fmt::format("line_{}", rowsUsed), {}, 16, Corner::TopLeft));
        Label& label = *rows[rowsUsed++];
        // A pooled label still has the style of the row it showed last, so size, weight, colour
        // and alignment are all set anew.
        TextStyle style = label.Style();
        style.size = size;
        style.bold = bold;
        style.color = line.Color;
        style.align = line.Center ? Corner::Top : Corner::TopLeft;
        label.SetStyle(style);
        y += Put(label, line.Text, 2, width - 4, RowH);
    }

    // Starts the layout by resetting `y`. A name of the least height leaves it at 28; with a grade
    // the type then stands at 49 and the next part at 74, without one the type moves up to 28 and
    // the next part begins at 53.
    void ShowHeader(std::uint32_t itemId, const Model& model) {
        icon->SetSprite(ZoItemIcons::Get(itemId));
        icon->SetEnabled(icon->GetSprite() != nullptr);
        const int level = ZoItemUpgradeCatalog::PlusOf(itemId);
        plus->SetText(level >= 1 ? fmt::format("+{}", level) : "");
        plus->SetColor(BadgeColor(itemId));
        y = 0;
        name->SetColor(model.NameColor);
        y = Put(*name, model.Name, 58, width - 60, 24) + 4;
        Put(*grade, model.GradeLabel, 58, width - 60, RowH);
        if (!model.GradeLabel.empty()) y += RowH;
        Put(*type, model.TypeLabel + (model.UnableToEquip ? "<color=#F26969>(Unable to equip)</color>" : ""),
            58, width - 60, RowH);
        y = std::max(y + 25, 52.0f);
    }

    void ShowDurability(const Model& model) {
        const int left = model.Durability, most = model.MaxDurability;
        // A negative durability or a maximum of 1 or less means there is nothing to count. The row
        // may still appear for the grade bar alone, with an empty text. The check also keeps the
        // division below from meeting a zero.
        const bool wears = left >= 0 && most > 1;
        durabilityRow->Owner().SetActive(wears || model.HasBar);
        if (!wears && !model.HasBar) return;
        durabilityRow->SetPlace(Place::TopLeft(0, y, width, 25));
        durability->SetText(wears ? fmt::format("Durability : {} / {} ({}%)", left, most, left * 100 / most)
                                  : "");
        // Red from a tenth downwards: 10 of 100 is red, 11 of 100 is white.
        durability->SetColor(wears && left * 10 <= most ? Model::Red : Model::White);
        gradeBar->SetEnabled(model.HasBar);
        gradeBar->SetColor(model.BarColor);
        y += 25;
    }

    void ShowLines(const Model& model, const std::string& priceLine) {
        // Rewinds both pools, so labels made for earlier items are used again from the first.
        rowsUsed = separatorsUsed = 0;
        if (!priceLine.empty()) {
            Separator();
            Row({priceLine, Rgb(0xFF9424), true}, 18, true);
        }
        for (const Model::Section& section : model.Sections) {
            Separator();
            for (const Model::Line& line : section) Row(line);
        }
        // One separator serves the grade footer and the description together.
        if (!model.GradeFooter.empty() || !model.Description.empty()) Separator();
        y += 2;
        Put(*gradeFooter, model.GradeFooter, 2, width - 4, RowH);
        // Without a grade footer this takes back the 2 added above; with one it passes the row of
        // 21 and a gap of 2.
        y += model.GradeFooter.empty() ? -2 : 23;
        const float height = Put(*description, model.Description, 8, width - 16, RowH);
        if (!model.Description.empty()) y += height + 4;
        // Hides what a longer item shown earlier has left over in the pools.
        for (std::size_t i = rowsUsed; i < rows.size(); ++i) rows[i]->Owner().SetActive(false);
        for (std::size_t i = separatorsUsed; i < separators.size(); ++i)
            separators[i]->Owner().SetActive(false);
        scroll->SetContentHeight(y + 6);
    }

    void Fit(bool pin, const UiRect* slot) {
        const UiRect& hud = *UiRect::Of(*root->Owner().Parent());
        const Vec2 room = hud.Size();
        // Its buttons are for fingers too.
        const float scale = std::min(ZoTouchUi::ScaleBoost(), (room.x - 20) / root->Width());
        // Only a pinned tooltip has a footer, so the viewport gives up that height at the bottom
        // and the window grows by as much.
        const float foot = pin ? FooterHeight : 0;
        footer->Owner().SetActive(pin);
        UiRect::Of(scroll->Owner())->SetPlace(Place::Fill(Pad, Pad + foot, Pad, 36));
        root->SetScale(scale);
        // The 54 are the viewport's margins of 36 and 12 plus the 6 that ShowLines adds to the
        // content. The limit is divided by the scale because the height is set unscaled: a canvas
        // 720 high at scale 1.25 allows 700 / 1.25 = 560. What doesn't fit has to be scrolled.
        root->SetHeight(std::min(std::max(room.y - 20, 150.0f) / scale, std::max(142.0f, y + 54 + foot)));
        // Without a slot the window stays where it was last.
        if (!slot) return;

        const Vec2 size = root->Size() * scale;
        const Rect area = hud.AreaOf(*slot);
        // The slot's corners, counted from the lower left corner of the canvas as the window's
        // position is.
        const Vec2 low = area.Min() - hud.Area().Min(), high = low + area.Size();
        float x = high.x + 10;
        // To the right of the slot if there is room, else to the left. On a canvas of 1280, a
        // window of 384 beside a slot from 1000 to 1050 would start at 1060 and overrun, so it
        // goes to 1000 - 384 - 10 = 606.
        if (x + size.x + 8 > room.x) x = low.x - size.x - 10;
        root->SetPosition({Clamp(x, 8.0f, std::max(8.0f, room.x - size.x - 8)),
                           Clamp(high.y + 0.48f * size.y, size.y + 8, room.y - 8)});
    }
};

// Both are defined here because unique_ptr needs the complete Panel to delete it, and the header
// only declares it.
ZoItemTooltipWindow::ZoItemTooltipWindow() = default;
ZoItemTooltipWindow::~ZoItemTooltipWindow() = default;

void ZoItemTooltipWindow::Show(const ZoItemSlot& item, Options options) {
    // Forced by default, so an empty slot closes a pinned tooltip too.
    if (item.IsEmpty()) return Hide();
    // Holds back the preview of the slot whose tooltip the player closed; a pinned one may still
    // open there.
    if (!options.pin && dismissedSlot_ && dismissedSlot_.Get() == options.slot) return;
    // The root is tested as well, so a panel whose root is gone is built again on the canvas found
    // now.
    if (!panel_ || !panel_->root) {
        Canvas* hud = ZoUiCanvas::Find();
        if (!hud) return;
        panel_ = std::make_unique<Panel>(*hud);
        // The handlers read the members when clicked, so a panel that is reused runs the actions
        // of the latest Show.
        panel_->buttons[0]->SetClick([this] { Run(action_); });
        panel_->buttons[1]->SetClick([this] { Run(action2_); });
        panel_->buttons[2]->SetClick([this] {
            // This order matters: a forced Hide clears dismissedSlot_, so the slot has to be noted
            // afterwards.
            Hide();
            dismissedSlot_ = activeSlot_;
        });
    }
    dismissedSlot_ = nullptr;
    activeSlot_ = options.slot;
    pinned_ = options.pin;
    action_ = std::move(options.action);
    action2_ = std::move(options.action2);

    TarrowOnlineSession* session = options.session.Get();
    const Model model = Model::Build(
        item, session && options.withInventory ? &session->Items().Inventory() : nullptr, options.equipped,
        session && session->Self().HasSelfInfo() ? &session->Self().SelfInfo() : nullptr);
    Panel& panel = *panel_;
    panel.title->SetText(!options.priceLine.empty() ? "Merchant"
                         : options.equipped         ? "Equipment"
                                                    : "Inventory");
    panel.ShowHeader(item.Id, model);
    panel.ShowDurability(model);
    panel.ShowLines(model, options.priceLine);
    // An action that has nothing to run gets an empty caption, which takes its button away.
    if (pinned_)
        panel.LayoutFooter({action_.run ? action_.label : "", action2_.run ? action2_.label : "", "Kapat"});
    panel.Fit(pinned_, options.slot);
    panel.scroll->Stop();
    panel.scroll->SetPosition(1);
    panel.root->Owner().SetActive(true);
    BringToFront();
}

void ZoItemTooltipWindow::Run(const Action& action) {
    // The copy is needed because `action` refers to a member, and the callback may call Show,
    // which replaces that member while the callback is still running. Hiding first lets a tooltip
    // opened by the callback stay open.
    const auto run = action.run;
    Hide();
    if (run) run();
}

void ZoItemTooltipWindow::Hide(bool force) {
    if (pinned_ && !force) return;
    pinned_ = false;
    // An unforced Hide keeps the dismissed slot, so ending a preview doesn't lift the block on it.
    if (force) dismissedSlot_ = nullptr;
    if (Visible()) panel_->root->Owner().SetActive(false);
}

void ZoItemTooltipWindow::BringToFront() {
    if (Visible()) panel_->root->Owner().SetSiblingIndex(-1);
}

// Works before the first Show and after the root is gone; Hide and BringToFront rely on that
// before they touch the panel.
bool ZoItemTooltipWindow::Visible() const { return panel_ && panel_->root && panel_->root->Owner().Active(); }

}  // namespace ZoMobile
