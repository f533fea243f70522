/*
 * Builds the taskbar from cells of one strip picture, fits it to the canvas and keeps its
 * experience bar and line of figures up to date. Build makes the pieces once and ends with
 * Arrange, which gives them their real places; OnFrame calls Arrange again when the canvas size or
 * the safe area changes. Bind feeds experience from the session into ShowExperience. Without the
 * picture strip_ stays null, and the methods that run later return early on that.
 */
#include "hud/taskbar/taskbar.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/canvas/elements.h"
#include "engine/platform/device.h"
#include "session/entry/heartbeat.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/hud_actions.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

/// The strip is this high, and its picture that wide; x, y, width and height of its cells are counted from
/// the upper left corner.
constexpr float Height = 50, PictureWidth = 689;
// BoxCell, RailCell and FillCell are 4 wide because they get stretched; the other cells keep their
// width. The widths of the left, right and ornament cells add up to the Sides that Arrange reckons
// with.
constexpr Rect LeftCell{0, 0, 226, 50}, LeftOrnament{228, 0, 75, 50}, BoxCell{307, 0, 4, 50},
    RightOrnament{315, 0, 75, 50}, RightCell{392, 0, 275, 50}, RailCell{671, 0, 4, 50},
    FillCell{681, 0, 4, 3};
// ButtonRow counts down from the upper edge of the strip, so buttons end 50 - 15 - 31 = 4 above
// its lower edge.
constexpr float ButtonHeight = 31, ButtonRow = 15;
constexpr float InfoSeconds = 0.5f;

// Measured from the left edge of the piece that holds the button, in units of the strip, so
// buttons move and scale with their piece.
struct Entry {
    float x, width;
    std::string_view action;
};
constexpr Entry leftButtons[] = {{11, 30, HudAction::Menu},         {44, 30, HudAction::Store},
                                 {77, 30, HudAction::Achievements}, {110, 30, HudAction::DailyQuests},
                                 {143, 30, HudAction::Clan},        {177, 32, HudAction::Help}};
constexpr Entry rightButtons[] = {{1, 31, HudAction::Town},       {35, 31, HudAction::Inventory},
                                  {70, 31, HudAction::Character}, {103, 31, HudAction::Skills},
                                  {137, 31, HudAction::Vendor},   {172, 31, HudAction::PartyBoard},
                                  {206, 31, HudAction::Sit},      {238, 31, HudAction::Settings}};

void AddTap(Parent parent, const Entry& entry, std::function<void()> tap) {
    constexpr float TouchMargin = 5;
    Button& button = AddButton(parent, std::string(entry.action),
                               Place::At(Corner::BottomLeft, {entry.x, Height - ButtonRow - ButtonHeight},
                                         {entry.width, ButtonHeight}),
                               {.color = {0, 0, 0, 1}}, std::move(tap));
    // The strip shows the button; this only darkens it under a finger.
    constexpr Color Unseen{1, 1, 1, 0};
    button.SetLook(ControlColors{.normal = Unseen,
                                 .highlighted = Unseen,
                                 .pressed = {1, 1, 1, 0.35f},
                                 .chosen = Unseen,
                                 .fadeSeconds = 0.05f});
    button.Target()->SetTouchMargin(TouchMargin);
}

}  // namespace

// ---- Building

void WorldTaskbar::OnCreated() {
    ZoClientInstance<ZoTaskbar>::Set(this);
    if (auto* canvas = Owner().GetAbove<Canvas>(Among::All)) Build(canvas->Root());
}

