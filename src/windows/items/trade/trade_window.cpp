/*
 * Runs the trade window between the server's packets and the player's taps. Opened starts a fresh
 * account in offers_ and holds the character still; taps on the bag or the coins send additions,
 * and the answers in Packet settle them. Render draws everything anew from offers_ and the
 * inventory, so a change needs no update of single cells. The number dialog and the confirming
 * message are separate layouts, which are hidden when the trade closes. Closing leaves the own
 * offer in place, since Finish still needs it.
 */
#include "windows/items/trade/trade_window.h"

#include "actors/local_player.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/items/trade.h"
#include "session/self/self.h"
#include "ui/information/information_box.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t RefusalColor = 0xFF3C3C;

WindowLayout TradeLayout(const char* name, int order, float maxScale) {
    return {.resource = std::string("UI/FarholtZO/Merchant/") + name,
            .order = order,
            .maxScale = maxScale,
            .tag = "ZOMOBILE_TRADE_UIF"};
}

/// Numbered areas of one type. The texts of the same numbers, counted from `firstText`, stay empty.
std::vector<Ref<MerchantSlot>> Cells(LayoutView& view, int areaType, std::size_t count, std::size_t firstText,
                                     const char* name) {
    // The result has the full count even if the layout lacks an area. Such a cell stays null, so
    // users must test it, and the index still equals the number in the layout.
    std::vector<Ref<MerchantSlot>> cells(count);
    for (std::size_t i = 0; i < count; ++i) {
        if (SceneObject* text = view.Find(ZoUif::NodeType::String, std::to_string(firstText + i)))
            text->Get<Label>()->SetText("");
        if (SceneObject* area = view.Find(ZoUif::NodeType::Area, std::to_string(i), areaType)) {
            area->SetName(name + std::to_string(i));
            cells[i] = &MerchantSlot::Attach(*area);
        }
    }
    return cells;
}

}  // namespace

ZoTradeUI::ZoTradeUI()
    : ZoWindow([] {
          WindowLayout layout = TradeLayout("ak_re_personaltrade", 1, 1.6f);
          layout.anchor = Corner::Right;
          layout.offset = {-8, 0};
          return layout;
      }()),
      edit_(TradeLayout("ak_re_personal_trade_edit", 3, 1.5f),
            [this](LayoutView& view) {
                // Ten digits are enough for the largest 32-bit number, 4294967295. Greater ones of
                // that length are refused in EditDone.
                view.Edit("edit_trade", {.limit = 10, .kind = InputKind::Integer});
                view.Click("btn_ok", [this] { EditDone(true); });
                view.Click("btn_cancel", [this] { EditDone(false); });
            }),
      message_(TradeLayout("ak_re_trademessagebox", 3, 1.5f), [this](LayoutView& view) {
          // Every click in the message hides it, and btn_ok alone goes on to decide.
          Listen(view.OnClick, [this](const std::string& id) {
              message_.Hide();
              if (id == "btn_ok") Decide();
          });
      }) {}

void ZoTradeUI::Bind(TarrowOnlineSession& session) {
    // A trade left open from before must not go on under the new session.
    Close();
    Listen(session.Trade().OnTradeOpened, [this](std::uint16_t peer) { Opened(peer); });
    Listen(session.Trade().OnTradePacket, [this](ByteSpan payload) { Packet(payload); });
    Listen(session.Items().Inventory().Changed, [this](bool) { Render(); });
}

void ZoTradeUI::Build(LayoutView& view) {
    constexpr int MyArea = 4, HisArea = 5, BagArea = 12;
    mySlots_ = Cells(view, MyArea, TradeOffers::OfferSlots, 0, "Mine");
    hisSlots_ = Cells(view, HisArea, TradeOffers::OfferSlots, 100, "Theirs");
    bagSlots_ = Cells(view, BagArea, ZoInventory::HaveMax, 200, "TradeBag");
    for (std::size_t i = 0; i < TradeOffers::OfferSlots; ++i) {
        // The line is looked up at the moment of the tap, so the callback set here once shows
        // whatever lies there by then.
        if (MerchantSlot* cell = mySlots_[i].Get())
            cell->Tap = cell->LongPress = [=, this] { Tip(offers_.mine.Line(i), *cell); };
        if (MerchantSlot* cell = hisSlots_[i].Get())
            cell->Tap = cell->LongPress = [=, this] { Tip(offers_.his.Line(i), *cell); };
    }
    for (int i = 0; i < ZoInventory::HaveMax; ++i) {
        MerchantSlot* cell = bagSlots_[std::size_t(i)].Get();
        if (!cell) continue;
        cell->Tap = [=, this] { AddFromBag(i); };
        cell->LongPress = [=, this] { Tip(ShownBag(i), *cell); };
    }
    view.Click("btn_close", [this] {
        // The window is not closed here. The server's cancel packet does that in Packet, along
        // with the notice.
        if (Session()) Session()->Trade().SendTradeCancel();
    });
    for (const char* id : {"btn_gold", "btn_gold2"}) view.Click(id, [this] { AskGildra(); });
    view.Click("btn_trade_my", [this] { AskToDecide(); });
}

