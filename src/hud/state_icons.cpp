/*
 * Binds the support, mail and messenger icons that a layout already contains, together with its
 * unread badge, and lines them up from left to right. Build looks up the elements, sets what is
 * visible at first and then arranges the row, in that order, because the arrangement depends on
 * what is active. From then on ShowUnread feeds the badge and the blink state, and Tick advances
 * the blinking once a second and the performance text twice a second.
 */
#include "hud/state_icons.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "core/game_session.h"
#include "engine/platform/device.h"
#include "hud/hud_layout.h"
#include "login/characters/character_cosmetics.h"
#include "quality/performance_manager.h"
#include "session/entry/heartbeat.h"
#include "session/session.h"
#include "ui/hud_actions.h"

namespace ZoMobile {

namespace {

constexpr float Enlarged = 1.25f, Gap = 6.6f, Top = -56.1f, TouchMargin = 12;

// The wider touch area is set just where the id belongs to an image; the tap is bound through the
// view in either case.
void LetTap(const LayoutView& view, const char* id, std::function<void()> tap) {
    view.Click(id, std::move(tap));
    if (auto* image = view.Get<Image>(id)) image->SetTouchMargin(TouchMargin);
}

const char* FrameRateColor(float rate) {
    return rate <= 0 ? "ffffff" : rate < 20 ? "ff685d" : rate < 40 ? "ffcf66" : "7eeb98";
}
const char* PingColor(int ping) {
    return ping < 0 ? "ffffff" : ping <= 120 ? "7eeb98" : ping <= 250 ? "ffcf66" : "ff685d";
}

}  // namespace

void StateIcons::Build(const LayoutView& view) {
    report_ = view.Get<Image>("img_Reporter");
    mail_ = view.Get<Image>("img_mail_normal");
    mailOn_ = view.Get<Image>("img_mail_on");
    messenger_ = view.Get<Image>("img_messenger");
    badge_ = view.Element("PmBadge");
    count_ = view.Get<Label>("Count");

    LetTap(view, "img_Reporter", [] { HudActions::Run(HudAction::SupportReport); });
    for (const char* id : {"img_mail_normal", "img_mail_on"})
        LetTap(view, id, [] { HudActions::Run(HudAction::PrivateMessages); });
    // The address is read at the moment of the tap, whereas the visibility of the icon is settled
    // once, below.
    LetTap(view, "img_messenger", [] { Device::Current().OpenAddress(WebsiteSettings::Read().supportUrl); });
    view.Active("img_mail_on", false);
    // Must come before Arrange, which leaves an inactive messenger icon out of the row.
    view.Active("img_messenger", !WebsiteSettings::Read().supportUrl.empty());
    view.Active("PmBadge", false);
    // The readout becomes a child of the report icon, so without that icon there is none, and Tick
    // skips the measuring.
    if (report_) AddReadout();
    if (report_ && mail_) Arrange(view);
}

// The positions build on one another: with a report icon at x 8 and 48 wide after enlarging, the
// mail icon starts at 8 + 48 + 6.6 = 62.6. Enlarging starts from the current sizes, so this may
// run once per layout.
void StateIcons::Arrange(const LayoutView& view) {
    const Vec2 reportSize = report_->Rectangle().Size() * Enlarged,
               size = mail_->Rectangle().Size() * Enlarged;
    float x = report_->Rectangle().Position().x;
    report_->Rectangle().SetPlace(Place::At(Corner::TopLeft, {x, Top}, reportSize));
    x += reportSize.x + Gap;
    for (const char* id : {"img_mail_normal", "img_mail_on"})
        if (auto* image = view.Get<Image>(id))
            image->Rectangle().SetPlace(Place::At(Corner::TopLeft, {x, Top}, size));
    if (badge_) {
        // A quarter of it lies inside the icon's corner.
        const float across = std::max(size.y * 0.55f, 18.0f), in = across * 0.25f;
        auto& rect = *UiRect::Of(*badge_);
        rect.SetPlace({.anchorMin = Corner::TopLeft,
                       .anchorMax = Corner::TopLeft,
                       .position = {x + size.x - in, Top - in},
                       .size = rect.Size()});
        // Scaled instead of resized, so that the count inside shrinks or grows along with it: a
        // badge laid out 32 wide is scaled by 22 / 32 = 0.6875.
        rect.SetScale(across / rect.Width());
    }
    right_ = x + size.x;
    // Asks for the icon's own flag, so a panel that is hidden as a whole does not drop it from the
    // row.
    if (!messenger_ || !messenger_->Owner().Active()) return;
    messenger_->Rectangle().SetPlace(Place::At(Corner::TopLeft, {right_ + Gap, Top}, size));
    right_ += Gap + size.x;
}

void StateIcons::AddReadout() {
    constexpr Vec2 Size{120, 48};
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
    // The messenger icon stands furthest right and is asked first; a hidden one passes the turn to
    // its left neighbour.
    for (const Ref<Image>* icon : {&messenger_, &mail_, &report_})
        if (*icon && (*icon)->Owner().ActiveInHierarchy()) return &(*icon)->Rectangle();
    return nullptr;
}

void StateIcons::ShowUnread(int total) {
    constexpr int Most = 99;
    if (!mail_ || total == unread_) return;
    unread_ = total;
    if (badge_) badge_->SetActive(total > 0);
    // 99 is still written out, 100 becomes "99+".
    if (count_) count_->SetText(total > Most ? "99+" : std::to_string(total));
    if (total > 0) return;
    // Ends a blink halfway through, so that the lit picture does not remain once all is read.
    lit_ = false;
    Blink();
}

void StateIcons::Blink() {
    if (mailOn_) mailOn_->Owner().SetActive(lit_);
    // Disabling the image alone leaves its object active, which Last relies on.
    mail_->SetEnabled(!lit_ || !mailOn_);
}

void StateIcons::Tick() {
    const double now = Clock::RealSeconds();
    if (mail_ && unread_ > 0 && now >= blinkAt_) {
        // The timer starts at 0, so the first message lights the icon at the next Tick.
        blinkAt_ = now + 1;
        lit_ = !lit_;
        Blink();
    }
    if (readout_ && now >= measureAt_) {
        measureAt_ = now + 0.5;
        Measure();
    }
}

void StateIcons::Measure() {
    const auto* quality = ZoPerformanceManager::Instance();
    // 0 here and -1 for the ping stand for no reading; both end up as white dashes.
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
