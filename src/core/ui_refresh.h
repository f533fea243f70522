#pragma once

#include "base/vectors.h"
#include "engine/scene/component.h"

namespace ZoMobile {

/// Draws all canvases anew shortly after the screen got another size or the app came back, when phones may
/// have lost glyphs. Once, however long the change takes.
class ZoUiRefreshOnResize final : public Component {
public:
    static void Bootstrap();

    void OnStarted() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;
    void OnPause(bool paused) override;

private:
    void RefreshSoon();

    Vec2 size_{0};
    double refreshAt_ = 0;  ///< 0 when none is due
};

}  // namespace ZoMobile
