#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// Where a window comes from and how it stands on the screen.
struct WindowLayout {
    std::string resource{};  ///< its pictures lie in the same folder; none for a window that code fills
    Vec2 size{0};            ///< of such a one
    int order = 0;           ///< a dialog opened from another window has a higher one
    float maxScale = 1;      ///< grows to that where there is room, and shrinks where there is too little
    float touchScale = 0;    ///< the same on touch screens, if it differs
    Vec2 anchor = Corner::Center;
    Vec2 offset{0};
    bool mayLackPictures = false;                  ///< missing ones are logged; else there is no such window
    std::string_view tag = "ZOMOBILE_WINDOW_UIF";  ///< of the log line that says why there is no such window

    /// In place of the plain style with the pictures of the layout's own folder.
    std::optional<LayoutStyle> style{};
    /// For a window that has a fallback for every node: where its layout is missing or broken, it is made
    /// empty, of `size`.
    bool mayLackLayout = false;
    /// `anchor` and the room that it may take are those of the part of the screen that no notch covers.
    bool inSafeArea = true;
    /// For a window that scales or places itself by rules of its own, in place of `maxScale`: called after it
    /// was put at its anchor, and whenever its room changes. That is the canvas, or the safe part of it.
    std::function<void(UiRect& window, Vec2 room)> fit{};
};

/// The frame that most windows stand in. It is made when it is first shown, above the hotbar of the current
/// client, and fits itself into the screen while it is seen.
class WindowFrame {
public:
    /// `build` prepares the parts of a new window.
    explicit WindowFrame(WindowLayout layout, std::function<void(LayoutView&)> build = nullptr);
    ~WindowFrame();
    WindowFrame(const WindowFrame&) = delete;

    /// Set where somebody looks at the screen: a window that opens is seen a few frames later, once its
    /// pictures have been decoded, instead of holding up the frame.
    static inline bool AwaitsPictures = false;

    /// Those of all clients, made or not.
    static const std::vector<WindowFrame*>& All();
    const std::string& Resource() const { return layout_.resource; }

    /// Makes it if need be, and leaves it hidden; null when it cannot be made.
    LayoutView* View();
    bool Visible() const;
    /// In front of its neighbours; false when it cannot be made.
    bool Show();
    bool Show(Vec2 offset);
    /// With that point of the window at the same point of the screen.
    bool ShowAt(Vec2 anchor, Vec2 offset);
    void Hide();

    /// Cuts off what lies lower than that.
    void Crop(float height);
    /// Shows a button as pressed, or as it was.
    void Check(std::string_view id, bool on);
    /// Amounts from a million on are shortened; none leaves the text empty.
    void PriceText(std::string_view id, std::optional<std::uint64_t> price, bool cash = false);

private:
    WindowLayout layout_;
    std::function<void(LayoutView&)> build_;
    std::unique_ptr<LayoutView> view_;
};

}  // namespace ZoMobile
