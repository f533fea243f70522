/*
 * Runs the window in which a selling stall is filled from the bag and watched while it is open. A
 * tap on a bag item starts a chain of prompts, first the count, then the price, then Confirm,
 * whose last step sends the add request. No offers are kept here: Render reads them, the bag and
 * the mode from the session, so it has to run again after a change to any of these.
 */
#include "windows/merchants/stalls/selling_stall.h"

#include <algorithm>

namespace ZoMobile {

using Desk = StallDesk;

SellingStall::SellingStall(StallDesk& desk)
    : desk_(desk), frame_(Desk::Layout("ak_re_tradeinventory"), [this](LayoutView& view) { Build(view); }) {}

void SellingStall::Build(LayoutView& view) {
    view.Edit("edit_message", {.limit = Desk::Protocol::MaxTitle});
    bag_ = Desk::SlotsOf(view, "a", Desk::BagSize, [this](MerchantSlot& slot, int k) {
        slot.Tap = [this, k] { ListFromBag(k); };
        slot.LongPress = [this, &slot, k] { desk_.Tip(slot, desk_.Bag(k)); };
    });
    stall_ = Desk::SlotsOf(view, "at", Desk::Protocol::Slots, [this](MerchantSlot& slot, int k) {
        slot.Tap = [this, k] {
            desk_.HideTip();
            desk_.Stalls().RequestMerchantCancel(std::uint8_t(k));
        };
        slot.LongPress = [this, &slot, k] {
            // An empty place has no offer and so shows no tip.
            if (const auto& offer = desk_.Stalls().MerchantOwnSlots()[std::size_t(k)])
                desk_.Tip(slot, {offer->ItemId, 0, offer->Count});
        };
    });
    // It is seen only in place of the other one.
    if (auto *open = view.Get<UiRect>("btn_ok"), *hide = view.Get<UiRect>("btn_ok1"); open && hide)
        hide->SetPosition(open->Position());
    view.Click("btn_ok", [this, &view] {
        // The error text is shown only when the request is refused.
        if (std::string error;
            !desk_.Stalls().RequestMerchantInsert(Desk::TextOf(view, "edit_message"), error))
            Desk::Info(error);
    });
    view.Click("btn_ok1", [this] { Hide(); });
    view.Click("close", [this] { Leave(); });
    view.Click("btn_cancel", [this] {
        desk_.HideTip();
        IsOpen() ? desk_.AskToQuit() : Leave();
    });
}

// The frame comes first, as Render returns at once while it is hidden.
void SellingStall::Show() {
    frame_.Show();
    Render();
}

void SellingStall::Hide() {
    frame_.Hide();
    desk_.HideTip();
}

// Gives the stall up only while it is still being set up. An open one stays open without its
// window.
void SellingStall::Leave() {
    Hide();
    if (!IsOpen()) desk_.Stalls().RequestMerchantClose();
}

void SellingStall::Render() {
    if (!Visible()) return;
    LayoutView& view = *frame_.View();
    const StallsFamily& stalls = desk_.Stalls();
    // Items already listed are drawn as empty places in the bag.
    for (int k = 0; k < Desk::BagSize; ++k)
        Desk::PutWithCount(view, bag_, k, stalls.IsBagSlotListed(k) ? ZoItemSlot() : desk_.Bag(k),
                           std::to_string(200 + k));
    // Summed in 64 bits, since one offer can already pass the 32-bit range: 3000000000 times 2 is
    // 6000000000.
    std::uint64_t gold = 0, cash = 0;
    for (int k = 0; k < Desk::Protocol::Slots; ++k) {
        const MerchantOwnSlot offer = stalls.MerchantOwnSlots()[std::size_t(k)].value_or(MerchantOwnSlot());
        Desk::Put(stall_, k, offer.ItemId, offer.Count);
        frame_.PriceText("st" + std::to_string(k), offer.ItemId ? std::optional(offer.Price) : std::nullopt,
                         offer.IsTC);
        (offer.IsTC ? cash : gold) += std::uint64_t{offer.Price} * offer.Count;
    }
    view.Text("text_sell_money", Desk::Fmt(gold));
    view.Text("text_sell_TarrowCash", Desk::Fmt(cash));
    view.Text("text_money", Desk::Fmt(desk_.Gold()));
    view.Active("btn_ok", !IsOpen());
    view.Active("btn_ok1", IsOpen());
    if (SceneObject* button = view.Element(IsOpen() ? "btn_ok1" : "btn_ok"))
        openOrHide_.Show(*button, IsOpen());
    // The title is overwritten only once the stall is open. During setup a redraw, such as after a
    // change of gold, must leave alone what the player is typing.
    if (auto* title = view.Get<InputField>("edit_message")) {
        title->SetUsable(!IsOpen());
        if (IsOpen()) title->SetText(stalls.MerchantOwnTitle());
    }
}

// Works only during setup, and only for a filled position that is not listed yet; other taps are
// ignored without a message.
void SellingStall::ListFromBag(int position) {
    const StallsFamily& stalls = desk_.Stalls();
    const ZoItemSlot item = desk_.Bag(position);
    if (stalls.MerchantMode() != PlayerMerchantState::Setup || item.IsEmpty() ||
        stalls.IsBagSlotListed(position))
        return;
    desk_.HideTip();
    if (!StallsFamily::MerchantTradeable(item)) return Desk::Info(StallText::NotTradeable);
    const auto& own = stalls.MerchantOwnSlots();
    // The first empty place is taken: with 0 and 1 filled, free is 2. With none empty it equals
    // the size, and the tap ends before any prompt.
    const auto free =
        std::uint8_t(std::ranges::find_if(own, [](const auto& slot) { return !slot; }) - own.begin());
    if (free == own.size()) return;
    // The answers come after this method has returned, so the item, its position and the free
    // place are captured by value.
    desk_.AskCount(item.Id, item.Count, [=, this](std::uint16_t count) {
        desk_.AskPrice([=, this](std::uint32_t price, bool cash) {
            Confirm({item.Id, count, price, cash, std::uint8_t(position)}, free);
        });
    });
}

void SellingStall::Confirm(MerchantOwnSlot offer, std::uint8_t stallSlot) {
    // The limit holds for coins only and for the whole offer, not for one piece; a total of
    // exactly CoinMax still passes.
    if (!offer.IsTC && std::uint64_t{offer.Price} * offer.Count > Desk::Protocol::CoinMax)
        return Desk::Info(StallText::TooMuchGold);
    desk_.AskOk("[Price: " + Desk::Cur(offer.Price, offer.IsTC) +
                    " ] Have you entered the right price? Please double check the price!",
                [=, this] {
                    // The bag can change while the prompts are open, so it is read again. An offer
                    // of 5 from a stack of 8 is dropped silently if only 3 are left or another
                    // item lies there.
                    const ZoItemSlot now = desk_.Bag(offer.BagPos);
                    if (now.Id != offer.ItemId || now.Count < offer.Count) return;
                    if (std::string error; !desk_.Stalls().RequestMerchantAdd(
                            offer.BagPos, offer.Count, offer.Price, offer.IsTC, stallSlot, error))
                        Desk::Info(error);
                });
}

}  // namespace ZoMobile
