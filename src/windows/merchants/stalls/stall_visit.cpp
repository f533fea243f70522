/*
 * Shows another player's stall in one of two windows and turns taps and drops into buy or sell
 * requests. LookChanged picks the window from what the desk's stalls report, and Render fills it
 * from that same state. Slot handlers know an index and read the offer when they run. A trade goes
 * from the chosen slot through a count, where one is asked for, to a confirmation; offer and sid
 * are captured before the questions and compared again after the yes, because the stall may change
 * meanwhile.
 */
#include "windows/merchants/stalls/stall_visit.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_tooltip_catalog.h"

namespace ZoMobile {

using Desk = StallDesk;

StallVisit::StallVisit(StallDesk& desk)
    : desk_(desk),
      buy_(Desk::Layout("ak_co_tradebuyinventory"), [this](LayoutView& view) { BuildBuy(view); }),
      sell_(Desk::Layout("ak_re_buystoreinven"), [this](LayoutView& view) { BuildSell(view); }),
      confirm_(Desk::MaxScale()) {}

// Gives an empty offer both when no stall is looked at and when the place is empty, so callers
// need one test. The index must lie in 0 to Slots - 1.
StallVisit::Offer StallVisit::LookSlot(int index) const {
    const auto& slots = desk_.Stalls().MerchantLookSlots();
    return slots && !(*slots)[std::size_t(index)].IsEmpty() ? (*slots)[std::size_t(index)] : Offer();
}

// A stall with another sid fails even if it has an equal offer at the same index. On failure the
// player is told here, so callers just stop.
bool StallVisit::StillOffered(std::uint16_t sid, int index, const Offer& shown) const {
    if (desk_.Stalls().MerchantLookSid() == sid && LookSlot(index).SameOffer(shown)) return true;
    Desk::Info(StallText::WrongCount);
    return false;
}

void StallVisit::LookChanged() {
    const StallsFamily& stalls = desk_.Stalls();
    if (!stalls.MerchantLookSlots()) {
        if (stalls.MerchantMode() == PlayerMerchantState::None) desk_.DropPrompts();
        return Hide();
    }
    // A stall that is buying needs the window to sell into, so the flag picks the window of the
    // opposite name.
    const bool buying = stalls.MerchantLookIsBuying();
    (buying ? buy_ : sell_).Hide();
    if (WindowFrame& frame = buying ? sell_ : buy_; !frame.Visible()) frame.Show();
    Render();
}

void StallVisit::Render() {
    if (buy_.Visible()) RenderBuy(*buy_.View());
    if (sell_.Visible()) RenderSell(*sell_.View());
}

void StallVisit::Hide() {
    // DropSale goes through the view of sell_, so it runs only while that window is visible,
    // before the hiding below.
    if (sell_.Visible()) DropSale();
    selected_ = -1;
    desk_.HideTip();
    confirm_.Hide();
    buy_.Hide();
    sell_.Hide();
}

void StallVisit::CloseLook() {
    Hide();
    desk_.Stalls().CloseMerchantLook();
}

// ---- Buying

void StallVisit::BuildBuy(LayoutView& view) {
    offers_ = Desk::SlotsOf(view, "at", Desk::Protocol::Slots, [this](MerchantSlot& slot, int k) {
        slot.Tap = [this, &slot, k] { TapOffer(slot, k); };
        slot.LongPress = [this, &slot, k] { LookTip(slot, k); };
        slot.DropOn = [this, k](SceneObject* onto) { DropOffer(k, onto); };
    });
    buyBag_ = Desk::SlotsOf(view, "a", Desk::BagSize, [this](MerchantSlot& slot, int k) {
        slot.LongPress = [this, &slot, k] { desk_.Tip(slot, desk_.Bag(k)); };
    });
    view.Click("btn_ok", [this] { CloseLook(); });
}

void StallVisit::RenderBuy(LayoutView& view) {
    for (int k = 0; k < Desk::Protocol::Slots; ++k) {
        const Offer offer = LookSlot(k);
        Desk::Put(offers_, k, offer.ItemId, offer.Count);
        buy_.PriceText("st" + std::to_string(k), offer.ItemId ? std::optional(offer.Price) : std::nullopt,
                       offer.IsTC);
    }
    for (int k = 0; k < Desk::BagSize; ++k)
        Desk::PutWithCount(view, buyBag_, k, desk_.Bag(k), std::to_string(200 + k));
    view.Text("text_money", Desk::Fmt(desk_.Gold()));
}

// The first tap selects and shows the tip, the second on the same place buys. The item id is
// compared too: if place 2 got another item between the taps, the second shows the new tip instead
// of buying.
void StallVisit::TapOffer(const MerchantSlot& slot, int index) {
    const Offer offer = LookSlot(index);
    if (!offer.IsEmpty())
        return selected_ == index && selectedItem_ == offer.ItemId ? Buy(index) : LookTip(slot, index);
    selected_ = -1;
    desk_.HideTip();
}

void StallVisit::LookTip(const MerchantSlot& slot, int index) {
    const Offer offer = LookSlot(index);
    if (offer.IsEmpty()) return;
    selected_ = index;
    selectedItem_ = offer.ItemId;
    std::string line = "Fiyat: " + Desk::Cur(offer.Price, offer.IsTC) + (offer.IsTC ? "" : " Gildra");
    if (offer.Count > 1) line += fmt::format("  (adet başı, {} adet)", offer.Count);
    desk_.Tip(slot, {offer.ItemId, offer.Duration, offer.Count}, line,
              {"Satın Al", [this, index] { Buy(index); }});
}

void StallVisit::DropOffer(int index, SceneObject* onto) {
    const MerchantSlot* target = onto ? onto->GetAbove<MerchantSlot>() : nullptr;
    if (!target) return;
    // buyBag_ is in bag order, so the offset of the slot found is the bag position to prefer. A
    // bag slot outside this window still buys, with the place left to Purchase.
    const auto place = std::ranges::find_if(buyBag_, [&](const auto& slot) { return slot.Get() == target; });
    if (place != buyBag_.end())
        Buy(index, int(place - buyBag_.begin()));
    else if (target->InBag)
        Buy(index);
}

void StallVisit::Buy(int index, int preferredPlace) {
    const Offer offer = LookSlot(index);
    if (offer.IsEmpty()) return;
    desk_.HideTip();
    selected_ = -1;
    const std::uint16_t sid = desk_.Stalls().MerchantLookSid();
    // The lambdas copy sid, index and offer, since they run after the player has answered.
    // StillOffered is asked at the final yes, the last moment before the request.
    desk_.AskCount(offer.ItemId, offer.Count, [=, this](std::uint16_t count) {
        confirm_.Show(offer.ItemId, EquipmentNameCatalog::NameOf(offer.ItemId), offer.Price, count,
                      offer.IsTC, [=, this] {
                          if (StillOffered(sid, index, offer)) Purchase(index, count, preferredPlace);
                      });
    });
}

void StallVisit::Purchase(int index, std::uint16_t count, int preferredPlace) {
    const std::uint32_t item = LookSlot(index).ItemId;
    // The place dropped on counts only if it is empty by now; otherwise, or with -1, the stalls
    // look for one that suits the item and count. A negative result means there is none.
    const int place =
        preferredPlace >= 0 && desk_.Bag(preferredPlace).IsEmpty()
            ? preferredPlace
            : desk_.Stalls().FindMerchantDestination(item, count, ZoItemTooltipCatalog::IsStackable(item));
    if (place < 0) return Desk::Info("You cannot purchase anymore items because your inventory is full. ");
    if (std::string error;
        !desk_.Stalls().RequestMerchantBuy(std::uint8_t(index), count, std::uint8_t(place), error))
        Desk::Info(error);
}

// ---- Selling

/// The bag's areas have no useful numbers here: they count as they are read, row by row.
static std::vector<UiRect*> BagAreas(LayoutView& view) {
    std::vector<UiRect*> areas = view.Object()->AllBelow<UiRect>(Among::All);
    std::erase_if(areas,
                  [](UiRect* area) { return !LowerInvariant(area->Owner().Name()).starts_with("area"); });
    // Larger y + height comes first, then smaller x. Rounding puts areas a fraction apart into one
    // row: tops of 300.2 and 299.9 both give -300, so x decides.
    std::ranges::stable_sort(areas, {}, [&](UiRect* area) {
        const Rect place = view.Root().AreaOf(*area);
        return std::pair(-RoundEven(place.y + place.height), place.x);
    });
    areas.resize(std::min<std::size_t>(areas.size(), Desk::BagSize));
    return areas;
}

void StallVisit::BuildSell(LayoutView& view) {
    view.Active("msg_ok", false);
    view.Active("msg_count", false);
    view.Edit("edit_count", {.limit = 4, .kind = InputKind::Integer});
    wanted_ = Desk::SlotsOf(view, "u", Desk::Protocol::Slots, [this](MerchantSlot& slot, int k) {
        slot.LongPress = [this, &slot, k] {
            desk_.Tip(slot, {LookSlot(k).ItemId, LookSlot(k).Duration, LookSlot(k).Count});
        };
    });
    // The loop takes each bag position from the vector's size, so a second build has to start from
    // empty.
    sellBag_.clear();
    for (UiRect* area : BagAreas(view)) {
        const int k = int(sellBag_.size());
        MerchantSlot& slot = *sellBag_.emplace_back(&MerchantSlot::Attach(area->Owner()));
        slot.Tap = [this, k] { SellFromBag(k); };
        slot.LongPress = [this, &slot, k] { desk_.Tip(slot, desk_.Bag(k)); };
    }
    for (const char* id : {"btn_ok", "btn_close"}) view.Click(id, [this] { CloseLook(); });
    for (const char* id : {"btn_msg_count_cancle", "btn_msg_cancle"}) view.Click(id, [this] { DropSale(); });
    view.Click("btn_msg_count_ok", [this, &view] {
        // DropSale empties the stored handler, so it is copied first and called last; called
        // earlier, the next question it opens would be closed again. Text that is no number
        // becomes 0, which the handler refuses.
        const auto done = onSellCount_;
        DropSale();
        if (done) done(ParseInteger(Desk::TextOf(view, "edit_count")).value_or(0));
    });
    view.Click("btn_msg_ok", [this] {
        const auto yes = onSell_;
        DropSale();
        if (yes) yes();
    });
}

void StallVisit::DropSale() {
    onSellCount_ = nullptr;
    onSell_ = nullptr;
    for (const char* id : {"msg_ok", "msg_count"}) sell_.View()->Active(id, false);
}

void StallVisit::RenderSell(LayoutView& view) {
    for (int k = 0; k < Desk::Protocol::Slots; ++k) {
        const Offer wish = LookSlot(k);
        Desk::Put(wanted_, k, wish.ItemId);
        view.Text("stru" + std::to_string(k), wish.ItemId ? Desk::Fmt(wish.Count) : "");
    }
    for (int k = 0; k < Desk::BagSize; ++k)
        Desk::PutWithCount(view, sellBag_, k, desk_.Bag(k), "str" + std::to_string(k));
    view.Text("text_gold", Desk::Fmt(desk_.Gold()));
}

void StallVisit::SellFromBag(int position) {
    const ZoItemSlot item = desk_.Bag(position);
    if (item.IsEmpty()) return;
    desk_.HideTip();
    // Takes the first wish with this item id; index ends at Slots if the stall wants none, and the
    // tap does nothing.
    int index = 0;
    while (index < Desk::Protocol::Slots && LookSlot(index).ItemId != item.Id) ++index;
    if (index == Desk::Protocol::Slots) return;
    if (!StallsFamily::MerchantTradeable(item)) return Desk::Info(StallText::NotTradeable);
    DropSale();
    const Offer wish = LookSlot(index);
    const std::uint16_t sid = desk_.Stalls().MerchantLookSid(), most = std::min(item.Count, wish.Count);
    auto sell = [=, this](std::int64_t count) {
        // Typed counts arrive unchecked: with most at 12, both 0 and 13 end the sale here without
        // a message.
        if (count < 1 || count > most) return;
        AskToSell(wish.Price * std::uint64_t(count), [=, this] {
            // The && keeps the order: when the offer has changed, no request goes out and
            // StillOffered has already spoken.
            if (std::string error;
                StillOffered(sid, index, wish) &&
                !desk_.Stalls().RequestBuyMerchantSell(std::uint8_t(position), std::uint8_t(index),
                                                       std::uint16_t(count), error))
                Desk::Info(error);
        });
    };
    if (most < 2 || !ZoItemTooltipCatalog::IsStackable(item.Id)) return sell(1);
    Desk::Type(*sell_.View(), "edit_count", std::to_string(most));
    onSellCount_ = sell;
    Desk::ShowInFront(*sell_.View(), "msg_count");
}

void StallVisit::AskToSell(std::uint64_t total, std::function<void()> yes) {
    SceneObject* box = sell_.View()->Element("msg_ok");
    if (!box) return;
    // Rewrites the first label that looks like the question. The new text contains "sell" itself,
    // so the same label is found next time.
    for (Label* label : box->AllBelow<Label>(Among::All)) {
        if (label->Text().find("sell") == std::string::npos && !label->Text().starts_with("[Price")) continue;
        label->SetText("[Price: " + Desk::Fmt(total) + " ] Do you really want to sell it?");
        break;
    }
    onSell_ = std::move(yes);
    Desk::ShowInFront(*sell_.View(), "msg_ok");
}

}  // namespace ZoMobile