// ---- Beginning and end

void ZoTradeUI::Opened(std::uint16_t peer) {
    Close();
    if (!Open()) return;
    // The account is reset here and not on closing, because Finish closes the window first and
    // then applies the offers.
    offers_ = {};
    otherName_ = Session()->Trade().PlayerNameOf(peer);
    View().Text("text_id_my", Session()->Self().HasSelfInfo() ? Session()->Self().SelfInfo().Name : "");
    View().Text("text_id_other", otherName_);
    // The player is remembered so that the hold is later taken from the same one.
    heldStill_ = LocalPlayer::Find();
    if (heldStill_) heldStill_->MovementLocked.Set(Hold::Trade, true);
    Render();
}

void ZoTradeUI::OnClosed() {
    edited_ = nullptr;
    edit_.Hide();
    message_.Hide();
    tooltip_.Hide();
    // No more answers are awaited, but the confirmed offers stay for Finish.
    offers_.pending.Clear();
    UnlockMovement();
}

void ZoTradeUI::UnlockMovement() {
    // The player may be gone by now, hence the test. Just the hold of the trade is released, not
    // those set for other reasons.
    if (heldStill_) heldStill_->MovementLocked.Set(Hold::Trade, false);
    heldStill_ = nullptr;
}

void ZoTradeUI::OnFrame() {
    // Without a connection no cancel packet can come, and the player would stay locked in place.
    if (Visible() && !(Session() && Session()->GameConnectionActive())) Close();
}

void ZoTradeUI::Packet(ByteSpan payload) {
    // A declined request comes before there is a trade window, so it is handled ahead of the test
    // for visibility. The payload must hold at least its first byte, the operation.
    if (payload[0] == TradeFamily::ExchangeAgree && payload.size() >= 3 &&
        ReadAt<std::uint16_t>(payload, 1) == 0)
        ZoInformationBox::Write("The user has declined the request for a trade.", RefusalColor);
    if (!Visible()) return;
    const bool agreed = payload.size() >= 2 && payload[1] != 0;
    switch (payload[0]) {
        case TradeFamily::ExchangeAdd:
            // An answer that matches no waiting addition changes nothing. A refused one has
            // already left the waiting list, so the Render below shows the item in the bag again.
            if (!offers_.Answered(agreed, Session()->Heartbeat().AnsweredBefore())) return;
            if (!agreed) ZoInformationBox::Write("You cannot trade this item.", RefusalColor);
            break;
        case TradeFamily::ExchangeOtherAdd:
            if (ByteReader in(payload.subspan(1)); in.Remaining() >= 10)
                offers_.his.Add({in.U32(), in.U32(), in.I16()});
            break;
        case TradeFamily::ExchangeOtherDecide:
            offers_.his.decided = true;
            break;
        case TradeFamily::ExchangeDone:
            return Finish(payload);
        case TradeFamily::ExchangeCancel:
            ZoInformationBox::Write("Trading with " + otherName_ + " has been canceled.", RefusalColor);
            return Close();
    }
    Render();
}

void ZoTradeUI::Finish(ByteSpan result) {
    // Closing first releases the player and hides the dialogs; offers_ is still whole for
    // ApplyDone. On a failure the inventory is not touched.
    Close();
    if (result.size() >= 2 && result[1] == 1) {
        offers_.ApplyDone(Session()->Items().Inventory(), result);
        return ZoInformationBox::Write("Trade completed.", 0xFFF2AB);
    }
    ZoInformationBox::Write("Failed trading.", 0xFFFFFF);
    ZoInformationBox::Write(
        "You cannot trade or pick up items because you have either exceeded the possible quantity or the "
        "weight.",
        RefusalColor);
}

// ---- Showing

ZoItemSlot ZoTradeUI::ShownBag(int position) const {
    return Session() ? offers_.ShownBag(Session()->Items().Inventory(), position) : ZoItemSlot{};
}

void ZoTradeUI::Render() {
    // Inventory changes call this outside a trade as well, and then there is nothing to draw.
    if (!Visible() || !Session()) return;
    auto show = [](const Ref<MerchantSlot>& cell, const ZoItemSlot& item) {
        if (cell) cell->Show(item);
    };
    for (std::size_t i = 0; i < TradeOffers::OfferSlots; ++i) {
        show(mySlots_[i], offers_.mine.Line(i));
        show(hisSlots_[i], offers_.his.Line(i));
    }
    for (std::size_t i = 0; i < bagSlots_.size(); ++i) show(bagSlots_[i], ShownBag(int(i)));
    LayoutView& view = View();
    view.Text("string_money_my", Grouped(offers_.mine.gold));
    view.Text("string_money_other", Grouped(offers_.his.gold));
    view.Text("string_money_inv", Grouped(offers_.GoldLeft(Session()->Items().Inventory())));
    view.Enable("btn_trade_my", !offers_.mine.decided);
    view.Active("img_trade_other_down", offers_.his.decided);
    view.Active("img_trade_other_normal", !offers_.his.decided);
}

