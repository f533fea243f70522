#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Shows what skills have made of a player: a giant, a dwarf, or an enemy who cannot be seen. Others who
/// hide, and those who blink, look as always.
class ZoStateVisual final : public Component {
public:
    static ZoStateVisual& For(SceneObject& actor);

    /// 1 and 7 as always, 2 and 6 a giant, 3 a dwarf; others change nothing.
    void ApplyAbnormal(std::uint32_t value);
    /// Anything but 0 hides.
    void ApplyInvisibility(std::uint8_t value);

    void OnFrame() override;

private:
    /// From the user, right now.
    bool Hides() const;
    void Check();

    float scale_ = 1, wantedScale_ = 1;
    bool stealthed_ = false, hidden_ = false;
    float nextCheck_ = 0;
};

}  // namespace ZoMobile
