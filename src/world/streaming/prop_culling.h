#pragma once

#include <vector>

#include "engine/draw/renderers/renderer.h"
#include "world/streaming/prop_kind.h"

namespace ZoMobile {

struct ZoPerformanceOptions;

/// On the root of a chunk: hides its props by distance and kind. They stay in the way.
class GrestanPropCulling final : public Component {
public:
    /// How far props are seen while the quality options are off.
    void Configure(float distance);
    static bool CategoryAllowed(const ZoPerformanceOptions& options, GrestanPropCategory category);

    /// Whether a piece of decor reaches there that is not seen now.
    bool HidesDecor(Vec3 place) const;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("visibleDistance", visibleDistance_);
        field("updateInterval", updateInterval_);
    }
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    struct Prop {
        Ref<Renderer> renderer;
        GrestanPropCategory category;
        Bounds box{};
        bool visible = false;
    };
    void SettingsChanged();
    void CacheBounds();
    void Cull(Vec3 center);

    float visibleDistance_ = 520, updateInterval_ = 0.5f, nextUpdate_ = 0;
    std::vector<Prop> props_;
    Mat4 placed_{1};  ///< as it stood when the boxes were taken
    Ref<SceneObject> player_;
    Vec3 lastCenter_{0};
    bool refreshVisibility_ = true;
    Subscription settings_;
};

}  // namespace ZoMobile
