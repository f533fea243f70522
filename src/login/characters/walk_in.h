#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Lets a figure walk towards the camera for a moment, before its player enters the game.
class ZoChrSelectWalkIn final : public Component {
public:
    static constexpr float Duration = 1.8f;

    static void Begin(SceneObject& actor, SceneObject& camera);

    void OnFrame() override;

private:
    void Play(int actionId, const char* name);

    Ref<SceneObject> target_;
    float endAt_ = 0;
};

}  // namespace ZoMobile
