#include <algorithm>
#include <glm/common.hpp>

#include "ui/hud_place.h"
#include "windows/hotbar/hotbar.h"

// Where the hotbar stands: in the lower right corner, or, while something is open over that, at the cheapest
// other place.

namespace ZoMobile {

/// A part of the bar on the canvas.
Rect ZoHotbar::At(const Spot& spot, const Rect& part) {
    const Vec2 low = spot.middle + part.Min() * spot.scale;
    return {low.x, low.y, part.width * spot.scale, part.height * spot.scale};
}

/// What a fight needs: the two buttons, and so many slots in their usual rows as the fullest page has on the
/// bar. Where exactly the player puts them does not count, or the bar would move under the hand that arranges
/// it.
Rect ZoHotbar::Needed() const {
    constexpr std::ptrdiff_t Columns = 3, MostRows = 4;
    constexpr float Row = 88;
    std::ptrdiff_t rows = 0;
    for (const auto& page : pages_.All()) {
        const auto slots =
            std::ranges::count_if(page, [](const HotbarSlot& slot) { return Whole.Contains(slot.position); });
        rows = std::clamp((slots + Columns - 1) / Columns, rows, MostRows);
    }
    return {-120, -217, 420, std::max(237.0f, float(rows) * Row + 4)};
}

bool ZoHotbar::Place() {
    // Less scale costs as much as so many steps.
    constexpr float Smaller = 4000, Step = 0.025f, Largest = 1.25f;
    // What stands above the slots, and the room that those may come to need while the bar is edited.
    constexpr Rect Arrows{-24, 126, 158, 58}, Tools{-288, 127, 76, 93}, EditTools{-247, 178, 477, 87},
        AnySlots{Whole.x, Whole.y, Whole.width, 411};
    const HudRoom room = RoomOnHud(*panel_);
    if (room == HudRoom()) return false;
    const Rect needed = Needed();
    const Rect area{room.area.x + Margin, room.area.y + Margin, room.area.width - 2 * Margin,
                    room.area.height - 2 * Margin};
    const float largest = std::min({Largest, area.width / Whole.width, area.height / Whole.height});
    auto corner = [&](float scale) {
        return Spot{scale, Vec2(area.Max().x, area.y) + Vec2(-1, 1) * Whole.Size() * scale / 2.0f};
    };
    Rect reach = area;  // of a thumb
    reach.height = std::max(area.height * 2 / 3, At(corner(largest), needed).Max().y - area.y);
    std::vector<Rect> taken = room.standing;

    auto cheapest = [&] {
        Spot best;
        float least = 1e30f;
        for (float scale = largest; scale >= largest / 2 && Smaller * (largest - scale) < least;
             scale -= Step) {
            const Spot spot = corner(scale);
            const FreePlace place = FindFreePlace(At(spot, needed), reach, taken);
            const float cost = place.cost + Smaller * (largest - scale);
            if (cost >= least) continue;
            least = cost;
            best = {scale, spot.middle + place.way};
        }
        return best;
    };
    Stand stand{.home = cheapest()};
    taken.insert(taken.end(), room.opened.begin(), room.opened.end());
    stand.now = cheapest();

    // Buttons come out from under a map or a window, the arrows first.
    auto aside = [&](const Rect& buttons, const Rect& slots) {
        const Rect there = At(stand.now, buttons);
        Vec2 way(0);
        if (WayToFreePlace(there, area, taken) != Vec2(0)) {
            taken.push_back(At(stand.now, slots));
            way = WayToFreePlace(there, area, taken);
            taken.pop_back();
        }
        taken.push_back({there.x + way.x, there.y + way.y, there.width, there.height});
        return way / stand.now.scale;
    };
    stand.arrows = aside(Arrows, needed);
    stand.tools = aside(Tools, needed);
    if (editing_) stand.editing = aside(EditTools, AnySlots);

    if (stand == stand_) return false;
    stand_ = stand;
    panel_->SetScale(stand.now.scale);
    panel_->SetPosition(stand.now.middle);
    return true;
}

Vec2 ZoHotbar::ControlPlace(const std::string& name, Vec2 home, Vec2 size) {
    const float larger = std::max(size.x, size.y);
    const Vec2 position = pages_.ControlPosition(name, home);
    return position == home ? Within(home, larger) : Seen(position, larger);
}

Vec2 ZoHotbar::Seen(Vec2 position, float size) const {
    const Spot &now = stand_.now, &home = stand_.home;
    if (!Whole.Contains(position)) position = (home.middle - now.middle + position * home.scale) / now.scale;
    return Within(position, size);
}

Vec2 ZoHotbar::Kept(Vec2 seen) const {
    const Spot &now = stand_.now, &home = stand_.home;
    const Vec2 kept = (now.middle - home.middle + seen * now.scale) / home.scale;
    if (!Whole.Contains(seen) && !Whole.Contains(kept)) return kept;
    // What would lie on the bar once that is home goes to its nearest edge.
    return glm::clamp(seen, Whole.Min(), Whole.Max() - 1.0f);
}

}  // namespace ZoMobile
