/*
 * Keeps the list of bag positions laid on the anvil: place 0 holds the item, the places after it
 * hold scrolls, and -1 marks an empty place. Taps arrive in ToggleBag and drags in Drop, and a new
 * placement ends in RefreshPreview, which drops the old rate and schedules a request for a new
 * one. Compact keeps the scrolls pushed together, and Complete depends on that, since it looks at
 * the first scroll place only. After a bag change, InventoryChanged compares the bag with
 * remembered_ and prunes what is gone.
 */
#include <fmt/format.h>

#include "base/clock.h"
#include "base/text.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "windows/merchants/upgrades/anvil_window.h"

namespace ZoMobile {

namespace {

constexpr const char *ChooseItem = "Önce yükseltilecek eşyayı, sonra parşömeni seç.",
                     *Asking = "Oran sunucudan alınıyor...";

std::string Describe(std::uint32_t item) {
    return fmt::format(" parsomen {} malzeme {} : {}", TrueOrFalse(ZoAnvilWindow::IsUpgradeMaterial(item)),
                       TrueOrFalse(ZoAnvilWindow::IsMaterial(item)), ZoItemTooltipCatalog::Diag(item));
}

}  // namespace

bool ZoAnvilWindow::IsUpgradeMaterial(std::uint32_t item) {
    constexpr std::uint32_t scrolls = 379, helpers[] = {700002000, 810322000, 890092000};
    // Integer division keeps the leading digits, so 379221000 / 1'000'000 gives 379 and counts as
    // a scroll. The helpers lie outside that range and are matched one by one.
    return item / 1'000'000 == scrolls || std::ranges::count(helpers, item) > 0;
}

bool ZoAnvilWindow::IsMaterial(std::uint32_t item) {
    const int kind = ZoItemTooltipCatalog::KindOf(item);
    // Kind 0 is not treated as material, so such an item may still be laid in place 0.
    return IsUpgradeMaterial(item) || (kind != 0 && !ZoItemTooltipCatalog::UpgradableKind(kind));
}

ZoItemSlot ZoAnvilWindow::Placed(std::size_t place) const {
    return selected_[place] < 0 ? ZoItemSlot() : Inventory().BagSlot(selected_[place]);
}

// Positions and item ids are recorded together, so two offers are equal only if the same items lie
// at the same bag positions.
ZoAnvilWindow::Offer ZoAnvilWindow::CurrentOffer() const {
    Offer offer;
    for (std::size_t i = 0; i < selected_.size(); ++i) {
        offer.positions[i] = selected_[i] < 0 ? AnvilFamily::EmptyPlace : std::uint8_t(selected_[i]);
        offer.items[i] = Placed(i).Id;
    }
    return offer;
}

void ZoAnvilWindow::ToggleBag(int position) {
    const std::uint32_t item = Inventory().BagSlot(position).Id;
    if (waiting_ || Confirming() || item == 0) return;
    Log("dokun canta " + std::to_string(position) + Describe(item));
    // Tapping the item again empties the whole anvil, while tapping a scroll again takes back that
    // scroll alone.
    if (selected_[0] == position) return ClearSelection();
    // The search for a free place ends at the panel's limit: places 1 and 2 for accessories, 1 to
    // 9 otherwise.
    const auto materialsEnd = selected_.begin() + 1 + MaxMaterial();
    if (auto placed = std::ranges::find(selected_, position); placed != selected_.end()) {
        *placed = -1;
        Compact();
    } else if (!IsUpgradeMaterial(item)) {
        if (IsMaterial(item)) return Say("Bu eşya yükseltilemez.");
        selected_[0] = position;
        texts_.status = Complete() ? Asking : "Şimdi yükseltme parşömenini seç.";
    } else if (auto free = std::find(selected_.begin() + 1, materialsEnd, -1); free != materialsEnd) {
        *free = position;
        texts_.status = Complete() ? Asking : "Parşömen kondu; şimdi yükseltilecek eşyayı seç.";
    } else {
        texts_.status = "Parşömen yuvaları dolu.";
    }
    holdStatusUntil_ = 0;
    RefreshPreview();
}

void ZoAnvilWindow::Drop(int position, int from, std::optional<int> to) {
    // An absent target means no change, while a negative one is handled as a tap on the bag
    // position.
    if (waiting_ || Confirming() || !to || *to == from) return;
    if (*to < 0) return ToggleBag(position);
    const std::uint32_t item = Inventory().BagSlot(position).Id;
    if (item == 0) return;
    Log(fmt::format("surukle canta {} -> yuva {}{}", position, *to, Describe(item)));
    if (*to == 0 && IsMaterial(item))
        return Say("Parşömen/yardımcı eşya ana yuvaya konamaz; malzeme yuvasına sürükle.");
    if (*to > MaxMaterial()) return;
    if (*to > 0 && !IsUpgradeMaterial(item))
        return Say("9'lu yuvaya yalnız yükseltme parşömeni konur; eşyayı soldaki yuvaya koy.");
    // The position is first removed from wherever it lay, so one bag position never fills two
    // places.
    std::ranges::replace(selected_, position, -1);
    selected_[*to] = position;
    // A scroll need not stay where it was dropped: with only place 1 filled, a drop on place 5
    // ends up in place 2.
    Compact();
    texts_.status = selected_[0] < 0   ? "Yükseltilecek eşyayı büyük yuvaya sürükle."
                    : selected_[1] < 0 ? "Şimdi parşömeni malzeme yuvasına sürükle."
                                       : "Önizleme ile sunucunun oranını kontrol et.";
    holdStatusUntil_ = 0;
    RefreshPreview();
}

void ZoAnvilWindow::Compact() {
    // Place 0 is left out. Scroll places 12, -1, 14, -1 become 12, 14, -1, -1: remove shifts the
    // kept values forward in their order and fill overwrites the tail.
    std::fill(std::remove(selected_.begin() + 1, selected_.end(), -1), selected_.end(), -1);
}

void ZoAnvilWindow::ForgetRate() {
    texts_.rate = "Oran —";
    texts_.cost = "Ücret: —";
    resultPreview_ = lastCost_ = 0;
    previewAt_ = -1;
    // This snapshot is what InventoryChanged compares against, so it must be taken after selected_
    // has its new content.
    for (std::size_t i = 0; i < selected_.size(); ++i) remembered_[i] = Placed(i);
}

// Each change moves the due time, which OnFrame watches: changes at 10.00 and 10.10 s lead to one
// request at about 10.25 s.
void ZoAnvilWindow::RefreshPreview() {
    constexpr float pause = 0.15f;  // one request for a burst of changes
    ForgetRate();
    if (Complete()) previewAt_ = Clock::UnscaledTime() + pause;
    Render();
}

void ZoAnvilWindow::ClearSelection() {
    // While an upgrade is awaited the selection stays, so a caller that wants it cleared must
    // reset waiting_ first.
    if (waiting_) return;
    selected_.fill(-1);
    confirming_.reset();
    ForgetRate();
    previewed_.reset();
    if (Clock::UnscaledTime() >= holdStatusUntil_) texts_.status = ChooseItem;
    Render();
}

void ZoAnvilWindow::PruneSelection() {
    // Without the item the scrolls have no purpose, so everything is cleared. A missing scroll
    // only frees its own place.
    if (selected_[0] >= 0 && Placed(0).IsEmpty()) return ClearSelection();
    for (std::size_t i = 1; i < selected_.size(); ++i)
        if (Placed(i).IsEmpty()) selected_[i] = -1;
    Compact();
    if (Clock::UnscaledTime() >= holdStatusUntil_)
        texts_.status = selected_[0] < 0   ? ChooseItem
                        : selected_[1] < 0 ? "Parşömen bitti; yeni parşömen seç."
                                           : Asking;
    RefreshPreview();
}

void ZoAnvilWindow::InventoryChanged() {
    // The bag knows the outcome before the show has ended.
    if (!ShowingUpgrade() || (waiting_ && animation_)) return;
    // A changed count matters as much as a changed id: a scroll stack going from 3 to 2 also
    // discards the rate and asks again.
    for (std::size_t i = 0; i < selected_.size() && !waiting_; ++i)
        if (Placed(i).Id != remembered_[i].Id || Placed(i).Count != remembered_[i].Count)
            return PruneSelection();
    Render();
}

}  // namespace ZoMobile
