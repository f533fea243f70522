#pragma once

#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

class SparkRenderer;

/// The burst on whom the bearer of a windforce has hit. It ends by itself.
class ZoFarholtWindforceHitFx final : public Component {
public:
    static void Spawn(Vec3 position, const Quat& rotation);
    void OnAfterAnimation() override;

private:
    std::vector<Ref<SparkRenderer>> emitters_;  ///< one for each part of the file
    float elapsed_ = 0, stopAfter_ = 0;
};

}  // namespace ZoMobile
