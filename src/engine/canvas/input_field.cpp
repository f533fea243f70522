/*
 * Keeps a typed text with its caret and anchor as byte places, and edits it from keys, typed text
 * and the pointer. The player's changes go through Insert or Erase, which bring caret and anchor
 * together, show the result and then raise OnChanged. Show carries the state to the label, where a
 * masked text becomes dots, so places are translated both ways. Editing runs from StartEditing to
 * Stop, which raises OnEnded; meanwhile a routine blinks the caret and watches a phone's keyboard.
 */
#include "engine/canvas/input_field.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "engine/canvas/ui_rect.h"
#include "engine/platform/device.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

constexpr std::string_view Dot = "●";
constexpr float CaretWidth = 1.5f;

std::size_t NextCharacter(std::string_view text, std::size_t at) {
    if (at < text.size()) NextCodePoint(text, at);
    return at;
}
// Walks from the start, since characters differ in length, and keeps the last place before the
// given one. At 0 it stays at 0.
std::size_t PreviousCharacter(std::string_view text, std::size_t at) {
    std::size_t before = 0;
    for (std::size_t next = 0; next < at; next = NextCharacter(text, next)) before = next;
    return before;
}

}  // namespace

// ---- Text

void InputField::SetSettings(const Settings& settings) {
    settings_ = settings;
    Show();
}

std::string InputField::Allowed(std::string_view text, std::size_t at, int limit) const {
    std::string allowed;
    const std::string spelled = Spelled(text, settings_.letters);
    for (std::size_t i = 0; i < spelled.size();) {
        char32_t sign = NextCodePoint(spelled, i);
        bool digit = sign >= '0' && sign <= '9';
        // A minus passes only at the very start of an Integer, before anything else was let
        // through: "--5" becomes "-5".
        bool minus = sign == '-' && at == 0 && allowed.empty() && settings_.kind == InputKind::Integer;
        bool control = sign < 0x20 && !(sign == '\n' && settings_.lines);
        if (control || sign == 0x7F || (settings_.kind != InputKind::Any && !digit && !minus)) continue;
        AppendCodePoint(allowed, sign);
    }
    // The setting tells whether there is a limit at all, because the parameter is the room left,
    // where 0 means full. Cutting comes last, so that signs left out above use up no room.
    if (settings_.limit > 0) allowed.resize(FirstUnits(allowed, std::max(limit, 0)).size());
    return allowed;
}

void InputField::SetTextQuietly(std::string_view text) {
    std::string allowed = Allowed(text, 0, settings_.limit);
    if (allowed == text_) return;
    text_ = std::move(allowed);
    caret_ = anchor_ = text_.size();
    Show();
}

void InputField::SetText(std::string_view text) {
    std::string before = text_;
    SetTextQuietly(text);
    // Compared after filtering, so a text that comes down to what already stands there raises
    // nothing.
    if (text_ != before) InOwnWorld([this] { OnChanged(text_); });
}

void InputField::Insert(std::string_view text) {
    std::string rest = text_.substr(0, Low()) + text_.substr(High());
    // The selected part is already gone from the rest and frees its room: with a limit of 5 and
    // "ell" selected in "hello", three characters may be added.
    std::string added = Allowed(text, Low(), settings_.limit - TextLength(rest));
    // A number's minus stays in front.
    if (settings_.kind == InputKind::Integer && Low() == 0 && rest.starts_with('-')) return;
    if (added.empty() && caret_ == anchor_) return;
    std::size_t at = Low();
    text_ = rest.insert(at, added);
    caret_ = anchor_ = at + added.size();
    Show();
    OnChanged(text_);
}

void InputField::Erase(std::size_t from, std::size_t to) {
    // Covers Backspace at the start and Delete at the end, which arrive as empty ranges and must
    // raise no event.
    if (from >= to) return;
    text_.erase(from, to - from);
    caret_ = anchor_ = from;
    Show();
    OnChanged(text_);
}

// ---- Editing

void InputField::StartEditing() {
    if (editing_ || !UsableNow() || !Running()) return;
    CanvasInput::Select(this);
    editing_ = true;
    done_ = false;
    if (TypedAnew()) SelectAll();
    Device::Current().typingArea = Rectangle().ScreenArea();
    Device::Current().ShowKeyboard(true);
    blinking_ = Start(Blink());
    Show();
}

void InputField::StopEditing() { Stop(false); }

void InputField::Stop(bool done) {
    if (!editing_) return;
    // Cleared before the event, so a handler of OnEnded that stops editing again returns at once.
    editing_ = false;
    done_ = done;
    anchor_ = caret_;
    blinking_.Stop();
    Device::Current().ShowKeyboard(false);
    Show();
    InOwnWorld([this] { OnEnded(text_); });
}

