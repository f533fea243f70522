/*
 * Draws the compact party list: a header that drags it, a row for each member, a status line and a
 * menu beside a row. The constructor builds everything once from the client's layout and wires the
 * buttons to the given Actions; pictures the layout lacks give way to plain colours. Afterwards
 * Show fills or hides single rows, Fit adapts the bar to a changed canvas, and OpenMenu and
 * CloseMenu switch the menu together with its blocker. Sizes are in layout units that At
 * multiplies by scale_, and the dragged place is kept in the settings.
 */
#include "windows/party/party_bar.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "hud/share.h"
#include "session/party/party.h"
#include "ui/farholt_theme.h"
#include "ui/hud_place.h"
#include "ui/ui_canvas.h"
#include "windows/party/class_icons.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;

// Rows are 30 high and 33 apart, which leaves 3 between them.
constexpr float PanelW = 204, PanelH = 314, RowH = 30, RowStep = 33, HeaderH = 26, MenuRight = 314;
constexpr const char *StoredX = "ZO.party.x", *StoredY = "ZO.party.y";

/// The first whose bit is set colours the life.
constexpr struct {
    int bit;
    const char* suffix;
} statusBars[] = {{0x20, "_undead"}, {0x04, "_drop"}, {0x02, "_lasting"}, {0x08, "_slow"}};

/// By ClassFamily + 1.
constexpr struct {
    Color color;
    const char* mark;
} classLooks[] = {{Rgb(0x5A5A5A), "•"}, {Rgb(0xC41E2A), "W"}, {Rgb(0x2E963C), "R"},
                  {Rgb(0x285AC8), "M"}, {Rgb(0x842CAA), "P"}, {Rgb(0xD2781E), "Y"}};

// One row's height is left free above for the header: row 0 begins at 30, row 2 at 96.
float TopOf(int row) { return RowH + RowStep * static_cast<float>(row); }

// Passes null on, so a part missing from the layout needs no check at each lookup.
const Node* Below(const Node* node, std::string_view id) { return node ? node->Find(id) : nullptr; }

// Null when the bar or that child is missing. For the life and mana bars child 0 is the background
// and child 1 the fill.
Ref<Sprite> ClientSprite(const Node* node, std::size_t child) {
    if (!node || child >= node->children.size()) return nullptr;
    return CutSprite(node->children[child], {.cut = SpriteCut::Exact, .mayLackPictures = true});
}

/// Keeps the bar's own size on the canvas.
void MoveTo(UiRect& bar, Vec2 position) {
    // Positions count from the upper left corner with y going negative downwards. A bar of 200 by
    // 300 on a canvas of 1000 by 600 may have x from 0 to 800 and y from -300 to 0. Where the bar
    // is larger than the canvas the room counts as 0, which pins it to the upper or left edge.
    const Vec2 room = UiRect::Of(*bar.Owner().Parent())->Size() - bar.Size();
    bar.SetPosition(
        {Clamp(position.x, 0.0f, std::max(0.0f, room.x)), Clamp(position.y, -std::max(0.0f, room.y), 0.0f)});
}

/// Tells a tap from a long press.
struct PartyRowPointer final : Component, PointerDownHandler, PointerUpHandler, PointerHoverHandler {
    static constexpr float LongPress = 0.55f;
    std::function<void()> tap, longPress;
    // Set only while a press is still undecided. A tap, a long press, leaving the row or hiding it
    // clears it, so one press leads to at most one action.
    std::optional<float> downAt;

    void OnPointerDown(PointerEvent&) override { downAt = Clock::UnscaledTime(); }
    void OnPointerUp(PointerEvent&) override {
        if (std::exchange(downAt, {})) tap();
    }
    void OnPointerEnter(PointerEvent&) override {}
    void OnPointerExit(PointerEvent&) override { downAt.reset(); }
    void OnDisabled() override { downAt.reset(); }
    void OnFrame() override {
        if (!downAt || Clock::UnscaledTime() - *downAt < LongPress) return;
        // Cleared before the call, so that neither the next frame nor the later release acts on
        // the same press.
        downAt.reset();
        longPress();
    }
};

