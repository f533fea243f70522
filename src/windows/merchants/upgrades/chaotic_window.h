#pragma once

#include <array>
#include <bitset>

#include "session/items/inventory.h"
#include "session/merchants/chaotic.h"
#include "ui/window.h"

namespace ZoMobile {

/// The exchange generator: a piece goes in, items come out, and a block list keeps unwanted ones away.
class ZoChaoticWindow final : public ZoWindow {
public:
    ZoChaoticWindow();
    void OnFrame() override;

private:
    static constexpr int DropCells = 28, BlockCells = 21;
    enum Option { Bank, VipBank, Sell, Warrior, Rogue, Mage, Priest, OptionCount };
    struct Cell {
        Ref<Image> icon;
        std::uint32_t item = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override;

    void Click(const std::string& id);
    void RefreshBag();
    void SelectPiece(int position);
    int Count();
    void SetCount(int count);
    void BeginExchange();
    void Switch(Option option);
    void Paint();
    void Result(std::uint32_t item);

    // What a piece can yield, and what of that is blocked (chaotic_lists.cpp).
    void DropList(std::uint32_t gold, const std::vector<ChaoticFamily::Drop>& drops);
    void ShowDrops(int page);
    void ShowBlocked(int page);
    void DropTapped(int cell);
    void BlockTapped(int cell);
    void LoadBlocked();
    void KeepBlocked();
    void Save();
    void AskReset();
    void BlockReset();

    std::array<Ref<Image>, ZoInventory::HaveMax> slotIcons_;
    Ref<Image> pieceIcon_;
    std::array<Cell, 3> results_;  ///< the newest first
    std::array<Cell, DropCells> dropCells_;
    std::array<Cell, BlockCells> blockCells_;
    std::bitset<OptionCount> toggled_;
    int selectedSlot_ = -1, dropSlot_ = -1;
    std::uint32_t selectedId_ = 0;
    std::uint32_t resultsOf_ = 0;  ///< the piece whose list the player has asked for last
    bool running_ = false;

    std::vector<ChaoticFamily::Drop> drops_;
    std::vector<std::uint32_t> blockList_;
    int dropPage_ = 1, blockPage_ = 1;
    bool blockUpdated_ = false;  ///< it has changes that were not saved
};

}  // namespace ZoMobile
