#include "ui/hud_place.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <optional>
#include <utility>

#include "base/clock.h"
#include "base/settings.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/dragging.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/in_sight.h"
#include "engine/canvas/label.h"
#include "engine/canvas/over_keyboard.h"
#include "engine/canvas/seen.h"
#include "engine/platform/device.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

constexpr float Gap = 4;

/// How far to go so that [low, high] lies in [least, most]; what is too large begins at its upper left.
float WayInto(float low, float high, float least, float most, bool fromTheTop) {
    if (high - low > most - least) return fromTheTop ? most - high : least - low;
    return std::max(least - low, std::min(0.0f, most - high));
}

bool PlacesItself(HudPlace place) {
    return (place <= HudPlace::Hotbar && place != HudPlace::Minimap) || place == HudPlace::KillFeed;
}

bool IsWindow(HudPlace place) { return place == HudPlace::ItemWindow || place == HudPlace::SkillWindow; }

/// Frames have soft edges, so a little of them may lie on each other.
constexpr float Near = 12;

bool Meet(const Rect& a, const Rect& b) {
    return a.x + Near < b.Max().x && b.x + Near < a.Max().x && a.y + Near < b.Max().y &&
           b.y + Near < a.Max().y;
}

Rect Moved(Rect area, Vec2 by) { return {area.x + by.x, area.y + by.y, area.width, area.height}; }

/// What open windows cover, some left out. What darkens the whole screen leaves no place to go to.
std::vector<Rect> Windows(const Canvas& hud, const std::function<bool(const Canvas&)>& but) {
    std::vector<Rect> areas;
    const Rect room = Device::Current().SafeArea();
    const Flat fromScreen = hud.Rectangle().ToScreen().Inverse();
    for (const auto& [window, seen] : CanvasesInSight()) {
        if (window->Order() < hud.Order() + ZoUiCanvas::Windows || but(*window)) continue;
        if (seen != Rect{} && !Covers(seen, room)) areas.push_back(AreaOnScreen(fromScreen, seen));
    }
    return areas;
}

/// Keeps the panels of one canvas apart. Where each stands follows from what is on the screen now.
class HudOrder final : public Component {
public:
    static constexpr int AfterAnimationOrder = CullingOrder + 1;  // when all have found their places

    void Add(UiRect& panel, HudPlace place, bool chosen, std::function<void()> roomChanged) {
        std::erase_if(panels_, [&](const Panel& other) { return !other.rect || other.rect == &panel; });
        const auto behind =
            std::ranges::find_if(panels_, [&](const Panel& other) { return other.place > place; });
        panels_.insert(behind, {.rect = &panel,
                                .place = place,
                                .chosen = chosen,
                                .home = panel.Position(),
                                .at = panel.Position(),
                                .roomChanged = std::move(roomChanged)});
        dirty_ = true;
    }

    bool Fits(const UiRect& rect, float height) const {
        const auto panel =
            std::ranges::find_if(panels_, [&](const Panel& other) { return other.rect == &rect; });
        if (panel == panels_.end() || panel->chosen) return true;
        Rect area = Moved(AreaOf(rect), FromHome(*panel));
        const float before = area.height;
        area.height *= height / std::max(rect.Height(), 1.0f);
        area.y += (before - area.height) * rect.GetPlace().pivot.y;
        return std::abs(WayToFreePlace(area, room_, panel->taken).x) < area.width / 2;
    }

    const UiRect* Seen(HudPlace place) const {
        for (const Panel& panel : panels_)
            if (panel.place == place && panel.rect && Shown(panel)) return panel.rect.Get();
        return nullptr;
    }

    const HudRoom& Room() const { return hotbarRoom_; }

    void OnAfterAnimation() override {
        constexpr float LookEvery = 0.25f;
        if (!InWorld().Shown()) return;  // the windows in sight are another client's
        const Rect room = RoomNow();
        dirty_ |= std::exchange(room_, room) != room;
        for (Panel& panel : panels_) dirty_ |= HasChanged(panel);
        if (LiftedOverKeyboard() || (!dirty_ && Clock::UnscaledTime() < nextLook_)) return;
        nextLook_ = Clock::UnscaledTime() + LookEvery;
        // What stands on a panel can change without the panel itself.
        if (!dirty_ && !LooksDifferent()) return;
        Arrange();
        LooksDifferent();
        dirty_ = false;
    }

private:
    /// Where the own character is seen.
    static constexpr Rect Character{-90, -130, 180, 260};

