/*
 * Checks the player's stall requests against local state, sends them and notes them as awaited for
 * the replies to complete. The own stall goes from None through Setup to Selling, or through
 * BuySetup to Buying; SetMerchantMode clears what the new mode must not inherit. One stall at a
 * time is visited, held in lookSid_ and, once its list has come, lookSlots_. Requests for stalls
 * in view wait in displayQueue_, which moves only while TickPlayerMerchant is being called. A
 * request that fails its checks sends nothing.
 */
#include "session/merchants/stalls.h"

#include <algorithm>

#include "base/clock.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "session/merchants/basket.h"
#include "session/merchants/premium.h"
#include "session/merchants/refusal.h"
#include "session/self/self.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

using State = PlayerMerchantState;
// All in seconds. The two patiences end a wait whose answer never comes, and the gap lets out at
// most eight display requests a second.
constexpr double AddPatience = 8, BuyPatience = 4, DisplayAge = 10, DisplayGap = 0.125;
constexpr const char* NoSetup = "Pazar kurulumu açık değil.";
constexpr const char* Waiting = "Önceki işlem için sunucu yanıtı bekleniyor.";
constexpr const char* NothingListed = "En az bir item ekleyin.";
constexpr const char* TooPoor = "You don't have enough Coins. ";
constexpr const char* WrongSlot = "Bu yuva kullanılamaz.";

}  // namespace

const ZoInventory& StallsFamily::Inventory() const { return link_.Session().Items().Inventory(); }
bool StallsFamily::MerchantReady() const { return link_.MayPlay() && link_.Session().Self().HasSelfInfo(); }
bool StallsFamily::IsOwn(std::uint16_t sid) const { return sid == link_.Session().Self().OwnUserId(); }

std::uint64_t StallsFamily::Coins() const { return link_.Session().Warehouse().WalletCoins(); }

void StallsFamily::MerchantInfo(const std::string& text, std::uint32_t color) const {
    link_.Session().Chat().Tell(text, color, InfoChannel::Merchant);
}

void StallsFamily::ListCustomer(const std::string& text) const {
    link_.Session().Chat().OnInfoMessage(text, Yellow, InfoChannel::Merchant);
}

// An empty place is not tradeable either, so callers need no separate test for it.
bool StallsFamily::MerchantTradeable(const ZoItemSlot& item) {
    return !item.IsEmpty() && !IsUntradeableId(item.Id) && MayChangeHands(item);
}

int StallsFamily::FindMerchantDestination(std::uint32_t itemId, int count, bool stackable) const {
    // An item that does not stack skips the loop and gets a free place. Otherwise the first stack
    // with room for the whole count wins; the count is never split.
    for (int position = 0; stackable && position < ZoInventory::HaveMax; ++position)
        if (const ZoItemSlot& slot = Inventory().BagSlot(position);
            slot.Id == itemId && slot.Count + count <= ZoMerchantBasket::StackLimit)
            return position;
    return link_.Session().Items().FreeBagPosition();
}

void StallsFamily::ResetPlayerMerchant() {
    // Moved out first, so that listeners find displays_ already empty and the loop at the end does
    // not run over a map they might change.
    const auto gone = std::exchange(displays_, {});
    displayQueue_.clear();
    title_.clear();
    wishesAsked_.Clear();
    premium_ = false;
    looks_.Clear();
    lookSid_ = 0;
    lookSlots_.reset();
    buyPendingAt_ = LongAgo;
    // Also clears own_, adds_, cancels_ and wishes_. Nothing is sent: this only forgets the local
    // state.
    SetMerchantMode(State::None);
    OnMerchantLookChanged();
    for (const auto& [sid, display] : gone) OnMerchantDisplayChanged(sid);
}

// ---- The own stall

void StallsFamily::SetMerchantMode(State mode) {
    mode_ = mode;
    // Selling is missing here on purpose: the step from Setup to Selling must keep the items
    // listed so far. The same holds below for wishes_ and Buying.
    if (mode == State::None || mode == State::Setup) {
        own_ = {};
        adds_.Clear();
        cancels_.Clear();
    }
    if (mode == State::None || mode == State::BuySetup) wishes_.clear();
    OnPlayerMerchantChanged();
}

