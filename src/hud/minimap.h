#pragma once

#include "engine/scene/component.h"
#include "ui/window_frame.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
}

/// The world from above, around the own character: no map but a live picture, taken a few times a second.
class ZoMiniMapWindow final : public Component {
public:
    ZoMiniMapWindow();

    bool Visible() const { return frame_.Visible(); }
    void Toggle();

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    void Build(LayoutView& view);
    void AddCamera();
    void Zoom(float factor);
    void Fold();
    /// A picture in this frame, when it is time for one.
    void Film(Vec3 player);

    WindowFrame frame_;
    Ref<Camera> camera_;
    Ref<Label> position_, zone_;
    Ref<UiRect> marker_;
    float span_ = 120;  ///< from edge to edge, in metres
    float nextPicture_ = 0;
    bool folded_ = false;
};

}  // namespace ZoMobile
