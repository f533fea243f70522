/*
 * Builds one of the anvil's views as a window and redraws it on demand. Build runs as the frame's
 * callback and puts the parts into two layers, one for content and one for short-lived effects;
 * places come from the UIF layout, or from fixed rectangles where it has none. Each kind makes a
 * different set of labels and cells, so Render and the effect methods test or skip what a kind
 * leaves unset. Clicks and drops go out through Hands, and the selection comes back in with
 * Render.
 */
#include "windows/merchants/upgrades/anvil_panel.h"

#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using Kind = AnvilPanel::Kind;

// In the order of Kind, whose value is the index.
constexpr const char* Layouts[] = {"UI/ZO/re_upgradeselect", "UI/ZO/re_itemupgrade", "UI/ZO/re_ringupgrade"};

/// Where an item may be dropped.
struct AnvilTarget final : Component {
    // Index in the selection; -1 marks a bag cell.
    int Index = -1;
};

Place At(Rect rect) { return Place::TopLeft(rect.x, rect.y, rect.width, rect.height); }
bool IsImage(const Node& node) { return node.type == ZoUif::NodeType::Image; }
Ref<Sprite> SpriteFor(const Node& node) {
    return CutSprite(node, {.cut = SpriteCut::Exact, .mayLackPictures = true});
}

WindowLayout FrameOf(Kind kind) {
    const float share = kind == Kind::Choice ? 0.92f : 1;
    return {
        .size = kind == Kind::Choice ? Vec2(320, 287) : Vec2(423, 675),
        .anchor = Corner::Right,
        .fit = [share](UiRect& window, Vec2 room) {
            // The tighter side sets the scale. A window of 423 by 675 in a room of 1000 by 1350
            // could grow by 2.27 across but 2 upwards, so it gets 2.
            window.SetScale(Clamp(std::min(room.x * 0.96f / window.Width(), room.y * share / window.Height()),
                                  0.35f, 2.4f));
        }};
}

}  // namespace

AnvilPanel::AnvilPanel(Kind kind, Hands hands)
    : kind_(kind),
      hands_(std::move(hands)),
      frame_(FrameOf(kind), [this](LayoutView& view) { Build(view); }) {}

bool AnvilPanel::HasLayout() {
    const char* resource = Layouts[int(kind_)];
    // read_ is set before the attempt, so a layout that is absent or broken is not tried again,
    // and the views fall back to their fixed places.
    if (!std::exchange(read_, true) && ZoContentResources::Load<DataAsset>(resource)) {
        try {
            layout_ = ZoUif::Open(resource);
        } catch (const DataError& error) {
            Log::Warn("ZOMOBILE_ANVIL_UIF: {}", error.what());
        }
    }
    return layout_.has_value();
}

const Node* AnvilPanel::Find(std::string_view id) const { return layout_ ? layout_->Find(id) : nullptr; }

// Moves a node from the layout's coordinates to the window's: with the layout at x 20, a node at
// 120 lands at 100. Needs layout_ to be set.
Rect AnvilPanel::RectOf(const Node& node) const {
    return {float(node.rect.x - layout_->rect.x), float(node.rect.y - layout_->rect.y),
            float(node.rect.width), float(node.rect.height)};
}

Rect AnvilPanel::NodeRect(std::string_view id, Rect fallback) const {
    const Node* node = Find(id);
    return node && node->rect.width > 0 && node->rect.height > 0 ? RectOf(*node) : fallback;
}

Image* AnvilPanel::Picture(Parent parent, const Node& node, Rect at) const {
    const Ref<Sprite> sprite = SpriteFor(node);
    return sprite ? &AddImage(parent, "UIF " + node.texture, At(at), {.sprite = sprite}) : nullptr;
}

// ---- Building

