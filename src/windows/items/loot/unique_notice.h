#pragma once

#include <deque>
#include <optional>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

/// A banner for each unique item that the character picks up, one after another.
class ZoUniqueItemNotice final : public SessionFollower {
public:
    static bool IsUnique(std::uint32_t itemId);

    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    bool Build();
    void Present(std::uint32_t itemId);
    void Fit();

    std::deque<std::uint32_t> queue_;
    Ref<UiGroup> banner_;
    Ref<Image> icon_;
    Ref<Label> name_;
    std::optional<float> shownAt_;
};

}  // namespace ZoMobile
