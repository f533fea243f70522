#pragma once

#include <vector>

#include "engine/canvas/elements.h"

namespace ZoMobile {

struct TempItem;

/// A list of timed items in the middle of the screen, which takes all touches while it is seen. Its owner
/// adds the buttons.
class TempItemPanel final : public Component {
public:
    /// Hidden at first; `art` names the window's picture.
    static TempItemPanel& Make(Canvas& canvas, const char* name, const char* art);
    /// "2 Days", "59 Minutes", "Expired".
    static std::string Remaining(std::uint32_t expiration);

    void Fill(const std::vector<TempItem>& items);
    /// A row was tapped; its frame is there to stand beside.
    std::function<void(const TempItem& item, UiRect& frame)> Selected;

    UiRect& Window() const { return *window_; }
    /// Makes what is painted there a button.
    void AddHit(const char* name, Rect area, std::function<void()> tap);
    void AddCaptioned(const char* caption, float x, float width, std::function<void()> tap);
    /// The tick of a box, hidden.
    SceneObject& AddMark(Vec2 at);

    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

private:
    void AddRow(const TempItem& item);

    Ref<UiRect> window_;
    Ref<ScrollView> list_;
    std::vector<Ref<Image>> marks_;
};

}  // namespace ZoMobile