void AnvilPanel::Build(LayoutView& view) {
    view.Root().Owner().SetName("ZoAnvilWindow");
    content_ = &AddElement(view.Root(), "AnvilContent", Place::Fill());
    // A layer of its own lets ClearEffects destroy all its children without touching the content.
    fxRoot_ = &AddElement(view.Root(), "AnvilFx", Place::Fill());
    if (HasLayout()) {
        view.Root().SetSize({layout_->rect.width, layout_->rect.height});
        for (const Node& node : layout_->children) {
            if (IsImage(node)) Picture(*content_, node, RectOf(node));
            // A heading that the art leaves to a text.
            if (node.type == ZoUif::NodeType::String && node.id.empty())
                AddLabel(*content_, "Heading", At(RectOf(node)), node.text,
                         {.size = FontSize(node), .color = node.color});
        }
    }
    if (kind_ == Kind::Choice) return BuildChoice();
    BuildBag();
    kind_ == Kind::Item ? BuildItem() : BuildAccessory();
}

// Has just plates and a status; Render returns before it would need the other labels, the bag or
// the result.
void AnvilPanel::BuildChoice() {
    AddPlate("btn_close", {289, 3, 27, 26}, "X", Command::Close);
    AddPlate("upgrade_1", {73, 108, 174, 32}, "Eşya Yükseltme", Command::Items);
    AddPlate("upgrade_3", {73, 148, 174, 32}, "Takı Sökme", Command::Removal);
    AddPlate("upgrade_2", {73, 188, 174, 32}, "Takı Yükseltme", Command::Accessories);
    AddPlate("btn_help", {73, 228, 174, 32}, "Bilgi", Command::Help);
    status_ = &AddText("AnvilStatus", {25, 48, 270, 48}, 13);
}

void AnvilPanel::BuildItem() {
    AddPlate("btn_close", {373, 7, 34, 33}, "X", Command::Close);
    AddPlate("btn_cancel", {214, 311, 152, 31}, "Vazgeç", Command::Close);
    AddPlate("btn_review", {214, 343, 152, 31}, "Önizle", Command::Preview);
    AddPlate("btn_ok", {60, 311, 152, 31}, "Yükselt", Command::Upgrade);
    AddPlate("btn_conversation", {60, 343, 152, 31}, "Temizle", Command::Clear);
    AddPlace(0, "a_upgrade", {72, 160, 43, 43});
    // Place 0 is the item, so material k goes to k + 1. For k = 5, column 2 and row 1 give x 243
    // and y 160, as place 6.
    for (int k = 0; k < 9; ++k)
        AddPlace(k + 1, "a_m_" + std::to_string(k),
                 {137 + 53.0f * float(k % 3), 107 + 53.0f * float(k / 3), 43, 43});
    const Rect rate = NodeRect("txt_uprate", {145, 293, 60, 16});
    rate_ = &AddText("AnvilRate",
                     {rate.x, rate.y, std::max(rate.width, 118.0f), std::max(rate.height, 18.0f)}, 13);
    cost_ = &AddText("AnvilCost", NodeRect("txt_reqmoney", {270, 293, 88, 16}), 12);
    gold_ = &AddText("AnvilGold", NodeRect("text_gold", {270, 617, 100, 19}), 12);
    status_ = &AddText("AnvilStatus", {35, 644, 350, 25}, 12);
    // Attached without AddCell, so the preview has no tap and is no drop target.
    result_ = &MerchantSlot::Attach(
        AddElement(*content_, "ResultPreview", At(NodeRect("a_result", {308, 160, 43, 43}))).Owner());
}

// Fills three of the ten places; the others keep a null slot, which Render skips. No cost label is
// made either, so Render adds the cost to the rate.
void AnvilPanel::BuildAccessory() {
    AddPlate("btn_close", {375, 11, 34, 33}, "X", Command::Close);
    AddPlate("btn_ok", {60, 304, 152, 31}, "Yükselt", Command::Upgrade);
    AddPlate("btn_cancel", {214, 304, 152, 31}, "Vazgeç", Command::Clear);
    AddPlace(0, "a_upgrade_0", {100, 121, 43, 43});
    AddPlace(1, "a_m_0", {214, 125, 43, 43});
    AddPlace(2, "a_m_1", {214, 178, 43, 43});
    result_ = &MerchantSlot::Attach(
        AddElement(*content_, "ResultPreview", At(NodeRect("a_result", {303, 151, 43, 43}))).Owner());
    BuildGauge();
    rate_ = &AddText("AnvilRate", {60, 275, 306, 24}, 13);
    gold_ = &AddText("AnvilGold", NodeRect("text_gold", {272, 620, 100, 19}), 12);
    status_ = &AddText("AnvilStatus", {35, 646, 360, 26}, 12);

    effects_.clear();
    if (const Node* effect = Find("img_result_Effect"))
        for (const Node& frame : effect->children)
            if (IsImage(frame)) effects_.push_back(&frame);
    // effects_ points into layout_, which must stay unchanged while they are in use. reserved
    // gives the frame order, and the stable sort keeps equal ones as listed.
    std::ranges::stable_sort(effects_, {}, &Node::reserved);
}