    struct Panel {
        Ref<UiRect> rect;
        HudPlace place;
        bool chosen;  ///< by the player: it is not moved
        Vec2 home;    ///< where it was put last
        Vec2 at;      ///< where it has gone from there
        Vec2 size{0};
        bool shown = false;
        std::function<void()> roomChanged;
        std::vector<Rect> taken;  ///< by those before it, for one that can be smaller
    };

    static bool Shown(const Panel& panel) {
        return IsWindow(panel.place) ? IsSeen(panel.rect->Owner()) : panel.rect->Running();
    }

    bool HasChanged(Panel& panel) {
        if (!panel.rect) return false;
        const Vec2 position = panel.rect->Position(), size = panel.rect->GetPlace().size;
        const bool shown = Shown(panel);
        if (position == panel.at && size == panel.size && shown == panel.shown) return false;
        if (position != panel.at) {
            panel.home = panel.at = position;
            panel.chosen |= !PlacesItself(panel.place) && Dragging(panel.rect->Owner());
        }
        panel.size = size;
        panel.shown = shown;
        return true;
    }

    /// In whole units, so that the same place always reads the same.
    static Rect Rounded(const Rect& area) {
        const Vec2 low = glm::round(area.Min()), size = glm::round(area.Max()) - low;
        return {low.x, low.y, size.x, size.y};
    }
    Rect AreaOf(const UiRect& part) const { return Rounded(UiRect::Of(Owner())->AreaOf(part)); }

    /// Of a panel without a ground of its own, what stands on it; not what it says for a moment.
    void AddParts(const UiRect& panel, std::vector<Rect>& parts) const {
        const auto* ground = panel.Owner().Get<Graphic>();
        if (ground && ground->Enabled()) return parts.push_back(AreaOf(panel));
        for (const SceneObject* child : panel.Owner().Children())
            if (const UiRect* part = child->Active() && !child->Get<Label>() ? UiRect::Of(*child) : nullptr)
                parts.push_back(AreaOf(*part));
    }

    /// What the player taps: the stick, the hotbar, and windows with buttons. What only tells something, or
    /// moves out of the way itself, does not count.
    void AddUsed(std::vector<Rect>& areas) const {
        const Canvas& hud = *Owner().Get<Canvas>();
        auto isUnused = [&](const Canvas& window) {
            return window.Order() >= hud.Order() + ZoUiCanvas::Notices ||
                   !window.Owner().GetBelow<Button>() ||
                   std::ranges::any_of(panels_, [&](const Panel& panel) {
                       return panel.rect && !IsWindow(panel.place) && &panel.rect->Owner() == &window.Owner();
                   });
        };
        for (const Rect& area : Windows(hud, isUnused)) areas.push_back(Rounded(area));
        for (const HudPlace place : {HudPlace::Stick, HudPlace::Hotbar})
            if (const UiRect* panel = Seen(place)) AddParts(*panel, areas);
    }

    bool LooksDifferent() {
        parts_.clear();
        if (Seen(HudPlace::Registration)) AddUsed(parts_);
        for (const Panel& panel : panels_)
            if (panel.rect && Shown(panel)) AddParts(*panel.rect, parts_);
        if (parts_ == seen_) return false;
        std::swap(parts_, seen_);
        return true;
    }

    /// The safe part of the screen above the taskbar.
    Rect RoomNow() const {
        const Canvas& canvas = *Owner().Get<Canvas>();
        Rect room = canvas.SafeArea();
        const float floor =
            std::max(0.0f, ZoTaskbar::ReservedHeight() - (room.y - canvas.Rectangle().Area().y));
        room.y += floor;
        room.height -= floor;
        const Vec2 low = glm::ceil(room.Min()), size = glm::floor(room.Max()) - low;
        return {low.x, low.y, size.x, size.y};
    }

    void Arrange() {
        taken_.clear();
        opened_.clear();
        for (Panel& panel : panels_) {
            if (!panel.rect || !panel.chosen || !panel.rect->Running()) continue;
            KeepInSight(panel);
            AddParts(*panel.rect, taken_);
        }
        for (Panel& panel : panels_) {
            if (!panel.rect || panel.chosen) continue;
            if (panel.place == HudPlace::TargetBar)
                taken_.push_back(AreaOf(*panel.rect));
            else if (!Shown(panel))
                continue;
            else if (!PlacesItself(panel.place))
                StepAside(panel);
            else {
                if (panel.place == HudPlace::Hotbar) OfferRoom(panel);
                AddParts(*panel.rect, IsWindow(panel.place) ? opened_ : taken_);
            }
        }
    }

