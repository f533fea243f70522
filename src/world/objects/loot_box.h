#pragma once

#include <functional>

#include "actors/tappable.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// The box on the ground in which a bundle of loot lies. It goes by itself after a while.
class ZoLootBundleWorldObject final : public Component, public Tappable {
public:
    void Init(std::uint32_t bundleId, Vec3 position);
    std::uint32_t BundleId() const { return bundleId_; }

    // The loot window fills them in.
    std::function<void()> Opened, Expired;

    bool OnWorldTap() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool BuildPcBox();
    void BuildFallbackBox();
    void PlayFx();

    std::uint32_t bundleId_ = 0;
    float nextFx_ = 0;
    Ref<SceneObject> fx_;
};

}  // namespace ZoMobile