void AnvilPanel::BuildBag() {
    for (int p = 0; p < ZoInventory::HaveMax; ++p) {
        const Rect fallback{39 + 50.0f * float(p % 7), 398 + 50.0f * float(p / 7), 43, 43};
        // Bag cells keep this position for good, while those of the places get theirs from each
        // Render. Position 9 without a layout node is column 2, row 1: x 139, y 448.
        bag_[p].bagPosition = p;
        AddCell(bag_[p], "Bag " + std::to_string(p), NodeRect("a_slot_" + std::to_string(p), fallback), -1);
    }
}

void AnvilPanel::BuildGauge() {
    const Node* gauge = Find("UpgradeGage");
    if (!gauge) return;
    int layer = 0;
    for (const Node& node : gauge->children) {
        // Counts images alone: the first stays as it is, the second becomes the fill, and later
        // ones are ignored. Both take the gauge's own rectangle.
        if (!IsImage(node) || ++layer > 2) continue;
        Image* image = Picture(*content_, node, RectOf(*gauge));
        if (!image || layer == 1) continue;
        image->SetStyle({.sprite = image->GetSprite(), .reveal = Reveal::FromLeft, .amount = 0});
        gaugeFill_ = image;
    }
}

// A child's reserved number tells its state: 0 normal, 1 pressed, 2 highlighted, 3 disabled. The
// first picture of a state wins, and without a 0 the first picture found serves as normal. With no
// picture at all, plain colours and the given label are used.
void AnvilPanel::AddPlate(const char* id, Rect fallback, const char* label, Command command) {
    std::array<Ref<Sprite>, 4> states;
    Ref<Sprite> first;
    const Node* caption = nullptr;
    if (const Node* node = Find(id))
        for (const Node& child : node->children) {
            if (child.type == ZoUif::NodeType::String) caption = &child;
            if (!IsImage(child)) continue;
            if (!first) first = SpriteFor(child);
            if (child.reserved < states.size() && !states[child.reserved])
                states[child.reserved] = SpriteFor(child);
        }
    const Ref<Sprite> normal = states[0] ? states[0] : first;
    Button& button =
        AddButton(*content_, id, At(NodeRect(id, fallback)),
                  {.sprite = normal, .color = normal ? Color(1) : Color(0.33f, 0.14f, 0.12f, 0.96f)},
                  [this, command] { hands_.command(command); });
    if (normal)
        button.SetLook(ControlSprites{
            .highlighted = states[2], .pressed = states[1], .chosen = {}, .disabled = states[3]});
    else
        button.SetLook(ControlColors{.highlighted = Color(1),
                                     .pressed = {0.7f, 0.7f, 0.7f, 1},
                                     .disabled = {0.5f, 0.5f, 0.5f, 1},
                                     .fadeSeconds = 0.08f});
    // In the upgrade views the layout has the captions, in its art or as texts.
    if (!normal || kind_ == Kind::Choice)
        AddLabel(button, "Label", Place::Fill(), label, {.size = 15});
    else if (caption)
        AddLabel(button, "Label", Place::Fill(), caption->text, {.size = 15, .color = caption->color});
}

Label& AnvilPanel::AddText(const char* name, Rect at, float size) {
    // Tags are on because the window colours a cost red with them.
    Label& label =
        AddLabel(*content_, name, At(at), "",
                 {.size = size, .color = {0.98f, 0.87f, 0.65f, 1}, .tags = true, .smallestSize = 7});
    label.Owner().Add<Outline>().Set({0, 0, 0, 1}, {0.6f, -0.6f});
    return label;
}

void AnvilPanel::AddPlace(int place, const std::string& id, Rect fallback) {
    AddCell(places_[place], "Target " + std::to_string(place), NodeRect(id, fallback), place);
}