void InputField::CaretToEnd() { MoveCaret(text_.size(), false); }

void InputField::SelectAll() {
    // The anchor is set first, because an extending move leaves it where it is.
    anchor_ = 0;
    MoveCaret(text_.size(), true);
}

void InputField::MoveCaret(std::size_t to, bool extend) {
    caret_ = std::min(to, text_.size());
    if (!extend) anchor_ = caret_;
    // A caret that moves is shown at once, even if it was in the dark half of its blinking.
    caretShown_ = true;
    Show();
}

Routine InputField::Blink() {
    constexpr float HalfSecond = 0.5f;
    float since = Clock::UnscaledTime();
    bool keyboardSeen = false;
    for (caretShown_ = true;; co_await NextFrame()) {
        // The player can close a phone's keyboard, which ends editing. It may take a while to open.
        bool keyboard = Device::Current().KeyboardShown();
        if (Device::Current().phone && keyboardSeen && !keyboard) StopEditing();
        keyboardSeen |= keyboard;
        if (Clock::UnscaledTime() - since < HalfSecond) continue;
        since = Clock::UnscaledTime();
        caretShown_ = !caretShown_;
        Show();
    }
}

void InputField::OnEvent(const InputEvent& event) {
    if (event.kind == InputEvent::Kind::Text && editing_) Insert(event.text);
    // Keys count without editing too, since Enter on a selected field starts it.
    if (event.kind == InputEvent::Kind::KeyDown) OnKey(event);
}

void InputField::OnKey(const InputEvent& event) {
    bool enter = event.key == Key::Return || event.key == Key::KeypadEnter;
    if (!editing_) {
        // Holding the key that ended editing must not begin it again.
        if (enter && !event.repeated) StartEditing();
        return;
    }
    if (Input::KeyHeld(Key::Control)) return OnShortcut(event.key);
    bool extend = Input::KeyHeld(Key::Shift);
    switch (event.key) {
        case Key::Return:
        case Key::KeypadEnter:
            // With several lines Enter is taken for the line break, and Escape is the key that
            // ends editing.
            return settings_.lines ? Insert("\n") : Stop(true);
        case Key::Escape:
            return Stop(false);
        case Key::Backspace:
            return caret_ != anchor_ ? Erase(Low(), High()) : Erase(PreviousCharacter(text_, caret_), caret_);
        case Key::Delete:
            return caret_ != anchor_ ? Erase(Low(), High()) : Erase(caret_, NextCharacter(text_, caret_));
        case Key::Left:
            // Without Shift an arrow first gives up the selection and goes to its end on that
            // side: with 2 to 5 selected, Left leads to 2 and Right to 5.
            return MoveCaret(caret_ != anchor_ && !extend ? Low() : PreviousCharacter(text_, caret_), extend);
        case Key::Right:
            return MoveCaret(caret_ != anchor_ && !extend ? High() : NextCharacter(text_, caret_), extend);
        case Key::Home:
            return MoveCaret(0, extend);
        case Key::End:
            return MoveCaret(text_.size(), extend);
        case Key::Up:
            return MoveLine(-1, extend);
        case Key::Down:
            return MoveLine(1, extend);
        default:
            return;
    }
}

void InputField::MoveLine(int step, bool extend) {
    if (!label_ || label_->Layout().lines.empty()) return;
    const auto& lines = label_->Layout().lines;
    TextLayout::Caret caret = label_->Layout().CaretAt(Shown(caret_));
    // Signed, so that going up from the first line gives -1 and is turned away below instead of
    // wrapping around.
    int line = static_cast<int>(caret.line) + step;
    if (line < 0 || line >= static_cast<int>(lines.size())) return;
    const auto& next = lines[static_cast<std::size_t>(line)];
    // Aims at the middle of the other line's height, at the caret's present distance from the
    // left.
    MoveCaret(SourceOfShown(label_->Layout().SourceAt({caret.x, next.top + next.height / 2})), extend);
}

void InputField::OnShortcut(Key key) {
    std::string selected = text_.substr(Low(), High() - Low());
    if (key == Key::A) SelectAll();
    // A masked text is not copied, and cutting leaves it in place as well.
    if ((key == Key::C || key == Key::X) && !selected.empty() && !settings_.masked) {
        Device::Current().SetClipboard(selected);
        if (key == Key::X) Erase(Low(), High());
    }
    // Pasting passes the same filter and limit as typing.
    if (key == Key::V) Insert(Device::Current().Clipboard());
}