struct PartyBarDragHandle final : Component, DragHandler {
    Ref<UiRect> Panel;

    void OnDrag(PointerEvent& event) override {
        // The movement is divided by the canvas factor so that the bar keeps up with the pointer:
        // 10 at factor 2 moves it by 5. Factors below 1 count as 1.
        MoveTo(*Panel, Panel->Position() + event.moved / std::max(1.0f, Panel->InCanvas()->Root().Factor()));
    }
    void OnDragEnd(PointerEvent&) override {
        // Stored at the end of the drag, not on each step. Fit takes the presence of StoredX as
        // the sign that a place was chosen.
        Settings::SetFloat(StoredX, Panel->Position().x);
        Settings::SetFloat(StoredY, Panel->Position().y);
        Settings::Save();
    }
};

}  // namespace

// ---- Building

PartyBar::PartyBar(const Node& layout, Canvas& canvas, const Actions& actions)
    : canvas_(&canvas),
      font_(FarholtTheme::Inter()),
      scale_(Clamp((canvas.Size().y - 205) / PanelH, 0.6f, 1.15f) * 1.2f) {
    // At already needs scale_ here. On a canvas 519 high it is (519 - 205) / 314 = 1, times 1.2;
    // the clamp keeps it between 0.72 and 1.38.
    panel_ = &AddElement(canvas, "ZoParty_compact", At({0, 0, PanelW, PanelH}));
    // Width hidden at the left of the canvas. Without a stored place the bar starts 12 to the
    // right of it.
    const float notch = canvas.SafeArea().x - canvas.Rectangle().Area().x;
    MoveTo(*panel_, {Settings::GetFloat(StoredX, notch + 12), Settings::GetFloat(StoredY, -190)});
    RaiseAbove(*panel_, ZoUiCanvas::Hotbar);
    StandOnHud(*panel_, HudPlace::Party, StoredX);
    BuildHeader(actions);
    for (int i = 0; i < Rows; ++i) BuildRow(i, layout.Find("Base_Party0"), actions);
    if (const Node* menu = layout.Find("Base_menu")) BuildMenu(*menu, actions);
}

PartyBar::~PartyBar() {
    // The blocker hangs on the canvas and not on the panel, so it does not go with the panel.
    if (blocker_) blocker_->Destroy();
    if (panel_) Object().Destroy();
}

Place PartyBar::At(Rect rect) const {
    return Place::TopLeft(Vec2(rect.x, rect.y) * scale_, Vec2(rect.width, rect.height) * scale_);
}

Image& PartyBar::Box(Parent parent, std::string name, Rect rect, const ImageStyle& style) const {
    return AddImage(parent, std::move(name), At(rect), style);
}

Label& PartyBar::MakeText(Parent parent, std::string name, Rect rect, std::string text, TextStyle style,
                          float outline) const {
    // Rounded to whole sizes and not below 10: at a scale of 1.2 size 12 becomes 14, while size 7
    // would become 8 and is raised to 10.
    style.size = std::max(10.0f, RoundEven(style.size * scale_));
    style.wrap = false;
    style.font = font_;
    Label& label = AddLabel(parent, std::move(name), At(rect), std::move(text), style);
    if (outline > 0) label.Owner().Add<Outline>().Set({0, 0, 0, outline}, {1, -1});
    return label;
}

Image& PartyBar::HeaderButton(std::string name, float x, PartyShape icon,
                              std::function<void()> action) const {
    Button& button =
        AddButton(*header_, std::move(name), At({x, 2, 22, 22}),
                  {ShapeSprite(PartyShape::Round), {0.13f, 0.12f, 0.11f, 0.95f}}, std::move(action));
    // Extends the touched area beyond the small button.
    button.Target()->SetTouchMargin(Vec4(1, 5, 1, 16) * scale_);
    Box(button, "Frame", {0, 0, 22, 22}, {ShapeSprite(PartyShape::Frame), {0.55f, 0.45f, 0.28f, 0.9f}});
    return Box(button, "Icon", {4, 4, 14, 14}, {ShapeSprite(icon), {0.93f, 0.87f, 0.74f, 1}});
}