// The handlers keep a reference to the cell, so it has to stay at its address, as the members of
// bag_ and places_ do. bagPosition is read at the tap, since Render changes it.
void AnvilPanel::AddCell(Cell& cell, const std::string& name, Rect at, int place) {
    SceneObject& area = AddElement(*content_, name, At(at)).Owner();
    area.Add<AnvilTarget>().Index = place;
    cell.slot = &MerchantSlot::Attach(area);
    cell.slot->CountsOne = false;
    cell.slot->Tap = [this, &cell] {
        if (cell.bagPosition >= 0) hands_.tap(cell.bagPosition);
    };
    cell.slot->LongPress = [&cell] { cell.slot->LetTapFollow(); };
    cell.slot->DropOn = [this, &cell, place](SceneObject* over) {
        // Dropping bag position 12 on place 3 calls drop(12, -1, 3). Letting go over no cell gives
        // nullopt, which differs from the bag's -1.
        const auto* target = over ? over->GetAbove<AnvilTarget>() : nullptr;
        if (cell.bagPosition >= 0)
            hands_.drop(cell.bagPosition, place, target ? std::optional(target->Index) : std::nullopt);
    };
}

// ---- Showing

void AnvilPanel::Render(const ZoInventory& inventory, const Selection& selected, std::uint32_t result,
                        const Texts& texts) {
    if (!status_) return;
    status_->SetText(texts.status);
    if (kind_ == Kind::Choice) return;
    for (Cell& cell : bag_) {
        cell.slot->Show(inventory.BagSlot(cell.bagPosition));
        const bool chosen = std::ranges::count(selected, cell.bagPosition) > 0;
        cell.slot->Owner().Get<Image>()->SetColor(chosen ? Color(1, 0.66f, 0.12f, 0.55f) : Color(0));
        cell.slot->SetRing(chosen ? std::optional(Color(1)) : std::nullopt);
    }
    for (std::size_t i = 0; i < places_.size(); ++i) {
        places_[i].bagPosition = selected[i];
        // Shows one piece, whatever the size of the stack in the bag.
        ZoItemSlot one = selected[i] < 0 ? ZoItemSlot() : inventory.BagSlot(selected[i]);
        one.Count = 1;
        if (places_[i].slot) places_[i].slot->Show(one);
    }
    result_->Show({.Id = result, .Count = 1});
    rate_->SetText(cost_ ? texts.rate : texts.rate + "    " + texts.cost);
    if (cost_) cost_->SetText(texts.cost);
    gold_->SetText(Grouped(inventory.Gold()) + " Gildra");
}

// Relies on Destroy taking the child out of the list at once; with a delayed removal the loop
// would not end.
void AnvilPanel::ClearEffects() {
    while (fxRoot_ && !fxRoot_->Owner().Children().empty()) fxRoot_->Owner().Children().back()->Destroy();
}

// Frame 0 leaves just the cover pictures; frame 7 adds the images of group_img_load_7.
void AnvilPanel::DrawAnimFrame(int frame) {
    ClearEffects();
    const Node* group = fxRoot_ ? Find("group_fx") : nullptr;
    if (!group) return;
    for (const Node& node : group->children)
        if (node.id == "img_cover") Picture(*fxRoot_, node, RectOf(node));
    const std::string wanted = "group_img_load_" + std::to_string(frame);
    for (const Node& step : group->children)
        if (frame > 0 && step.id == wanted)
            for (const Node& node : step.children)
                if (IsImage(node)) Picture(*fxRoot_, node, RectOf(node));
}

// Does nothing in a view without a gauge, and values above 1 stay at full, so callers may pass
// elapsed time unclamped.
void AnvilPanel::SetGauge(float value) {
    if (gaugeFill_) gaugeFill_->SetAmount(Clamp01(value));
}

// frame must lie in 0 to EffectFrames() - 1, as it indexes effects_ directly.
void AnvilPanel::DrawEffectFrame(int frame) {
    ClearEffects();
    if (fxRoot_) Picture(*fxRoot_, *effects_[frame], RectOf(*effects_[frame]));
}

}  // namespace ZoMobile
