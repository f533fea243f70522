#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/window_frame.h"

namespace ZoMobile {

/// A line of an NPC's menu; it may do nothing.
struct MenuItem {
    std::string caption;
    std::function<void()> action{};
};

/// The panel in which an NPC speaks: portrait, name, words, and a column of buttons. Many scroll, all but the
/// last one.
class NpcMenuPanel {
public:
    NpcMenuPanel();

    /// False without a canvas.
    bool Ensure() { return frame_.View() != nullptr; }
    bool Visible() const { return frame_.Visible(); }
    /// Every button hides the panel before it acts.
    void Open(const std::string& title, std::string body, Ref<Sprite> portrait, std::vector<MenuItem> items);
    void Close() { frame_.Hide(); }
    /// As it was last shown.
    std::string Title() const { return title_ ? title_->Text() : ""; }

private:
    void Build(LayoutView& view);
    void AddRow(Parent column, int place, int number, MenuItem item);

    WindowFrame frame_;
    Ref<Texture> atlas_;
    Ref<Image> face_;
    Ref<Label> title_, talk_;
    Ref<ScrollView> scroll_, rows_;
    Ref<UiRect> last_, bottom_;
};

}  // namespace ZoMobile
