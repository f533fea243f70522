#pragma once

#include <optional>
#include <string>

#include "effects/fx_drawing.h"

namespace ZoMobile {

/// Fire, ice, lightning and poison on weapons that have no effect of their own.
class ZoOfficialWeaponFx {
public:
    /// The effect's object, below the weapon; null, with nothing left behind, when there is none.
    static SceneObject* TryAttach(SceneObject& weapon, const std::string& stem, const std::string& element);

    struct UiFrames {
        Frames frames;
        float framesPerSecond = 0;
    };
    /// The same pictures for an icon; null when there are none.
    static const UiFrames* TryGetUiFrames(const std::string& stem, const std::string& element);
};

}  // namespace ZoMobile
