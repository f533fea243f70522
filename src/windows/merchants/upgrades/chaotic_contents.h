#pragma once

#include <array>
#include <deque>
#include <unordered_map>

#include "session/merchants/chaotic.h"
#include "ui/items/item_tooltip.h"
#include "ui/window.h"

namespace ZoMobile {

/// Tells the bag which of its items the exchange generator takes, and shows what one of them can yield.
class ZoChaoticContentsWindow final : public ZoWindow {
public:
    // For the current client. The index is that of the inventory: the bag begins at 14.
    /// False until the server has answered; the bag is redrawn then.
    static bool IsBreakable(std::uint32_t itemId, int index);
    /// The window opens with the answer.
    static bool Request(int index);
    static bool ChaoticGeneratorOpen();

    ZoChaoticContentsWindow();
    void OnFrame() override;

private:
    static constexpr int PageSize = 25;
    struct Probe {
        std::uint32_t item = 0;
        int index = 0;
    };
    struct Cell {
        Ref<Image> icon;
        Ref<Label> count;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Build(LayoutView& view) override;
    void OnClosed() override { tip_.Hide(); }

    std::uint32_t ItemAt(int index) const;
    bool Ask(int index);
    void Received(std::uint32_t item, const std::vector<ChaoticFamily::Drop>& drops);
    void ShowPage(int page);
    void ShowTip(int cell);

    std::unordered_map<std::uint32_t, bool> breakable_;
    std::deque<Probe> probes_;
    float nextProbe_ = 0;       ///< until then the last question's answer is awaited
    std::uint32_t wanted_ = 0;  ///< whose contents the player waits for
    float wantedUntil_ = 0;

    std::vector<ChaoticFamily::Drop> items_;
    int page_ = 0;
    std::array<Cell, PageSize> cells_;
    Ref<Label> title_, pageLabel_, statusText_;
    ZoItemTooltipWindow tip_;
};

}  // namespace ZoMobile
