/*
 * Applies the server's stall packets to the session's stall state. HandlePlayerMerchant offers
 * each packet to the readers for the own stall, the visited one and those in view, in that order,
 * until one knows the sub-code. Requests still waiting stand in adds_, cancels_, looks_ and
 * wishesAsked_; an answer takes its request out, which supplies what the answer does not repeat.
 * Each read moves the buffer on, so the order of reads is the wire order. Listeners are told once
 * the state is written.
 */
#include <algorithm>

#include "base/clock.h"
#include "catalogs/items/equipment_names.h"
#include "session/entry/heartbeat.h"
#include "session/merchants/stalls.h"
#include "session/read_message.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

using State = PlayerMerchantState;

/// Hour and minute of the device, without leading zeros.
std::string TimeOfDay(const char* afterHour, const char* afterMinute) {
    // The text 1407 gives 14 and 7, and 0905 is read as decimal 905 and gives 9 and 5.
    const int now = std::stoi(Clock::LocalTime("%H%M"));
    return fmt::format("{}{}{}{}", now / 100, afterHour, now % 100, afterMinute);
}

// An id that the packet is too short for keeps its old value, so callers who want zeros there must
// clear the ids first.
void ReadIds(ZoByteBuffer& in, std::span<std::uint32_t> ids) {
    for (std::uint32_t& id : ids)
        if (in.Remaining() >= 4) id = in.ReadUInt32();
}

}  // namespace

double StallsFamily::AnsweredBefore() const { return link_.Session().Heartbeat().AnsweredBefore(); }

void StallsFamily::HandlePlayerMerchant(ZoByteBuffer& in) {
    if (in.Size() == 0) return;
    const std::uint8_t sub = in.ReadUInt8();
    ReadMessage("ZOMOBILE_PLAYER_MERCHANT sub=" + std::to_string(sub), [&] {
        // A reader that does not know the sub-code returns false without having read anything, so
        // the next one still starts at the first field.
        if (!ReadOwnReply(sub, in) && !ReadLookReply(sub, in)) ReadDisplayReply(sub, in);
    });
}

// ---- The own stall

bool StallsFamily::ReadOwnReply(std::uint8_t sub, ZoByteBuffer& in) {
    switch (sub) {
        case Protocol::Open:
        case Protocol::BuyOpen:
            // The result is signed: OpenError knows negative codes. The mode changes only here, on
            // the server's word, not when the request is sent.
            if (const int result = in.ReadInt16(); result != 1)
                MerchantInfo(Protocol::OpenError(result), Red);
            else
                SetMerchantMode(sub == Protocol::Open ? State::Setup : State::BuySetup);
            return true;
        case Protocol::Close:
            return ReadClosed(in.ReadUInt16()), true;
        case Protocol::ItemAdd:
            return ReadAdded(in), true;
        case Protocol::ItemCancel:
            return ReadCancelled(in), true;
        case Protocol::Insert:
            return ReadOpened(in), true;
        case Protocol::ItemPurchased: {
            // The item id comes before the buyer's name on the wire, so it has to be read before
            // the call below reads the name.
            const std::string item = EquipmentNameCatalog::NameOf(in.ReadUInt32());
            ListCustomer(fmt::format("Item Sold : {} Buyer: {} Item: {}", TimeOfDay("h : ", "m"),
                                     in.ReadZoText(), item));
            // What is left in the stall is worked out from the bag, not from this packet.
            return SyncOwnSlotsWithBag(), true;
        }
        case Protocol::BuyInsert:
            // The list is taken out before the result is looked at, so a refused one does not stay
            // behind for the next answer.
            if (auto wishes = wishesAsked_.Take(AnsweredBefore()); in.ReadUInt8() == 1) {
                if (wishes) wishes_ = *std::move(wishes);
                SetMerchantMode(State::Buying);
            }
            return true;
        case Protocol::BuyBought: {
            // An index into the wishes as they were sent. One beyond the list falls back to item
            // id 0 for the name.
            const std::size_t wish = in.ReadUInt8();
            in.Skip(2);
            ListCustomer(in.ReadZoText() + " : " +
                         EquipmentNameCatalog::NameOf(wish < wishes_.size() ? wishes_[wish].ItemId : 0));
            return true;
        }
        case Protocol::BuyClose: {
            // The Sid may be that of another player's stall: then only its display goes and the
            // own mode stays.
            const std::uint16_t sid = in.ReadUInt16();
            if (IsOwn(sid)) SetMerchantMode(State::None);
            return ForgetMerchantDisplay(sid), true;
        }
        case Protocol::MarketListRefused:
            return MerchantInfo(StallText::NeedsList, Red), true;
    }
    return false;
}