// ---- Pointer

void InputField::OnPointerDown(PointerEvent& event) {
    Control::OnPointerDown(event);
    // Also sets the anchor from which a following drag selects.
    if (editing_) MoveCaret(SourceAt(event.position), false);
}

void InputField::OnPointerClick(PointerEvent& event) {
    if (event.button != PointerButton::Left || editing_) return;
    StartEditing();
    // A field that is typed anew keeps the selection that StartEditing made; in others the caret
    // goes to the click.
    if (!TypedAnew()) MoveCaret(SourceAt(event.position), false);
}

// Only an edited text is marked by dragging; else the list around the field moves.
void InputField::OnDragBegin(PointerEvent& event) {
    if (!editing_) event.HandDragOn();
}
void InputField::OnDrag(PointerEvent& event) { MoveCaret(SourceAt(event.position), true); }

void InputField::OnDisabled() {
    Control::OnDisabled();
    StopEditing();
    if (CanvasInput::Selected() == this) CanvasInput::Select(nullptr);
}

// ---- The picture

void InputField::SetLabel(Label* label) {
    label_ = label;
    if (!label) return;
    // The resting place, from which KeepCaretInSight measures its shift. It must be read before
    // Show, which may move the label.
    labelPosition_ = label->Rectangle().Position();
    Show();
}

void InputField::SetPlaceholder(Label* placeholder) {
    placeholder_ = placeholder;
    Show();
}

std::size_t InputField::Shown(std::size_t at) const {
    // Each character becomes one dot of three bytes: in "éa" the place 2, behind the first letter,
    // is shown at 3, and the end at 6.
    return settings_.masked ? ToCodePoints(text_.substr(0, at)).size() * Dot.size() : at;
}

std::size_t InputField::SourceAt(Vec2 pixel) const {
    if (!label_) return text_.size();
    Rect area = label_->Rectangle().Area();
    Vec2 point = label_->Rectangle().FromScreen(pixel);
    // The layout counts down from the upper left corner, while the area grows upwards: with a low
    // edge at -20 and a height of 40, a point at 15 lies 5 below the top.
    return SourceOfShown(label_->Layout().SourceAt({point.x - area.x, area.y + area.height - point.y}));
}

std::size_t InputField::SourceOfShown(std::size_t shown) const {
    std::size_t at = 0;
    while (at < text_.size() && Shown(at) < shown) at = NextCharacter(text_, at);
    // The first character boundary shown at or behind the given place, so a place within a dot
    // leads behind it.
    return at;
}

void InputField::Show() {
    if (placeholder_) placeholder_->SetEnabled(text_.empty());
    if (!label_) return;
    std::string shown = text_;
    if (settings_.masked) {
        shown.clear();
        for (std::size_t i = ToCodePoints(text_).size(); i > 0; --i) shown += Dot;
    }
    label_->SetText(std::move(shown));
    std::optional<Label::Caret> caret;
    if (editing_) caret = {Shown(caret_), Shown(Low()), Shown(High()), caretShown_};
    label_->SetCaret(caret);
    // Comes after the new text, because it reads the label's layout.
    KeepCaretInSight();
}

/// A text that is larger than its label moves within it.
void InputField::KeepCaretInSight() {
    UiRect& rect = label_->Rectangle();
    const TextLayout& layout = label_->Layout();
    // The shift stays zero without editing or where the text fits, which brings the label back to
    // its resting place.
    Vec2 size = rect.Size(), shift(0);
    if (editing_ && !layout.lines.empty()) {
        TextLayout::Caret caret = layout.CaretAt(Shown(caret_));
        const TextLayout::Line& line = layout.lines[caret.line];
        Vec2 now = rect.Position() - labelPosition_;
        if (layout.size.x > size.x) {
            float end = size.x - CaretWidth;
            // Starts from the present shift, so the text moves only as far as it must. With a
            // width of 100 and the caret at 150, a shift of 0 becomes -51.5, which puts the caret
            // at the right edge with room for its own width.
            shift.x = Clamp(now.x, -caret.x, end - caret.x);
            // Keeps a long line from leaving a gap at either side, as after erasing at its end.
            shift.x = Clamp(shift.x, end - line.left - line.width, -line.left);
        }
        // Upwards is positive here: a line at 80 with a height of 20, in a label 60 high, needs a
        // shift of at least 40.
        if (layout.size.y > size.y) shift.y = Clamp(now.y, line.top + line.height - size.y, line.top);
    }
    rect.SetPosition(labelPosition_ + shift);
}

}  // namespace Engine
}  // namespace ZoMobile
