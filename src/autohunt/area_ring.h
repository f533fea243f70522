#pragma once

#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class MeshRenderer;
class Texture;
}  // namespace Engine
class ZoGenieWindow;

/// The disc on the ground that shows how far the hunt goes: around its origin while it runs, and around the
/// player for a while after the range was changed.
class ZoGenieAreaRing final : public Component {
public:
    /// The player's choice, for all characters.
    static bool SwitchedOn();
    static void Switch(bool on);

    Ref<ZoGenieWindow> Window;

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    bool MakeObjects();
    void Build(Vec3 center, float radius);
    void TurnTexture();

    Ref<MeshRenderer> zone_;
    bool textureMissing_ = false;
    float fade_ = 0, rebuiltAt_ = -10;
    Vec3 builtCenter_{0};
    float builtRadius_ = 0;    ///< 0 when it has to be built
    std::vector<Vec2> polar_;  ///< places in the picture, from its middle
};

}  // namespace ZoMobile