bool StallsFamily::MerchantAddBusy() const { return adds_.Busy(AddPatience); }

bool StallsFamily::IsBagSlotListed(int position) const {
    // An add without an answer already occupies its bag place, so the same stack cannot be offered
    // twice. Newest is read only while an add is waiting.
    return (MerchantAddBusy() && adds_.Newest()->slot.BagPos == position) ||
           std::ranges::any_of(own_, [&](const auto& slot) { return slot && slot->BagPos == position; });
}

bool StallsFamily::RequestSetup(Protocol::Sub sub) {
    if (!IsIn(State::None)) return false;
    // A visit has to end before the own setup begins, so its TradeCancel goes out ahead of the
    // request.
    CloseMerchantLook();
    return link_.Send(WizMerchant, sub);
}

bool StallsFamily::RequestMerchantClose() {
    if (!MerchantReady() || mode_ == State::None) return false;
    link_.Send(WizMerchant,
               mode_ == State::Setup || mode_ == State::Selling ? Protocol::Close : Protocol::BuyClose);
    // BuySetup ends at once; the other modes last until the server confirms the close.
    if (mode_ == State::BuySetup) SetMerchantMode(State::None);
    return true;
}

bool StallsFamily::RequestMerchantAdd(std::uint8_t bagSlot, std::uint16_t count, std::uint32_t price,
                                      bool cash, std::uint8_t stallSlot, std::string& error) {
    if (!IsIn(State::Setup)) return Refuse(error, NoSetup);
    if (MerchantAddBusy()) return Refuse(error, Waiting);
    // The range of stallSlot is tested before own_ is indexed with it.
    if (bagSlot >= ZoInventory::HaveMax || stallSlot >= own_.size() || own_[stallSlot] ||
        IsBagSlotListed(bagSlot))
        return Refuse(error, WrongSlot);
    const ZoItemSlot item = Inventory().BagSlot(bagSlot);
    if (!MerchantTradeable(item)) return Refuse(error, StallText::NotTradeable);
    if (price == 0 || count == 0 || count > item.Count) return Refuse(error, "Adet ya da fiyat geçersiz.");
    // Multiplied in 64 bits: 25 pieces at 3,500,000,000 make 87,500,000,000 and pass, 30 make
    // 105,000,000,000 and are refused. A price in cash has no such limit here.
    if (!cash && std::uint64_t{count} * price > Protocol::CoinMax)
        return Refuse(error, StallText::TooMuchGold);
    // The size of the whole stack is kept next to the count offered; SyncOwnSlotsWithBag later
    // measures sales against it.
    adds_.Add({{item.Id, count, price, cash, bagSlot, item.Count}, stallSlot});
    link_.SendPayload(Varlock, Protocol::BuildItemAdd(item.Id, count, price, bagSlot, stallSlot, cash));
    OnPlayerMerchantChanged();
    return true;
}

bool StallsFamily::RequestMerchantCancel(std::uint8_t stallSlot) {
    if (!IsIn(State::Setup) || stallSlot >= own_.size() || !own_[stallSlot]) return false;
    // Remembered because the answer may come without the slot.
    cancels_.Add(stallSlot);
    return link_.Send(WizMerchant, Protocol::ItemCancel, stallSlot);
}

bool StallsFamily::RequestMerchantInsert(const std::string& title, std::string& error) {
    if (!IsIn(State::Setup)) return Refuse(error, NoSetup);
    if (std::ranges::none_of(own_, [](const auto& slot) { return slot.has_value(); }))
        return Refuse(error, NothingListed);
    title_ = title;
    // ReadClosed uses this time to recognise a stall that is closed right after it was to open.
    // The mode stays Setup until ReadOpened.
    insertAt_ = Clock::RealSeconds();
    return link_.SendPayload(WizMerchant, Protocol::BuildInsert(title));
}

