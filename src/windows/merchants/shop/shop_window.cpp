/*
 * Lets the player fill a basket to buy and another to sell, and sends one of them to the server at
 * a time. A tap or a drop ends in SelectCell, which changes a basket directly or opens the
 * quantity prompt; Commit then turns the typed number into an entry. CommitBasket submits the
 * basket of the open tab, and the outcome comes back through OnResult, or through OnFrame when the
 * request ends without an answer. Session events reopen, close or refresh the window, and sales
 * are checked against the bag as it changes.
 */
#include "windows/merchants/shop/shop_window.h"

#include <fmt/format.h>

#include "catalogs/items/item_prices.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/canvas/pointer.h"
#include "session/items/items.h"
#include "session/merchants/premium.h"
#include "session/merchants/shop.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

// Shared by InventoryChanged and Commit, which both drop a sale because the bag no longer matches
// it.
constexpr const char* SaleChanged = "Çantada değişen eşyalar sepetten çıkarıldı";

void ZoMerchantWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Shop().OnMerchantOpened, [this](std::int32_t group) { Open(group); });
    Listen(session.Shop().OnMerchantClosed, [this] { Close(); });
    Listen(session.Shop().OnMerchantResult,
           [this](bool success, std::uint8_t code) { OnResult(success, code); });
    Listen(session.Items().Inventory().Changed, [this](bool) { InventoryChanged(); });
    Listen(session.Self().OnSelfStatsChanged, [this](const SelfPlayerInfo&) {
        if (Visible()) RefreshSums();  // some shops take national points
    });
    // Puts the window in its closed state for the new session. This may run before anything is
    // built, which Close allows for.
    Close();
}

void ZoMerchantWindow::OnFrame() {
    if (!Visible()) return;
    if (!Session() || !Session()->Shop().MerchantIsOpen()) return Close();
    modalBlocker_->SetActive(prompt_->Visible());
    // OnResult clears waiting_, so a shop that is no longer busy while waiting_ is still set has
    // ended the request without an answer.
    const bool givenUp = waiting_ && !Busy();
    if (givenUp || Session()->Shop().MerchantResponseDelayed())
        SetStatus("Yanıt gecikti; tekrar gönderilmedi. Bağlantıyı kontrol et.");
    // A request that is merely delayed keeps waiting_, because its answer can still arrive. A
    // given-up one is released here and the view redrawn.
    if (!givenUp) return;
    waiting_ = false;
    Refresh();
}

void ZoMerchantWindow::Open(std::int32_t group) {
    if (!EnsureBuilt()) return;
    // Drops the baskets, prompt and tooltip of the previous shop before the new products are
    // loaded, so no old entry is carried into this group.
    Close();
    products_ = ZoMerchantCatalog::ForGroup(group);
    page_ = 0;
    selling_ = false;
    SetStatus(products_.empty() ? "Bu satış grubu Client tablosunda bulunamadı"
                                : "Eşyaya dokun, sepete ekle; Al / Sat ile tamamla");
    frame_->Show();
    Refresh();
}

void ZoMerchantWindow::Close() {
    tooltip_.Hide();
    basket_.Clear();
    waiting_ = false;
    // Before the first opening there is no frame, and the prompt must not be touched either. The
    // state above is reset in both cases.
    if (!frame_) return;
    prompt_->Hide();
    frame_->Hide();
}

void ZoMerchantWindow::OnResult(bool success, std::uint8_t code) {
    if (!Visible()) return;
    waiting_ = false;
    // Clears the basket that was sent, not the one on display: the player can switch tabs while
    // the answer is pending.
    if (success) basket_.Clear(submittedSell_);
    // InventoryChanged leaves the sales alone while a request runs, so stale ones are removed
    // here, after success and refusal alike.
    basket_.PruneSales(Inventory());
    SetStatus(success ? "Islem sunucuda tamamlandi" : fmt::format("Sunucu islemi reddetti ({})", code));
    Refresh();
}

void ZoMerchantWindow::InventoryChanged() {
    if (!Visible()) return;
    if (!Busy() && basket_.PruneSales(Inventory()) > 0) SetStatus(SaleChanged);
    Refresh();
}

// ---- Items and prices

bool ZoMerchantWindow::Busy() const { return Session()->Shop().MerchantBusy(); }
ZoInventory& ZoMerchantWindow::Inventory() const { return Session()->Items().Inventory(); }

// Maps a cell of the current page to a product: page 2, position 3 gives 2 * 24 + 3 = 51. Past the
// end the answer is null, and a negative index becomes a huge unsigned one and is null too.
const ZoMerchantCatalog::Product* ZoMerchantWindow::ProductAt(int position) const {
    const auto index = std::size_t(page_ * PageSize + position);
    return index < products_.size() ? &products_[index] : nullptr;
}

