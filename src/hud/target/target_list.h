#pragma once

#include <array>

#include "engine/canvas/elements.h"

namespace ZoMobile {

class NetworkTarget;

/// The six nearest monsters, to be selected by a tap, and the button that shows them. It goes on the HUD's
/// object; no HUD has it by itself.
class NearbyTargetList final : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Row {
        Ref<Label> label;
        Ref<NetworkTarget> target;
    };
    void SetOpen(bool open);
    void Refresh(Vec3 origin);
    void Layout();

    Ref<UiRect> list_;
    Ref<Label> toggle_;
    std::array<Row, 6> rows_;
    float nextRefresh_ = 0;
};

}  // namespace ZoMobile
