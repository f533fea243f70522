#pragma once

#include <optional>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

/// Each item that is picked up shows beside the character, and spirals into its head.
class ZoLootIconFly final : public SessionFollower {
public:
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    struct Flyer {
        Ref<Image> frame, icon;
        float born = 0, angle = 0;
        std::optional<Vec2> center{};  ///< fixed when it starts
    };

    void Bind(TarrowOnlineSession& session) override;
    void Launch(const Ref<Sprite>& icon);
    Flyer MakeFlyer();
    Vec2 Target() const;
    static void Show(const Flyer& flyer, float age);

    Ref<Canvas> canvas_;
    std::vector<Flyer> active_, pool_;
    float nextSlotTime_ = 0;
    int slot_ = 0;  ///< in the fan of icons that came close together
};

}  // namespace ZoMobile