void StallsFamily::ReadClosed(std::uint16_t sid) {
    constexpr double RightAfterOpening = 5;
    if (IsOwn(sid)) {
        // Closed during setup, less than 5 seconds after the request to open: sent at 100, a close
        // at 103 gives the hint and one at 106 does not. The mode has to be tested before it is
        // set to None below.
        if (mode_ == State::Setup && Clock::RealSeconds() - insertAt_ < RightAfterOpening)
            MerchantInfo(
                "GM hesabında sunucu pazarı karaktere değil, yanına bot pazarcı olarak açar. Normal hesapla "
                "dene.",
                Yellow);
        if (mode_ == State::Selling)
            MerchantInfo("Ended vendor mode at " + TimeOfDay("hour ", "minute. "), Yellow);
        // Otherwise this opening could still count for a close during the next setup.
        insertAt_ = LongAgo;
        SetMerchantMode(State::None);
    }
    ForgetMerchantDisplay(sid);
}

void StallsFamily::ReadAdded(ZoByteBuffer& in) {
    // Taken out even if setup is over by now, so that a late answer cannot be matched with a later
    // add.
    const auto add = adds_.Take(AnsweredBefore());
    if (mode_ != State::Setup || !add) return;
    // The && runs in wire order: result, item, nine unused bytes, stall slot. After a refusal
    // nothing more is read, and an answer for another item or slot does not count as taken.
    const bool taken = in.ReadInt16() == 1 && in.ReadUInt32() == add->slot.ItemId &&
                       (in.Skip(9), in.ReadUInt8() == add->destination);
    if (taken)
        own_[add->destination] = add->slot;
    else
        MerchantInfo(StallText::NotTradeable, Red);
    // Needed after a refusal too, since the bag place no longer counts as listed.
    OnPlayerMerchantChanged();
}

void StallsFamily::ReadCancelled(ZoByteBuffer& in) {
    const bool given = in.ReadInt16() == 1;
    const auto asked = cancels_.Take(AnsweredBefore());
    // Not every answer names it.
    const std::size_t slot = given && in.Remaining() ? in.ReadUInt8() : asked ? *asked : own_.size();
    if (!given)
        MerchantInfo("Bu item pazardan geri alınamadı. Pazarı kapatıp yeniden kurabilirsin.", Red);
    else if (slot < own_.size())
        own_[slot].reset();
    OnPlayerMerchantChanged();
}

void StallsFamily::ReadOpened(ZoByteBuffer& in) {
    // A refusal leaves the stall in setup with its items.
    if (in.ReadUInt16() != 1) return;
    const std::string title = in.ReadZoText();
    const std::uint16_t sid = in.ReadUInt16();
    const bool premium = in.ReadUInt8() != 0;
    std::array<std::uint32_t, Protocol::Slots> ids{};
    ReadIds(in, ids);
    // Closes the gaps but keeps the order: 0, 7, 0, 9 becomes 7, 9, 0, 0. The display then gets
    // the first ids that are set, and its Items must not be longer than ids.
    std::ranges::stable_partition(ids, [](std::uint32_t id) { return id != 0; });

    MerchantDisplay& display = Display(sid);
    display.State = MerchantDisplay::Sells;
    display.Premium = premium;
    display.Title = title;
    display.HasItems = true;
    std::copy_n(ids.begin(), display.Items.size(), display.Items.begin());
    RefreshDisplay(display);
    // The packet also comes for the stalls of others. For the own one the server's title replaces
    // the typed one, and Selling keeps own_ as it was set up.
    if (IsOwn(sid)) {
        title_ = title;
        premium_ = premium;
        MerchantInfo("Initiated vendor mode at " + TimeOfDay("hour ", "minute. "), Yellow);
        SetMerchantMode(State::Selling);
    }
    OnMerchantDisplayChanged(sid);
}

