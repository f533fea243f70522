#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/elements.h"
#include "windows/chat/chat_history.h"

namespace ZoMobile {

class LayoutView;

/// What is seen of the chat: the log, the line that is typed, and the buttons around them. It stands in the
/// lower left corner, above the taskbar.
class ChatPanel {
public:
    /// Throws DataError when the layout cannot be read. Taps on buttons are reported by their ids, in small
    /// letters.
    ChatPanel(Canvas& canvas, std::function<void(const std::string&)> tapped);
    ~ChatPanel();

    /// Fills the panel in the colour of its look.
    Image& Ground() const { return *ground_; }
    /// The line that is typed; null when the layout has none.
    InputField* Input() const { return input_.Get(); }
    void FocusInput();
    void SetHint(std::string hint);
    /// The button that sends the line.
    Button* Send() const { return send_.Get(); }

    /// Follows the newest line unless older ones are being read.
    void Show(const ChatHistory& history);
    void Scroll(int lines);
    void Check(std::string_view button, bool on);
    /// Ticked like the others, and in a colour of its own.
    void CheckChannel(std::string_view button, bool on);
    void ToggleFilter();

    /// For the list of players, which stands in a column of the same layout; hidden, the rest closes the gap.
    const LayoutView& View() const { return *view_; }
    void ShowPlayersColumn(bool shown);

    // What the player has chosen; stored by Save.
    void NextLook();
    void ToggleLock();
    /// Only what was changed is taken from here; another client may have stored other choices meanwhile.
    void Save(const ChatHistory& history, std::string_view changed) const;
    static void Restore(ChatHistory& history);

    /// Once a frame.
    void Tick();

private:
    /// What is shown: everything on a dark ground, without a ground, only the log, nothing but the line while
    /// it is typed, or everything on a darker ground.
    enum class Look { Dark, Clear, LogOnly, Hidden, Darker };

    void BuildLog(SceneObject& area);
    void BuildInput(SceneObject& area);
    void FitToCanvas();
    void ShowLook();
    void FitLog();
    void PlaceIcons();
    std::string Indent() const;

    std::unique_ptr<LayoutView> view_;
    Ref<Image> ground_;
    Ref<ScrollView> scroll_;
    Ref<Label> log_, hint_;
    Ref<InputField> input_;
    Ref<Button> send_;
    std::vector<std::pair<Ref<Label>, float>> captions_;  ///< of the layout, and their sizes there
    std::vector<Ref<Image>> icons_;
    std::vector<ChatHistory::Text::Mark> marks_;

    Look look_ = Look::Dark;
    bool locked_ = false, filtering_ = false, focusing_ = false, wasEditing_ = false;
    bool fitting_ = false, readsOlder_ = false, playersColumn_ = true;
    Vec2 fittedFor_{0};
};

}  // namespace ZoMobile