bool StallsFamily::RequestBuyMerchantInsert(const std::vector<Protocol::Wish>& wishes, std::string& error) {
    if (!IsIn(State::BuySetup)) return Refuse(error, "Alış pazarı kurulumu açık değil.");
    if (wishes.empty()) return Refuse(error, NothingListed);
    std::uint64_t total = 0;
    // The coins must cover all wishes together: 10 at 1,000,000 and 5 at 2,000,000 need
    // 20,000,000.
    for (const Protocol::Wish& wish : wishes) total += std::uint64_t{wish.Count} * wish.Price;
    if (total > Coins()) return Refuse(error, TooPoor);
    // The builder throws for more than 12 lines or for a zero in one. The list is noted as awaited
    // only after that, so a rejected one leaves no trace.
    try {
        link_.SendPayload(WizMerchant, Protocol::BuildBuyInsert(wishes));
    } catch (const ArgumentError&) {
        return Refuse(error, "İstek listesi geçersiz.");
    }
    // These become wishes_ only when the server accepts them.
    wishesAsked_.Add(wishes);
    return true;
}

void StallsFamily::SyncOwnSlotsWithBag() {
    if (mode_ != State::Selling) return;
    bool changed = false;
    for (auto& slot : own_) {
        if (!slot) continue;
        const ZoItemSlot& item = Inventory().BagSlot(slot->BagPos);
        // Another item in the bag place means that nothing of the listed one is left there.
        const int inBag = item.Id == slot->ItemId ? item.Count : 0;
        // The new size is stored even when the stack grew, so the next sale is measured from it.
        const int before = std::exchange(slot->BagCount, std::uint16_t(inBag));
        if (inBag >= before) continue;
        // With 10 listed from a stack of 15 and 12 left in the bag, 12 + 10 - 15 = 7 stay listed.
        // With an empty place the sum is -5, which becomes 0 and frees the slot.
        slot->Count = std::uint16_t(std::max(0, inBag + slot->Count - before));
        if (slot->Count == 0) slot.reset();
        changed = true;
    }
    if (changed) OnPlayerMerchantChanged();
}

// ---- The visited one

bool StallsFamily::MerchantBuyBusy() const { return Clock::RealSeconds() - buyPendingAt_ < BuyPatience; }

bool StallsFamily::RequestMerchantLook(std::uint16_t sid) {
    const auto display = displays_.find(sid);
    // The stall must be known from its display, since the state there decides which list to ask
    // for.
    if (!IsIn(State::None) || IsOwn(sid) || display == displays_.end()) return false;
    // Asks again as long as the list of this stall has not arrived.
    if (sid == lookSid_ && lookSlots_) return true;
    // Read before CloseMerchantLook, whose listeners might change displays_ and leave the iterator
    // dangling.
    const bool buying = display->second.State == MerchantDisplay::Buys;
    CloseMerchantLook();
    lookSid_ = sid;
    lookIsBuying_ = buying;
    looks_.Add(sid);
    return link_.Send(WizMerchant, buying ? Protocol::BuyList : Protocol::ItemList, sid);
}

bool StallsFamily::RequestMerchantBuy(std::uint8_t stallSlot, std::uint16_t count, std::uint8_t bagSlot,
                                      std::string& error) {
    // lookSlots_ is tested first because the code below dereferences it.
    if (!MerchantReady() || !lookSlots_ || stallSlot >= Protocol::Slots || lookIsBuying_)
        return Refuse(error, "Pazar açık değil.");
    if (MerchantBuyBusy()) return Refuse(error, Waiting);
    const Protocol::Slot& offer = (*lookSlots_)[stallSlot];
    if (count == 0 || offer.IsEmpty() || offer.Count < count) return Refuse(error, StallText::WrongCount);
    // The price is paid from the purse that the offer names, and the product is again taken in 64
    // bits.
    if ((offer.IsTC ? link_.Session().Premium().TarrowCash() : Coins()) < std::uint64_t{count} * offer.Price)
        return Refuse(error, TooPoor);
    if (bagSlot >= ZoInventory::HaveMax) return Refuse(error, WrongSlot);
    // Blocks further trades until an answer clears it or BuyPatience runs out. Buying and selling
    // share this one wait.
    buyPendingAt_ = Clock::RealSeconds();
    return link_.SendPayload(WizMerchant, Protocol::BuildItemBuy(offer.ItemId, count, stallSlot, bagSlot));
}