// ---- The visited one

bool StallsFamily::ReadLookReply(std::uint8_t sub, ZoByteBuffer& in) {
    constexpr int Occupied = -7;
    switch (sub) {
        case Protocol::ItemList:
            if (const int result = in.ReadInt16(); result == 1) {
                // The offset counts from the start of the payload: one byte of sub-code and two of
                // result.
                TakeLook(Protocol::TryReadSellerList(in.View(), 3), false);
            } else if (looks_.Take(AnsweredBefore()) == lookSid_ && result == Occupied) {
                in.SByte();
                const std::string name = in.ReadZoText();
                if (lookIsBuying_ && MerchantReady()) link_.Send(WizMerchant, Protocol::TradeCancel);
                lookSid_ = 0;
                lookSlots_.reset();
                MerchantInfo("This user is trading with : \n" + name, Red);
                OnMerchantLookChanged();
            }
            return true;
        case Protocol::ItemBuy:
            // Cleared before the result is read, so a refusal also ends the wait and the next
            // purchase can go out.
            buyPendingAt_ = LongAgo;
            if (in.ReadInt16() == 1) {
                const std::uint32_t item = in.ReadUInt32();
                const std::uint16_t left = in.ReadUInt16();
                const std::uint8_t slot = in.ReadUInt8();
                // The slot may hold another item by now, or belong to another stall; then the
                // count is not touched.
                if (lookSlots_ && slot < Protocol::Slots && (*lookSlots_)[slot].ItemId == item)
                    SetLookCount(slot, left);
            } else {
                MerchantInfo(StallText::Unable, Red);
            }
            return OnMerchantLookChanged(), true;
        case Protocol::BuyLookerClosed:
            return DropLook(), true;
        case Protocol::BuyList:
            if (in.ReadUInt8() == 1)
                TakeLook(Protocol::TryReadBuyerList(in.View(), 2), true);
            else
                looks_.Take(AnsweredBefore());
            return true;
        case Protocol::BuyBuy:
            // Only ends the wait; the new count comes with BuySold.
            buyPendingAt_ = LongAgo;
            return true;
        case Protocol::BuySold: {
            if (in.ReadUInt8() != 1) return true;
            buyPendingAt_ = LongAgo;
            // Read in a statement of its own, because the order in which arguments of one call are
            // read is not fixed.
            const std::uint8_t slot = in.ReadUInt8();
            SetLookCount(slot, in.ReadUInt16());
            return OnMerchantLookChanged(), true;
        }
    }
    return false;
}

void StallsFamily::TakeLook(const std::optional<Protocol::Stall>& stall, bool buying) {
    if (!stall) return;
    // Matched by Sid, not by turn, so the answer to an earlier look also finds its own request.
    looks_.Take(AnsweredBefore(), [&](std::uint16_t sid) { return sid == stall->Sid; });
    // After a tap on stall 5 and then on 9, the list of 5 arrives late and is dropped here. A
    // lookSid_ of 0 means that no stall is being visited.
    if (lookSid_ == 0 || stall->Sid != lookSid_) return;
    lookSlots_ = stall->Items;
    lookIsBuying_ = buying;
    OnMerchantLookChanged();
}

void StallsFamily::SetLookCount(std::uint8_t slot, std::uint16_t count) {
    if (!lookSlots_ || slot >= Protocol::Slots) return;
    (*lookSlots_)[slot].Count = count;
    // Clears the id and price as well, so a sold-out slot looks like one that was never filled.
    if (count == 0) (*lookSlots_)[slot] = {};
}