    void OfferRoom(const Panel& hotbar) {
        HudRoom room{room_, taken_, opened_};
        // The map steps aside like a panel, but the hotbar's home does not depend on it.
        for (const Rect& opened : opened_) std::erase(room.standing, opened);
        room.standing.push_back(Character);
        if (room == hotbarRoom_) return;
        hotbarRoom_ = std::move(room);
        if (hotbar.roomChanged) hotbar.roomChanged();
    }

    Flat ToParentOf(const UiRect& rect) const {
        return UiRect::Of(*rect.Owner().Parent())->ToScreen().Inverse() * UiRect::Of(Owner())->ToScreen();
    }
    /// From where it stands back to its home.
    Vec2 FromHome(const Panel& panel) const {
        if (panel.at == panel.home) return Vec2(0);
        const Flat fromParent = ToParentOf(*panel.rect).Inverse();
        return glm::round(fromParent * panel.home - fromParent * panel.at);
    }

    /// What the panel covers where it was put; nothing when nothing is seen of it.
    std::optional<Rect> AreaAtHome(const Panel& panel) {
        parts_.clear();
        AddParts(*panel.rect, parts_);
        if (parts_.empty()) return {};
        Vec2 low = parts_[0].Min(), high = parts_[0].Max();
        for (const Rect& part : parts_) {
            low = glm::min(low, part.Min());
            high = glm::max(high, part.Max());
        }
        return Moved({low.x, low.y, high.x - low.x, high.y - low.y}, FromHome(panel));
    }

    void GoFromHome(Panel& panel, Vec2 way) const {
        const Flat toParent = ToParentOf(*panel.rect);
        const Vec2 position = panel.home + (toParent * way - toParent.origin);
        if (glm::distance(position, panel.rect->Position()) > 0.1f) panel.rect->SetPosition(position);
        panel.at = panel.rect->Position();
    }

    /// A place that was chosen on a larger screen can lie beside this one, or under the notch of a turned
    /// one.
    void KeepInSight(Panel& panel) {
        if (Dragging(panel.rect->Owner())) return;
        if (const auto atHome = AreaAtHome(panel))
            GoFromHome(panel, WayToFreePlace(*atHome, Rounded(Owner().Get<Canvas>()->SafeArea()), {}));
    }

    void StepAside(Panel& panel) {
        if (panel.roomChanged) {
            panel.taken = taken_;
            panel.roomChanged();
        }
        const auto atHome = AreaAtHome(panel);
        if (!atHome) return;
        // What events bring comes and goes, and leaves the own character in sight.
        const bool ofEvent = panel.place >= HudPlace::Registration;
        const std::size_t panels = taken_.size();
        if (ofEvent) taken_.push_back(Character);
        // These count more: where there is no free place, a registration rather covers something else.
        if (panel.place == HudPlace::Registration) {
            parts_.assign(1, Character);
            AddUsed(parts_);
            for (int i = 0; i < 2; ++i) taken_.insert(taken_.end(), parts_.begin(), parts_.end());
        }
        const Vec2 way = WayToFreePlace(*atHome, room_, taken_);
        taken_.resize(panels);
        // What is under the edge of the minimap cannot be seen, since that lies in front of the others.
        const float edge = panel.place == HudPlace::Minimap ? Near : 0;
        const Rect own = Moved(*atHome, way);
        taken_.push_back({own.x - edge, own.y - edge, own.width + 2 * edge, own.height + 2 * edge});
        if (panel.place == HudPlace::Minimap) opened_.push_back(taken_.back());
        GoFromHome(panel, way);
    }

    std::vector<Panel> panels_;  ///< by their places
    Rect room_;
    std::vector<Rect> taken_, opened_, parts_;
    HudRoom hotbarRoom_;
    std::vector<Rect> seen_;  ///< what stood there at the last look
    float nextLook_ = 0;
    bool dirty_ = false;
};

}  // namespace

