/*
 * Shows a banner at the top of the screen for picked up items of two item types, one at a time.
 * Bind only puts ids into queue_; OnFrame takes the next one when shownAt_ is empty, and then
 * drives the fade in, the five seconds and the fade out from that time. The elements are built
 * when the first notice is due, and later ones reuse them with another icon and name.
 */
#include "windows/items/loot/unique_notice.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/draw/painted_texture.h"
#include "session/items/loot.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"
#include "windows/items/loot/item_name.h"

namespace ZoMobile {

namespace {

constexpr float W = 736, H = 232;
constexpr Color Gold = Rgb(0xCDB273);

/// White, and fading over that share of its length at both ends.
Ref<Sprite> Fading(float share, bool smooth) {
    return Sprite::Whole(PaintTexture(128, 2, [=](Vec2 at) {
        // With a share of 0.16 the fade is about 20 of the 127 steps long: at.x = 10 gives 0.49.
        // The picture is white so that each image can tint it.
        const float in = Clamp01(std::min(at.x, 127 - at.x) / 127 / share);
        return Color(1, 1, 1, smooth ? in * in * (3 - 2 * in) : in);
    }));
}

}  // namespace

bool ZoUniqueItemNotice::IsUnique(std::uint32_t itemId) {
    constexpr int Unique = 4, ReverseUnique = 12;
    const int type = ZoItemTooltipCatalog::ItemTypeOf(itemId);
    return type == Unique || type == ReverseUnique;
}

void ZoUniqueItemNotice::Bind(TarrowOnlineSession& session) {
    Listen(session.Loot().OnLootPickupResult, [this](const LootPickupResult& result) {
        // Ids are not compared with those waiting, so the same item picked up twice gives two
        // notices.
        if (result.BroughtItem() && IsUnique(result.ItemId)) queue_.push_back(result.ItemId);
    });
}

bool ZoUniqueItemNotice::Build() {
    Canvas* canvas = ZoUiCanvas::Find();
    // OnFrame then leaves the queue as it is and tries again in the next frame.
    if (!canvas) return false;
    UiRect& root = AddElement(*canvas, "ZoUniqueItemNotice", Place::At(Corner::Top, {0, 0}, {W, H}));
    RaiseAbove(root, 20);
    banner_ = &root.Owner().Add<UiGroup>();
    banner_->SetTakesTouches(false);

    auto image = [&](Rect area, Ref<Sprite> sprite, Color color) {
        return &AddImage(root, "Image", Place::TopLeft(area.Min(), area.Size()),
                         {.sprite = sprite, .color = color});
    };
    const Ref<Sprite> line = Fading(0.04f, false), laurel = WholePicture("UI/Loot/laurel");
    image({0, 103, 736, 123}, Fading(0.16f, true), {0.085f, 0.085f, 0.075f, 0.76f});
    image({20, 163, 696, 2}, line, {Vec3(Gold), 0.62f});
    image({0, 99, 736, 3}, line, {Vec3(Gold), 0.95f});
    // This bar ends at 280 and the next begins at 456, which leaves the gap for the icon and its
    // frame.
    image({155, 96, 125, 4}, nullptr, Gold);
    image({456, 96, 125, 4}, nullptr, Gold);
    image({75, 224, 585, 3}, line, {Vec3(Gold), 0.9f});
    if (laurel) image({286, 0, 168, 97}, laurel, Color(1));
    // Three squares of 64, 60 and 56 lie on each other, so a grey and a black border, each 2 wide,
    // remain around the icon.
    image({333, 29, 64, 64}, nullptr, Rgb(0xA8A8A8));
    image({335, 31, 60, 60}, nullptr, Rgb(0));
    icon_ = image({337, 33, 56, 56}, nullptr, Color(0));

    auto label = [&](const char* text, float middle, const TextStyle& style) {
        // The label is 44 high, so starting 22 above centres it: a middle of 140 spans 118 to 162.
        return &Shadowed(AddLabel(root, "Text", Place::TopLeft(0, middle - 22, W, 44), text, style), 0.85f);
    };
    label("Item was obtained.", 140, {.size = 29, .color = Rgb(0xE0D6BE), .wrap = false});
    name_ = label("", 196, {.size = 31, .color = Rgb(0xEAC670), .bold = true, .wrap = false});
    return true;
}

void ZoUniqueItemNotice::Present(std::uint32_t itemId) {
    icon_->SetSprite(ZoItemIcons::Get(itemId));
    // An item without an icon leaves the image clear, and the black square shows.
    icon_->SetColor(Color(icon_->GetSprite() ? 1 : 0));
    name_->SetText(NameOrNumber(itemId));
    ShowInFront(banner_->Owner());
    shownAt_ = Clock::UnscaledTime();
}

void ZoUniqueItemNotice::Fit() {
    constexpr float HeightOfScreen = 0.25f, TopOfScreen = 0.108f;
    const Vec2 room = UiRect::Of(*banner_->Owner().Parent())->Size();
    // Without a height the scale would become 0, so the last one is kept.
    if (room.y <= 0) return;
    // In a room of 1920 by 1080 the height decides, 270 / 232 = 1.16; at 600 by 1080 the width
    // does, 584 / 736 = 0.79.
    banner_->Rectangle().SetScale(std::min(room.y * HeightOfScreen / H, (room.x - 16) / W));
    banner_->Rectangle().SetPosition({0, -TopOfScreen * room.y});
}

void ZoUniqueItemNotice::OnFrame() {
    constexpr float FadeIn = 0.15f, ShowSeconds = 5, FadeSeconds = 0.4f;
    if (!shownAt_) {
        // The queue is tested first, so nothing is built before there is something to show.
        if (queue_.empty() || (!banner_ && !Build())) return;
        Present(queue_.front());
        queue_.pop_front();
    }
    const float age = Clock::UnscaledTime() - *shownAt_;
    // Repeated in each frame, so the banner follows a change of the screen's size.
    Fit();
    // Alpha is 0.5 at age 0.075, 1 from 0.15 to 5, and 0.5 again at 5.2.
    banner_->SetAlpha(Clamp01(age < ShowSeconds ? age / FadeIn : 1 - (age - ShowSeconds) / FadeSeconds));
    if (age < ShowSeconds + FadeSeconds) return;
    banner_->Owner().SetActive(false);
    // Lets the next waiting notice start in the following frame.
    shownAt_.reset();
}

void ZoUniqueItemNotice::OnDestroyed() { DestroyElements(banner_); }

}  // namespace ZoMobile
