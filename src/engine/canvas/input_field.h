#pragma once

#include <algorithm>
#include <string>

#include "base/letters.h"
#include "engine/canvas/control.h"
#include "engine/canvas/label.h"

namespace ZoMobile {
inline namespace Engine {

enum class InputKind : std::uint8_t {
    Any,
    Digits,
    Integer  ///< digits after an optional minus
};

/// A text that the player types, on one line or several, with the device's keyboard.
///
/// A tap selects the field and starts editing. Enter ends editing but leaves the field selected, and the next
/// Enter starts it again; a press elsewhere ends both. A number is selected when its editing starts, so that
/// another one typed takes its place.
class InputField final : public Control, public PointerClickHandler, public DragHandler {
public:
    struct Settings {
        int limit = 0;  ///< in characters as the game counts them; 0 for none
        InputKind kind = InputKind::Any;
        LetterSet letters = LetterSet::Game;  ///< those that will arrive; others are spelled with them
        bool masked = false;
        bool lines = false;  ///< Enter begins a new line
        bool anew = false;   ///< what stands there is selected when editing starts, as a number is

        template <class Visitor>
        void Fields(Visitor& field) {
            field("limit", limit);
            field("kind", kind);
            field("letters", letters);
            field("masked", masked);
            field("lines", lines);
            field("anew", anew);
        }
    };
    const Settings& GetSettings() const { return settings_; }
    void SetSettings(const Settings& settings);

    const std::string& Text() const { return text_; }
    /// Keeps the caret where nothing changes. What the settings do not allow is left out.
    void SetText(std::string_view text);
    /// Without the event.
    void SetTextQuietly(std::string_view text);

    bool Editing() const { return editing_; }
    /// Selects the field and opens the device's keyboard.
    void StartEditing();
    void StopEditing();
    void CaretToEnd();
    /// Editing ended by Enter or by the "done" key of the device's keyboard, and not by a press elsewhere.
    bool EndedWithDone() const { return done_; }

    Event<> OnSelected;
    Event<const std::string&> OnChanged;
    /// Editing has ended. The key that did it still reads as pressed in this frame.
    Event<const std::string&> OnEnded;

    /// Where the text is shown, and what stands there while it is empty.
    void SetLabel(Label* label);
    void SetPlaceholder(Label* placeholder);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Control::Fields(field);
        settings_.Fields(field);
        field("text", text_);
        field("label", label_);
        field("placeholder", placeholder_);
        field("labelPosition", labelPosition_);
    }

private:
    friend class CanvasInput;
    void OnEvent(const InputEvent& event);
    void OnKey(const InputEvent& event);
    void OnShortcut(Key key);
    void Stop(bool done);

    /// Puts a text in place of the selected part.
    void Insert(std::string_view text);
    void Erase(std::size_t from, std::size_t to);
    std::string Allowed(std::string_view text, std::size_t at, int limit) const;
    bool TypedAnew() const { return settings_.anew || settings_.kind != InputKind::Any; }
    void MoveCaret(std::size_t to, bool extend);
    void SelectAll();
    void MoveLine(int step, bool extend);
    std::size_t Low() const { return std::min(caret_, anchor_); }
    std::size_t High() const { return std::max(caret_, anchor_); }

    // A masked text is shown as dots, so places in it are not those in the text.
    std::size_t Shown(std::size_t at) const;
    std::size_t SourceOfShown(std::size_t shown) const;
    std::size_t SourceAt(Vec2 pixel) const;
    void Show();
    void KeepCaretInSight();
    Routine Blink();

    Settings settings_;
    std::string text_;
    std::size_t caret_ = 0, anchor_ = 0;  ///< in bytes; the selected part lies between them
    Ref<Label> label_, placeholder_;
    Vec2 labelPosition_{0};
    RoutineRunner::Handle blinking_;
    bool editing_ = false, done_ = false, caretShown_ = true;
};

}  // namespace Engine
}  // namespace ZoMobile