void WorldTaskbar::Build(Canvas& canvas) {
    const auto picture = ZoContentResources::Load<Texture>("UI/Taskbar/strip");
    if (!picture) return Log::Warn("ZOMOBILE_TASKBAR: UI/Taskbar/strip bulunamadi");
    // Pixels of the picture per unit of the strip: a picture 1378 wide gives 2, so the art can
    // come in another resolution without changes to the cells.
    const float pixels = picture->Size().x / PictureWidth;
    auto cut = [&](const Rect& cell) {
        // Cells count from the top, sprite areas from the bottom, hence the turned y. At 2 pixels
        // per unit FillCell starts at (50 - 0 - 3) * 2 = 94.
        return Sprite::Make(picture, {cell.x * pixels, (Height - cell.y - cell.height) * pixels,
                                      cell.width * pixels, cell.height * pixels});
    };

    canvas_ = &canvas;
    bottomHud_.Collect(canvas.Owner());
    UiRect& root = AddElement(canvas, "ZoTaskbar", Place::Fill());
    ZoUiCanvas::PlaceWindowAboveHotbar(root);
    strip_ = &AddElement(root, "Strip", Place::At(Corner::BottomLeft, {0, 0}, {0, Height}));
    // Made before the other pieces, so that it lies behind them.
    AddImage(*strip_, "Rail", Place::Fill(), {.sprite = cut(RailCell)});
    left_ = &AddPiece("Left", cut(LeftCell), LeftCell.width);
    leftOrnament_ = &AddPiece("OrnL", cut(LeftOrnament), LeftOrnament.width);
    // The width of 100, here and for the fill, lasts until Arrange sets the real one.
    infoBox_ = &AddPiece("Box", cut(BoxCell), 100);
    rightOrnament_ = &AddPiece("OrnR", cut(RightOrnament), RightOrnament.width);
    right_ = &AddPiece("Right", cut(RightCell), RightCell.width);
    fill_ = &AddPiece("ExpFill", cut(FillCell), 100, 44, 3);
    auto& fill = *fill_->Owner().Get<Image>();
    ImageStyle look = fill.Style();
    // Uncovers the bar from the left, so a share of the experience shows without changing the
    // width that Arrange gives it.
    look.reveal = Reveal::FromLeft;
    fill.SetStyle(look);
    experience_ = &fill;

    // Rows count from the top and a text is 18 high: row 31 puts the experience 1 above the lower
    // edge, row 20 puts the figures 12 above it.
    auto text = [&](const char* name, float row, const TextStyle& style) {
        return &AddLabel(*strip_, name, Place::At(Corner::BottomLeft, {0, Height - row - 18}, {160, 18}), "",
                         style);
    };
    experienceText_ = text("Experience", 31, {.size = 13, .align = Corner::Left, .wrap = false});
    line_ = text("Info", 20, {.size = 12, .smallestSize = 6});
    AddButtons();
    ShowExperience(0, 0, true);
    // Has to come last, since it moves pieces and texts that must exist by then.
    Arrange();
}

UiRect& WorldTaskbar::AddPiece(const char* name, const Ref<Sprite>& sprite, float width, float row,
                               float height) {
    return AddImage(*strip_, name, Place::At(Corner::BottomLeft, {0, Height - row - height}, {width, height}),
                    {.sprite = sprite})
        .Rectangle();
}

void WorldTaskbar::AddButtons() {
    // The first entry opens the taskbar's own menu; the rest run their action through HudActions.
    AddTap(*left_, leftButtons[0], [this] { menu_.Toggle(*left_); });
    for (const Entry& entry : std::span(leftButtons).subspan(1))
        AddTap(*left_, entry, [action = entry.action] { HudActions::Run(action); });
    for (const Entry& entry : rightButtons)
        AddTap(*right_, entry, [action = entry.action] { HudActions::Run(action); });
}

// ---- Fitting into the screen

