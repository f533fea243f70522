#pragma once

#include "character/legacy/common.h"

namespace ZoMobile {

inline namespace Engine {
class ClipPlayer;
}

/// On the model of a weapon: loops the motion that it has of its own.
class ZoNativeWeaponIdle final : public Component {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder;

    /// With the clips and the avatar at and below that path.
    void Configure(const std::string& resourcePath);

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    Ref<ClipPlayer> player_;      ///< with an avatar
    Ref<AnimationClip> sampled_;  ///< without one
    float sampleStartedAt_ = 0;
};

// Retired. Scenes may still carry them; all that they do is to go.

class ZoExactNativeIdle final : public Component {
public:
    static bool Configure(SceneObject* actor) {
        if (actor) Legacy::Remove<ZoExactNativeIdle>(*actor);
        return false;
    }
    bool IsOwningIdle() const { return false; }
    static bool IsActiveOn(const SceneObject*) { return false; }
    static SceneObject* FindNativeRoot(const SceneObject*, int /*race*/) { return nullptr; }
    static bool IsPriestNative(const SceneObject*) { return false; }
};

class ZoExactPanelIdle final : public Component {
public:
    static void Configure(SceneObject* actor) {
        if (actor) Legacy::Remove<ZoExactPanelIdle>(*actor);
    }
};

}  // namespace ZoMobile
