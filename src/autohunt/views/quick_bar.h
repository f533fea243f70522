#pragma once

#include "autohunt/views/layout_renderer.h"
#include "ui/widgets/changing_spot.h"

namespace ZoMobile {

/// The small window that is always there: start and stop, the hours left, and up to three monsters.
class GenieQuickBar {
public:
    GenieQuickBar(ZoGenieWindow& genie, Canvas& canvas, ZoUif::Node layout, const ZoUif::Node& mainLayout);

    GenieFrame& Frame() { return frame_; }
    void Draw();

private:
    void ShowHours();
    /// The header shows the sign for start or for stop; its buttons lie over it, unseen.
    void DecorateQuickButtons(SceneObject& bar, bool active);

    ZoGenieWindow& genie_;
    const ZoUif::Node layout_;
    const float scale_;
    GenieFrame frame_;
    GenieLayoutRenderer renderer_;
    ChangingSpot startOrStop_;
    Ref<Sprite> headers_[2];  ///< with the sign for start, and for stop
};

}  // namespace ZoMobile
