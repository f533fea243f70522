/*
 * Lists where a gate leads, lets the player choose and asks the session for the journey. Open only
 * sends a request; the panel appears when the reply reaches Show, or when a failure reaches
 * ShowMessage. Both show the frame first and then fill content_, which Build creates. Render draws
 * everything anew from destinations_, selected_ and page_ after each choice or page turn. Places
 * and pictures come from the layout where it has them, and otherwise from values given in the
 * code.
 */
#include "windows/quests/warp_window.h"

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "engine/draw/renderers/sprite.h"
#include "session/nearby/states.h"
#include "session/session.h"
#include "ui/widgets/destroy_children.h"

namespace ZoMobile {

namespace {

constexpr int PageSize = 9;
constexpr Rect OkButton{104, 459, 104, 35};
constexpr Color Parchment{0.95f, 0.87f, 0.68f, 1}, PlainButton{0.18f, 0.23f, 0.28f, 1};

ImageStyle Pictured(const ZoUif::Node* node, Color plain) {
    Ref<Sprite> sprite =
        node ? CutSprite(*node, {.cut = SpriteCut::Exact, .mayLackPictures = true}) : nullptr;
    // White leaves a found picture in its own colors; the plain color is only for a missing one.
    return {.sprite = sprite, .color = sprite ? Color(1) : plain};
}

// Goes depth first and tests a node before its children, so the outermost match on a branch wins.
const ZoUif::Node* FindFrame(const ZoUif::Node& node) {
    if (node.type == ZoUif::NodeType::Image && ContainsIgnoringCase(node.texture, "srn_warp_frame"))
        return &node;
    for (const ZoUif::Node& child : node.children)
        if (const ZoUif::Node* frame = FindFrame(child)) return frame;
    return nullptr;
}

}  // namespace

// The fit function does nothing, because Build sets the size itself.
ZoWarpWindow::ZoWarpWindow()
    : frame_({.inSafeArea = false, .fit = [](UiRect&, Vec2) {}}, [this](LayoutView& view) { Build(view); }) {}

void ZoWarpWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Zones().OnWarpListReceived,
           [this](const std::vector<WarpDestination>& list) { Show(list); });
    Listen(session.Zones().OnWarpFailed, [this](const std::string& why) { ShowMessage(why); });
}

void ZoWarpWindow::Open(std::uint16_t eventId, std::uint16_t npcId) {
    if (!IsOpen() && Session()) Session()->States().RequestObjectEvent(eventId, npcId);
}

void ZoWarpWindow::Build(LayoutView& view) {
    // If the layout is absent or cannot be read, layout_ stays empty and the window is still
    // built, from the fallback places and plain colors.
    try {
        constexpr const char* Resource = "UI/ZO/re_warp";
        if (ZoContentResources::Load<DataAsset>(Resource)) layout_ = ZoUif::OpenInCorner(Resource);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_WARP_UIF: {}", error.what());
    }
    // A layout without a positive width and height could not serve as the divisor below.
    const bool sized = layout_ && layout_->rect.width > 0 && layout_->rect.height > 0;
    const Vec2 size = sized ? Vec2(layout_->rect.width, layout_->rect.height) : Vec2(426, 534);
    // The tighter direction decides, with 24 units left over in each. For 426 x 534 in a parent of
    // 1280 x 720 the factors are about 2.95 and 1.30, and the smaller is then clamped to 1.25.
    const Vec2 most = (UiRect::Of(*view.Object()->Parent())->Size() - Vec2(24)) / size;
    scale_ = Clamp(std::min(most.x, most.y), 0.45f, 1.25f);
    view.Object()->SetName("ZoWarpWindow");
    view.Root().SetSize(size * scale_);
    AddImage(view.Root(), "Frame", Place::Fill(),
             Pictured(layout_ ? FindFrame(*layout_) : nullptr, {0.06f, 0.08f, 0.10f, 0.96f}));
    content_ = &AddElement(view.Root(), "WarpContent", Place::Fill());
}

const ZoUif::Node* ZoWarpWindow::Node(std::string_view id) const {
    // An empty id finds no node, so a part without one gets its fallback place and plain look.
    return layout_ && !id.empty() ? layout_->Find(id) : nullptr;
}

Place ZoWarpWindow::PlaceOf(std::string_view id, Rect area) const {
    // The layout's rectangle replaces the fallback only if it has an area. Both are unscaled and
    // are multiplied by scale_ here, so callers must not scale them first.
    if (const ZoUif::Node* node = Node(id); node && node->rect.width > 0 && node->rect.height > 0)
        area = {float(node->rect.x), float(node->rect.y), float(node->rect.width), float(node->rect.height)};
    return Place::TopLeft(Vec2(area.x, area.y) * scale_, Vec2(area.width, area.height) * scale_);
}

ImageStyle ZoWarpWindow::LookOf(std::string_view buttonId) const {
    // The first image child decides the look; later ones are not considered.
    if (const ZoUif::Node* button = Node(buttonId))
        for (const ZoUif::Node& child : button->children)
            if (child.type == ZoUif::NodeType::Image) return Pictured(&child, PlainButton);
    return {.color = PlainButton};
}

TextStyle ZoWarpWindow::Letters(float size, Color color) const {
    // Small windows keep readable letters: size 14 at scale 0.5 would be 7 and becomes 11, while
    // at 1.25 it is 17.5 and becomes 18.
    return {.size = std::max(11.0f, RoundEven(scale_ * size)), .color = color};
}