void ZoTradeUI::Tip(const ZoItemSlot& item, MerchantSlot& cell) {
    if (!item.IsEmpty()) tooltip_.Show(item, {.session = Session(), .slot = &cell.Area()});
}

// ---- The own offer

void ZoTradeUI::AddFromBag(int position) {
    // The item is taken as shown, less what is already offered: from a stack of 10 with 4 on the
    // table, at most 6 can be added.
    const ZoItemSlot item = ShownBag(position);
    if (!MayAdd() || item.IsEmpty()) return;
    tooltip_.Hide();
    // Asked twice for a stack, now and after the dialog, because other additions may have filled
    // the lines by then.
    auto hasRoom = [=, this] {
        if (offers_.HasRoomFor(item.Id)) return true;
        ZoInformationBox::Write("You cannot add more items.", RefusalColor);
        return false;
    };
    if (!hasRoom()) return;
    if (item.Count <= 1 || !ZoItemTooltipCatalog::IsStackable(item.Id))
        return Offer(position, {item.Id, 1, item.Duration});
    AskNumber("Please enter the quantity.", item.Count, item.Id, true, [=, this](std::uint32_t count) {
        // The bag may have changed while the dialog was open. If 8 were entered and 5 are left, or
        // another item lies there, nothing is sent.
        if (const ZoItemSlot now = ShownBag(position); now.Id == item.Id && now.Count >= count && hasRoom())
            Offer(position, {item.Id, count, item.Duration});
    });
}

void ZoTradeUI::AskGildra() {
    if (!MayAdd()) return;
    AskNumber("Please enter the amount.", offers_.GoldLeft(Session()->Items().Inventory()), GoldItemId, false,
              [this](std::uint32_t amount) {
                  // EditDone passes on numbers above zero, cut to the most allowed, so a zero here
                  // means that no coins are left.
                  if (amount == 0) return ZoInformationBox::Write("Yetersiz Gildra.", RefusalColor);
                  // Place -1 stands for coins in the account and goes out to the server as the
                  // byte 255.
                  Offer(-1, {GoldItemId, amount});
              });
}

void ZoTradeUI::Offer(int position, const TradeOffers::Offer& offer) {
    if (!Session()->Trade().SendTradeAdd(std::uint8_t(position), offer.Id, offer.Count)) return;
    // The addition waits only if it was really sent, so that each waiting one has an answer due.
    // The bag shows it as gone at once; the own side shows it after the answer.
    offers_.pending.Add({position, offer});
    Render();
}

void ZoTradeUI::AskToDecide() {
    // The text is set only after Show has succeeded, since the view is used without a test.
    if (MayAdd() && message_.Show()) message_.View()->Text("text_message", "Will you trade?");
}

void ZoTradeUI::Decide() {
    // Asked again, because the trade may have changed while the message was open.
    if (!MayAdd() || !Session()->Trade().SendTradeDecide()) return;
    // This does not wait for an answer: the sent decision counts, and Render then disables the
    // button.
    offers_.mine.decided = true;
    Render();
}

void ZoTradeUI::AskNumber(const char* message, std::uint32_t most, std::uint32_t itemId, bool preset,
                          std::function<void(std::uint32_t)> then) {
    // If the dialog cannot be shown, no callback is kept that a later one could run.
    if (!edit_.Show({0, 40})) return;
    edited_ = std::move(then);
    editMost_ = most;
    LayoutView& view = *edit_.View();
    view.Text("String_PersonTradeEdit_Msg", message);
    if (MerchantSlot* icon = view.Slot("area_trade_icon")) icon->Set(itemId, 0);
    if (auto* field = view.Get<InputField>("edit_trade")) {
        // Stacks start with the whole amount filled in, coins with an empty field.
        field->SetText(preset ? std::to_string(most) : "");
        field->StartEditing();
    }
}

void ZoTradeUI::EditDone(bool ok) {
    // The callback is taken out before anything else, so that it runs at most once and may itself
    // open the dialog again.
    const auto then = std::exchange(edited_, nullptr);
    const auto* field = edit_.View()->Get<InputField>("edit_trade");
    std::string digits = field ? field->Text() : "";
    edit_.Hide();
    // Separators and signs are dropped, so "1.000" is read as 1000. An empty text becomes 0 and is
    // refused below.
    std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
    const std::int64_t number = ParseInteger(digits).value_or(0);
    // A number beyond 32 bits is ignored, while one above the limit is lowered to it: 5000 with
    // 1200 available gives 1200.
    if (ok && then && number > 0 && number <= UINT32_MAX && MayAdd())
        then(std::min(std::uint32_t(number), editMost_));
}

}  // namespace ZoMobile
