#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {
inline namespace Engine {

/// Keeps the system's bars away on phones, which like to bring them back.
class ZoFullscreen final : public Component {
public:
    /// Nothing on a device without such bars.
    static void Boot();
    static void Apply();

    void OnStarted() override { Apply(); }
    void OnFocus(bool focused) override;
    void OnFrame() override;

private:
    double nextCheck_ = 0;
};

}  // namespace Engine
}  // namespace ZoMobile
