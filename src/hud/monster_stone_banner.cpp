/*
 * Counts down the time of a mission, or the time until the exit once it is completed, in a panel
 * that the player can drag. Now works out from the session what there is to tell, and OnFrame
 * compares that with shown_, so the texts are written anew just when a second, the state or the
 * kind of zone changes. The panel is built when there is first something to show, and from then on
 * it is hidden rather than destroyed. Its place is kept in the settings.
 */
#include "hud/monster_stone_banner.h"

#include <fmt/core.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "session/events/monster_stone.h"
#include "session/self/zones.h"
#include "ui/hud_place.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_relay.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

static constexpr const char *PosX = "ZoMonsterStone.X", *PosY = "ZoMonsterStone.Y";

std::optional<ZoMonsterStoneBanner::Shown> ZoMonsterStoneBanner::Now() const {
    constexpr int MountainZone = 87;
    if (!Session() || Session()->Stage() != SessionStage::InWorld) return std::nullopt;
    const auto zone = Session()->Zones().SelectedZone();
    if (zone != MountainZone && !MonsterStoneFamily::IsMonsterStoneZone(zone)) return std::nullopt;
    const auto& stone = Session()->MonsterStone().State();
    const double left = (stone.Completed ? stone.ExitUntil : stone.MissionUntil) - Clock::RealSeconds();
    if (left <= 0) return std::nullopt;
    // Rounded up, so 0.2 seconds still count as 1 and a shown countdown does not reach 0.
    return Shown{RoundToInt(std::ceil(left)), stone.Completed, zone == MountainZone};
}

bool ZoMonsterStoneBanner::Build() {
    constexpr float HeadW = 714, HeadH = 132, BodyW = 842.52f;
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    // Everything is designed for a header 714 wide, and sizes are multiplied by scale_ as they are
    // made. A canvas 1600 wide gives 320 / 714, about 0.45; one 1000 wide would give 200, which is
    // raised to 220.
    scale_ = Clamp(0.2f * canvas->Size().x, 220.0f, 380.0f) / HeadW;
    auto place = [this](float y, Vec2 size) {
        return Place::At(Corner::Top, {0, -y * scale_}, size * scale_);
    };
    panel_ = &AddElement(*canvas, "ZO_MonsterStoneBanner", place(0, {HeadW, 252}));
    panel_->SetPosition({Settings::GetFloat(PosX), Settings::GetFloat(PosY, -0.12f * canvas->Size().y)});
    // A move by nothing brings a saved place back inside the present canvas.
    Move(Vec2(0));
    StandOnHud(*panel_, HudPlace::MonsterStone, PosX);
    panel_->Owner().Add<DragRelay>().Dragged = [this](Vec2 by) {
        // Move comes first, so that the place saved is the one after clamping.
        Move(by);
        Settings::SetFloat(PosX, panel_->Position().x);
        Settings::SetFloat(PosY, panel_->Position().y);
    };

    auto image = [&](const char* name, const char* path, const Place& where) {
        const auto art = WholePicture(path);
        return &AddImage(*panel_, name, where,
                         {.sprite = art, .color = art ? Color(1) : Color(0, 0, 0, 0.7f), .touch = true})
                    .Rectangle();
    };
    auto label = [&](UiRect& parent, const Place& where, float size, Color color) {
        return &Shadowed(AddLabel(parent, "Text", where, "",
                                  {.size = std::max(10.0f, RoundEven(size * scale_)),
                                   .color = color,
                                   .bold = true,
                                   .wrap = false}));
    };
    // The body starts at 114 and the header ends at 132, so they overlap; the header is made later
    // to lie on top.
    body_ = image("Body", "UI/ZO/ms_body", place(114, {BodyW, 76}));
    image("Header", "UI/ZO/ms_header", place(0, {HeadW, HeadH}));
    title_ = label(*panel_, place(38, {HeadW, 56}), 30, Rgb(0xEECC76));
    line1_ = label(*body_, place(14, {BodyW, 50}), 33, Color(1));
    line2_ = label(*body_, place(62, {BodyW, 50}), 33, Color(1));
    return true;
}

void ZoMonsterStoneBanner::Move(Vec2 by) {
    const Vec2 to = panel_->Position() + by,
               room = UiRect::Of(*panel_->Owner().Parent())->Size() - panel_->Size();
    // The panel hangs from the middle of the top edge, so y runs from 0 downwards. With 1280 to
    // spare in width, x may go from -640 to 640.
    panel_->SetPosition({Clamp(to.x, -room.x / 2, room.x / 2), Clamp(to.y, -room.y, 0.0f)});
}

void ZoMonsterStoneBanner::OnFrame() {
    const auto now = Now();
    // If the canvas is not there yet, shown_ stays as it was and the next frame tries again.
    if (now == shown_ || (!panel_ && !Build())) return;
    shown_ = now;
    if (!now) return panel_->Owner().SetActive(false);
    const auto [seconds, completed, mountain] = *now;
    title_->SetText(mountain ? "<< Tolvenn Mountain >>" : "<< Monster Stone >>");
    // 3725 seconds become 01:02:05.
    line1_->SetText(completed ? "Quest Mission Completed!!!"
                              : fmt::format("Mission termination time....{:02}:{:02}:{:02}", seconds / 3600,
                                            seconds / 60 % 60, seconds % 60));
    line2_->SetText(completed ? fmt::format("Mission termination time.... {}seconds", seconds) : "");
    // The second line ends at 62 + 50 = 112 and needs the taller body.
    body_->SetHeight((completed ? 124 : 76) * scale_);
    ShowInFront(panel_->Owner());
}

void ZoMonsterStoneBanner::OnDestroyed() { DestroyElements(panel_); }

}  // namespace ZoMobile
