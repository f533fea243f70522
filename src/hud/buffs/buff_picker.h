#pragma once

#include <optional>
#include <vector>

#include "hud/buffs/buff.h"

namespace ZoMobile {

/// The buffs of which one may be made to last longer.
class BuffPicker {
public:
    std::function<void(std::uint32_t skillId)> Picked;

    /// Above the anchor, or low in the middle of the screen.
    void Open(Canvas& canvas, const UiRect* anchor);
    void Close();
    bool IsOpen() const { return panel_ && panel_->Owner().Active(); }
    /// Closes it when its time is over.
    void Refresh(const std::vector<const Buff*>& candidates);
    void Destroy();

private:
    void Rebuild(const std::vector<const Buff*>& candidates);

    Ref<UiRect> panel_;
    Vec2 anchor_{0};
    float until_ = 0;
    std::optional<std::vector<std::uint32_t>> drawn_;
    std::vector<Ref<Label>> times_;
};

}  // namespace ZoMobile
