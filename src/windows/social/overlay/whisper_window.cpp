/*
 * Builds the private window from a layout and redraws one conversation in it at a time. The
 * constructor makes the panel, header, transcript and composer once and leaves them inactive; Draw
 * then fills in the partner's name, rank and bubbles, and Show and Hide switch the panel. Tick
 * keeps the window fitted to the canvas through Fit, which also lifts it over a phone's keyboard.
 * That lift is remembered in lift_, so that it can be taken off again before the panel's real
 * place is judged.
 */
#include "windows/social/overlay/whisper_window.h"

#include "base/numbers.h"
#include "engine/platform/device.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_handle.h"
#include "windows/social/local_time.h"
#include "windows/social/overlay/overlay_look.h"

namespace ZoMobile {

using namespace OverlayLook;
using namespace WhisperArt;
using Node = ZoUif::Node;

namespace {

// In unscaled layout units; the At helpers multiply by scale_, so positions in this code are
// written for a window of 287 by 177.
constexpr Vec2 LayoutSize{287, 177};

void ShowFace(Image& image, const Ref<Sprite>& sprite, Color plain) { image.SetStyle(Face(sprite, plain)); }

}  // namespace

// ---- Building

Place WhisperWindow::At(float x, float y, float width, float height) const {
    return Place::At(Corner::BottomLeft, Vec2(x, y) * scale_, Vec2(width, height) * scale_);
}

// Layout areas count y down from the top, places count it up from the bottom left. The header bar
// {2, 2, 283, 28} ends at 30 from the top, so its place starts at 177 - 30 = 147.
Place WhisperWindow::At(const Node* node, ZoUif::Area fallback) const {
    const ZoUif::Area area = node ? node->rect : fallback;
    const Vec2 corner(area.x, area.y), size(area.width, area.height);
    return At(std::min(corner.x, corner.x + size.x), LayoutSize.y - std::max(corner.y, corner.y + size.y),
              size.x, size.y);
}

WhisperWindow::WhisperWindow(Canvas& canvas, float scale, Buttons buttons)
    : scale_(scale), incoming_(Sliced("UI/ZO/pm_bubble_in", 8)), outgoing_(Sliced("UI/ZO/pm_bubble_out", 8)) {
    const Node layout = Open(WhisperArt::WindowLayout);
    panel_ = &AddElement(canvas, "ACS_re_whisper_open",
                         Place::At(Corner::BottomLeft, {16, 82}, LayoutSize * scale));
    ZoUiCanvas::PlaceWindowAboveHotbar(*panel_);
    panel_->Owner().Add<SocialWindowFocus>();
    // The first image among the layout's direct children serves as the background. Without one,
    // the panel gets a plain colour over its full size.
    const auto back = std::find_if(layout.children.begin(), layout.children.end(),
                                   [](const Node& node) { return node.type == ZoUif::NodeType::Image; });
    const Node* ground = back == layout.children.end() ? nullptr : &*back;
    AddImage(*panel_, "re_popup", At(ground, {0, 0, 287, 177}),
             Face(SpriteOf(ground), Rgb(0x191B23, 248 / 255.0f), true));
    BuildHeader(layout, buttons);
    BuildTranscript(layout);
    BuildComposer(buttons.send);
    // Lies within the header bar, which spans 147 to 175, and ends at x 27, just before the
    // title's fallback start at 30.
    rankSymbol_ = &AddImage(*panel_, "pm_rank_symbol", At(7, 151, 20, 19), {.keepAspect = true});
    ShowTopBar(true);
    panel_->Owner().SetActive(false);
}

WhisperWindow::~WhisperWindow() {
    if (panel_) panel_->Owner().Destroy();
}

void WhisperWindow::BuildHeader(const Node& layout, const Buttons& buttons) {
    constexpr ZoUif::Area Bar{2, 2, 283, 28};
    const Node *normal = layout.Find("top_bar_normal"), *on = layout.Find("top_bar_on");
    // Both bars exist side by side from here on; ShowTopBar lets one of them be seen at a time.
    topBarNormal_ = &AddImage(*panel_, "top_bar_normal", At(normal, Bar));
    topBarOn_ = &AddImage(*panel_, "top_bar_on", At(on, Bar));
    normalFrames_ = HeaderFrames(normal);
    onFrames_ = HeaderFrames(on);
    title_ = &AddLabel(*panel_, "exit_id", At(layout.Find("exit_id"), {30, 2, 190, 28}), "",
                       Text(RoundEven(13 * scale_), Corner::Left));
    // The title doubles as the handle that drags the whole panel, so it has to receive touches
    // itself.
    title_->SetTakesTouches(true);
    title_->Owner().Add<SocialDragHandle>().Panel = panel_;

    auto add = [&](const char* id, int x, const char* caption, const std::function<void()>& click) {
        // The caption is only a substitute: a button with a picture gets no text.
        const auto sprite = SpriteOf(layout.Find(id));
        AddPush(*panel_, id, At(layout.Find(id), {x, 3, 28, 26}), sprite ? "" : caption, click, sprite,
                RoundEven(14 * scale_));
    };
    add("btn_hide", 224, "−", buttons.minimise);
    add("btn_close", 255, "×", buttons.close);
}

void WhisperWindow::BuildTranscript(const Node& layout) {
    // Position 0 is the newest end of the transcript and 1 the oldest, so the up button adds the
    // step and the down button subtracts it. Clamp01 stops a press at 0.9 from going to 1.12.
    constexpr float Step = 0.22f;
    scroll_ = &AddScrollView(*panel_, "exit_chat_viewport", At(layout.Find("exit_chat"), {8, 34, 250, 107}),
                             {.barAlwaysShown = true});
    const Node* scroll = layout.Find("scroll");
    // The children of "scroll" are taken by position: 0 the up button, 1 the down button, 2 the
    // track, whose own children 0 and 1 lend the pictures of track and handle. Without a track the
    // transcript has neither buttons nor bar, but scroll_ is already set and Draw still works.
    const Node* way = Child(scroll, 2);
    if (!way) return;
    auto add = [&](const char* name, const Node* node, const char* caption, float step) {
        const auto sprite = SpriteOf(node);
        AddPush(
            *panel_, name, At(node, {}), sprite ? "" : caption,
            [this, step] { scroll_->SetPosition(Clamp01(scroll_->Position() + step)); }, sprite);
    };
    add("scroll_up", Child(scroll, 0), "▲", Step);
    add("scroll_down", Child(scroll, 1), "▼", -Step);
    Image& track =
        AddImage(*panel_, "scroll_track", At(way, {}), Face(SpriteOf(Child(way, 0)), Rgb(0x222325), true));
    Image& handle =
        AddImage(track, "scroll_handle", Place::Fill(), Face(SpriteOf(Child(way, 1)), Rgb(0xB8914C)));
    auto& bar = track.Owner().Add<ScrollBar>();
    bar.SetTarget(&handle);
    bar.SetHandle(&handle.Rectangle());
    scroll_->SetBar(&bar);
}

void WhisperWindow::BuildComposer(const std::function<void()>& send) {
    const float size = RoundEven(10 * scale_);
    // The field's text is never smaller than 15, while the send button keeps the scaled size: at
    // scale 1 they are 15 and 10.
    composer_ = &AddField(*panel_, "edit_chat", At(12, 8, 197, 24), "Mesaj yaz...", {.limit = 128},
                          std::max(size, 15.0f));
    composer_->OnEnded.Subscribe([this, send](const std::string&) {
        // Editing also ends when the field merely loses focus or Hide stops it; the message goes
        // out only if it was ended with Done.
        if (composer_->EndedWithDone()) send();
    });
    const auto sprite = Sliced("UI/ZO/pm_send", 6);
    Button& button = AddPush(*panel_, "btn_send_mobile", At(211, 8, 60, 24), "Gönder", send, sprite, size);
    button.Target()->SetTouchMargin(Vec4(0, 8, 16, 2) * scale_);
    if (!sprite) button.Target()->SetColor(Rgb(0x694C26));
}

// ---- The transcript

void WhisperWindow::Draw(const Conversation& conversation) {
    title_->SetText(conversation.Name);
    title_->SetColor(conversation.NameColor());
    const std::uint8_t rank = conversation.ShownRank();
    // FrameIndex answers PartnerRank::Unranked, the last slot, for a partner without a valid rank.
    // A slot without a picture falls back to the plain colour.
    ShowFace(*topBarNormal_, normalFrames_[PartnerRank::FrameIndex(rank)], Rgb(0x3C3742));
    ShowFace(*topBarOn_, onFrames_[PartnerRank::FrameIndex(rank)], Rgb(0x624456));
    rankSymbol_->SetSprite(PartnerRank::Symbol(rank));
    rankSymbol_->SetEnabled(bool(rankSymbol_->GetSprite()));

    // All bubbles and times hang under this one element, so destroying it clears the whole
    // previous drawing before the new one is built.
    if (bubbles_) bubbles_->Owner().Destroy();
    bubbles_ = &AddElement(*scroll_->Content(), "exit_chat_content", Place::Fill());
    const float margin = 4 * scale_;
    float y = margin;
    // Each bubble starts below the last: at scale 1 the first is at 4, and if it is 15 high the
    // next is at 4 + 15 + 3 = 22.
    for (const auto& line : conversation.Lines) y += AddBubble(line, y) + 3 * scale_;
    // The content is at least as high as the view, so a short conversation starts at the top.
    scroll_->SetContentHeight(std::max(scroll_->Rectangle().Height(), y + margin));
    scroll_->SetPosition(0);
}

/// Answers its height.
float WhisperWindow::AddBubble(const Conversation::ChatLine& line, float y) {
    const bool own = line.Outgoing;
    const float room = scroll_->Rectangle().Width(), margin = 4 * scale_, pad = 6 * scale_,
                timeWidth = 30 * scale_;
    // Made without a place, because its size depends on the text measured inside it; SetPlace
    // follows once that is known.
    Image& bubble = AddImage(*bubbles_, own ? "pm_out" : "pm_in", {},
                             Face(own ? outgoing_ : incoming_, Rgb(own ? 0x283A44 : 0x3E342C, 235 / 255.0f)));
    Label& text = AddLabel(bubble, "msg", Place::Fill(pad, 2 * scale_, pad - 1, 2 * scale_), line.Message,
                           Text(RoundEven(10 * scale_), Corner::Left, Rgb(own ? 0xAAD2E2 : 0xE8DE98)));
    // Short text keeps its own width, longer text wraps. With a room of 250 at scale 1 the limit
    // is 195 - 30 - 12 = 153, which gives a bubble of 165.
    const float inner = std::min(text.PreferredWidth(), 0.78f * room - timeWidth - 2 * pad);
    // The label's right padding is one less than pad, so its text has inner + 1 to run in. The
    // height must be measured at that same width, or the lines could break differently from what
    // is drawn.
    const Vec2 size(inner + 2 * pad, std::max(15 * scale_, text.HeightAt(inner + 1) + 5 * scale_));
    const float x = own ? room - margin - size.x : margin;
    bubble.Rectangle().SetPlace(Place::TopLeft({x, y}, size));

    TextStyle timeStyle =
        Text(RoundEven(7 * scale_), own ? Corner::BottomRight : Corner::BottomLeft, Rgb(0x969696));
    timeStyle.wrap = false;
    // The time stands on the side facing the middle. For an own bubble 165 wide in a room of 250,
    // x is 250 - 4 - 165 = 81 and the time starts at 81 - 30 - 3 = 48.
    const float timeX = own ? x - timeWidth - 3 * scale_ : x + size.x + 3 * scale_;
    AddLabel(*bubbles_, "pm_time", Place::TopLeft(timeX, y, timeWidth, size.y),
             LocalTime::OfHalfDay(line.Time), timeStyle);
    return size.y;
}

// ---- Its place

void WhisperWindow::Show() {
    panel_->Owner().SetActive(true);
    panel_->Owner().SetSiblingIndex(-1);
    // Tick is meant for a shown window only, so the canvas may have changed size since the last
    // fit.
    Fit();
}

void WhisperWindow::Hide() {
    // Editing has to stop first: Fit then takes off the keyboard lift without putting a new one
    // on, and the panel is hidden at its real place.
    composer_->StopEditing();
    Fit();
    panel_->Owner().SetActive(false);
}

void WhisperWindow::Fit() {
    constexpr float Margins = 12, AboveKeyboard = 8;
    // The lift comes off before anything is measured. Otherwise the clamp would treat the raised
    // place as the user's own, and repeated calls would add lift upon lift.
    if (lift_ != 0) panel_->SetPosition(panel_->Position() - Vec2(0, std::exchange(lift_, 0)));
    const UiRect& canvas = *UiRect::Of(*panel_->Owner().Parent());
    const Vec2 most = (canvas.Size() - Margins) / panel_->Size();
    // The panel shrinks to fit but never grows: one 354 high on a canvas 189 high gets (189 - 12)
    // / 354 = 0.5. The floor of 0.1 keeps the scale positive on a tiny canvas.
    const float scale = std::max(0.1f, std::min({1.0f, most.x, most.y}));
    if (scale != panel_->Owner().LocalScale().x) panel_->SetScale(scale);
    SocialDragHandle::Clamp(panel_.Get());

    const Device& device = Device::Current();
    const Rect keyboard = device.KeyboardArea();
    if (!device.phone || !composer_->Editing() || keyboard.height <= 0) return;
    const Rect room = canvas.Area(), own = canvas.AreaOf(*panel_);
    // Turns the keyboard's top edge from pixels into canvas units: 400 of 1000 pixels in a room
    // 600 high, starting at 0, gives 240. The lower bound of 1 avoids a division by zero.
    const float keyboardTop = room.y + keyboard.Max().y / std::max(1.0f, device.screenSize.y) * room.height;
    // Rises until the bottom edge is 8 above the keyboard, but not beyond the canvas top, and
    // never moves down. With the keyboard top at 240 and the panel from 82 to 259 in a room of
    // 600, the lift is min(166, 341) = 166.
    lift_ = std::max(0.0f, std::min(keyboardTop + AboveKeyboard - own.y, room.Max().y - own.Max().y));
    panel_->SetPosition(panel_->Position() + Vec2(0, lift_));
}

void WhisperWindow::ShowTopBar(bool active) {
    topBarOn_->Owner().SetActive(active);
    topBarNormal_->Owner().SetActive(!active);
}

void WhisperWindow::Tick(bool modalShown) {
    // A press beside the field closes the keyboard; the button must still be under the finger when that
    // lifts.
    if (lift_ == 0 || Input::Touches().empty()) Fit();
    const Control* focused = Control::Chosen();
    // The lit bar means that nothing else has the focus: no modal is open, and the chosen control
    // is either none or one inside this panel.
    ShowTopBar(!modalShown && (!focused || focused->Owner().IsBelow(panel_->Owner())));
    composer_->Target()->SetColor(composer_->Editing() ? Rgb(0x48402D) : FieldColor);
}

}  // namespace ZoMobile