void StandOnHud(UiRect& panel, HudPlace place, const std::string& storedPlace,
                std::function<void()> roomChanged) {
    const Canvas* canvas = panel.InCanvas();
    if (!canvas) return;
    // The player opens the map over a window, too, and there is little time to join an event.
    const bool inFront = place == HudPlace::Minimap || place == HudPlace::Registration || IsWindow(place);
    if (!inFront && canvas->Order() > canvas->Root().Order() + ZoUiCanvas::Hotbar)
        RaiseAbove(panel, ZoUiCanvas::Hotbar);
    canvas->Root().Owner().GetOrAdd<HudOrder>().Add(
        panel, place, !storedPlace.empty() && Settings::Has(storedPlace), std::move(roomChanged));
}

static HudOrder* OrderOf(const Canvas& canvas) { return canvas.Root().Owner().Get<HudOrder>(); }

bool FitsOnHud(const UiRect& panel, float height) {
    HudOrder* order = panel.InCanvas() ? OrderOf(*panel.InCanvas()) : nullptr;
    return !order || order->Fits(panel, height);
}

const UiRect* SeenOnHud(const Canvas& canvas, HudPlace place) {
    const HudOrder* order = OrderOf(canvas);
    return order ? order->Seen(place) : nullptr;
}

HudRoom RoomOnHud(const UiRect& hotbar) {
    const HudOrder* order = OrderOf(*hotbar.InCanvas());
    return order ? order->Room() : HudRoom();
}

FreePlace FindFreePlace(const Rect& area, const Rect& room, std::span<const Rect> taken) {
    constexpr float Covered = 10;  // a square unit costs as much as so many steps
    const Vec2 inside{WayInto(area.x, area.Max().x, room.x, room.Max().x, false),
                      WayInto(area.y, area.Max().y, room.y, room.Max().y, true)};
    // Counts no further than needed to see that it is more.
    auto cost = [&](Vec2 way, float most) {
        const Rect there = Moved(area, way);
        float sum = glm::length(way);
        for (const Rect& other : taken) {
            if (sum >= most) break;
            if (!Meet(there, other)) continue;
            const Rect both = Overlap(there, other);
            sum += Covered * both.width * both.height;
        }
        return sum;
    };
    Vec2 best = inside;
    float least = cost(inside, 1e30f);
    if (least == glm::length(inside)) return {inside, least};

    // The best place keeps its own height or breadth, or touches something.
    std::vector<float> ways[2];
    for (const int axis : {0, 1}) {
        auto offer = [&](float way) {
            const float low = area.Min()[axis] + way, high = area.Max()[axis] + way;
            if (low >= room.Min()[axis] && high <= room.Max()[axis]) ways[axis].push_back(way);
        };
        ways[axis].push_back(inside[axis]);
        offer(room.Min()[axis] - area.Min()[axis]);
        offer(room.Max()[axis] - area.Max()[axis]);
        for (const Rect& other : taken) {
            offer(other.Max()[axis] + Gap - area.Min()[axis]);
            offer(other.Min()[axis] - Gap - area.Max()[axis]);
        }
        std::ranges::sort(ways[axis], {}, [](float way) { return std::abs(way); });
        ways[axis].erase(std::ranges::unique(ways[axis]).begin(), ways[axis].end());  // many stand in line
    }
    for (const float x : ways[0]) {
        if (std::abs(x) >= least) break;
        for (const float y : ways[1]) {
            if (glm::length(Vec2(x, y)) >= least) break;
            const float sum = cost({x, y}, least);
            if (sum >= least) continue;
            best = {x, y};
            least = sum;
        }
    }
    return {best, least};
}

void StandBesideWindows(UiRect& notice, Vec2 home) {
    const Canvas& canvas = notice.InCanvas()->Root();
    const UiRect& screen = canvas.Rectangle();
    const Rect room = canvas.SafeArea();
    const std::vector<Rect> taken =
        Windows(canvas, [&](const Canvas& window) { return &window.Owner() == &notice.Owner(); });
    const Rect atHome = Moved(screen.AreaOf(notice), home - notice.Position());
    Vec2 way = WayToFreePlace(atHome, room, taken);
    const Rect there = Moved(atHome, way);
    if (std::ranges::any_of(taken, [&](const Rect& window) { return Meet(there, window); }))
        way = {0, atHome.Center().y > room.Center().y ? room.Max().y - atHome.Max().y : 0};
    notice.SetPosition(home + way);
}

}  // namespace ZoMobile