void PartyBar::BuildHeader(const Actions& actions) {
    Image& header = Box(*panel_, "PartyHeader", {22, 0, 182, HeaderH},
                        {ShapeSprite(PartyShape::Round), {0.07f, 0.065f, 0.06f, 0.9f}, true});
    // Set before the buttons are made, as HeaderButton puts them under header_.
    header_ = &header;
    // The header takes the drag but moves the whole panel.
    header.Owner().Add<PartyBarDragHandle>().Panel = panel_;
    Box(header, "HeaderFrame", {0, 0, 182, HeaderH},
        {ShapeSprite(PartyShape::Frame), {0.62f, 0.5f, 0.3f, 0.9f}});
    MakeText(header, "PartyTitle", {8, 0, 80, HeaderH}, "PARTY",
             {.size = 12, .color = Rgb(0xF4E0B1), .align = Corner::Left, .bold = true}, 0.85f);
    HeaderButton("BoardButton", 110, PartyShape::List, actions.board);
    HeaderButton("SettingsButton", 134, PartyShape::Gear, actions.gear);
    HeaderButton("CloseParty", 158, PartyShape::Close, actions.cross);
    status_ = &MakeText(*panel_, "PartyStatus", {6, 294, 196, 18}, "",
                        {.size = 10, .color = Rgb(0xFFDC8C), .align = Corner::TopLeft}, 0.85f);
    Status("");
}

Image& PartyBar::Bar(Parent row, const std::string& name, const Node* progress, Rect rect, Color fill) const {
    const Ref<Sprite> back = ClientSprite(progress, 0);
    // White leaves the picture's own colours as they are; the dark colour serves when there is no
    // picture.
    Box(row, name + "Background", rect, {back, back ? Color(1) : Rgb(0x070A0F)});
    return Box(row, name + "Fill", rect,
               {.sprite = ClientSprite(progress, 1), .color = fill, .reveal = Reveal::FromLeft});
}

// Creates the row's parts once; Show later changes their texts, pictures and visibility. The order
// matters because later parts lie over earlier ones.
void PartyBar::BuildRow(int index, const Node* bars, const Actions& actions) {
    constexpr Rect Life{32, 3, 166, 7}, Job{30, 13, 16, 16}, Ring{0, 1, 28, 28};
    Row& row = rows_[index];
    UiRect& root =
        AddElement(*panel_, "PartyMember" + std::to_string(index), At({0, TopOf(index), PanelW, RowH}));
    row.root = &root;
    Box(root, "RowBack", {16, 1, 188, 28}, {ShapeSprite(PartyShape::Round), {0.045f, 0.05f, 0.065f, 0.78f}});
    row.choice =
        &Box(root, "Choice", {14, 0, 190, 30}, {ShapeSprite(PartyShape::Frame), {1, 0.82f, 0.3f, 1}});
    row.badge = &Box(root, "Badge", {2, 3, 24, 24}, {ShapeSprite(PartyShape::Diamond)});
    Box(root, "BadgeRing", Ring, {ShapeSprite(PartyShape::DiamondRing), {1, 0.86f, 0.55f, 0.95f}});
    MakeText(root, "Number", Ring, std::to_string(index + 1), {.size = 12, .bold = true}, 0.9f);
    row.leader = &Box(root, "PartyLeader", {18, 0, 12, 12}, {RankMarks::PartyLeader()});
    row.jobIcon = &Box(root, "JobIcon", Job, {.keepAspect = true});
    row.jobName = &MakeText(root, "JobName", Job, "", {.size = 8, .color = Rgb(0xF9D992)});
    row.hp = &Bar(root, "HP", Below(bars, "progress_hp_0"), Life, Rgb(0xBF2A30));
    for (std::size_t i = 0; i < row.statusHp.size(); ++i) {
        const std::string suffix = statusBars[i].suffix;
        // A status without a picture of its own leaves a null entry, and Show then uses the
        // ordinary life bar.
        if (auto sprite = ClientSprite(Below(bars, "progress_hp_0" + suffix), 1))
            row.statusHp[i] = &Box(root, "HP" + suffix, Life, {.sprite = sprite, .reveal = Reveal::FromLeft});
    }
    row.mp = &Bar(root, "MP", Below(bars, "progress_mp_0_curse"), {32, 10, 166, 3}, Rgb(0x2B70C2));
    row.name = &MakeText(root, "Name", {48, 13, 134, 16}, "",
                         {.size = 11, .align = Corner::Left, .smallestSize = 8}, 0.9f);
    row.rank = &Box(root, "RankSymbol", {184, 13, 15, 15}, {.keepAspect = true});
    row.hpText = &MakeText(root, "HPValue", {32, 2, 166, 11}, "", {.size = 7}, 1);
    // Invisible, yet it takes the touches for the whole row, so a press need not hit one of the
    // parts.
    Image& hit = Box(root, "Hit", {0, 0, PanelW, RowH}, {.color = Color(0), .touch = true});
    auto& pointer = hit.Owner().Add<PartyRowPointer>();
    // The action is copied together with the row's index, so the row does not depend on the
    // caller's Actions staying alive.
    pointer.tap = std::bind_front(actions.tap, index);
    pointer.longPress = std::bind_front(actions.longPress, index);
    Choose(index, false);
}

