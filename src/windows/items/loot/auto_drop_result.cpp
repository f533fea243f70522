/*
 * Turns the server's automatic drops into a line in the information box, a short list of item ids
 * and an icon that toggles the window showing that list. HandleAutoDrop is the way in: it passes
 * each win through Add into items_, which Draw and the clicks on the places read. SetIcon ties the
 * two parts together, since hiding the icon closes the window as well. OnFrame places the icon
 * first and the window after it, because the window's position is worked out from the icon's.
 */
#include "windows/items/loot/auto_drop_result.h"

#include <algorithm>

#include "base/clock.h"
#include "base/numbers.h"
#include "hud/state/state_bar.h"
#include "session/items/auto_drop.h"
#include "ui/information/information_box.h"
#include "ui/taskbar.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"
#include "windows/items/loot/item_name.h"

namespace ZoMobile {

static constexpr std::uint32_t Pale = 0xFFF2AB;

ZoAutoDropResult::ZoAutoDropResult()
    : ZoWindow({.resource = "UI/ZO/fh_re_drop_result",
                .order = 1,
                .touchScale = 1.5f,
                .tag = "ZOMOBILE_DROPRESULT_UIF",
                .inSafeArea = false}) {}

std::string ZoAutoDropResult::ItemName(std::uint32_t itemId) {
    constexpr std::uint32_t Experience = 900'001'000;
    return itemId == Experience ? "EXP" : NameOrNumber(itemId);
}

void ZoAutoDropResult::TellOfBank(std::uint32_t itemId) {
    // The server tells it twice: with the loot, and as an automatic drop.
    struct Last {
        std::uint32_t item = 0;
        float at = -10;
    };
    // The new record replaces the old one before the comparison, so a repeat that stays silent
    // still restarts the three seconds. The same item told at 0, 2 and 4 seconds is written once,
    // because 4 - 2 is below 3. Another item in between makes the next line appear again.
    const Last last = std::exchange(World::Current().Part<Last>(), {itemId, Clock::UnscaledTime()});
    if (last.item != itemId || Clock::UnscaledTime() - last.at >= 3)
        ZoInformationBox::Write("Envanter dolu, " + ItemName(itemId) + " bankaya gönderildi.", Pale);
}

void ZoAutoDropResult::Bind(TarrowOnlineSession& session) {
    // Clears the list and hides the icon, so a new session does not begin with what the former one
    // won.
    Unbind();
    Listen(session.AutoDrop().OnAutoDrop,
           [this](std::uint8_t type, std::uint32_t value) { HandleAutoDrop(type, value); });
}

void ZoAutoDropResult::Unbind() {
    items_ = {};
    fishing_ = false;
    SetIcon(false);
}

void ZoAutoDropResult::HandleAutoDrop(std::uint8_t type, std::uint32_t value) {
    enum { Mined = 0, Fished = 1, Ended = 2, Banked = 4 };
    // Only the icon and the window go. The items stay, so the next win joins them in the list.
    if (type == Ended) SetIcon(false);
    if (type == Banked && value != 0) TellOfBank(value);
    // From here on the value is an item that was won. The other types must not reach the list or
    // bring the icon back.
    if (type != Mined && type != Fished) return;
    fishing_ = type == Fished;
    Add(value);
    ZoInformationBox::Write((fishing_ ? "[Balık] " : "[Kazı] ") + ItemName(value) + " kazandın", Pale);
    SetIcon(true);
    if (Visible()) Draw();
}

void ZoAutoDropResult::Add(std::uint32_t itemId) {
    // Zero marks a free place, so the list fills from the front.
    auto free = std::ranges::find(items_, 0u);
    // A full list loses its oldest item: 1 2 3 4 5 moves up to 2 3 4 5, and the returned position
    // is the last place, where the new item is then written.
    if (free == items_.end()) free = std::shift_left(items_.begin(), items_.end(), 1);
    *free = itemId;
}

// ---- The window

void ZoAutoDropResult::Build(LayoutView& view) {
    for (std::size_t i = 0; i < Entries; ++i) {
        const std::string id = "itemicon" + std::to_string(i + 1);
        slots_[i] = view.Get<Image>(id);
        if (!slots_[i]) continue;
        // Keeps the layout's own picture, which Draw puts back wherever there is no icon to show.
        empty_[i] = slots_[i]->GetSprite();
        // The handler keeps the place and not the item, so a click names whatever lies there at
        // that moment.
        view.Click(id, [this, i] {
            if (items_[i]) ZoInformationBox::Write(ItemName(items_[i]), Pale);
        });
    }
}

void ZoAutoDropResult::OnOpened() {
    Draw();
    PlaceWindow();
}

void ZoAutoDropResult::Draw() {
    View().Text("txt_title", fishing_ ? "Auto Fishing" : "Auto Mining");
    for (std::size_t i = 0; i < Entries; ++i) {
        const auto icon = ZoItemIcons::Get(items_[i]);
        if (slots_[i]) slots_[i]->SetSprite(icon ? icon : empty_[i]);
    }
}

void ZoAutoDropResult::PlaceWindow() {
    if (!icon_) return;
    UiRect& window = View().Root();
    const UiRect& screen = *UiRect::Of(*window.Owner().Parent());
    const Rect icon = screen.AreaOf(*icon_);
    // Half the window as it appears after scaling, and how far its centre may lie from the
    // screen's centre. A window 200 wide on a screen 1000 wide may move 500 - 100 = 400 to either
    // side.
    const Vec2 half = window.Size() * window.Owner().LocalScale().x / 2.0f,
               most = screen.Size() / 2.0f - half;
    // The window hangs centred under the icon with a gap of 4, given relative to the middle of the
    // screen as SetPosition gets it.
    const Vec2 at = Vec2(icon.Center().x, icon.y - 4 - half.y) - screen.Area().Center();
    window.SetPosition({Clamp(at.x, -most.x, most.x), Clamp(at.y, -most.y, most.y)});
}

// ---- Its icon

void ZoAutoDropResult::SetIcon(bool on) {
    // The icon is built at the first win and afterwards only shown or hidden. Without a canvas it
    // stays null, and the next win tries again.
    if (on && !icon_) BuildIcon();
    if (icon_) icon_->Owner().SetActive(on);
    if (!on) Close();
}

void ZoAutoDropResult::BuildIcon() {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return;
    const auto strip = ZoContentResources::Load<Texture>("UI/ZO/drop_result_icon");
    // The strip holds four frames of equal width side by side. The function reads the strip, so it
    // may be called only once that has loaded; the plain blue button stands in otherwise.
    auto frame = [&](float number) {
        const float width = float(strip->Width() / 4);
        return Sprite::Make(strip, {number * width, 0, width, strip->Size().y});
    };
    Button& button =
        AddButton(*canvas, "ZoDropResultIcon", {},
                  strip ? ImageStyle{.sprite = frame(0)} : ImageStyle{.color = {0.2f, 0.45f, 0.9f, 1}},
                  [this] { Toggle(); });
    if (strip)
        button.SetLook(ControlSprites{.highlighted = frame(2), .pressed = frame(1), .disabled = frame(3)});
    button.Target()->SetTouchMargin(10);
    RaiseAbove(button, 1);
    icon_ = &button.Rectangle();
    PlaceIcon();
}

void ZoAutoDropResult::PlaceIcon() {
    const Canvas& canvas = *icon_->Owner().Parent()->Get<Canvas>();
    const UiRect& screen = canvas.Rectangle();
    // The pivot is on the left, so x is the icon's left edge, while its middle is level with the
    // neighbour's.
    auto put = [&](float x, const Rect& beside, float side) {
        icon_->SetPlace({.pivot = Corner::Left,
                         .position = Vec2(x, beside.Center().y) - screen.Area().Center(),
                         .size = Vec2(side)});
    };
    if (const UiRect* readout = ZoStateBar::FpsRect()) {
        const Rect area = screen.AreaOf(*readout);
        // Overlaps the right end of the readout: one at 100, 50 wide and 20 high, puts the icon's
        // left edge at 141 with a side of 17.
        return put(area.x + 0.82f * area.width, area, 0.85f * area.height);
    }
    const UiRect* box = ZoTaskbar::InfoBox();
    if (!box || !box->Owner().ActiveInHierarchy()) box = ZoStateBar::ReporterRect();
    if (box) {
        const Rect area = screen.AreaOf(*box);
        return put(area.Max().x + 0.15f * area.height, area, area.height);
    }
    // With no neighbour to stand beside, the icon goes to the top right corner, inside the safe
    // area and left of the premium bar if that is active.
    constexpr float PremiumWidth = 169;
    const float boost = ZoTouchUi::ScaleBoost();
    Vec2 inset =
        screen.Area().Max() - canvas.SafeArea().Max() + (ZoTouchUi::Active() ? Vec2(12, 20) : Vec2(4));
    if (const SceneObject* premium = canvas.Owner().Child("ZoPremiumBar"); premium && premium->Active())
        inset.x += boost * 6 + premium->LocalScale().x * PremiumWidth;
    icon_->SetPlace(Place::At(Corner::TopRight, -inset, Vec2(28 * boost)));
}

void ZoAutoDropResult::OnFrame() {
    if (!icon_ || !icon_->Owner().Active()) return;
    // The neighbours may appear, hide or move at any time, so the place is chosen anew each frame.
    PlaceIcon();
    if (Visible()) PlaceWindow();
}

void ZoAutoDropResult::OnDestroyed() { DestroyElements(icon_); }

}  // namespace ZoMobile
