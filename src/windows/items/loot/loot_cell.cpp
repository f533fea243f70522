/*
 * Draws one place of the loot column and tells a tap from a hold. Add builds the parts, Show fills
 * them from a slot and switches the clock on or off, and Tick moves that clock. A press sets
 * down_, and whichever comes first, the release, the hold time or leaving the cell, clears it, so
 * one press calls Tap or Hold at most once. Both are called without a test, so they have to be set
 * before the cell can be pressed.
 */
#include "windows/items/loot/loot_cell.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/clock.h"
#include "engine/draw/painted_texture.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

static Ref<Sprite> CellArt(bool occupied) {
    // Each of the two pictures is painted at first use and then shared by all cells.
    static Ref<Sprite> made[2];
    if (!made[occupied])
        made[occupied] = Sprite::Whole(PaintTexture(92, 92, [occupied](Vec2 at) {
            const float edge = std::min({at.x, at.y, 91 - at.x, 91 - at.y});
            // The offset from an inner square gives the grey ring its round corners. Halfway down
            // the left side, at.x = 10 is 6 away and lies in the ring; at.x = 11 is 5 away,
            // squared 25, and is already inside it.
            const Vec2 out = at - glm::clamp(at, 16.0f, 75.0f);
            const float square = glm::dot(out, out);
            if (occupied && edge >= 9 && square <= 49 && !(edge >= 11 && square < 26)) return Rgb(0xB0B0B0);
            return edge < 4 ? Rgb(0x242816) : edge < 6 ? Rgb(0x3E402A) : Rgb(0x020202, 250 / 255.0f);
        }));
    return made[occupied];
}

LootCell& LootCell::Add(Parent panel, int index) {
    Image& back = AddImage(panel, "LootSlot_" + std::to_string(index),
                           Place::TopLeft(0, Edge * float(index), Edge, Edge),
                           {.sprite = CellArt(false), .touch = true});
    auto& cell = back.Owner().Add<LootCell>();
    cell.icon_ = &AddImage(back, "Icon", Place::Fill(11));
    cell.clock_ = &AddElement(back, "Clock", Place::Fill());
    cell.wedge_ = &AddImage(*cell.clock_, "Elapsed", Place::Fill(11),
                            {.sprite = Sprite::Whole(Texture::White()),
                             .color = Rgb(0x96283E, 115 / 255.0f),
                             .reveal = Reveal::Counterclockwise});
    // The first stands still.
    for (int hand = 0; hand < 2; ++hand)
        cell.hand_ = &AddImage(*cell.clock_, "Hand", {.pivot = Corner::Bottom, .size = {2.4f, 35}},
                               {.color = Rgb(0x46E434)});
    cell.timer_ = &Outlined(AddLabel(*cell.clock_, "Timer", Place::TopLeft(0, 24, Edge, 44), "",
                                     {.size = 26, .bold = true, .wrap = false}),
                            {0, 0, 0, 1}, 2);
    cell.count_ =
        &AddLabel(back, "Count", Place::TopLeft(12, 58, 76, 24), "",
                  {.size = 21, .color = Rgb(0xA5A5A5, 200 / 255.0f), .align = Corner::Left, .wrap = false});
    return cell;
}

void LootCell::Show(const LootSlot& slot) {
    const bool occupied = slot.ItemId && slot.Count;
    Owner().Get<Image>()->SetSprite(CellArt(occupied));
    icon_->SetSprite(occupied ? ZoItemIcons::Get(slot.ItemId) : nullptr);
    // Off for an empty slot and also for an item that has no icon.
    icon_->SetEnabled(bool(icon_->GetSprite()));
    clock_->Owner().SetActive(occupied);
    count_->SetText(occupied && slot.Count > 1 ? std::to_string(slot.Count) : "");
}

void LootCell::Tick(const std::string& seconds, float elapsed) {
    // Show turns the clock off in empty cells, so those are passed over here.
    if (!clock_->Owner().ActiveInHierarchy()) return;
    timer_->SetText(seconds);
    wedge_->SetAmount(elapsed);
    // Add keeps only the second hand in hand_, so that one turns: 0.25 elapsed is 90 degrees.
    hand_->Rectangle().SetTurn(elapsed * 360);
}

void LootCell::OnPointerDown(PointerEvent&) {
    down_ = true;
    downAt_ = Clock::UnscaledTime();
}

void LootCell::OnPointerUp(PointerEvent& event) {
    // After a hold or after leaving the cell down_ is already false, so the release is no tap.
    if (std::exchange(down_, false) && event.click) Tap();
}

void LootCell::OnFrame() {
    constexpr float HoldTime = 0.45f;
    if (!down_ || Clock::UnscaledTime() - downAt_ < HoldTime) return;
    // Cleared before the call, so that the hold comes once and not again in each frame until the
    // release.
    down_ = false;
    Hold();
}

}  // namespace ZoMobile