// Joins two groups of the layout into one menu: the pictures of each group first, then its button.
// A group without its button is left out altogether.
void PartyBar::BuildMenu(const Node& source, const Actions& actions) {
    Node entries;
    for (auto [groupId, buttonId] : {std::pair("group_chief", "btn_chief"), {"group_out", "btn_out"}}) {
        const Node *group = source.Find(groupId), *button = Below(group, buttonId);
        if (!button) continue;
        for (const Node& child : group->children)
            if (child.type == ZoUif::NodeType::Image) entries.children.push_back(child);
        Node& entry = entries.children.emplace_back(*button);
        // Its pictures count by their order.
        for (std::uint32_t state = 0; Node & picture : entry.children) picture.reserved = state++;
    }
    LayoutStyle style{.scale = Vec2(scale_),
                      .mayLackPictures = true,
                      .staysPressed = false,
                      .fontScale = scale_,
                      .font = font_};
    // Runs over the finished elements and gives those without a picture a plain colour: brown for
    // buttons, nearly black for the rest.
    style.finish = [](const Node& node, SceneObject& object) {
        const bool button = node.type == ZoUif::NodeType::Button;
        auto* image = object.Get<Image>();
        if (!image || (button ? ClientSprite(&node, 0) : CutSprite(node, {.mayLackPictures = true}))) return;
        image->SetSprite(nullptr);
        image->SetColor(button ? Rgb(0x463422) : Rgb(0x1E1E24, 0.94f));
    };
    menu_ = std::make_unique<LayoutView>(entries, *panel_, style);
    menu_->Object()->SetName("PartyMenu");
    menu_->Click("btn_chief", actions.chief);
    menu_->Click("btn_out", actions.out);
    // An invisible button over the whole canvas, so that a press beside the menu reaches
    // besideMenu.
    blocker_ =
        &AddButton(*canvas_, "PartyMenuBlocker", Place::Fill(), {.color = Color(0)}, actions.besideMenu)
             .Owner();
    // Has to follow the blocker, since CloseMenu switches off both.
    CloseMenu();
}

// ---- Showing

