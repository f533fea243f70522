/*
 * Holds the state of the NPC shop window between session events and taps. One set of cells covers
 * products, bag and basket, and selling_ decides which of the two baskets the basket cells mean.
 * The quantity prompt splits an action in two, so the item it asks about is parked in fields until
 * Commit. Sending a basket does the same with submittedSell_ and waiting_ until the server
 * answers.
 */
#pragma once

#include "core/session_follower.h"
#include "session/merchants/basket.h"
#include "ui/items/item_tooltip.h"
#include "ui/widgets/count_prompt.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// The shop of an NPC: its products, the bag, and a basket each for buying and for selling.
class ZoMerchantWindow final : public SessionFollower {
public:
    // The frame is missing until the window is first built, and that counts as hidden.
    bool Visible() const { return frame_ && frame_->Visible(); }
    void OnFrame() override;

private:
    static constexpr int PageSize = 24;
    /// As the layout's areas are marked.
    enum class CellKind { Product = 3, Bag = 11, Basket = 20 };
    struct Cell {
        CellKind kind;
        // Counts within its kind: the place on the current page, the slot in the bag, or the index
        // in the open basket.
        int position;
        Ref<MerchantSlot> slot;
    };

    void Bind(TarrowOnlineSession& session) override;
    // Losing the session also discards both baskets.
    void Unbind() override { Close(); }
    void Open(std::int32_t group);
    void Close();
    void OnResult(bool success, std::uint8_t code);
    void InventoryChanged();

    void SelectCell(const Cell& cell);
    void SelectBagCell(int position);
    void DropCell(const Cell& cell, SceneObject* onto);
    void InspectCell(const Cell& cell);
    void AskQuantity(const std::string& title, int value);
    bool AddPurchase(std::uint16_t count);
    void AddSale(int position, std::uint16_t count);
    void Commit();
    void CommitBasket();
    void ClearBasket();
    void SwitchTab(bool sell);
    void TurnPage(int by);

    bool Busy() const;
    ZoInventory& Inventory() const;
    const ZoMerchantCatalog::Product* ProductAt(int position) const;
    /// What the cell shows.
    ZoItemSlot ItemOf(const Cell& cell) const;
    // 0 where it is not known.
    static std::uint64_t BuyPrice(const ZoMerchantCatalog::Product& product);
    std::uint64_t SellPrice(std::uint32_t itemId) const;
    std::string SellAddedText(std::uint32_t itemId, int count) const;

    // shop_view.cpp
    bool EnsureBuilt();
    void Build(LayoutView& frame, const ZoUif::Node& layout);
    void BuildTexts(const ZoUif::Node& layout);
    void BuildCells(const ZoUif::Node& layout);
    void Refresh();
    void RefreshSums();
    // Needs the built view, since status_ is used without a check.
    void SetStatus(std::string text) { status_->SetText(std::move(text)); }

    ZoMerchantBasket basket_;
    std::vector<ZoMerchantCatalog::Product> products_;
    // The product a purchase prompt asks about, held as a copy apart from products_.
    ZoMerchantCatalog::Product quantityProduct_;
    // pendingSellPosition_ is the bag slot a sale prompt asks about, or -1 when the prompt is for
    // a purchase.
    int page_ = 0, pendingSellPosition_ = -1;
    std::uint32_t pendingSellItem_ = 0;
    // selling_ is the open tab; submittedSell_ is the basket last sent and stays put when the tab
    // changes.
    bool selling_ = false, submittedSell_ = false;
    bool waiting_ = false;  ///< for the answer to a basket

    std::unique_ptr<WindowFrame> frame_;
    std::unique_ptr<LayoutView> view_;
    std::unique_ptr<ZoClientCountPrompt> prompt_;
    ZoItemTooltipWindow tooltip_;
    std::vector<Cell> cells_;
    Ref<Label> title_, pageLabel_, pageMax_, status_, balance_, total_, totalLabel_, weight_;
    // Active while the prompt is visible.
    Ref<SceneObject> modalBlocker_;
};

}  // namespace ZoMobile