bool StallsFamily::RequestBuyMerchantSell(std::uint8_t bagSlot, std::uint8_t wantedSlot, std::uint16_t count,
                                          std::string& error) {
    if (!MerchantReady() || !lookSlots_ || wantedSlot >= Protocol::Slots || !lookIsBuying_)
        return Refuse(error, "Alış pazarı açık değil.");
    if (MerchantBuyBusy()) return Refuse(error, Waiting);
    if (bagSlot >= ZoInventory::HaveMax) return Refuse(error, WrongSlot);
    const Protocol::Slot& wanted = (*lookSlots_)[wantedSlot];
    const ZoItemSlot& item = Inventory().BagSlot(bagSlot);
    // The count has to fit both what the stall still wants and what lies in the bag place.
    if (wanted.IsEmpty() || count == 0 || item.Id != wanted.ItemId || wanted.Count < count ||
        item.Count < count)
        return Refuse(error, StallText::WrongCount);
    if (!MerchantTradeable(item)) return Refuse(error, StallText::NotTradeable);
    if (item.Duration != wanted.Duration) return Refuse(error, "Tamir gerektiren item satılamaz.");
    buyPendingAt_ = Clock::RealSeconds();
    return link_.SendPayload(WizMerchant, Protocol::BuildBuyBuy(bagSlot, wantedSlot, count));
}

void StallsFamily::CloseMerchantLook() {
    // Must come before DropLook, which clears lookSid_. DropLook alone is for a visit that has
    // ended without the player leaving.
    if (lookSid_ != 0 && MerchantReady()) link_.Send(WizMerchant, Protocol::TradeCancel);
    DropLook();
}

void StallsFamily::DropLook() {
    if (lookSid_ == 0) return;
    lookSid_ = 0;
    lookSlots_.reset();
    OnMerchantLookChanged();
}

// ---- Those in view

MerchantDisplay& StallsFamily::Display(std::uint16_t sid) {
    // Creates the entry for a Sid not seen before; code that must not do so looks it up with find.
    MerchantDisplay& display = displays_[sid];
    display.Sid = sid;
    return display;
}

void StallsFamily::RequestMerchantDisplay(std::uint16_t sid) {
    const auto known = displays_.find(sid);
    if (known != displays_.end() && Clock::RealSeconds() - known->second.RequestedAt >= DisplayAge)
        RefreshDisplay(known->second);
}

void StallsFamily::RefreshDisplay(MerchantDisplay& display) {
    // Stamped when queued, not when sent, so a request that waits in line is not asked for again
    // as too old.
    display.RequestedAt = Clock::RealSeconds();
    if (std::ranges::find(displayQueue_, display.Sid) == displayQueue_.end())
        displayQueue_.push_back(display.Sid);
}

void StallsFamily::ForgetMerchantDisplay(std::uint16_t sid) {
    if (displays_.erase(sid)) OnMerchantDisplayChanged(sid);
    // A visit cannot outlast its stall. The Sid may remain in displayQueue_, where
    // TickPlayerMerchant discards it.
    if (sid == lookSid_) DropLook();
}

void StallsFamily::TickPlayerMerchant() {
    // Sends at most one request per call and keeps the queue while the player is not ready.
    if (displayQueue_.empty() || !MerchantReady() || Clock::RealSeconds() < nextDisplayAt_) return;
    nextDisplayAt_ = Clock::RealSeconds() + DisplayGap;
    const std::uint16_t sid = displayQueue_.front();
    displayQueue_.pop_front();
    // A stall forgotten in the meantime sends nothing but still uses up this turn.
    if (displays_.contains(sid)) link_.Send(WizMerchant, Protocol::List, sid);
}

// ---- The market

bool StallsFamily::RequestMerchantMarketList() {
    if (!MerchantReady()) return false;
    // The item is looked for in the bag before anything is sent; without it the player gets the
    // message and no request goes out.
    for (int position = 0; position < ZoInventory::HaveMax; ++position)
        if (Inventory().BagSlot(position).Id == Protocol::LaretheItem)
            return link_.SendPayload(Varlock, Protocol::BuildMerchantList(0));
    MerchantInfo(StallText::NeedsList, Red);
    return false;
}

bool StallsFamily::RequestMerchantTeleport(std::string_view seller) {
    // An empty name is stopped here, as BuildMerchantList does not check it.
    return IsIn(State::None) && !seller.empty() &&
           link_.SendPayload(Varlock, Protocol::BuildMerchantList(1, seller));
}

}  // namespace ZoMobile
