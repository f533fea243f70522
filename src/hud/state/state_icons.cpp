/*
 * Takes the report and mail icons out of a layout, places them in a row or a stack, and keeps an
 * unread badge, a blinking mail icon and a frame rate and ping text current. Build stores the
 * elements the other methods work on; until then ShowUnread and Tick change nothing. ShowUnread
 * sets the count and ends the blinking at zero, while Tick, meant to be called again and again,
 * toggles the blink and renews the text on two timers of their own.
 */
#include "hud/state/state_icons.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "content/client_profile.h"
#include "content/content_resources.h"
#include "core/game_session.h"
#include "engine/draw/painted_texture.h"
#include "engine/platform/device.h"
#include "hud/hud_layout.h"
#include "net/website_settings.h"
#include "quality/performance_manager.h"
#include "session/entry/heartbeat.h"
#include "session/session.h"
#include "ui/hud_actions.h"

namespace ZoMobile {

namespace {

constexpr float Enlarged = 1.25f, Gap = 6.6f, Top = -56.1f, TouchMargin = 12;

void LetTap(const LayoutView& view, const char* id, std::function<void()> tap) {
    view.Click(id, std::move(tap));
    if (auto* image = view.Get<Image>(id)) image->SetTouchMargin(TouchMargin);
}

/// The row has its place on the panel, in whichever groups a layout has the icons.
Image* TakeIcon(const LayoutView& view, const char* id) {
    auto* icon = view.Get<Image>(id);
    UiRect& panel = view.Root();
    if (!icon || icon->Owner().Parent() == &panel.Owner()) return icon;
    // Measured before the change of parent, because Keep::Local keeps the icon's numbers, which
    // would then count from another origin. The place wants the distance down from the upper edge:
    // a panel reaching up to 200 and an icon up to 150 give 50.
    const Rect whole = panel.Area(), area = panel.AreaOf(icon->Rectangle());
    icon->Owner().SetParent(&panel.Owner(), Keep::Local);
    icon->Rectangle().SetPlace(
        Place::TopLeft(area.x - whole.x, whole.Max().y - area.Max().y, area.width, area.height));
    return icon;
}

/// From the middle of a picture of 64 pixels.
float Radius(Vec2 pixel) { return glm::distance(pixel + 0.5f, Vec2(32)); }

/// A receiver in a ring, white on green.
Ref<Sprite> MessengerIcon() {
    return Sprite::Whole(PaintTexture(64, 64, [](Vec2 pixel) {
        // The middle of the pixel is what gets measured, and the arc is drawn around the point
        // (40, 40).
        const Vec2 at = pixel + 0.5f, out = at - 40.0f;
        const float radius = Radius(pixel), angle = glm::degrees(std::atan2(out.y, out.x));
        // A band along the circle of radius 13, cut to the angles from -175 to -95 degrees. It is
        // fully white up to 2 pixels off that circle and gone at 3: a distance of 15 gives 1, one
        // of 16 gives 0.
        const float arc = angle >= -175 && angle <= -95 ? 3 - std::abs(glm::length(out) - 13) : 0;
        const float ends =
            4.5f - std::min(glm::distance(at, Vec2(27.2f, 38.6f)), glm::distance(at, Vec2(38.6f, 27.2f)));
        // The largest of the three shapes wins, so they merge where they overlap. The first is the
        // ring of radius 22.5.
        const float white = Clamp01(std::max({1.5f - std::abs(radius - 22.5f), arc, ends}));
        // The green disc is opaque up to a radius of 30.5 and fades out over the next pixel, which
        // smooths its edge.
        return Color(glm::mix(Vec3(0.145f, 0.827f, 0.4f), Vec3(1), white), Clamp01(31.5f - radius));
    }));
}

// A rate of 0 or less means that nothing was measured and stays white, as the dashes in Measure
// do.
const char* FrameRateColor(float rate) {
    return rate <= 0 ? "ffffff" : rate < 20 ? "ff685d" : rate < 40 ? "ffcf66" : "7eeb98";
}
// A ping of 0 is a real reading and turns green; just negative values count as unknown.
const char* PingColor(int ping) {
    return ping < 0 ? "ffffff" : ping <= 120 ? "7eeb98" : ping <= 250 ? "ffcf66" : "ff685d";
}

}  // namespace

void StateIcons::Build(const LayoutView& view) {
    report_ = TakeIcon(view, "img_Reporter");
    mail_ = TakeIcon(view, "img_mail_normal");
    mailOn_ = TakeIcon(view, "img_mail_on");

    LetTap(view, "img_Reporter", [] { HudActions::Run(HudAction::SupportReport); });
    for (const char* id : {"img_mail_normal", "img_mail_on"})
        LetTap(view, id, [] { HudActions::Run(HudAction::PrivateMessages); });
    view.Active("img_mail_on", false);
    if (report_) {
        // If the texture cannot be loaded, the icon keeps the picture of the layout.
        if (auto picture = ZoContentResources::Load<Texture>("UI/ZO/hud_bugreport"))
            report_->SetStyle({.sprite = Sprite::Whole(picture), .touch = true, .keepAspect = true});
        AddReadout();
    }
    // The readout must exist by now, since Stack hangs it on another icon. The badge comes
    // afterwards, because it is placed by where the mail icon ended up.
    if (report_ && mail_) ZoClientProfile::Is1098 ? Stack() : Arrange();
    if (mail_) AddBadge();
}

// Sizes are read from the icons and enlarged, so a second call would enlarge them again. A report
// icon at x 10 and 40 wide becomes 50 wide, and the mail icon then starts at 10 + 50 + 6.6 = 66.6.
void StateIcons::Arrange() {
    const Vec2 reportSize = report_->Rectangle().Size() * Enlarged,
               size = mail_->Rectangle().Size() * Enlarged;
    float x = report_->Rectangle().Position().x;
    report_->Rectangle().SetPlace(Place::At(Corner::TopLeft, {x, Top}, reportSize));
    x += reportSize.x + Gap;
    // Both pictures of the mail icon share one place, so that blinking does not shift it.
    for (const auto& image : {mail_, mailOn_})
        if (image) image->Rectangle().SetPlace(Place::At(Corner::TopLeft, {x, Top}, size));
    right_ = x + size.x;

    const std::string support = WebsiteSettings::Read().supportUrl;
    // Without an address for support there is no third icon, and the row ends at the mail icon.
    if (support.empty()) return;
    Button& button = AddButton(*mail_->Owner().Parent(), "img_whatsapp",
                               Place::At(Corner::TopLeft, {right_ + Gap, Top}, size),
                               {.sprite = MessengerIcon(), .keepAspect = true},
                               [support] { Device::Current().OpenAddress(support); });
    messenger_ = button.Owner().Get<Image>();
    messenger_->SetTouchMargin(TouchMargin);
    right_ += Gap + size.x;
}

// Here the places are fixed and not derived from the layout: the lower icon begins 4.95 below the
// upper one, and the row ends at 462 + 69.3 = 531.3.
void StateIcons::Stack() {
    constexpr Vec2 Size{69.3f, 46.2f}, Upper{462, -3.3f}, Lower{462, -54.45f};
    report_->Rectangle().SetPlace(Place::At(Corner::TopLeft, Upper, Size));
    for (const auto& image : {mail_, mailOn_})
        if (image) image->Rectangle().SetPlace(Place::At(Corner::TopLeft, Lower, Size));
    // The readout keeps its offset from the bottom of its parent, so it now hangs below the lower
    // icon instead of covering it.
    readout_->Owner().SetParent(&mail_->Owner(), Keep::Local);
    right_ = Lower.x + Size.x;
}

void StateIcons::AddBadge() {
    // A quarter of it lies inside the icon's corner.
    const UiRect& icon = mail_->Rectangle();
    const Place at = icon.GetPlace();
    // An icon 40 high gets a badge of 22; at 30 the share would be 16.5, and the lower limit of 18
    // applies.
    const float across = std::max(icon.Height() * 0.55f, 18.0f);
    // Painted white, so that the colour of the image style tints it.
    const auto disc =
        PaintTexture(64, 64, [](Vec2 pixel) { return Color(1, 1, 1, Clamp01(32 - Radius(pixel))); });
    // The size times (1 - pivot) leads from the icon's pivot to its upper right corner: with a
    // pivot of (0, 1) and a size of 50 by 40 that adds (50, 0).
    Image& badge = AddImage(*mail_->Owner().Parent(), "PmBadge",
                            {.anchorMin = at.anchorMin,
                             .anchorMax = at.anchorMin,
                             .position = at.position + icon.Size() * (1.0f - at.pivot) - across * 0.25f,
                             .size = Vec2(across)},
                            {.sprite = Sprite::Whole(disc), .color = Rgb(0xDC2626)});
    count_ =
        &AddLabel(badge, "Count", Place::Fill(), "",
                  {.size = RoundEven(0.62f * across), .align = Corner::Center, .bold = true, .wrap = false});
    badge_ = &badge.Owner();
    // It has to start hidden, because ShowUnread(0) returns early while the stored count is still
    // 0.
    badge_->SetActive(false);
}

void StateIcons::AddReadout() {
    constexpr Vec2 Size{120, 48};
    // Tags must be on, since Measure writes its colours as markup into the text.
    readout_ = &AddLabel(
        *report_, "BugReportFPS",
        {.anchorMin = Corner::Bottom,
         .anchorMax = Corner::Bottom,
         .pivot = Corner::Top,
         .position = {0, -3},
         .size = Size},
        "-- FPS\n-- ms",
        {.size = 16, .align = Corner::Top, .bold = true, .wrap = false, .tags = true, .lineSpacing = 0.9f});
    AddOutline(*readout_);
}

UiRect* StateIcons::Readout() const {
    return readout_ && readout_->Owner().ActiveInHierarchy() ? &readout_->Rectangle() : nullptr;
}

UiRect* StateIcons::Last() const {
    // Ordered from the right end of the row to the left, so the first icon in sight is the answer.
    for (const Ref<Image>* icon : {&messenger_, &mail_, &report_})
        if (*icon && (*icon)->Owner().ActiveInHierarchy()) return &(*icon)->Rectangle();
    return nullptr;
}

void StateIcons::ShowUnread(int total) {
    constexpr int Most = 99;
    // An unchanged count leaves the badge and the rhythm of the blinking alone.
    if (!mail_ || total == unread_) return;
    unread_ = total;
    if (badge_) badge_->SetActive(total > 0);
    if (count_) count_->SetText(total > Most ? "99+" : std::to_string(total));
    if (total > 0) return;
    // Tick no longer blinks at a count of zero, so the plain picture has to be put back here, in
    // case the lit one was showing.
    lit_ = false;
    Blink();
}

void StateIcons::Blink() {
    if (mailOn_) mailOn_->Owner().SetActive(lit_);
    // The plain icon is disabled but its object stays active, so Last still finds it and a readout
    // hung below it stays visible. Without a lit picture it is shown all the time.
    mail_->SetEnabled(!lit_ || !mailOn_);
}

void StateIcons::Tick() {
    const double now = Clock::RealSeconds();
    if (mail_ && unread_ > 0 && now >= blinkAt_) {
        // Counted from now and not from the time that was due, so a long pause is followed by one
        // toggle and not by a burst.
        blinkAt_ = now + 1;
        lit_ = !lit_;
        Blink();
    }
    if (readout_ && now >= measureAt_) {
        measureAt_ = now + 0.5;
        Measure();
    }
}

// Without a performance manager or a session the values become 0 and -1, which are shown as
// dashes. The colour goes by the unrounded rate: 39.6 reads as 40 but is still yellow.
void StateIcons::Measure() {
    const auto* quality = ZoPerformanceManager::Instance();
    const float rate = quality ? quality->FramesPerSecond() : 0;
    const auto& session = GameSession::Current().ActiveSession();
    const int ping = session ? session->Heartbeat().PingMs() : -1;
    auto line = [](const char* color, const std::string& text) {
        return std::string("<color=#") + color + ">" + text + "</color>";
    };
    readout_->SetText(
        line(FrameRateColor(rate), (rate <= 0 ? "--" : std::to_string(RoundToInt(rate))) + " FPS") + "\n" +
        line(PingColor(ping), (ping < 0 ? "--" : std::to_string(ping)) + " ms"));
}

}  // namespace ZoMobile