// Bag cells read the live bag, product cells show one piece, and basket cells belong to the basket
// of the open tab. A cell with nothing behind it gives an empty slot.
ZoItemSlot ZoMerchantWindow::ItemOf(const Cell& cell) const {
    if (cell.kind == CellKind::Bag) return Inventory().BagSlot(cell.position);
    if (cell.kind == CellKind::Product) {
        const auto* product = ProductAt(cell.position);
        return product ? ZoItemSlot{product->ItemId, std::int16_t(product->Duration), 1} : ZoItemSlot();
    }
    const auto& entries = basket_.Of(selling_);
    if (cell.position >= std::ssize(entries)) return {};
    const auto& entry = entries[std::size_t(cell.position)];
    ZoItemSlot item =
        selling_ ? entry.Original : ZoItemSlot{entry.ItemId(), std::int16_t(entry.Product.Duration)};
    // The basket shows the chosen amount, not the size of the stack it came from.
    item.Count = entry.Count;
    return item;
}

// The price catalog goes first; the price listed with the product is used where the catalog has
// none.
std::uint64_t ZoMerchantWindow::BuyPrice(const ZoMerchantCatalog::Product& product) {
    return ZoItemPriceCatalog::TryBuyPrice(product.ItemId).value_or(product.ListedPrice);
}

// The sale price depends on whether a premium is in use, so it is asked for anew on each call. An
// unknown price becomes 0, which callers show as no price.
std::uint64_t ZoMerchantWindow::SellPrice(std::uint32_t itemId) const {
    return ZoItemPriceCatalog::TrySellPrice(itemId, Session()->Premium().PremiumInUse() != 0).value_or(0);
}

std::string ZoMerchantWindow::SellAddedText(std::uint32_t itemId, int count) const {
    const std::uint64_t price = SellPrice(itemId) * std::uint64_t(std::max(1, count));
    return fmt::format("Satış sepeti: {}/14{} · Sat ile tamamla", basket_.Sell().size(),
                       price ? " · fiyat " + ZoItemPriceCatalog::Format(price) : "");
}

// ---- Cells

void ZoMerchantWindow::SelectCell(const Cell& cell) {
    // While a request runs the baskets must stay as they were sent, and an open prompt still
    // refers to the item chosen before it.
    if (!Session() || Busy() || prompt_->Visible()) return;
    if (cell.kind == CellKind::Basket) {
        CanvasInput::HearOnce();
        basket_.Remove(selling_, cell.position);
        SetStatus("Eşya sepetten çıkarıldı");
    } else if (ItemOf(cell).IsEmpty()) {
        return;
    } else if (cell.kind == CellKind::Bag) {
        SelectBagCell(cell.position);
    } else {
        selling_ = false;
        pendingSellPosition_ = -1;
        // Copied, because the prompt is answered later and the page may have turned by then.
        // ProductAt cannot be null here: ItemOf would have given an empty slot. The -1 above tells
        // Commit that the number is for a purchase.
        quantityProduct_ = *ProductAt(cell.position);
        if (ZoItemTooltipCatalog::IsStackable(quantityProduct_.ItemId))
            AskQuantity("Sepete eklenecek adet", 1);
        else
            AddPurchase(1);
    }
    Refresh();
}

void ZoMerchantWindow::SelectBagCell(int position) {
    const ZoItemSlot item = Inventory().BagSlot(position);
    selling_ = true;
    // A bag slot that is already in the sale basket is taken out by a second tap, so a slot is not
    // entered twice from here.
    if (const int index = basket_.SellIndex(position); index >= 0) {
        basket_.Remove(true, index);
        SetStatus(SellAddedText(item.Id, item.Count));
    } else if (item.Count > 1 && ZoItemTooltipCatalog::IsStackable(item.Id)) {
        // Slot and item id are both kept, so that Commit can tell whether the slot still holds the
        // same item.
        pendingSellPosition_ = position;
        pendingSellItem_ = item.Id;
        AskQuantity(fmt::format("Satılacak adet (en çok {})", item.Count), item.Count);
    } else {
        AddSale(position, item.Count);
    }
}

// A drop counts as a tap on the dragged cell once it lands on the right kind of cell: basket
// entries go to the bag, products and bag items to the basket. Other drops do nothing.
void ZoMerchantWindow::DropCell(const Cell& cell, SceneObject* onto) {
    const MerchantSlot* slot = onto ? onto->GetAbove<MerchantSlot>() : nullptr;
    const CellKind wanted = cell.kind == CellKind::Basket ? CellKind::Bag : CellKind::Basket;
    for (const Cell& target : cells_)
        if (target.slot.Get() == slot && target.kind == wanted) return SelectCell(cell);
}