void WorldTaskbar::Arrange() {
    constexpr float LeastWidth = 921, Boost = 2, MostOfHeight = 0.22f, MostTouchScale = 3.2f;
    constexpr float TouchDp = 64, EdgeDp = 18, PlainDensity = 320;
    constexpr float Sides = 651, LeastGap = 90, MostGap = 199, Covered = 42;
    const Device& device = Device::Current();
    arrangedFor_ = canvas_->Size();
    safeArea_ = device.SafeArea();

    // Scale is canvas units per unit of the strip. It stays at 2 up to a canvas width of 1920 and
    // grows with the width beyond that.
    float scale = Boost * std::max(1.0f, arrangedFor_.x / 1920), margin = 0;
    if (device.phone) {
        // Density / 160 is pixels per dp, and the canvas factor turns pixels into canvas units.
        // Density 320 at factor 1 gives 2 units per dp.
        const float unitsPerDp =
            (device.density > 0 ? device.density : PlainDensity) / 160 / canvas_->Factor();
        scale = std::max(scale, Boost * std::min(MostTouchScale, TouchDp * unitsPerDp / ButtonHeight));
        // The larger of the left and right insets serves both sides, so the strip stays
        // symmetrical beside a cutout.
        margin =
            EdgeDp * unitsPerDp +
            std::max(safeArea_.x, device.screenSize.x - safeArea_.x - safeArea_.width) / canvas_->Factor();
    }
    // These limits win over the wished scale. A phone canvas of 2400 by 1080 with a margin of 36
    // may want 6.4 but gets (2400 - 72) / 921 = 2.53. The width limit leaves at least 921 units
    // between the margins, enough for the sides, two-digit gap and an info box of 180.
    scale =
        std::min({scale, (arrangedFor_.x - 2 * margin) / LeastWidth, arrangedFor_.y * MostOfHeight / Height});

    // From here on lengths are in units of the strip. A canvas 1920 wide at scale 2 without margin
    // gives width 960, gap 90, box 391 and boxEnd 610, so the info box is 219 wide.
    const float width = arrangedFor_.x / scale, edge = margin / scale;
    strip_->SetScale(scale);
    strip_->SetSize({width, Height});
    const float gap = Clamp((width - 2 * edge - Sides) * 0.2f, LeastGap, MostGap);
    const float ornament = edge + LeftCell.width + gap, box = ornament + LeftOrnament.width;
    const float boxEnd = width - edge - RightCell.width - RightOrnament.width;
    auto move = [](const auto& part, float x, float partWidth) {
        UiRect& rect = part->Rectangle();
        rect.SetPosition({x, rect.Position().y});
        rect.SetWidth(std::max(partWidth, 1.0f));
    };
    move(left_, edge, LeftCell.width);
    move(leftOrnament_, ornament, LeftOrnament.width);
    move(infoBox_, box, boxEnd - box);
    move(rightOrnament_, boxEnd, RightOrnament.width);
    move(right_, width - edge - RightCell.width, RightCell.width);
    // The fill reaches into both ornaments, from 51 units inside the left one to 25 inside the
    // right one.
    move(fill_, ornament + 51, boxEnd + 25 - ornament - 51);
    // The text moves in by up to 44 as the gap allows: by 4 at a gap of 90, by the full 44 from
    // 130 on.
    move(experienceText_, edge + LeftCell.width + std::min(44.0f, gap - 86), gap);
    move(line_, box - 14, boxEnd - box + 28);
    reservedHeight_ = scale * Covered;
    // Lift adds the height to the positions noted by Collect, not to the current ones, so
    // arranging again does not push things up further.
    bottomHud_.Lift(reservedHeight_);
    menu_.Fit();
}

// ---- Following

void WorldTaskbar::Bind(TarrowOnlineSession& session) {
    // Gains slide, while whole updates of the player's data below set the bar at once.
    Listen(session.Self().OnSelfExpChanged,
           [this](std::int64_t now, std::int64_t most, std::uint8_t) { ShowExperience(now, most, false); });
    auto take = [this](const SelfPlayerInfo& self) { ShowExperience(self.Exp, self.MaxExp, true); };
    Listen(session.Self().OnSelfInfoReceived, take);
    Listen(session.Self().OnSelfStatsChanged, take);
    // Data that arrived before binding will not be announced again for this listener, so it is
    // taken now.
    if (session.Self().HasSelfInfo()) take(session.Self().SelfInfo());
}

void WorldTaskbar::OnFrame() {
    if (!strip_) return;
    if (canvas_->Size() != arrangedFor_ || Device::Current().SafeArea() != safeArea_) Arrange();
    experience_.Tick(Clock::FrameTime());
    ShowFigures();
}

void WorldTaskbar::ShowExperience(std::int64_t now, std::int64_t most, bool atOnce) {
    if (!strip_) return;
    // A maximum below 1 counts as empty, which avoids dividing by zero. 250 of 1000 gives 0.25 and
    // the text "EXP:25.00%".
    const double share = most < 1 ? 0 : Clamp(double(now) / double(most), 0.0, 1.0);
    if (atOnce)
        experience_.Set(float(share));
    else
        experience_.Slide(float(share), SlidingFill::Pause);
    experienceText_->SetText("EXP:" + Fixed(share * 100, 2) + "%");
}

void WorldTaskbar::ShowFigures() {
    // A running average that takes a twentieth of each new value: at 60, one frame of 0.1 seconds
    // lowers it to 57.5. It comes before the return below, so that it goes on while the line is
    // taken or not yet due.
    frameRate_ += (1 / std::max(0.0001f, Clock::UnscaledFrameTime()) - frameRate_) * 0.05f;
    if (LineTaken() || Clock::RealSeconds() < figuresAt_) return;
    figuresAt_ = Clock::RealSeconds() + InfoSeconds;
    // Without a session the ping is -1, and negative values show as "--".
    const int ping = Session() ? Session()->Heartbeat().PingMs() : -1;
    line_->SetText("FPS " + std::to_string(RoundToInt(frameRate_)) + " | FRAME " +
                   Fixed(1000 / std::max(1.0f, frameRate_), 1) + " MS | PING " +
                   (ping < 0 ? "--" : std::to_string(ping) + " MS") + " | " + Clock::LocalTime("%H:%M:%S"));
}

}  // namespace ZoMobile
