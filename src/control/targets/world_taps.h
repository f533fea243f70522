#pragma once

#include <functional>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

struct IDamageable;
class NetworkTarget;
class WorldObjectEvent;
class ZoCswMapObject;

/// Parts of the interface around which taps do not mean the world either, such as the hotbar.
struct TapShield {
    virtual ~TapShield() = default;
    virtual bool Covers(Vec2 pixel) const = 0;
};

/// Understands what the user taps in the world: uses things, talks to NPCs, and selects whoever stands there.
/// It stands on the own character.
class WorldTaps final : public Component {
public:
    void OnFrame() override;

    /// Hands a tapped gate to the client's warp window; false when it has none.
    static inline std::function<bool(const WorldObjectEvent&)> OpenWarp;

private:
    struct Press {
        int pointer;
        Vec2 position;
        float time;
        bool onWorld;
    };
    static bool BeganOnWorld(int pointer, Vec2 pixel);
    static bool OnWorld(Vec2 pixel);
    void End(const Press& press, Vec2 pixel);
    void Tap(Vec2 pixel);
    void UseOfCastle(const ZoCswMapObject& part);
    void Select(IDamageable* target);
    static void TalkTo(const NetworkTarget& target);

    std::vector<Press> presses_;
};

}  // namespace ZoMobile