void PartyBar::Fit() {
    const Vec2 size = canvas_->Size();
    // Does its work only when the canvas has changed its size.
    if (size == std::exchange(canvasSize_, size)) return;
    const Vec2 most = (size - 16.0f) / panel_->Size();
    // Shrinks the panel until it fits with 16 to spare, but does not enlarge it. A panel of 200 by
    // 400 on a canvas of 816 by 316 could take 4 and 0.75, so it gets 0.75.
    panel_->SetScale(std::max(0.1f, std::min({1.0f, most.x, most.y})));
    // Goes back to the stored place, not the present one, so a passing small canvas does not shift
    // the bar for good; MoveTo keeps it inside.
    if (Settings::Has(StoredX)) MoveTo(*panel_, {Settings::GetFloat(StoredX), Settings::GetFloat(StoredY)});
}

void PartyBar::Show(int index, const PartyMemberInfo* member, bool hpText) {
    Row& row = rows_[index];
    row.root->Owner().SetActive(member != nullptr);
    if (!member) return;
    row.name->SetText(member->Name);
    row.leader->Owner().SetActive(member->IsLeader);
    // Shown values are remembered, so badge and icon are looked up only when the class changes.
    if (std::exchange(row.shownClass, member->ClassId) != member->ClassId) {
        // The shift by one lets a family of -1 pick the first, grey entry; the table covers
        // families from -1 to 4.
        const auto& look = classLooks[ClassFamily(member->ClassId) + 1];
        const Ref<Sprite> icon = ClassIcon(ClassIconIndex(member->ClassId));
        row.badge->SetColor(look.color);
        row.jobIcon->SetSprite(icon);
        row.jobIcon->Owner().SetActive(bool(icon));
        row.jobName->SetText(look.mark);
        // The letter stands in where the class has no icon.
        row.jobName->Owner().SetActive(!icon);
    }
    if (std::exchange(row.shownRank, member->Rank) != member->Rank) {
        row.rank->SetSprite(RankMarks::Resolve(member->Rank, 0).sprite);
        row.rank->Owner().SetActive(bool(row.rank->GetSprite()));
    }

    // The order of the table decides when several bits are set: a mask of 0x06 holds 0x04 and
    // 0x02, and "_drop" wins as it comes first.
    const auto status =
        std::ranges::find_if(statusBars, [&](const auto& bar) { return member->StatusMask & bar.bit; });
    Image* life = status == std::end(statusBars) ? nullptr : row.statusHp[status - statusBars].Get();
    if (!life) life = row.hp.Get();
    // Leaves a single life fill visible, the one that gets its amount below.
    row.hp->Owner().SetActive(row.hp == life);
    for (const Ref<Image>& fill : row.statusHp)
        if (fill) fill->Owner().SetActive(fill == life);
    life->SetAmount(Clamp01(Share(member->Hp, member->MaxHp)));
    row.mp->SetAmount(Clamp01(Share(member->Mp, member->MaxMp)));
    row.hpText->Owner().SetActive(hpText);
    if (hpText)
        row.hpText->SetText(
            member->MaxHp < 1 ? "" : std::to_string(member->Hp) + "/" + std::to_string(member->MaxHp));
}

void PartyBar::Status(const std::string& text) const {
    // An empty text hides the line.
    status_->SetText(text);
    status_->Owner().SetActive(!text.empty());
}

// False when the layout had no menu.
bool PartyBar::OpenMenu(int row) {
    if (!menu_) return false;
    const bool noRoom =
        canvas_->Size().x < panel_->Position().x + MenuRight * scale_ * Object().LocalScale().x;
    menu_->Root().SetPlace(At({noRoom ? -MenuRight : 0, TopOf(row) - 12, 0, 0}));
    // The order builds the stack: the blocker comes over the rest of the canvas, the panel over
    // the blocker, and the menu to the top within the panel. The rows therefore still take touches
    // while the menu is open.
    for (SceneObject* object : {blocker_.Get(), &Object(), menu_->Object()}) {
        object->SetActive(true);
        object->SetSiblingIndex(-1);
    }
    return true;
}

void PartyBar::CloseMenu() {
    // Without a menu there is no blocker either, so there is nothing to hide.
    if (!menu_) return;
    menu_->Object()->SetActive(false);
    blocker_->SetActive(false);
}

}  // namespace ZoMobile