void ZoMerchantWindow::InspectCell(const Cell& cell) {
    if (!Session() || prompt_->Visible()) return;
    ZoItemSlot item = ItemOf(cell);
    if (item.IsEmpty()) return;
    const bool inBasket = cell.kind == CellKind::Basket,
               sale = inBasket ? selling_ : cell.kind == CellKind::Bag;
    if (inBasket && sale) item = basket_.Sell()[std::size_t(cell.position)].Original;
    const std::uint64_t price = sale       ? SellPrice(item.Id)
                                : inBasket ? BuyPrice({.ItemId = item.Id})
                                           : BuyPrice(*ProductAt(cell.position));
    std::string line = sale ? "Satış fiyatı: bilinmiyor" : "";
    if (price) line = (sale ? "Satış fiyatı: " : "Alış fiyatı: ") + ZoItemPriceCatalog::Format(price);
    // A stack also gets its sum: 3 pieces at 500 add "x3" and the formatted 1500.
    if (price && item.Count > 1)
        line += fmt::format(" (x{} = {})", item.Count, ZoItemPriceCatalog::Format(price * item.Count));
    tooltip_.Show(item, {.session = Session(), .slot = &cell.slot->Area(), .priceLine = line});
}

// ---- Baskets

void ZoMerchantWindow::AskQuantity(const std::string& title, int value) {
    // Raised at once, since OnFrame would bring the blocker in line with the prompt no sooner than
    // its next run.
    modalBlocker_->SetActive(true);
    prompt_->Ask(title, std::to_string(value));
    prompt_->Input().StartEditing();
}

// Adds the product that SelectCell put in quantityProduct_. The result tells Commit whether the
// prompt may close.
bool ZoMerchantWindow::AddPurchase(std::uint16_t count) {
    std::string error;
    const bool added = basket_.AddBuy(quantityProduct_, count,
                                      ZoItemTooltipCatalog::IsStackable(quantityProduct_.ItemId), error);
    SetStatus(added ? fmt::format("Alış sepeti: {}/14 · fiyat {} · Al ile tamamla", basket_.Buy().size(),
                                  ZoItemPriceCatalog::Format(BuyPrice(quantityProduct_) * count))
                    : error);
    return added;
}

void ZoMerchantWindow::AddSale(int position, std::uint16_t count) {
    const ZoItemSlot item = Inventory().BagSlot(position);
    std::string error;
    const bool added = basket_.AddSell(position, item, error, count);
    // The text prices no more than the slot holds: 50 typed for a stack of 20 is shown as 20.
    SetStatus(added ? SellAddedText(item.Id, std::min(count, item.Count)) : error);
}

void ZoMerchantWindow::Commit() {
    // Text without a usable number becomes 0 and is refused. Both early returns come before the
    // pending sale is taken, so the prompt stays open and can be confirmed again.
    const auto count = std::uint16_t(prompt_->Number(UINT16_MAX).value_or(0));
    if (count == 0 || !Session()) return SetStatus("Geçerli adet gir");
    if (Busy()) return;
    const int position = std::exchange(pendingSellPosition_, -1);
    if (position >= 0) {
        // The bag may have changed while the player was typing.
        if (Inventory().BagSlot(position).Id == pendingSellItem_)
            AddSale(position, count);
        else
            SetStatus(SaleChanged);
    }
    // A sale closes the prompt whatever its outcome, as its pending slot is used up. A refused
    // purchase leaves it open for another number.
    if (position >= 0 || AddPurchase(count)) prompt_->Hide();
    modalBlocker_->SetActive(prompt_->Visible());
    Refresh();
}

void ZoMerchantWindow::CommitBasket() {
    if (!Session() || prompt_->Visible()) return;
    std::string error;
    const bool sent = Session()->Shop().RequestMerchantBasket(basket_, selling_, error);
    if (sent) {
        // Remembered for OnResult, because selling_ follows the tabs. Both fields change only when
        // the request went out.
        submittedSell_ = selling_;
        waiting_ = true;
    }
    SetStatus(sent ? "Sepet gönderildi; sunucu yanıtı bekleniyor" : error);
    Refresh();
}

void ZoMerchantWindow::ClearBasket() {
    // The basket under way has to survive until its answer. Otherwise only the basket of the open
    // tab is emptied.
    if (Busy()) return;
    basket_.Clear(selling_);
    SetStatus("Sepet temizlendi");
    Refresh();
}

// Allowed during a request too, as it changes the view and leaves both baskets as they are.
void ZoMerchantWindow::SwitchTab(bool sell) {
    selling_ = sell;
    SetStatus(Busy() ? "Sunucu yanıtı bekleniyor"
                     : fmt::format("{} sepeti: {}/14 · {} ile tamamla", sell ? "Satış" : "Alış",
                                   basket_.Of(sell).size(), sell ? "Sat" : "Al"));
    Refresh();
}

void ZoMerchantWindow::TurnPage(int by) {
    page_ += by;
    Refresh();
}

}  // namespace ZoMobile
