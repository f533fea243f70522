/*
 * Takes messages from anywhere in the game and shows them one at a time, in the taskbar's line or
 * in a toast. Tell passes each to Add, which hands it to Show at once or puts it in waiting_, from
 * where OnFrame fetches it later. Show picks the place and sets until_, the moment at which
 * OnFrame calls End. One persistent component serves all clients, so each message carries a weak
 * reference to its session, and a waiting one is dropped if that session is not in front when its
 * turn comes.
 */
#include "ui/telling.h"

#include <algorithm>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/canvas/elements.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/marks.h"
#include "ui/taskbar.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

constexpr Vec2 Home{0, -75};
constexpr float LeastHeight = 40, Margin = 8;

/// Drawn larger than it is measured, so that it can be read and hit.
float Zoom() { return 1.3f * ZoTouchUi::ScaleBoost(); }

bool HasHud() { return ZoClientContext::Find<HudHost>() != nullptr; }

}  // namespace

// Six hundredths of a second for each letter, kept between `least` and 12: a length of 100 gives 6
// seconds, one of 10 gives `least`, and one of 300 gives 12.
double Telling::Seconds(const std::string& text, double least) {
    constexpr double ForALetter = 0.06, Most = 12;
    return Clamp(TextLength(text) * ForALetter, least, Most);
}

void Telling::Tell(std::string text, std::function<void()> tapped) {
    static Ref<Telling> instance;
    if (IsBlank(text) || !HasHud()) return;
    if (!instance) instance = &Scenes::MakePersistent("Telling").Add<Telling>();
    auto client = GameSession::Of(World::Current());
    instance->Add({OnOneLine(std::move(text)), std::move(tapped), client ? client : GameSession::InFront()});
}

// While the screen is covered, messages of other clients are taken in too, because who is in front
// is asked again when OnFrame fetches them.
void Telling::Add(Message message) {
    const bool covered = ZoUiCanvas::ScreenCovered();
    if (!covered && message.client.lock() != GameSession::InFront()) return;
    if (!covered && !(telling_ && now_.waited)) return Show(std::move(message));
    // Those that have waited come one after another; of what is told meanwhile, the last.
    message.waited = covered;
    // With a waited message A on display, B and then C leave only C in the queue, while entries
    // that have waited stay.
    if (!waiting_.empty() && !waiting_.back().waited) waiting_.pop_back();
    // The same text stands in the queue once, at its newest place.
    std::erase_if(waiting_, [&](const Message& other) { return other.text == message.text; });
    waiting_.push_back(std::move(message));
}

void Telling::Show(Message message) {
    // Hides a toast of the last message first, or it would stay up when the new one goes to the
    // line.
    End();
    now_ = std::move(message);
    telling_ = true;
    auto* bar = ZoClientInstance<ZoTaskbar>::Current();
    inLine_ = !now_.tapped && bar && bar->CanTell(now_.text);
    if (!inLine_) return ShowInToast();
    const double seconds = Seconds(now_.text, InLine);
    until_ = Clock::RunningSeconds() + seconds;
    bar->ShowLine(now_.text, seconds);
}

// Also called by OnFrame for a message that has lost the line; its time then starts anew with the
// toast's longer minimum.
void Telling::ShowInToast() {
    inLine_ = false;
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return End();
    if (toast_ && &toast_->InCanvas()->Root() != canvas) toast_->Owner().Destroy();  // another client's
    if (!toast_) BuildToast(*canvas);
    const bool marks = HasMarks(now_.text);
    TextStyle style = toastText_->Style();
    style.tags = marks;
    toastText_->SetStyle(style);
    toastText_->SetText(marks ? OwnMarks(now_.text) : now_.text);
    // Half the canvas height, divided by the zoom because the toast is drawn larger: a height of
    // 720 at zoom 1.3 allows 276 units, drawn as 360.
    const float most = canvas->Size().y / 2 / Zoom();
    toast_->SetHeight(Clamp(toastText_->PreferredHeight() + 2 * Margin, LeastHeight, most));
    // One that does nothing is not in the way of what it stands on.
    toast_->Owner().Get<Image>()->SetTakesTouches(bool(now_.tapped));
    toast_->Owner().SetActive(true);
    until_ = Clock::RunningSeconds() + Seconds(now_.text, InToast);
    StandBesideWindows(*toast_, Home);
}

void Telling::BuildToast(Canvas& canvas) {
    const float width = std::min(0.8f * canvas.Size().x / Zoom(), 440.0f);
    toast_ = &AddButton(canvas, "ACS_SocialStatus", Place::At(Corner::Top, Home, {width, LeastHeight}),
                        {.color = Rgb(0x1B2028, 245 / 255.0f)},
                        [this] {
                            // The copy is needed because the action may tell something new, which
                            // overwrites now_ while it runs. End comes before it, so that it does
                            // not hide that new message.
                            const auto tapped = now_.tapped;
                            End();
                            if (tapped) tapped();
                        })
                  .Rectangle();
    toast_->SetScale(Zoom());
    // It may have to lie on a window as dark as itself.
    toast_->Owner().Add<Outline>().Set(Rgb(0x8A7440), {1, -1});
    RaiseAbove(*toast_, ZoUiCanvas::Notices);
    toastText_ = &AddLabel(*toast_, "Message", Place::Fill(10, 2, 10, 2), "",
                           {.size = 14, .color = Rgb(0xECD5A2), .align = Corner::Center, .cut = true});
}

// Leaves now_ as it is, since OnFrame still reads its text and may put it back in the queue
// afterwards.
void Telling::End() {
    telling_ = false;
    if (toast_) toast_->Owner().SetActive(false);
}

void Telling::OnFrame() {
    if (!telling_ && waiting_.empty()) return;
    if (ZoUiCanvas::ScreenCovered()) {
        if (!telling_) return;
        End();
        // A line of 2.5 seconds that is covered with 1 second left counts as read; with 2 seconds
        // left it is told again.
        if (until_ - Clock::RunningSeconds() < Seconds(now_.text, InLine) / 2) return;  // it could be read
        now_.waited = true;
        // It goes to the front because it was told before the others, and as a waited one it is
        // not replaced by newcomers.
        return waiting_.push_front(std::move(now_));
    }
    if (!HasHud()) {  // back at the login
        waiting_.clear();
        return End();
    }
    auto inFront = [](const Message& message) { return message.client.lock() == GameSession::InFront(); };
    if (telling_ && (Clock::RunningSeconds() >= until_ || !inFront(now_))) End();
    // Goes on past messages of other clients, and past one for which Show found no canvas, until
    // something is on display or nothing is left.
    while (!telling_ && !waiting_.empty()) {
        Message next = std::move(waiting_.front());
        waiting_.pop_front();
        if (inFront(next)) Show(std::move(next));
    }
    if (!telling_) return;
    // A window may have come over the line, or a skill may have taken it.
    auto* bar = ZoClientInstance<ZoTaskbar>::Current();
    if (inLine_ && !(bar && bar->Tells(now_.text))) ShowInToast();
    if (!inLine_ && toast_) StandBesideWindows(*toast_, Home);
}

}  // namespace ZoMobile