// The name is also the id by which the layout is asked for the place.
void ZoWarpWindow::AddText(std::string name, Rect fallback, float size, std::string text) {
    AddLabel(*content_, name, PlaceOf(name, fallback), std::move(text), Letters(size, Parchment));
}

void ZoWarpWindow::AddChoice(std::string name, const Place& place, float size, std::string caption,
                             const ImageStyle& look, std::function<void()> click) {
    AddButton(*content_, std::move(name), place, look, std::move(caption), Letters(size, Color(1)),
              std::move(click));
}

void ZoWarpWindow::AddClose() {
    AddChoice("btn_close", PlaceOf("btn_close", {371, 28, 34, 33}), 17, "X", LookOf("btn_close"),
              [this] { frame_.Hide(); });
}

void ZoWarpWindow::Show(const std::vector<WarpDestination>& destinations) {
    // Has to be read before the frame is shown, as IsOpen is true afterwards.
    const bool wasOpen = IsOpen();
    if (!frame_.Show()) return;
    // The received list does not say which gate it belongs to, so the last object event tells;
    // Confirm sends this id back.
    const std::uint16_t gate = Session()->States().LastObjectEventId();
    // Who tapped the gate twice gets its list twice, and may have chosen by then.
    const bool again =
        wasOpen && gate == gateId_ &&
        std::ranges::equal(destinations, destinations_, {}, &WarpDestination::Id, &WarpDestination::Id);
    gateId_ = gate;
    // Taken over even for a repeated list, since only the ids were compared and costs or texts may
    // differ.
    destinations_ = destinations;
    // Choice and page may stay only because the ids match one for one, which keeps both within the
    // new list.
    if (!again) {
        selected_ = destinations.empty() ? -1 : 0;
        page_ = 0;
    }
    Render();
}

void ZoWarpWindow::Render() {
    DestroyChildren(content_->Owner());
    // Rounded up: 9 destinations make 17 / 9 = 1 page, and 20 make 28 / 9 = 3.
    const int count = int(destinations_.size()), pages = (count + PageSize - 1) / PageSize;
    if (selected_ >= 0) {
        const WarpDestination& to = destinations_[selected_];
        AddText("Text_Agreement", {209, 324, 162, 113}, 14, to.Description);
        AddText("str_level", {196, 260, 187, 18}, 14, "Bölge: " + std::to_string(to.Zone));
        AddText("WarpCost", {190, 438, 195, 22}, 14,
                "Ücret: " + Grouped(to.Cost, NumberStyle::Turkish) + " Gildra");
    }
    // The row gives the place and the index gives the destination: row 2 on page 1 is "str_warp2"
    // and shows index 11.
    for (int row = 0, index = page_ * PageSize; row < PageSize && index < count; ++row, ++index) {
        const std::string id = "str_warp" + std::to_string(row);
        const ImageStyle look = index == selected_ ? Pictured(Node("img_select"), {0.4f, 0.3f, 0.12f, 0.95f})
                                                   : ImageStyle{.color = Color(0)};
        AddChoice(id, PlaceOf(id, {45, 87 + 22 * float(row), 137, 21}), 15, destinations_[index].Name, look,
                  [this, index] {
                      selected_ = index;
                      Render();
                  });
    }
    if (pages > 1) {
        // The page count may be captured, because a new list draws new buttons with its own count.
        auto turn = [this, pages](int by) {
            return [=, this] {
                page_ = Clamp(page_ + by, 0, pages - 1);
                Render();
            };
        };
        AddChoice("WarpPrevious", PlaceOf("", {45, 292, 40, 28}), 17, "<", LookOf(""), turn(-1));
        AddText("WarpPage", {89, 292, 45, 28}, 13, fmt::format("{}/{}", page_ + 1, pages));
        AddChoice("WarpNext", PlaceOf("", {139, 292, 45, 28}), 17, ">", LookOf(""), turn(1));
    }
    AddChoice("Btn_Ok", PlaceOf("Btn_Ok", OkButton), 17, "Işınlan", LookOf("Btn_Ok"), [this] { Confirm(); });
    AddChoice("Btn_Cancel", PlaceOf("Btn_Cancel", {210, 459, 103, 34}), 17, "Vazgeç", LookOf("Btn_Cancel"),
              [this] { frame_.Hide(); });
    AddClose();
}

void ZoWarpWindow::Confirm() {
    // An empty list leaves selected_ at -1; the button then does nothing and the window stays
    // open.
    if (selected_ < 0 || !Session()) return;
    Session()->Zones().RequestWarp(gateId_, destinations_[selected_].Id);
    // Hidden without waiting for an answer; if the journey fails, ShowMessage shows the panel
    // again.
    frame_.Hide();
}

void ZoWarpWindow::ShowMessage(const std::string& message) {
    if (!frame_.Show()) return;
    // With the old list forgotten, a non-empty one that follows counts as new and starts at its
    // first entry.
    destinations_.clear();
    selected_ = -1;
    DestroyChildren(content_->Owner());
    AddText("WarpResult", {35, 120, 356, 230}, 18, message);
    AddChoice("Btn_Ok", PlaceOf("Btn_Ok", OkButton), 17, "Tamam", LookOf(""), [this] { frame_.Hide(); });
    AddClose();
}

}  // namespace ZoMobile
