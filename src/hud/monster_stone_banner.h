#pragma once

#include <optional>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

/// How long the mission of a monster stone or of the mountain still runs, and when the player is sent out.
class ZoMonsterStoneBanner final : public SessionFollower {
public:
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Shown {
        int seconds;
        bool completed, mountain;
        friend bool operator==(const Shown&, const Shown&) = default;
    };

    void Bind(TarrowOnlineSession&) override {}
    /// Nothing while there is nothing to tell.
    std::optional<Shown> Now() const;
    bool Build();
    void Move(Vec2 by);

    Ref<UiRect> panel_, body_;
    Ref<Label> title_, line1_, line2_;
    float scale_ = 1;
    std::optional<Shown> shown_;
};

}  // namespace ZoMobile
