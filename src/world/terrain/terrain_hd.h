#pragma once

#include <memory>

#include "engine/scene/scene.h"

namespace ZoMobile {

class ZoTerrainHdState;

/// Dresses a map's classic ground as finely as the options, or the automatic ground detail, allow. It puts
/// itself on the root of each terrain that is loaded.
class ZoTerrainHd final : public Component {
public:
    ZoTerrainHd();
    ~ZoTerrainHd() override;

    static void Bootstrap();
    /// A part of the map has arrived after its scene.
    static void MapRootLoaded(SceneObject& root);

    /// Null for a map that has only its classic ground.
    ZoTerrainHdState* State() const { return state_.get(); }

    /// For tools: dresses a scene's terrain for as long as the result lives.
    static std::unique_ptr<ZoTerrainHdState> EditorPreview(const Scene& scene, int hd, int grass,
                                                           bool shadows);
    static inline int EditorTrees = -1;
    static inline float EditorTreeLimit = 300;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFocus(bool focused) override { focused_ = focused; }
    void OnAfterAnimation() override;

private:
    void Apply();

    std::unique_ptr<ZoTerrainHdState> state_;
    bool focused_ = true;
};

}  // namespace ZoMobile