// ---- Those in view

void StallsFamily::ReadDisplayReply(std::uint8_t sub, ZoByteBuffer& in) {
    const bool preview = sub == Protocol::List || sub == Protocol::ListPrices;
    // Both previews open with a success byte, then Sid, state and premium flag. BuyRegionInsert
    // has only the Sid ahead of its ids and stands for a buying stall. Other codes end here
    // unread.
    if (preview ? in.ReadUInt8() != 1 : sub != Protocol::BuyRegionInsert) return;
    const std::uint16_t sid = in.ReadUInt16();
    const std::int8_t state = preview ? in.ReadInt8() : MerchantDisplay::Buys;
    const bool premium = preview && in.ReadUInt8() != 0;
    MerchantDisplay& display = Display(sid);
    if (sub == Protocol::ListPrices) {
        display.State = state ? MerchantDisplay::Buys : MerchantDisplay::Sells;
        if (!state) display.Premium = premium;
        // A price takes 4 bytes and its flag 1. Places the packet does not reach keep their old
        // values.
        for (std::size_t i = 0; i < display.Prices.size() && in.Remaining() >= 5; ++i) {
            display.Prices[i] = in.ReadUInt32();
            display.IsTC[i] = in.ReadUInt8() != 0;
        }
    } else {
        display.State = state;
        display.Premium = premium;
        display.HasItems = true;
        // A preview replaces all ids. BuyRegionInsert brings at most 4, so a preview with up to 8
        // is queued as well.
        if (preview)
            display.Items = {};
        else
            RefreshDisplay(display);
        ReadIds(in, std::span(display.Items).first(preview ? 8 : 4));
    }
    OnMerchantDisplayChanged(sid);
}

void StallsFamily::HandleMerchantInOut(ZoByteBuffer& in) {
    constexpr std::uint8_t Appear = 1, Changed = 2;
    if (in.Size() <= 2) return;
    const std::uint8_t kind = in.ReadUInt8();
    // Goes straight to RefreshDisplay, because after a change the age of the last request must not
    // hold the new one back.
    if (kind == Changed && in.Size() >= 6)
        if (const auto known = displays_.find(in.ReadUInt16()); known != displays_.end())
            RefreshDisplay(known->second);
    if (kind != Appear) return;
    for (const Protocol::InOut& stall : Protocol::ReadInOut(in)) {
        MerchantDisplay& display = Display(stall.Sid);
        // Must come before the new state is written. LongAgo gets the stall past the age test in
        // RequestMerchantDisplay; one with the same state and known items is asked for again only
        // when its last request is old enough.
        if (display.State != stall.State || !display.HasItems) display.RequestedAt = LongAgo;
        display.State = stall.State;
        display.Premium = stall.Premium;
        RequestMerchantDisplay(stall.Sid);
        OnMerchantDisplayChanged(stall.Sid);
    }
}

void StallsFamily::HandleMerchantMarketList(ZoByteBuffer& in) {
    in.Skip(1);
    // A read that throws inside a row never reaches the assignment, so the earlier market list
    // stays.
    if (ReadMessage("ZOMOBILE_MERCHANT_LIST", [&] { market_ = Protocol::ReadMerchantList(in); }))
        OnMerchantMarketList();
}

void StallsFamily::HandleMerchantViewer(ZoByteBuffer& in) {
    constexpr std::uint8_t Visited = 1, Left = 2;
    in.Skip(1);
    const std::uint8_t kind = in.ReadUInt8();
    if (kind != Visited && kind != Left) return;
    in.SByte();
    const std::string name = in.ReadZoText();
    const int hour = in.ReadUInt8(), minute = in.ReadUInt8();
    // The time is the packet's, not the device's, and has leading zeros: 9 and 5 give 09:05.
    ListCustomer(fmt::format("{} {} your merchant at {:02}:{:02}", name, kind == Visited ? "visited" : "left",
                             hour, minute));
}

}  // namespace ZoMobile
