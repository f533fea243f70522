#pragma once

#include "engine/canvas/elements.h"

namespace ZoMobile {

class LayoutView;

/// The round icons of the state bar: a report to the makers with the frame rate and ping below it, private
/// messages, and a chat with the support.
class StateIcons {
public:
    void Build(const LayoutView& view);
    void ShowUnread(int total);
    void Tick();

    UiRect* Readout() const;
    /// The rightmost that is seen.
    UiRect* Last() const;
    /// Where the row ends.
    float Right() const { return right_; }

private:
    void Arrange();
    /// One above the other, as the classic profile has them.
    void Stack();
    void AddBadge();
    void AddReadout();
    void Blink();
    void Measure();

    Ref<Image> report_, mail_, mailOn_, messenger_;
    Ref<SceneObject> badge_;
    Ref<Label> count_, readout_;
    int unread_ = 0;
    bool lit_ = false;
    double blinkAt_ = 0, measureAt_ = 0;
    float right_ = 0;
};

}  // namespace ZoMobile
