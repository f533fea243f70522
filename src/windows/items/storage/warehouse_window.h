#pragma once

#include <memory>
#include <vector>

#include "ui/items/item_tooltip.h"
#include "ui/window.h"

namespace ZoMobile {

class ZoClientCountPrompt;

/// A page of the own or the clan's warehouse over the bag. It opens when the server sends the contents. Items
/// move by a tap on them and one on their goal, or by a drag.
class ZoWarehouseWindow final : public ZoWindow {
public:
    ZoWarehouseWindow();
    ~ZoWarehouseWindow() override;

private:
    struct Cell {
        bool bank;
        std::uint8_t position;
        Ref<MerchantSlot> view;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& frame) override;
    void AddCell(bool bank, std::uint8_t position, SceneObject& area);
    void OnClosed() override;
    void Begin();
    void Refresh();
    void Turn(int pages);
    void Status(const char* text);
    void OnResult(std::uint8_t operation, bool success);

    const ZoItemSlot& ItemOf(const Cell& cell) const;
    void Select(const Cell& cell);
    void Drop(const Cell& from, SceneObject* target);
    /// Without a goal it goes to the other side, wherever there is room.
    void Move(const Cell& from, const Cell* to);
    const Cell* AutoTarget(const Cell& from, bool bank) const;
    void ShowCoinPrompt(bool deposit);
    void ConfirmCoin();

    std::unique_ptr<LayoutView> view_;
    std::vector<Cell> cells_;  ///< in the order of the layout
    Ref<Label> status_, wallet_, stored_;
    std::unique_ptr<ZoClientCountPrompt> coinPrompt_;
    ZoItemTooltipWindow tooltip_;
    const Cell* selected_ = nullptr;
    std::uint8_t page_ = 0;
    bool depositCoins_ = false;
};

}  // namespace ZoMobile
