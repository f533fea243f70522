/*
 * Takes a purchase from the player's choice to the server's answer. An entry goes straight to
 * Select or is gathered in the basket, ShowConfirm asks about either, and the confirm button ends
 * in Send, which hands the entries to the session. selected_ tells the two cases apart: it holds
 * the one entry asked about and is empty for the basket. No balance is reduced here; requestAt_
 * marks that an answer is awaited and keeps the confirm button from sending again until
 * BalancesChanged, OnFrame or Unbind clears it.
 */
#include <fmt/format.h>

#include <algorithm>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/pointer.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "ui/widgets/item_icons.h"
#include "windows/merchants/premium/store_art.h"
#include "windows/merchants/premium/store_window.h"

namespace ZoMobile {

constexpr Color Affordable{1, 0.85f, 0.49f, 1};

// Where there is no icon the colour falls to Color(0), as for the unseen touch layer of the
// question, so the image keeps its place but shows nothing.
static void ShowIcon(Image& image, std::uint32_t itemId) {
    const Ref<Sprite> icon = ZoItemIcons::Get(itemId);
    image.SetStyle({.sprite = icon, .color = Color(icon ? 1 : 0), .keepAspect = true});
}

// ---- The basket

void ZoPowerUpStore::BuildBasket(UiRect& panel) {
    // The seven rows are made once and afterwards only filled or hidden. Their tops run from 356
    // to 452 in steps of 16, which ends just above the total at 470.
    for (std::size_t i = 0; i < BasketRows; ++i) {
        Image& row = art_->Art(panel, "pus_row", Place::TopLeft(29.4f, float(356 + 16 * i), 232, 15.5f));
        basketRows_[i] = {
            &row, &AddImage(row, "Icon", Place::TopLeft(6, 1, 14, 14)),
            &art_->Text(
                row, "Text", Place::TopLeft(24, 0, 184, 16), "",
                {.size = 11, .color = StoreArt::LightText, .align = Corner::Left, .smallestSize = 8})};
        art_->Text(row, "Cross", Place::TopLeft(208, 0, 20, 16), "×", {.size = 14, .color = StoreArt::Glyph});
        StoreArt::Hit(row, "Remove", Place::TopLeft(204, 0, 28, 16), [this, i] {
            CanvasInput::HearOnce();
            // The entry is looked up at the tap, as the entries behind an erased one move up a
            // row. The test covers a row whose entry is already gone.
            if (i < basket_.size()) basket_.erase(basket_.begin() + std::ptrdiff_t(i));
            RefreshBasket();
        });
    }
    basketTotal_ = &art_->Text(panel, "PusBasketTotal", Place::TopLeft(118, 470, 102, 24), "",
                               {.size = 17, .color = StoreArt::Sum});
    StoreArt::Hit(panel, "PusBuyBasket", Place::TopLeft(54.2f, 512.8f, 179, 40.4f), [this] {
        if (!basket_.empty()) ShowConfirm(std::nullopt);
    });
    StoreArt::Hit(panel, "PusClearBasket", Place::TopLeft(55.1f, 558.7f, 176.3f, 35.8f), [this] {
        basket_.clear();
        RefreshBasket();
    });
    RefreshBasket();
}

void ZoPowerUpStore::RefreshBasket() {
    for (std::size_t i = 0; i < BasketRows; ++i) {
        basketRows_[i].row->Owner().SetActive(i < basket_.size());
        if (i >= basket_.size()) continue;
        ShowIcon(*basketRows_[i].icon, basket_[i].ItemId);
        basketRows_[i].text->SetText(StoreArt::ItemName(basket_[i].ItemId) + "  " +
                                     Grouped(basket_[i].Price) + " TC");
    }
    basketTotal_->SetText(Grouped(std::int64_t(BasketSum())) + " TC");
}

// BasketSum adds prices whatever their currency and PurchaseBasket weighs the sum against Cash
// alone, so other price types have to be stopped here. The same entry may be added more than once;
// each takes a row and is bought as one piece. A full basket stays as it is.
void ZoPowerUpStore::AddToBasket(const PusItemEntry& entry) {
    if (entry.PriceType != Cash) return ZoTaskbar::Notify("Sepette yalnız TC ürünleri kullanılabilir.");
    if (basket_.size() < BasketRows) basket_.push_back(entry);
    RefreshBasket();
}

std::uint64_t ZoPowerUpStore::BasketSum() const {
    std::uint64_t sum = 0;
    for (const PusItemEntry& entry : basket_) sum += entry.Price;
    return sum;
}

// ---- The question

void ZoPowerUpStore::Select(const PusItemEntry& entry) {
    // Enough for one piece is enough to ask; UpdateConfirm weighs the whole total once the
    // quantity grows.
    if (Available(entry.PriceType) >= entry.Price) return ShowConfirm(entry);
    ZoTaskbar::Notify(
        fmt::format("{} için {} yetersiz.", StoreArt::ItemName(entry.ItemId), Currency(entry.PriceType)));
}

void ZoPowerUpStore::ShowConfirm(std::optional<PusItemEntry> entry) {
    // The members below can hold only one question, so an open one is taken away first.
    HideConfirm();
    selected_ = entry;
    quantity_ = 1;
    // Unseen but touchable over the whole window, so that taps beside the dialog do not reach the
    // store under it.
    Image& layer = AddImage(View().Root(), "PusConfirm", Place::Fill(), {.color = Color(0), .touch = true});
    confirmLayer_ = &layer.Owner();
    AddImage(layer, "ConfirmBacking", Place::TopLeft(449, 179, 330, 286),
             {.color = {0.075f, 0.066f, 0.06f, 0.98f}});
    art_->DrawSiteImages(layer, entry ? "shoppingConfirm" : "basketConfirm");
    art_->Text(layer, "Title", Place::TopLeft(493, 196, 248, 28),
               entry ? "Satın alma onayı" : "Sepet satın alma onayı",
               {.size = 19, .color = {1, 0.84f, 0.5f, 1}});
    if (entry) {
        ShowIcon(AddImage(layer, "SelectedItemIcon", Place::TopLeft(482, 260, 40, 40)), entry->ItemId);
        art_->Text(layer, "Name", Place::TopLeft(529, 253, 224, 45), StoreArt::ItemName(entry->ItemId),
                   {.size = 17, .align = Corner::Left, .smallestSize = 13});
        // Made for a single entry only. In a basket question this Ref has no living label, which
        // is why UpdateConfirm tests it.
        confirmQuantity_ = &art_->Text(layer, "PusQuantity", Place::TopLeft(529, 302, 145, 22), "",
                                       {.size = 16, .align = Corner::Left});
        for (int by : {-1, 1}) {
            const char* id = by < 0 ? "shopping_confirm_btn_down" : "shopping_confirm_btn_up";
            art_->DialogButton(layer, by < 0 ? "−" : "+", Place::TopLeft(by < 0 ? 572 : 636, 322, 24, 24), id,
                               id, 14, [this, by] { ChangeQuantity(by); })
                .Target()
                ->SetTouchMargin(16);
        }
    } else {
        art_->Text(layer, "Count", Place::TopLeft(482, 262, 269, 55),
                   fmt::format("{} ürün sepette", basket_.size()), {.size = 17});
    }
    confirmTotal_ = &art_->Text(layer, "PusTotal", Place::TopLeft(471, 347, 288, 31), "", {.size = 20});
    confirmBuy_ = &art_->DialogButton(
        layer, "ONAYLA", Place::TopLeft(469, 410, 145, 34), "btn_confirm",
        entry ? "shopping_confirm_btn_confirm" : "Basket_confirm_btn_all_confirm", 17, [this] {
            // The purchase methods use the session without a test of their own, so it is tested
            // here, together with a request that is still unanswered.
            if (!requestAt_ && Session()) selected_ ? PurchaseSelected() : PurchaseBasket();
        });
    art_->DialogButton(layer, "İPTAL", Place::TopLeft(614, 410, 145, 34), "btn_cancel",
                       entry ? "shopping_confirm_btn_cancel" : "Basket_confirm_btn_cancel", 17,
                       [this] { HideConfirm(); });
    UpdateConfirm();
}

void ZoPowerUpStore::HideConfirm() {
    if (confirmLayer_) confirmLayer_->Destroy();
}

void ZoPowerUpStore::ChangeQuantity(int by) {
    constexpr int Most = 28;
    // Down from 1 stays 1 and up from 28 stays 28. Send narrows the number to eight bits, so the
    // limit must not pass 255.
    quantity_ = Clamp(quantity_ + by, 1, Most);
    UpdateConfirm();
}

void ZoPowerUpStore::UpdateConfirm() {
    if (!confirmLayer_) return;
    const std::uint8_t type = selected_ ? selected_->PriceType : std::uint8_t{Cash};
    // The quantity is widened before the multiplication, so the total is reckoned in 64 bits: 3
    // pieces at 250 give 750.
    const std::uint64_t total = selected_ ? selected_->Price * std::uint64_t(quantity_) : BasketSum();
    if (confirmQuantity_) confirmQuantity_->SetText(fmt::format("Adet: {}", quantity_));
    confirmTotal_->SetText(fmt::format("Toplam: {} {}", Grouped(std::int64_t(total)), Currency(type)));
    confirmTotal_->SetColor(Available(type) >= total ? Affordable : StoreArt::TooDear);
    StoreArt::Passive(*confirmBuy_, Available(type) >= total);
}

// ---- The purchase

bool ZoPowerUpStore::Send(const PusItemEntry& shown, int quantity) {
    // The basket and the question keep copies of entries, and the catalog may have changed since.
    // The entry is found again by Id and must match in item, count, price and currency: one shown
    // at 100 that now costs 120 is refused. The call that buys stands last in the && chain, so a
    // mismatch sends nothing.
    PremiumFamily& premium = Session()->Premium();
    const auto now = std::ranges::find(premium.PusItems(), shown.Id, &PusItemEntry::Id);
    return now != premium.PusItems().end() && now->ItemId == shown.ItemId &&
           now->BuyCount == shown.BuyCount && now->Price == shown.Price &&
           now->PriceType == shown.PriceType && premium.PurchasePusItem(shown.Id, std::uint8_t(quantity));
}

void ZoPowerUpStore::PurchaseBasket() {
    if (!Session()->Premium().HasBalances() || Available(Cash) < BasketSum())
        return ZoTaskbar::Notify("TC yetersiz.");
    // What was asked for leaves the basket at once, or it would be paid for again.
    const std::size_t before = basket_.size();
    while (!basket_.empty() && Send(basket_.front(), 1)) basket_.erase(basket_.begin());
    RefreshBasket();
    // Sending stops at the first entry that fails. Of three with the second refused, one is gone
    // and two stay: the wait begins for the first, and the player is told of the rest. With none
    // sent, the question stays open and no wait begins.
    if (basket_.size() < before) FinishPurchaseRequest();
    if (!basket_.empty()) ZoTaskbar::Notify("Sepet isteği gönderilemedi.");
}

void ZoPowerUpStore::PurchaseSelected() {
    if (!Session()->Premium().HasBalances()) return ZoTaskbar::Notify("Gerçek bakiye henüz gelmedi.");
    if (Available(selected_->PriceType) < selected_->Price * std::uint64_t(quantity_))
        return ZoTaskbar::Notify("Bakiye yetersiz.");
    if (!Send(*selected_, quantity_)) return ZoTaskbar::Notify("Satın alma isteği gönderilemedi.");
    FinishPurchaseRequest();
}

void ZoPowerUpStore::FinishPurchaseRequest() {
    requestAt_ = Clock::UnscaledTime();
    HideConfirm();
    ZoTaskbar::Notify("Sunucu yanıtı bekleniyor; bakiye yerel olarak değiştirilmedi.");
}

// Any new balance ends the wait, though it does not tell whether the purchase went through; hence
// the hint to look in the inventory. The exchange empties requestAt_ while reading it, so the
// message comes once per request.
void ZoPowerUpStore::BalancesChanged() {
    Refresh();
    UpdateConfirm();
    if (std::exchange(requestAt_, std::nullopt))
        ZoTaskbar::Notify("Sunucu bakiyeyi yeniledi. Satın alma sonucunu envanterden kontrol et.");
}

// A request made at 100 seconds is given up just past 108. Clearing requestAt_ lets the player buy
// again, and a balance that comes later refreshes the store without the message.
void ZoPowerUpStore::OnFrame() {
    constexpr float Patience = 8;
    if (!requestAt_ || Clock::UnscaledTime() - *requestAt_ <= Patience) return;
    requestAt_.reset();
    ZoTaskbar::Notify("Sunucudan satın alma onayı gelmedi; bakiyeyi kontrol et.");
}

}  // namespace ZoMobile
