/*
 * Fills the generator's two paged lists: what the chosen piece can yield, and which items are
 * blocked. Tapping a yield adds its id to blockList_, tapping a blocked item removes it, and both
 * redraw the two lists so that the tint and the pages agree. Such edits stay in memory, marked by
 * blockUpdated_, until Save sends and keeps them or BlockReset clears the list.
 */
#include <fmt/format.h>

#include "base/numbers.h"
#include "engine/canvas/pointer.h"
#include "session/self/kept.h"
#include "session/self/self.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/item_icons.h"
#include "windows/merchants/upgrades/chaotic_window.h"

namespace ZoMobile {

namespace {

// DropTapped refuses to block this id.
constexpr std::uint32_t NoBlockItem = 900000000;
constexpr Color Sealed{1, 0.35f, 0.35f, 0.85f};

void Say(const char* text) { ZoInformationBox::Write(text, 0xFF6F00); }
// Rounds up and never gives less than one: 29 entries in 28 cells are 2 pages, none are "1/1".
int PagesOf(std::size_t count, int cells) { return std::max(1, (int(count) + cells - 1) / cells); }

}  // namespace

void ZoChaoticWindow::DropList(std::uint32_t gold, const std::vector<ChaoticFamily::Drop>& drops) {
    if (!Visible()) return;
    drops_ = drops;
    View().Text("reqoah", Grouped(gold));
    View().Active("resultx", true);
    View().Active("blockx", true);
    ShowDrops(1);
    ShowBlocked(blockPage_);
}

// Pages count from 1 and are clamped, so callers may step past either end. Cell 0 of page 2 is
// entry 28.
void ZoChaoticWindow::ShowDrops(int page) {
    const int pages = PagesOf(drops_.size(), DropCells);
    dropPage_ = Clamp(page, 1, pages);
    View().Text("strpagex", fmt::format("{}/{}", dropPage_, pages));
    for (int i = 0; i < DropCells; ++i) {
        const auto at = std::size_t((dropPage_ - 1) * DropCells + i);
        // A drop without a value or an icon leaves its cell blank. The cell's item is then 0,
        // which DropTapped ignores.
        const bool shown = at < drops_.size() && drops_[at].Value != 0 && ZoItemIcons::Get(drops_[at].ItemId);
        Cell& cell = dropCells_[i];
        cell.item = shown ? drops_[at].ItemId : 0;
        ShowItemIcon(cell.icon.Get(), cell.item,
                     std::ranges::count(blockList_, cell.item) ? Sealed : Color(1));
        View().Text("ar_count_" + std::to_string(i + 1),
                    shown ? Fixed(std::min(drops_[at].Value / 100.0, 100.0), 2) + "%" : " ");
    }
}

// The clamp also serves removals: when 22 entries become 21, page 2 no longer exists and page 1 is
// shown.
void ZoChaoticWindow::ShowBlocked(int page) {
    const int pages = PagesOf(blockList_.size(), BlockCells);
    blockPage_ = Clamp(page, 1, pages);
    View().Text("strpagex3", fmt::format("{}/{}", blockPage_, pages));
    for (int i = 0; i < BlockCells; ++i) {
        const auto at = std::size_t((blockPage_ - 1) * BlockCells + i);
        blockCells_[i].item = at < blockList_.size() ? blockList_[at] : 0;
        ShowItemIcon(blockCells_[i].icon.Get(), blockCells_[i].item);
    }
}

void ZoChaoticWindow::DropTapped(int cell) {
    const std::uint32_t item = dropCells_[cell].item;
    if (item == 0 || item == NoBlockItem || std::ranges::count(blockList_, item)) return;
    if (blockList_.size() >= ChaoticFamily::MostBlocked) return Say("You can add a maximum of 300 items.");
    blockList_.push_back(item);
    blockUpdated_ = true;
    // Goes to the last page, where the new entry stands.
    ShowBlocked(PagesOf(blockList_.size(), BlockCells));
    ShowDrops(dropPage_);
}

void ZoChaoticWindow::BlockTapped(int cell) {
    CanvasInput::HearOnce();
    // Nothing erased means nothing to redraw and no unsaved change.
    if (std::erase(blockList_, blockCells_[cell].item) == 0) return;
    blockUpdated_ = true;
    ShowBlocked(blockPage_);
    ShowDrops(dropPage_);
}

// Runs at each opening. Unsaved edits win over the kept list, so closing and reopening the window
// does not lose them.
void ZoChaoticWindow::LoadBlocked() {
    if (Session() && !blockUpdated_)
        blockList_ = KeptItems(Kept::BlockedExchanges, Session()->Self().SelfInfo().Name);
}

// Needs a session, as the list is kept under the player's name.
void ZoChaoticWindow::KeepBlocked() {
    KeepItems(Kept::BlockedExchanges, Session()->Self().SelfInfo().Name, blockList_);
    blockUpdated_ = false;
}

void ZoChaoticWindow::Save() {
    // Also unchanged: the server may have forgotten it.
    if (!Session() || !Session()->Chaotic().SaveChaoticBlockList(blockList_)) return;
    KeepBlocked();
    Say("Chaotic Block List has been updated.");
}

// Only asks. The list is cleared in BlockReset, when the server's reset arrives.
void ZoChaoticWindow::AskReset() {
    if (blockList_.empty()) return Say("The list is already empty.");
    if (Session()) Session()->Chaotic().ResetChaoticBlockList();
}

void ZoChaoticWindow::BlockReset() {
    blockList_.clear();
    KeepBlocked();
    // The reset can arrive while the window is closed; opening it draws the lists later.
    if (Visible()) {
        ShowBlocked(1);
        ShowDrops(dropPage_);
    }
    Say("Chaotic Block List has been cleared.");
}

}  // namespace ZoMobile
